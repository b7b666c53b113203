/*
 * Drives purchases and prizes against a scripted service in simulated time. Buy starts a routine
 * that writes how its order ended into a slot of `ends`; the slot stays empty until the order has
 * been told of. Tests first tell the till how the next answer gets lost, then tap, let the world
 * run, and compare the slots with the number of orders the till has taken. A restart is followed
 * by a new sign-in before anything else is bought.
 */
#include "engine/base/DiskRoom.h"
#include "engine/base/Files.h"
#include "engine/base/OfUser.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.API/QuveloRequestInfo.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/orders/AccountSync.h"
#include "module/app/orders/Payment.h"
#include "module/app/orders/Prize.h"
#include "module/app/orders/testing/Till.h"

namespace {

using End = Orders::End;

/// Buys soap bubbles.
class OrdersTest : public testing::Test {
protected:
    // Runs after the members are set up, so the world and the till are there before anybody signs
    // in.
    OrdersTest() { SignIn("ann"); }
    static void SignIn(const std::string& user) {
        QuveloRuntimeSettings::Active().APIHost = "https://api.test";
        QuveloAccountUser::Apply(R"({"hasItems":[],"user":{"isRegistered":true,"userId":")" + user +
                                 "\"}}");
    }
    using Kind = Orders::Kind;
    void Buy(int count = 1, Kind kind = Kind::Purchase,
             const engine::Tracked& owner = engine::Always()) {
        // The slot exists before the routine starts, because the routine is told its place and may
        // finish during the Run below.
        ends.emplace_back();
        engine::Dispatcher::Start(
            Pay({.items = {{"bubbles", {{"itemCode", "bubbles"}, {"qty", count}}}},
                 .count = count,
                 .kind = kind},
                ends.size() - 1, *this),
            owner);
        // Half a second is enough for an undisturbed purchase to end; if the answer is lost, the
        // slot is still empty afterwards.
        world.Run(0.5);
    }
    /// In a room that is left before the answer.
    void BuyAndLeave() {
        auto& room = world.Create("Room");
        Buy(1, Kind::Purchase, room);
        engine::Destroy(room);
        world.Run(0.1);
    }
    // Takes a place, not a reference to the slot, since later purchases grow `ends` and move its
    // elements. The right side of the assignment is evaluated first, so the slot is looked up only
    // after the wait.
    static engine::Routine Pay(Payment payment, size_t place, OrdersTest& test) {
        test.ends[place] = (co_await Payment::Make(std::move(payment))).end;
    }
    // Must stay before the till, which registers its answers with the world and keeps a reference
    // to it.
    engine::TestWorld world;
    Till till{world};
    std::vector<std::optional<End>> ends;
};

// The tap runs under each fault of the till's table. It returns false for NotCome and Open alike;
// the till then checks that nothing was paid and taps once more.
TEST_F(OrdersTest, AreMadeOnceHoweverAnswersGetLost) {
    till.ExpectOnePayment([this] {
        Buy();
        EXPECT_TRUE(till.Until([this] { return ends.back().has_value(); }));
        return ends.back() == End::Come;
    });
}

TEST_F(OrdersTest, WhatIsOpenWhenTheApplicationEndsIsKnownAfterwards) {
    // The order is taken at once, but its answer is cut and the line stays dead for 5 seconds,
    // which the 6 seconds after the restart outlast. The next tap then brings the old order, so
    // `paid` stays at 1.
    till.LoseLine(5);
    Buy();
    world.Restart();
    SignIn("ann");
    EXPECT_FALSE(ends.back());
    world.Run(6);
    Buy();
    EXPECT_EQ(ends.back(), End::Come);
    EXPECT_EQ(till.paid, 1);
    Buy();
    EXPECT_EQ(till.paid, 2) << "the next one is another one";
    // Who has been told of it by then wants another one.
    till.LoseLine(0);
    Buy();
    world.Restart();
    SignIn("ann");
    // Takes up the order left over from before the restart without any tap. With 0 seconds of dead
    // line the account answers straight away, so half a second settles it.
    Orders::Resume();
    world.Run(0.5);
    EXPECT_FALSE(Orders::MayBePaid("bubbles"));
}

