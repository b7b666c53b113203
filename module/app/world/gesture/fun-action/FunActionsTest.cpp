/*
 * Checks the shows of a room against a fake server and log. Play stands for the user and Hear for
 * a broadcast from somebody else; Told reads back what was sent, and the log's lines show which
 * shows reached their point. The times given to world.Run are chosen around the length of the
 * shows, so changing a duration there can break a test here.
 */
#include "module/app/world/gesture/fun-action/FunActions.h"

#include "module/app/room-common/IChatLog.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/events/BroadcastEvent.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/chat/PrivateChat.h"
#include "module/app/world/room/IOneToOne.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

using Lines = std::vector<std::string>;

// Keeps system lines only, the type that Tell writes.
class FakeLog : public WorldFeature, public IChatLog {
public:
    Lines lines;

    void AddMessage(WorldChatLog line) override {
        if (line.type == WorldChatLog::Type::System) lines.push_back(line.message);
    }
};

class FunActionsTest : public WorldTest {
protected:
    FunActionsTest() { scene.Add<FunActions>(); }

    /// What the user has told the others, by name.
    Lines Told() const {
        Lines told;
        for (const auto& call : server.calls) {
            if (call.path != QCommon::Broadcast.path) continue;
            // Item 1 is the name, which Add writes first after the key.
            told.push_back(Wire::Decode<qwpb::Broadcasts>(call.request)->items(1).svalue());
        }
        return told;
    }
    void Hear(const std::string& name, int value, const std::string& sender = "ann") {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Broadcast);
        event.set_sender(sender);
        *event.mutable_broadcastdata() =
            DataBuilder("FUNACTION").AddString(name).AddInt(value).Message();
        Push(event);
    }

    FakeLog& log = scene.Add<FakeLog>();
};

TEST_F(FunActionsTest, ABombThatTicksCannotBePutOut) {
    Begin();
    Come("me");
    FunActions::Play("COUNTBOMB3");
    FunActions::Play("SLOT1");
    FunActions::Play("unknown");
    EXPECT_EQ(Told(), Lines{"COUNTBOMB3"});
    // Past the 3 seconds of counting, so the line is there. The object stays 3 more and is gone
    // after the next run, which lets SLOT1 through.
    world.Run(3.5);
    EXPECT_EQ(log.lines.size(), 1U);
    world.Run(3);
    FunActions::Play("SLOT1");
    EXPECT_EQ(Told(), (Lines{"COUNTBOMB3", "SLOT1"}));
}

TEST_F(FunActionsTest, OfSeveralInASecondOthersShowTheLast) {
    Begin();
    Come("me");
    Come("ann");
    // Lets the clock pass the pause of one second, so that the first show needn't wait.
    world.Run(1);
    // -3 is dropped and 57 starts at once. SLOT1 has to wait and is replaced by the bomb, which
    // starts a second later and removes SLOT2 before its 1.92 seconds of rolling are over. So only
    // the bomb gets a line.
    Hear("SLOT2", -3);
    Hear("SLOT2", 57);
    Hear("SLOT1", 3);
    Hear("COUNTBOMB3", 0);
    world.Run(5);
    EXPECT_EQ(log.lines, Lines{"QW_ChattingLog_Play_3_System"});
    EXPECT_EQ(Told(), Lines());
}

TEST_F(FunActionsTest, ANumberIsShownByItsLastDigits) {
    Begin();
    Come("ann");
    world.Run(1);
    for (auto [told, shown] : {std::pair(9, "9"), std::pair(12, "2")}) {
        Hear("SLOT1", told);
        // One slot rolls for 0.96 seconds and stays 3 more, so after 2 the digit is settled and
        // still there. The next show is past the pause.
        world.Run(2);
        auto* slot = engine::Scenes::First<SlotObject>();
        ASSERT_TRUE(slot);
        EXPECT_EQ(slot->slots.front()->text, shown);
    }
}

TEST_F(FunActionsTest, OneSeesItFromOutsideUnlessOneLooksIntoTheOwnCamera) {
    auto& eye = world.Create("Eye");
    eye.tag = "MainCamera";
    eye.Add<engine::Camera>();
    auto& camera = eye.Add<ThirdPersonCamera>();
    Begin();
    Come("me");
    camera.ChangeCameraMode(VIEW_MODE::FPS);
    FunActions::Play("COUNTBOMB60");
    EXPECT_EQ(camera.viewMode(), VIEW_MODE::TPS);
    camera.ChangeCameraMode(VIEW_MODE::SELF);
    // The change of view is only noticed by a watcher, which needs a step to run.
    world.Step();
    EXPECT_EQ(camera.viewMode(), VIEW_MODE::SELF);
}

class FakeTalk : public WorldFeature, public IOneToOne {
public:
    void Request(const std::string&) override {}
    const std::string& Partner() const override { return partner; }
    void Quit() override {}

private:
    // Written unlike the player's id "ann", so the test also covers the comparison without letter
    // case.
    std::string partner = "Ann";
};

TEST_F(FunActionsTest, InAPrivateTalkTheTwoSeeOnlyWhatTheyPlay) {
    auto& chat = scene.Add<PrivateChat>();
    scene.Add<FakeTalk>();
    Begin();
    for (const char* user : {"me", "ann", "bob"}) Come(user);
    world.Run(1);
    auto shown = [] { return engine::Scenes::All<FunActionObject>().size(); };
    Hear("COUNTBOMB10", 0, "bob");
    EXPECT_EQ(shown(), 1U);
    WorldFlags::Set(isOneToOne, true);
    // Gives the watcher time to clear bob's bomb, which the flag alone doesn't do.
    world.Run(0.1);
    Hear("SLOT1", 7, "bob");
    EXPECT_EQ(shown(), 0U);
    Hear("SLOT1", 7);
    FunActions::Play("SLOT2");
    EXPECT_EQ(shown(), 2U);
    // Enough for both slots, which need 0.96 and 1.92 seconds. Bob's bomb was removed before its
    // 10 seconds were over, so the room's log stays empty.
    world.Run(4);
    EXPECT_EQ(chat.Lines().size(), 2U);
    EXPECT_EQ(log.lines, Lines());
}

}  // namespace
}  // namespace QuveloWorld
