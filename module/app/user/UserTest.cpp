/*
 * Tests the follow toggle against a recorded service, and the two components that show the user's
 * data. The fixture gathers requests, answers and the toggle's events; a test sets up refusals
 * with Fail, taps by SetOn, and waits with Settle before it checks anything. Settle demands an
 * exact number of requests, so each test also proves that nothing superfluous was sent. The
 * display tests change the user's record between two steps of the world and compare the texts.
 */
#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.API/RecordingService.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/user/FollowToggle.h"
#include "module/app/user/QuveloCoinBox.h"
#include "module/app/user/UserInfoBinder.h"

namespace {

/// What happened, in order: requests, statistics and the toggle's events.
class FollowToggleTest : public RecordingService {
protected:
    FollowToggleTest() {
        canvas.Add<engine::Canvas>();
        // Popups and toasts are put on this canvas, which lets tests count its children to see
        // that a message appeared.
        TemplateFactory::templateCanvas() = TemplateFactory::templateTopCanvas() = canvas;
        auto english = engine::Resources::Load<Localization::LocalizationSet>("texts/English");
        Localization::Initialize(SystemLanguage::English, {&english, 1});
        toggle.OnFollowListener.Add(toggle, [this](const std::string& user, bool on) {
            told += user + (on ? " on " : " off ");
        });
        toggle.OnUserUnblockListener.Add(toggle,
                                         [this](const std::string&) { told += "unblocked "; });
        user->userId = "mina";
        // Counts answers as they arrive; a request that is recorded may still be waiting for its
        // own.
        QuveloServiceRequestBase::RegisterResponseHandler(
            [this](const engine::HttpResponse&) { ++answered; });
    }
    // Status 200 with isSuccess false is a refusal by the service itself, not a failed connection.
    void Fail(const std::string& request, const std::string& code) {
        answers["/api/" + request] = {.status = 200,
                                      .body = R"({"isSuccess":false,"errorCode":")" + code + "\"}"};
    }
    /// Until the service was asked so often and nothing is under way.
    void Settle(size_t count) {
        EXPECT_TRUE(world.RunUntil(
            [this, count] {
                // The answers come in real time, while the world's own time is only simulated, so
                // each round sleeps a little.
                std::this_thread::sleep_for(std::chrono::microseconds(200));
                return requests.size() >= count && answered >= count && !Loading::HasLoading();
            },
            1000));
        // Runs on before the exact comparison, so that a surplus request sent a moment later is
        // caught too.
        world.Run(0.4);
        EXPECT_EQ(requests.size(), count);
    }
    size_t Asked(const std::string& request) const {
        return size_t(std::ranges::count(requests, "/api/" + request,
                                         &engine::HttpListener::Request::target));
    }

    engine::SceneObject& canvas = world.Create("Canvas");
    FollowToggle& toggle = world.Create("Toggle").Add<FollowToggle>();
    std::shared_ptr<QuveloUserInfo> user = std::make_shared<QuveloUserInfo>();
    std::string told;
    size_t answered = 0;
};

TEST_F(FollowToggleTest, FollowsAndTellsTheStatistics) {
    // Static because a local class cannot use the test's ordinary local variables.
    static std::string sent;
    struct Sink : IQuveloAnalytics {
        void CustomEvent(const std::string& name, const engine::Json& data,
                         AnalyticsType) override {
            sent += name + data.Write();
        }
        void AppendEventCount(const std::string& key, int32_t count, AnalyticsType) override {
            sent += " " + key + std::to_string(count);
        }
    };
    sent.clear();
    QuveloAnalytics::Add(std::make_unique<Sink>());
    // Bound once as followed and once as not: the toggle moves both times, yet neither may send a
    // request, as the count of 2 below confirms.
    user->isFollowing = true;
    toggle.SetUser(user);
    EXPECT_TRUE(toggle.isOn);
    user->isFollowing = false;
    toggle.SetUser(user);
    toggle.Place = "profile";
    toggle.Type = "button";
    toggle.SetOn(true);
    // Already there right after the tap, before the world has run.
    EXPECT_TRUE(Loading::HasLoading());
    // The follow and the quest action that a successful follow sends after it.
    Settle(2);
    EXPECT_EQ(Line(requests[0]),
              R"(POST /api/FollowRequest_v2 {"followUserId":"mina","ignoreBlock":false})");
    EXPECT_EQ(Line(requests[1]), R"(POST /api/ActionRequest_v3 {"actionCodes":["A_007"]})");
    // The event with its data comes first, then the key with a count of 1.
    EXPECT_EQ(sent, R"(follow{"place":"profile","type":"button","id":"mina"} follow1)");
    EXPECT_EQ(told, "mina on ");
    EXPECT_TRUE(user->isFollowing);
}