TEST_F(OrdersTest, AreOnTheDiskBeforeTheyGoOut) {
    std::string kept;
    // Takes the place of the till's own selling. Reading the file inside the handler shows what
    // was on the disk when the request came in, not what was written after the answer.
    till.Serve("PaymentRequest_v3", [&](const auto&) {
        const auto settings = engine::Files::In(engine::Folder::Persistent) / "preferences.json";
        kept = engine::Files::ReadText(settings).ValueOr("");
        return std::string(R"({"isSuccess":true,"coin":1,"vokk":1})");
    });
    Buy();
    EXPECT_EQ(ends.back(), End::Come);
    EXPECT_TRUE(kept.contains("bubbles")) << kept;
}

TEST_F(OrdersTest, NothingIsPaidThatAFullPhoneCantWriteDown) {
    world.Expect("the preferences can't be saved");
    // With no room the order can't be written down, so it has to end as NotCome without the till
    // taking anything. Room is given back before the second tap, which must go through as usual.
    engine::detail::SetDiskRoom(0);
    Buy();
    engine::detail::SetDiskRoom(-1);
    EXPECT_EQ(ends.back(), End::NotCome);
    EXPECT_EQ(till.paid, 0);
    Buy();
    EXPECT_EQ(ends.back(), End::Come);
}

TEST_F(OrdersTest, NobodyWaitsForEverAndNobodyPaysTwiceMeanwhile) {
    till.LoseLine(100);
    Buy();
    EXPECT_TRUE(Loading::HasLoading());
    // Buy has already run for half a second, so this ends 19.5 seconds after the tap, and the next
    // second crosses the limit of 20.
    world.Run(19);
    EXPECT_TRUE(Loading::HasLoading());
    world.Run(1);
    EXPECT_FALSE(Loading::HasLoading()) << "20 seconds from the tap";
    // The first order is still in doubt, so this tap is told Open and sends no payment. The first
    // one is still waiting and hears Come once the 100 seconds without a line are over.
    Buy();
    EXPECT_EQ(ends.back(), End::Open);
    world.Run(100);
    EXPECT_EQ(ends.front(), End::Come);
    EXPECT_EQ(till.paid, 1);
}

TEST_F(OrdersTest, WhatNobodyWaitsForAnyMoreDoesntGoOut) {
    // Held requests get no answer, so each purchase stays at its first look at the account, before
    // a payment goes out. That is why giving up here ends as NotCome and not as Open.
    world.http.Hold();
    Buy();
    world.Run(19);
    EXPECT_TRUE(Loading::HasLoading());
    world.Run(1);
    EXPECT_FALSE(Loading::HasLoading()) << "20 seconds from the tap";
    EXPECT_EQ(ends.back(), End::NotCome);
    Buy();
    // The back key does so.
    Loading::HideAllLoading();
    world.Run(0.1);
    EXPECT_EQ(ends.back(), End::NotCome);
    BuyAndLeave();
    EXPECT_FALSE(Orders::MayBePaid("bubbles"));
    // The service speaks at last.
    for (size_t look = 0; look < 3; ++look) world.http.Release(look);
    world.Run(0.5);
    // Three taps made one look each; a fourth request would be a payment sent for somebody who had
    // stopped waiting.
    EXPECT_EQ(world.http.Requests().size(), 3U);
}

TEST_F(OrdersTest, WhoComesBackHearsOfTheOneThatWasLeft) {
    // The till does the order 8 seconds after it is sent and answers 504 at first, so all three
    // taps fall into the time when nobody knows.
    till.BeLate();
    BuyAndLeave();
    Buy();
    Buy();
    EXPECT_EQ(ends.back(), End::Open);
    world.Run(20);
    // The second tap takes over the order that was left and hears Come; the third finds it already
    // waited for and is told Open.
    EXPECT_EQ(std::ranges::count(ends, End::Come), 1);
    EXPECT_EQ(till.paid, 1);
    // A plain yes that nobody heard is over as well: the next one is paid and brought.
    BuyAndLeave();
    world.Run(1);
    Buy();
    EXPECT_EQ(ends.back(), End::Come);
    EXPECT_EQ(till.paid, 3);
}

TEST_F(OrdersTest, WithoutAConnectionNothingWasPaid) {
    for (const char* call : {"AccountUser_v5", "PaymentRequest_v3"}) {
        // Registers the till's answers anew, which undoes the failure set for the call before.
        Till fresh(world);
        // `hasLeft` is false, so the request never went out and it is certain that nothing was
        // paid. The till's own lost answers don't say so and leave the order in doubt.
        world.http.Answer(std::string("https://api.test/") + call,
                          {.failure = engine::HttpResponse::Failure::Connection,
                           .hasLeft = false,
                           .error = "no network"});
        Buy();
        EXPECT_EQ(ends.back(), End::NotCome) << call;
        EXPECT_FALSE(Orders::MayBePaid("bubbles"));
    }
}

