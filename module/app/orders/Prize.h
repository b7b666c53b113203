#pragma once

#include <memory>
#include <string>

#include "module/app/orders/Orders.h"

/// What an advert is watched for. Who has watched it needs no other one until the prize has come, however many answers
/// are lost, and whenever the application ends.
class Prize {
public:
    /// `thing`: what it is for, where there are several.
    explicit Prize(std::string advert, const std::string& thing = {})
        : advert_(std::move(advert)), name_("advert " + advert_ + " " + thing) {}

    /// True when it was watched to its end, now or before.
    engine::RoutineOf<bool> Earn() const;
    bool IsEarned() const { return Orders::IsOwed(name_); }
    /// It has come, or the service refuses it.
    void End() const { Orders::Arrived(name_); }

    template <typename Answer>
    struct Result {
        Orders::End end = Orders::End::Unknown;
        /// The service's word; never sent when only a look has told that the prize has come.
        Answer answer;
        /// An answer was lost before: "given already" means given now.
        bool isRepeated = false;
    };
    /// Makes the call that gives it until there is an answer. `order` may say how to look whether it has come.
    template <typename Call>
    engine::RoutineOf<Result<std::invoke_result_t<Call>>> Take(Call call,
                                                               Orders::One order = {}) const {
        using Answer = std::invoke_result_t<Call>;
        const Prize prize = *this;
        auto result = std::make_shared<Result<Answer>>();
        if (order.things.Size() == 0) order.things.Set(name_ + " prize", nullptr);
        order.insists = true;
        // The advert is.
        order.isKept = false;
        order.make = [call, result](const auto&) { return Send(call, result); };
        result->end = co_await Orders::Make(std::move(order));
        if (result->end != Orders::End::Unknown) prize.End();
        co_return *result;
    }

private:
    template <typename Call, typename Result>
    static engine::RoutineOf<Orders::End> Send(Call call, std::shared_ptr<Result> result) {
        auto answer = co_await call();
        const Orders::End end = Orders::EndOf(answer);
        if (end == Orders::End::Unknown) {
            result->isRepeated = true;
        } else {
            result->answer = answer;
        }
        co_return end;
    }

    std::string advert_;
    std::string name_;
};
