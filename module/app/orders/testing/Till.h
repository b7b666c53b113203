#pragma once

#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "engine/base/Json.h"
#include "engine/testing/TestWorld.h"

/// For tests of whatever pays the service: everything costs 30 coins of 500, and answers get lost in each way.
class Till {
public:
    explicit Till(engine::TestWorld& world, const std::string& address = "https://api.test/") {
        world.http.Answer(address + "PaymentRequest_v3",
                          [this](const engine::HttpRequest& request) { return Pay(request); });
        world.http.Answer(address + "AccountUser_v5", [this](const auto&) { return Account(); });
    }

    /// `tap` is all that a user does to buy one, for ten seconds; true when they are told that it is theirs. Who isn't
    /// told so tries again. `begin` comes before each kind of loss.
    void ExpectOnePayment(
        const std::function<bool()>& tap, const std::function<void()>& begin = [] {}) {
        for (const Fault& fault : faults) {
            SCOPED_TRACE(fault.name);
            begin();
            fault_ = fault;
            paid = 0;
            bool isBought = tap() || tap();
            EXPECT_TRUE(isBought);
            EXPECT_EQ(paid, 1);
        }
    }

    /// The answer to the next order, and all others for so many seconds.
    void LoseLine(double seconds, bool isTaken = true) { fault_ = {"", isTaken, cut, seconds}; }

    int coins = 500;
    std::map<std::string, int> owned;
    /// Orders that it has taken.
    int paid = 0;

private:
    struct Fault {
        const char* name;
        bool isTaken;
        engine::HttpResponse answer;
        double away;
    };
    static inline const engine::HttpResponse cut{
        .failure = engine::HttpResponse::Failure::Connection, .error = "no network"};
    static inline const engine::HttpResponse late{
        .status = 504, .failure = engine::HttpResponse::Failure::Status, .error = "504"};
    static inline const Fault faults[] = {
        {"the answer is lost, then the line for a while", true, cut, 5},
        {"the order never arrives", false, cut, 0},
        {"a gateway gives up, the order is done", true, late, 0},
        {"a gateway gives up on the order", false, late, 5}};

    engine::HttpResponse Pay(const engine::HttpRequest& request) {
        if (engine::Time::Real() < awayUntil_) return cut;
        const std::optional<Fault> fault = std::exchange(fault_, std::nullopt);
        if (!fault || fault->isTaken) {
            ++paid;
            for (const engine::Json& order : engine::Json::Parse(request.body)->At("itemOrders")) {
                owned[order["itemCode"].AsText()] += int(order["qty"].AsInt());
                coins -= 30 * int(order["qty"].AsInt());
            }
        }
        if (!fault) {
            return {.status = 200,
                    .body = R"({"isSuccess":true,"vokk":9,"coin":)" + std::to_string(coins) + "}"};
        }
        awayUntil_ = engine::Time::Real() + fault->away;
        return fault->answer;
    }
    engine::HttpResponse Account() const {
        if (engine::Time::Real() < awayUntil_) return cut;
        engine::Json items = engine::Json::List();
        for (const auto& [id, count] : owned)
            items.Add(engine::Json::Object().Set("id", id).Set("qty", count));
        engine::Json account = engine::Json::Object().Set("isSuccess", true).Set("hasItems", items);
        account.Set("user", engine::Json::Object().Set("coin", coins).Set("vokk", 9));
        return {.status = 200, .body = account.Write()};
    }

    std::optional<Fault> fault_;
    /// No network until then.
    double awayUntil_ = 0;
};