TEST_F(OrdersTest, AreOpenWhenTheServiceRefusesToTell) {
    // The toast expected below needs a top canvas to appear on.
    auto& screen = world.Create("Screen");
    screen.Add<engine::Canvas>();
    TemplateFactory::templateTopCanvas() = screen;
    till.LoseLine(1);
    Buy();
    const std::string account = "https://api.test/AccountUser_v5";
    world.http.Answer(account, R"({"isSuccess":false,"errorCode":"30000"})");
    world.Run(5);
    EXPECT_FALSE(ends.back()) << "it may tell the next time";
    // This refusal ends the waiting, but as Open and not as NotCome: the till has taken the order,
    // and MayBePaid has to go on saying so.
    world.http.Answer(account, {.status = 401});
    EXPECT_TRUE(world.RunUntil([&] { return ends.back() == End::Open; }));
    EXPECT_TRUE(Toast::IsAnyToastShowing());
    EXPECT_TRUE(Orders::MayBePaid("bubbles"));
}

TEST_F(OrdersTest, AreRefusedByTheServiceAlone) {
    using Word = Orders::Word;
    struct Case {
        int status;
        const char* body;
        Word word;
    };
    // The status alone doesn't decide. A 403 is No with a JSON message but Silence with a web
    // page, a 429 is No only with an error code, and a 200 that has neither success nor an error
    // is Silence.
    const Case cases[] = {{200, R"({"isSuccess":true})", Word::Yes},
                          {200, R"({"errorCode":33204})", Word::No},
                          {200, R"({"hotel":"Welcome!"})", Word::Silence},
                          {403, R"({"message":"not yours"})", Word::No},
                          {403, "<html>Please sign in.</html>", Word::Silence},
                          {429, R"({"message":"too many"})", Word::Silence},
                          {429, R"({"errorCode":"7"})", Word::No},
                          {504, R"({"message":"too late"})", Word::Silence}};
    for (const Case& each : cases) {
        engine::HttpResponse response{.status = each.status, .body = each.body};
        if (each.status != 200) response.failure = engine::HttpResponse::Failure::Status;
        world.http.Answer("https://api.test/Ask", response);
        auto answer = Quvelo::Services::Send<>({.request = "Ask"});
        world.Run(0.1);
        EXPECT_EQ(Orders::WordOf(answer), each.word) << each.status << each.body;
    }
}

TEST_F(OrdersTest, BelongToWhoMadeThem) {
    till.LoseLine(1);
    Buy();
    engine::EndUser();
    SignIn("bob");
    world.Run(5);
    // Ann's purchase was still waiting when the user changed, and it ends as Open. Her order
    // doesn't stand in Bob's way, so his tap pays a second time.
    EXPECT_EQ(ends.back(), End::Open);
    Buy();
    EXPECT_EQ(till.paid, 2);
    engine::EndUser();
    SignIn("ann");
    world.Run(5);
    // Ann's first order is found again here, so this tap brings it and `paid` stays at 2.
    Buy();
    EXPECT_EQ(ends.back(), End::Come);
    EXPECT_EQ(till.paid, 2);
}

TEST_F(OrdersTest, KnowWhatIsRentedAnewByItsDate) {
    // The handler holds this by reference, so a new value changes the later answers. The quantity
    // stays 1 throughout, which leaves the date as the only proof.
    int64_t until = engine::Time::UtcMs() - 5;
    world.http.Answer("https://api.test/AccountUser_v5", [&](const auto&) {
        return engine::HttpResponse{
            .status = 200,
            .body = R"({"isSuccess":true,"hasItems":[{"id":"bubbles","qty":1,"expiringDate":)" +
                    std::to_string(until) + "}]}"};
    });
    till.LoseLine(0);
    Buy();
    world.Run(5);
    EXPECT_FALSE(ends.back());
    until = engine::Time::UtcMs() + 1'000'000;
    world.Run(5);
    EXPECT_EQ(ends.back(), End::Come);
}

