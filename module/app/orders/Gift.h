#pragma once

#include <memory>
#include <string>
#include <type_traits>

#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/orders/AccountSync.h"

/// What the service gives once, however often it is asked: a prize, a reward. It is asked until there is an answer.
struct Gift {
    /// Of several calls for the same one only the first is made.
    std::string name;
    /// What there is now, by which `look` tells later whether it has come.
    engine::Json before = nullptr;
    std::function<engine::RoutineOf<Orders::Found>(engine::Json)> look = {};
    /// Whether this code says that it was given before.
    std::function<bool(const std::string& code)> wasGiven = {};
    /// Until there is an answer, or one is lost.
    bool covers = true;
    /// Before the application began.
    bool wasAsked = false;

    bool WasGiven(const QuveloServiceRequestBase& answer) const {
        return wasGiven && wasGiven(answer.ErrorCode());
    }

    template <typename Answer>
    struct Result {
        Orders::End end = Orders::End::Open;
        /// The service's word. No success when it has come by a call whose answer was lost: then the account tells.
        Answer answer;
    };
    template <typename Call>
    engine::RoutineOf<Result<std::invoke_result_t<Call>>> Take(Call call) const {
        auto asked = std::make_shared<Asked<std::invoke_result_t<Call>>>();
        if (covers) asked->cover.emplace();
        Orders::One order{.kind = Orders::Kind::Prize, .look = look, .wasAsked = wasAsked};
        order.things.Set(name, before);
        order.make = [call, asked, gift = *this](const auto&) { return Send(call, asked, gift); };
        asked->result.end = co_await Orders::Make(std::move(order));
        asked->cover.reset();
        if (asked->result.end == Orders::End::Come && !asked->result.answer.isSuccess())
            co_await AccountSync::Ask();
        co_return asked->result;
    }

private:
    template <typename Answer>
    struct Asked {
        Result<Answer> result;
        std::optional<Loading::LoadingScope> cover;
    };
    template <typename Call, typename Asked>
    static engine::RoutineOf<Orders::Word> Send(Call call, std::shared_ptr<Asked> asked,
                                                Gift gift) {
        auto answer = co_await call();
        asked->cover.reset();
        const Orders::Word word = Orders::WordOf(answer);
        if (word == Orders::Word::Yes || word == Orders::Word::No) asked->result.answer = answer;
        const bool isGiven = word == Orders::Word::No && gift.WasGiven(answer);
        co_return isGiven ? Orders::Word::Given : word;
    }
};
