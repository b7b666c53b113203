#include "engine/base/OfUser.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/orders/Payment.h"
#include "module/app/orders/testing/Till.h"

namespace {

using End = Orders::End;

/// Buys soap bubbles.
class OrdersTest : public testing::Test {
protected:
    OrdersTest() { SignIn("ann"); }
    static void SignIn(const std::string& user) {
        QuveloRuntimeSettings::Active().APIHost = "https://api.test";
        QuveloAccountUser::Apply(R"({"hasItems":[],"user":{"isRegistered":true,"userId":")" + user +
                                 "\"}}");
    }
    void Buy(int count = 1, bool isFetched = false) {
        ends.emplace_back();
        engine::Dispatcher::Start(
            Pay({.items = {{"bubbles", {{"itemCode", "bubbles"}, {"qty", count}}}},
                 .count = count,
                 .isFetched = isFetched},
                ends.size() - 1, *this));
        world.Run(0.5);
    }
    static engine::Routine Pay(Payment payment, size_t place, OrdersTest& test) {
        test.ends[place] = (co_await Payment::Make(std::move(payment))).end;
    }
    engine::TestWorld world;
    Till till{world};
    std::vector<std::optional<End>> ends;
};

TEST_F(OrdersTest, AreMadeOnceHoweverAnswersGetLost) {
    till.ExpectOnePayment([this] {
        Buy();
        world.Run(10);
        return ends.back() == End::Come;
    });
}

TEST_F(OrdersTest, AreStillKnownWhenTheApplicationHasEndedMeanwhile) {
    till.LoseLine(5);
    Buy();
    world.Restart();
    SignIn("ann");
    EXPECT_FALSE(ends.back());
    world.Run(5);
    Buy();
    EXPECT_EQ(ends.back(), End::Come);
    EXPECT_EQ(till.paid, 1);
    Buy();
    EXPECT_EQ(till.paid, 2) << "the next one is another one";
}

TEST_F(OrdersTest, HoldNobodyForEverWhileNobodyAnswers) {
    till.LoseLine(100);
    Buy();
    EXPECT_TRUE(Loading::HasLoading());
    world.Run(21);
    EXPECT_FALSE(Loading::HasLoading());
    Buy();
    EXPECT_EQ(ends.back(), End::Unknown) << "the first one is still open";
    world.Run(100);
    EXPECT_EQ(ends.front(), End::Come);
    EXPECT_EQ(till.paid, 1);
}

TEST_F(OrdersTest, OfSeveralTapsThatWaitForAnEarlierOneOnlyOneIsMade) {
    for (double away : {5, 40}) {
        till.paid = 0;
        till.LoseLine(away, false);
        auto& room = world.Create("Room");
        ends.emplace_back();
        engine::Dispatcher::Start(
            Pay({.items = {{"bubbles", {{"itemCode", "bubbles"}, {"qty", 1}}}}}, ends.size() - 1,
                *this),
            room);
        world.Run(0.5);
        engine::Destroy(room);
        Buy();
        Buy();
        world.Run(away + 20);
        EXPECT_EQ(till.paid, away > 20 ? 0 : 1) << "nothing is paid behind anybody's back";
        EXPECT_EQ(std::ranges::count(ends, End::Come), 1) << "the other tap found that one";
    }
}

TEST_F(OrdersTest, BelongToWhoMadeThem) {
    till.LoseLine(1);
    Buy();
    engine::EndUser();
    SignIn("bob");
    world.Run(5);
    EXPECT_EQ(ends.back(), End::Unknown);
    Buy();
    EXPECT_EQ(till.paid, 2);
    engine::EndUser();
    SignIn("ann");
    world.Run(5);
    Buy();
    EXPECT_EQ(ends.back(), End::Come);
    EXPECT_EQ(till.paid, 2);
}

TEST_F(OrdersTest, KnowWhatIsRentedAnewByItsDate) {
    auto rent = [this](int64_t until) {
        world.http.Answer(
            "https://api.test/AccountUser_v5",
            R"({"isSuccess":true,"hasItems":[{"id":"bubbles","qty":1,"expiringDate":)" +
                std::to_string(until) + "}]}");
        Buy();
        return ends.back();
    };
    QuveloAccountUser::UpdateMyItemWithExpiringDate("bubbles", engine::Time::UtcMs() - 5);
    till.LoseLine(0);
    EXPECT_EQ(rent(engine::Time::UtcMs() - 5), End::Refused);
    EXPECT_EQ(rent(engine::Time::UtcMs() + 1'000'000), End::Come);
}

TEST_F(OrdersTest, OweWhatIsPaidUntilItIsThere) {
    Buy(1, true);
    world.Restart();
    SignIn("ann");
    ASSERT_TRUE(Orders::IsOwed("bubbles"));
    for (int tap = 0; tap < 2; ++tap) {
        Buy(1, true);
        EXPECT_EQ(ends.back(), End::Come);
    }
    EXPECT_EQ(till.paid, 1);
    Orders::Arrived("bubbles");
    Buy(1, true);
    EXPECT_EQ(till.paid, 2);
}

}  // namespace