TEST_F(FollowToggleTest, GoesBackWhenTheServiceRefuses) {
    Fail("UnFollowRequest_v3", "1");
    toggle.SetUser("mina", true);
    toggle.SetOn(false);
    // A refused request has no quest action behind it, so one is all.
    Settle(1);
    EXPECT_TRUE(toggle.isOn);
    // The user hears of it, whatever it was.
    EXPECT_EQ(canvas.ChildCount(), 1U);
    Fail("FollowRequest_v2", "31008");
    toggle.SetUser("mina", false);
    toggle.SetOn(true);
    // Requests add up within a test: the unfollow from before and this follow, both refused.
    Settle(2);
    EXPECT_FALSE(toggle.isOn);
    EXPECT_EQ(canvas.ChildCount(), 2U);
    // The events report only what the service has confirmed.
    EXPECT_EQ(told, "");
}

TEST_F(FollowToggleTest, ABlockedUserIsFollowedOnlyAfterAYes) {
    toggle.SetUser(user);
    // The first round declines and the second agrees, on the same toggle and user, so declining
    // must leave nothing behind that hinders another try.
    for (bool isConfirmed : {false, true}) {
        // Set in each round, because the answers are cleared further down.
        Fail("FollowRequest_v2", "39103");
        requests.clear();
        answered = 0;
        toggle.SetOn(true);
        Settle(1);
        auto* box = dynamic_cast<MessageBox*>(Popup::ActivePopup());
        ASSERT_TRUE(box);
        // With the refusal removed, the second follow request succeeds.
        answers.clear();
        isConfirmed ? box->OnOk() : world.Back();
        // After a yes there are four: the refused follow, the follow that ignores the block, the
        // unblocking and the quest action. After going back it stays at the one refused.
        Settle(isConfirmed ? 4 : 1);
        EXPECT_EQ(toggle.isOn, isConfirmed);
    }
    // Counted since the last clearing, so these are the requests of the second round alone.
    EXPECT_EQ(Asked("FollowRequest_v2"), 2U);
    EXPECT_EQ(Asked("UnblockUser"), 1U);
    // One line for both rounds: the declined one told nothing, and the unblocking is told before
    // the follow.
    EXPECT_EQ(told, "unblocked mina on ");
}

TEST_F(FollowToggleTest, ARecycledToggleKeepsItsNewUser) {
    toggle.SetUser(user);
    toggle.SetOn(true);
    // The toggle goes to another user while the request for the first is on its way.
    toggle.SetUser("jun", false);
    Settle(2);
    EXPECT_FALSE(toggle.isOn);
    // The answer still reaches the first user's record and the listeners, though the toggle no
    // longer shows that user.
    EXPECT_EQ(told, "mina on ");
    EXPECT_TRUE(user->isFollowing);
}

TEST_F(FollowToggleTest, BoundAnewToTheSameUserItStillSettles) {
    toggle.SetUser(user);
    toggle.SetOn(true);
    // The record still says "not following" here; the toggle must keep the tap and not fall back
    // to it.
    toggle.SetUser(user);
    Settle(2);
    EXPECT_TRUE(toggle.isOn);
    EXPECT_TRUE(toggle.User()->isFollowing);
}

TEST(UserInfoBinder, ShowsTheUserAndItsChanges) {
    engine::TestWorld world;
    QuveloUserInfo& user = QuveloUserInfo::Instance();
    user.coin = 1234567;
    user.userId = "u1";
    user.name = "Mina";
    using Type = UserInfoBinder::Type;
    auto make = [&world](Type type) -> engine::Label& {
        auto& label = world.Create().Add<engine::Label>();
        // The field is set in the function given to Add, before the step below on which the
        // components start.
        label.Object().Add<UserInfoBinder>([type](auto& binder) { binder.userField = type; });
        return label;
    };
    engine::Label& coin = make(Type::Coin);
    engine::Label& support = make(Type::SupportCode);
    engine::Label& name = make(Type::UserName);
    engine::Label& version = make(Type::AppVersion);
    engine::Label& grouped = world.Create().Add<engine::Label>();
    grouped.Object().Add<QuveloCoinBox>([&grouped](auto& box) { box.coinText = grouped; });
    world.Step();
    EXPECT_EQ(coin.text, "1234567");
    EXPECT_EQ(grouped.text, "1,234,567");
    EXPECT_EQ(version.text, "1.0.0");
    user.coin = -5;
    user.userId = "u2";
    user.name = "Jun";
    world.Step();
    // In order: plain coins, grouped coins, support code, name. The code stays "u1" although the
    // id is now "u2", since it is written once; -5 has no digits to group.
    EXPECT_EQ(coin.text + grouped.text + support.text + name.text, "-5-5u1Jun");
}

}  // namespace
