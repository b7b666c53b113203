#pragma once

#include <string>

#include "engine/base/Event.h"
#include "module/app/orders/Gift.h"

/// What an advert is watched for. Who has watched it needs no other one until the prize has come, however many answers
/// are lost, and whenever the application ends.
class Prize {
public:
    /// `thing`: what it is for, where there are several.
    explicit Prize(std::string advert, std::string_view thing = {});

    /// True when it was watched to its end, now or before.
    engine::RoutineOf<bool> Earn() const;
    /// Any of them was earned, or has come: perhaps after who asked for it has left.
    static engine::Event<>& Changed();
    bool IsEarned() const { return Orders::IsOwed(name_); }
    /// It has come, or never will.
    void End() const;

    /// Makes the call that gives it.
    template <typename Call>
    engine::RoutineOf<Gift::Result<std::invoke_result_t<Call>>> Take(Call call,
                                                                     Gift gift = {}) const {
        const Prize prize = *this;
        if (gift.name.empty()) gift.name = name_ + " prize";
        gift.wasAsked = Orders::Ask(prize.name_);
        auto result = co_await gift.Take(std::move(call));
        const bool isRefused = result.end == Orders::End::Refused;
        const bool isOver = isRefused && gift.WasGiven(result.answer);
        if (result.end == Orders::End::Come || isOver) {
            prize.End();
        } else if (isRefused) {
            Orders::Doubt(prize.name_);
        } else if (result.end == Orders::End::NotCome) {
            Orders::Owe(prize.name_);
        }
        co_return result;
    }

private:
    std::string advert_;
    std::string name_;
};