TEST_F(OrdersTest, AreProvedByTheirOwnPriceWhateverElseIsSpent) {
    auto play = [](const auto&) -> engine::RoutineOf<Orders::Word> {
        co_return Orders::WordOf(co_await Quvelo::Services::Send<>({.request = "PlayRequest"}));
    };
    till.Serve("PlayRequest", [this](const auto&) {
        till.coins -= 30;
        return R"({"isSuccess":true})";
    });
    for (bool arrives : {false, true}) {
        arrives ? till.BeLate() : till.LoseLine(0, false);
        // The order is proved by a change of -30 coins and 0 vokks. In the first turn only the 20
        // spent elsewhere go, 500 to 480, so it ends as NotCome. In the second, 480 falls to 460
        // and then, with the late order, to 430: the 30 must be recognised although 50 are gone in
        // all.
        Orders::One order{
            .before = AccountSync::CreditsOf, .make = play, .look = AccountSync::ChangedBy(-30, 0)};
        order.things.Set("a game", nullptr);
        std::optional<End> end;
        // The lambda captures nothing, because captures would be gone with the temporary lambda
        // after the first wait; parameters live on in the routine.
        engine::Dispatcher::Start([](auto made, auto& told) -> engine::Routine {
            told = co_await Orders::Make(std::move(made));
        }(std::move(order), end));
        world.Run(4);
        till.coins -= 20;
        EXPECT_TRUE(till.Until([&] { return end.has_value(); }));
        EXPECT_EQ(end, arrives ? End::Come : End::NotCome);
    }
}

TEST_F(OrdersTest, APrizeThatWasAskedForBeforeANewStartWasGiven) {
    // Calls back within the same call, so the advert is over without being shown.
    world.shell.Answer("onShow", [](std::span<const engine::ShellValue> values) {
        values[1].To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onShowCallback", {2});
        return engine::ShellValue();
    });
    const Prize card("cards");
    std::optional<End> end;
    auto take = [&] {
        end.reset();
        engine::Dispatcher::Start([](Prize prize, auto& told) -> engine::Routine {
            if (!co_await prize.Earn()) co_return;
            auto ask = [] { return Quvelo::Services::Send<>({.request = "CardRequest"}); };
            auto taken = co_await prize.Take(
                ask, {.wasGiven = [](const std::string& code) { return code == "7"; }});
            told = taken.end;
        }(card, end));
        world.Run(0.5);
    };
    // The first request gives the card and each later one is refused with code 7. For the prize
    // asked for before the restart, that refusal proves that it was given; for a new prize it is a
    // plain Refused.
    till.Give("CardRequest", [] { return R"({"isSuccess":true})"; }, "7");
    till.LoseLine(1);
    take();
    EXPECT_FALSE(end);
    world.Restart();
    SignIn("ann");
    world.Run(2);
    take();
    EXPECT_EQ(end, End::Come);
    take();
    EXPECT_EQ(end, End::Refused) << "this one was never asked for before";
}

TEST_F(OrdersTest, AreFoundByTheirNumberWhateverElseComesAndGoes) {
    till.owned["bubbles"] = 1;
    till.BeLate();
    Buy();
    world.Run(2);
    EXPECT_TRUE(Orders::MayBePaid("bubbles"));
    --till.owned["bubbles"];
    // One is owned at first, one is used and one arrives: 1 - 1 + 1 is 1 again. Without being told
    // of the use, the look would find no difference and miss the order.
    AccountSync::Used("bubbles");
    EXPECT_TRUE(till.Until([this] { return ends.back().has_value(); }));
    EXPECT_EQ(ends.back(), End::Come);
    // And what comes from elsewhere isn't what was ordered.
    till.LoseLine(0, false);
    // Ten are ordered and none arrive; the single one from elsewhere makes 2 out of 1, not the 11
    // that would prove the order.
    Buy(10);
    ++till.owned["bubbles"];
    EXPECT_TRUE(till.Until([this] { return ends.back().has_value(); }));
    EXPECT_EQ(ends.back(), End::NotCome);
}

TEST_F(OrdersTest, OweWhatIsPaidUntilItIsThere) {
    Buy(1, Kind::Fetched);
    world.Restart();
    SignIn("ann");
    // A fetched purchase stays owed after it is paid, even over a restart. Both taps below get
    // Come without a payment, until Arrived clears the debt and the next tap pays again.
    ASSERT_TRUE(Orders::IsOwed("bubbles"));
    for (int tap = 0; tap < 2; ++tap) {
        Buy(1, Kind::Fetched);
        EXPECT_EQ(ends.back(), End::Come);
    }
    EXPECT_EQ(till.paid, 1);
    Orders::Arrived("bubbles");
    Buy(1, Kind::Fetched);
    EXPECT_EQ(till.paid, 2);
}

}  // namespace
