#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/base/Json.h"
#include "engine/testing/TestWorld.h"

/// For tests of whatever pays the service, or is given something by it: answers get lost in each way in which those of a
/// real one do. At first it sells: everything costs 30 coins of 500.
class Till {
public:
    explicit Till(engine::TestWorld& world, std::string address = "https://api.test/")
        : world_(world), address_(std::move(address)) {
        Serve("PaymentRequest_v3", [this](const engine::Json& order) { return Sell(order); });
        world.http.Answer(address_ + "AccountUser_v5", [this](const auto&) { return Account(); });
    }

    /// Does what a request asks for, and tells the answer. It may come again, as long as nobody has heard of it.
    using Taker = std::function<std::string(const engine::Json& request)>;
    /// The answers to this one get lost, too.
    void Serve(const std::string& request, Taker take) {
        world_.http.Answer(address_ + request,
                           [this, take = std::move(take)](const engine::HttpRequest& sent) {
                               return Take(take, engine::Json::Parse(sent.body).ValueOr({}));
                           });
    }
    /// Something that is given once: then it is refused with that code.
    void Give(const std::string& request, std::function<std::string()> give,
              const std::string& code = "1") {
        auto isGiven = std::make_shared<bool>();
        Serve(request, [give = std::move(give), code, isGiven](const auto&) {
            if (!std::exchange(*isGiven, true)) return give();
            return R"({"isSuccess":false,"errorCode":")" + code + "\"}";
        });
    }
    /// What else is asked meanwhile.
    void Tell(const std::string& request, std::function<std::string()> answer) {
        world_.http.Answer(address_ + request, [this, answer = std::move(answer)](const auto&) {
            return IsAway() ? cut : engine::HttpResponse{.status = 200, .body = answer()};
        });
    }

    /// `tap` is all that a user does to have one, until they are told something (`Until`); true when that is that it is
    /// theirs. Who is told that nothing was paid tries again. `begin` comes before each kind of loss.
    void ExpectOnePayment(
        const std::function<bool()>& tap, const std::function<void()>& begin = [] {}) {
        for (const Fault& fault : faults) {
            SCOPED_TRACE(fault.name);
            begin();
            if (fault.isShared) ChangeElsewhere();
            fault_ = fault;
            paid = 0;
            bool isBought = tap();
            if (!isBought) {
                DoLate();
                EXPECT_EQ(paid, 0) << "who has paid isn't told otherwise";
                isBought = tap();
            }
            EXPECT_TRUE(isBought);
            DoLate();
            EXPECT_EQ(paid, 1);
        }
    }
    /// Longer than nobody knows what has become of an order.
    bool Until(const std::function<bool()>& isTold) {
        constexpr double step = 0.1;
        for (double waited = 0; waited < 100 && !isTold(); waited += step) world_.Step(step);
        return isTold();
    }

    /// The answer to the next order, and all others for so many seconds.
    void LoseLine(double seconds, bool isTaken = true) {
        fault_ = {"", isTaken ? Done::AtOnce : Done::Never, cut, seconds, false};
    }
    /// The next order is done so much later.
    void BeLate() { fault_ = {"", Done::Later, late, 0, false}; }

    int coins = 500;
    int vokks = 9;
    std::map<std::string, int> owned;
    std::vector<std::string> unlocked;
    /// Orders that it has taken.
    int paid = 0;

private:
    enum class Done : uint8_t { Never, AtOnce, Later };
    struct Fault {
        const char* name;
        Done done;
        engine::HttpResponse answer;
        double away;
        /// Another device has used the account meanwhile.
        bool isShared;
    };
    static inline const engine::HttpResponse cut{
        .failure = engine::HttpResponse::Failure::Connection, .error = "no network"};
    static inline const engine::HttpResponse late{
        .status = 504, .failure = engine::HttpResponse::Failure::Status, .error = "504"};
    static inline const engine::HttpResponse page{
        .status = 200, .body = "<html>Welcome to the airport! Please sign in.</html>"};
    static inline const Fault faults[] = {
        {"the answer is lost, then the line for a while", Done::AtOnce, cut, 5, false},
        {"the order never arrives", Done::Never, cut, 0, false},
        {"a gateway gives up, the order is done", Done::AtOnce, late, 0, false},
        {"a gateway gives up on the order", Done::Never, late, 5, false},
        {"a gateway gives up, the order is done eight seconds later", Done::Later, late, 0, false},
        {"the phone gives up, the order is done later", Done::Later, cut, 0, false},
        {"an empty answer", Done::AtOnce, {.status = 200}, 0, false},
        {"somebody else's page", Done::Never, page, 0, false},
        {"another device has changed the account", Done::Never, cut, 0, true}};

    bool IsAway() const { return engine::Time::Real() < awayUntil_; }

    engine::HttpResponse Take(const Taker& take, const engine::Json& request) {
        DoLate(engine::Time::Real());
        if (IsAway()) return cut;
        const std::optional<Fault> fault = std::exchange(fault_, std::nullopt);
        if (!fault) return {.status = 200, .body = Do(take, request)};
        constexpr double delay = 8;
        if (fault->done == Done::AtOnce) Do(take, request);
        if (fault->done == Done::Later)
            late_.emplace_back(engine::Time::Real() + delay,
                               [this, take, request] { Do(take, request); });
        awayUntil_ = engine::Time::Real() + fault->away;
        return fault->answer;
    }
    std::string Do(const Taker& take, const engine::Json& request) {
        std::string answer = take(request);
        if (answer.contains(R"("isSuccess":true)")) ++paid;
        return answer;
    }
    void DoLate(double now = 1e9) {
        while (!late_.empty() && late_.front().first <= now) {
            auto next = std::move(late_.front().second);
            late_.erase(late_.begin());
            next();
        }
    }

    std::string Sell(const engine::Json& request) {
        for (const engine::Json& order : request["itemOrders"]) {
            owned[order["itemCode"].AsText()] += int(order["qty"].AsInt());
            coins -= 30 * int(order["qty"].AsInt());
        }
        return Balances().Set("isSuccess", true).Write();
    }
    void ChangeElsewhere() {
        for (auto& [id, count] : owned) ++count;
        coins += 5;
        vokks += 1;
    }
    engine::Json Balances() const {
        return engine::Json::Object().Set("coin", coins).Set("vokk", vokks);
    }
    engine::HttpResponse Account() {
        DoLate(engine::Time::Real());
        if (IsAway()) return cut;
        engine::Json items = engine::Json::List();
        for (const auto& [id, count] : owned)
            items.Add(engine::Json::Object().Set("id", id).Set("qty", count));
        engine::Json account = engine::Json::Object().Set("isSuccess", true).Set("hasItems", items);
        engine::Json opened = engine::Json::List();
        for (const std::string& id : unlocked) opened.Add(id);
        account.Set("unlockItems", opened);
        return {.status = 200, .body = account.Set("user", Balances()).Write()};
    }

    engine::TestWorld& world_;
    std::string address_;
    std::optional<Fault> fault_;
    /// When it is done, and what.
    std::vector<std::pair<double, std::function<void()>>> late_;
    /// No network until then.
    double awayUntil_ = 0;
};
