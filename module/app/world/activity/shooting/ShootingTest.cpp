/*
 * Plays the shooting range against a fake server, in a world whose time the tests move on. The
 * fixture puts the user at the booth; then Start and Fire act as the user, while Tell, Answer and
 * Lose act as the room and the server. Asked hands out the calls made since it was last read, so a
 * bare Asked() drops what came before. The last test needs none of this and checks ShootingScore
 * alone.
 */
#include "module/app/world/activity/shooting/Shooting.h"

#include "engine/base/Preferences.h"
#include "engine/device/Input.h"
#include "engine/graphics/Camera.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/activity/shooting/ShootingScore.h"
#include "module/app/world/activity/shooting/WorldShootingController.h"
#include "module/app/world/activity/shooting/WorldShootingResultPopup.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/movement/CharacterSeat.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/testing/ActivityTest.h"

namespace QuveloWorld {
namespace {

using Lines = std::vector<std::string>;
using UI = WorldShootingContollerUI;

constexpr const char* tutorial = "world.shooting.tutorial";

/// Remembers whose ranking has changed.
class Boards : public WorldFeature, public IRankingBoards {
public:
    void RefreshRoomRanking(IRankings& game) override { refreshed = &game; }
    void RefreshWorldRanking() override {}
    IRankings* refreshed = nullptr;
};

class ShootingTest : public ActivityTest<Shooting> {
protected:
    ShootingTest() {
        Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        world.Create("Camera").Add<engine::Camera>();
        engine::Scenes::Find("Camera")->Add<ThirdPersonCamera>();
        range = Place("Range");
        // 1 stands for a tutorial already read; otherwise the first presses would turn its pages
        // instead of firing.
        engine::Preferences::SetInt(tutorial, 1);
        Begin();
        Come("me");
        Come("ann", {9, 0, 0});
        Walk("me", Booth().Object().Position());
        Asked();
    }
    WorldShootingObjectArea& Booth() const { return *range->GetBelow<WorldShootingObjectArea>(); }
    // Any kind but the first two is sent as an exit, so a new kind needs a branch of its own.
    void Tell(qwpb::EventType kind, const std::string& user, int64_t score = 0) {
        qwpb::DivisionEvent event;
        event.set_eventtype(kind);
        event.set_sender(user);
        const std::string booth = "/Range/Booth";
        if (kind == qwpb::ET_SetShootingRange) {
            event.mutable_setshootingrange()->set_objectid(booth);
        } else if (kind == qwpb::ET_Shot) {
            event.mutable_shooting()->set_objectid(booth);
            event.mutable_shooting()->set_score(score);
        } else {
            event.mutable_exitshooting()->set_objectid(booth);
            event.mutable_exitshooting()->set_nickname(user);
            event.mutable_exitshooting()->set_score(score);
        }
        Push(event);
    }
    // The room's event in the middle is what lets the user in. Prepare then looks for costumes
    // that never come, hence the second long run.
    void Start() {
        ASSERT_TRUE(Tap(Booth().Object()));
        world.Run(silence);
        ASSERT_EQ(Asked(), Lines{"SetShootingRange"});
        Tell(qwpb::ET_SetShootingRange, "me");
        world.Run(silence);
    }
    /// With a finger that rests long enough to aim.
    void Fire(double seconds = 0.5) {
        // The press must outlast the setting's zoom delay and then the zoom, which takes up to
        // 0.25 seconds more. Letting go is what fires.
        engine::Input::Press(1, {300, 300});
        world.Run(seconds);
        engine::Input::Release(1);
        world.Run(0.1);
    }
    void Answer(int left, int64_t score = 0) {
        qwpb::ResShooting answer;
        answer.set_remain_shooting_coin(left);
        answer.set_score(score);
        answer.set_total_score(score + 100);
        Reply(answer);
    }

    /// The catalogue says nothing: then the user has no costumes.
    static constexpr double silence = 3.5;
    engine::Ref<engine::SceneObject> range;
    // Made before the constructor's body, so it is in the scene when Begin runs.
    Boards& boards = scene.Add<Boards>();
};

TEST_F(ShootingTest, TheRoomsBoardIsToldWhenSomebodyLeavesTheRange) {
    Tell(qwpb::ET_SetShootingRange, "ann");
    Tell(qwpb::ET_ExitShootingRange, "ann", 40);
    EXPECT_EQ(boards.refreshed, feature);
}

TEST_F(ShootingTest, AFingerThatRestsAimsAndFiresOnceUntilTheServerHasAnswered) {
    Start();
    EXPECT_TRUE(WorldFlags::Is(isShooting));
    Fire(0.05);
    EXPECT_EQ(Asked(), Lines()) << "too short to aim";
    Fire();
    EXPECT_EQ(Asked(), Lines{"Shooting"});
    Fire();
    EXPECT_EQ(Asked(), Lines()) << "the last one isn't over";
    int64_t points = server.Last(QWorld::Shooting).shotscore();
    // From 80 points on the shot counts as perfect and is free, leaving ten of ten; below that
    // nine are left. Another number would make Correct log a difference.
    Answer(points >= 80 ? 10 : 9, points);
    // Longer than the hit stays on show; GoOn allows the next press only after that.
    world.Run(1.5);
    Fire();
    EXPECT_EQ(Asked(), Lines{"Shooting"});
    // The answer is lost, but the room was told of it.
    Tell(qwpb::ET_Shot, "me", points + 30);
    // The room's event stands in for the lost answer: the shot isn't asked for again, and the next
    // one can be fired.
    Lose();
    world.Run(2.5);
    Fire();
    EXPECT_EQ(Asked(), Lines{"Shooting"});
    // Nobody has heard of this one: once more, and then it ends with the points so far.
    Lose();
    EXPECT_EQ(Asked(), Lines{"Shooting"});
    Lose();
    world.Run(3);
    auto* popup = WorldBasePopup::FindActive<WorldShootingResultPopup>();
    ASSERT_TRUE(popup);
    Asked();
    popup->OnCancel();
    world.Run(1);
    EXPECT_EQ(Asked(), Lines{"ExitShootingRange"});
    Tell(qwpb::ET_ExitShootingRange, "me", 40);
    EXPECT_FALSE(Activity::Mine());
    EXPECT_FALSE(WorldFlags::Is(isShooting));
    // The board takes the score of the exit event, 40 here, whatever the game itself had counted.
    EXPECT_EQ(Booth().highScore(), 40);
    EXPECT_EQ(Booth().displayName->text, "me");
}

TEST_F(ShootingTest, WhoHasNeverShotReadsHowBeforeHeCan) {
    engine::Preferences::SetInt(tutorial, 0);
    Start();
    // Two pages, and their end.
    for (int i = 0; i < 3; ++i) {
        // Each press turns one page. The third brings the end, which is what makes Prepare's
        // handler allow a shot.
        Fire(1);
        EXPECT_EQ(Asked(), Lines());
        world.Run(1);
    }
    Fire();
    EXPECT_EQ(Asked(), Lines{"Shooting"});
}

TEST_F(ShootingTest, AnAimInTheMiddleOfATargetHitsIt) {
    // Without places to start from, the aim begins on the target's middle. The sway may still draw
    // it off, so no more than a score above 50 is expected.
    Booth().setting->listInitAimPosition.clear();
    Start();
    Fire();
    EXPECT_GT(server.Last(QWorld::Shooting).shotscore(), 50);
    auto& targets = Booth().listTarget;
    EXPECT_EQ(std::ranges::count_if(targets, [](const auto& each) { return each->isDamaged(); }),
              1);
}

TEST_F(ShootingTest, BesideTheDiscNothingIsHit) {
    // On a square box, 0.9 of the half size both ways is inside the box but about 1.27 half widths
    // from its middle: the ray meets the collider, and IsTarget turns it down.
    engine::Vector2 half = engine::Vector2(Booth().listTarget.front()->collider_target->size) / 2.F;
    Booth().setting->listInitAimPosition = {{0.9F * half.x, 0.9F * half.y, 0}};
    Start();
    Fire();
    EXPECT_EQ(server.Last(QWorld::Shooting).shotscore(), 0);
    for (const auto& target : Booth().listTarget) EXPECT_FALSE(target->isDamaged());
}

TEST_F(ShootingTest, AfterTheLastShotAnotherGameBeginsOrTheUserLeaves) {
    Start();
    Fire();
    int64_t points = server.Last(QWorld::Shooting).shotscore();
    // No shots left ends the game although the local count has more, as the server's number wins.
    Answer(0, points);
    world.Run(5);
    auto* popup = WorldBasePopup::FindActive<WorldShootingResultPopup>();
    ASSERT_TRUE(popup);
    Asked();
    popup->OnConfirm();
    world.Run(silence);
    EXPECT_EQ(Asked(), Lines{"ReTryShooting"});
    Reply(qwpb::ResReTryShooting());
    world.Run(silence);
    EXPECT_EQ(engine::Scenes::First<UI>()->text_shot->text, "10");
    Fire();
    EXPECT_EQ(Asked(), Lines{"Shooting"});
}

TEST_F(ShootingTest, WhoLosesTheScreenLeaves) {
    Start();
    // The game can't be played without its screen, so closing that from outside has to end the
    // stay too.
    WorldPopupUIController::Instance()->CloseAll();
    world.Run(1);
    EXPECT_EQ(Asked(), Lines{"ExitShootingRange"});
}

TEST_F(ShootingTest, WhoWantsOutIsAskedFirst) {
    Start();
    // Staying comes first, because the game must still be running for the second round.
    for (bool leaves : {false, true}) {
        feature->AskToLeave();
        // Asking twice must leave one question; a second would still be found after the first is
        // closed.
        feature->AskToLeave();
        world.Run(0.5);
        auto* question = WorldBasePopup::FindActive<WorldSystemPopup>();
        ASSERT_TRUE(question);
        leaves ? question->OnConfirm() : question->OnCancel();
        world.Run(1);
        EXPECT_EQ(Asked(), leaves ? Lines{"ExitShootingRange"} : Lines());
        EXPECT_FALSE(WorldBasePopup::FindActive<WorldSystemPopup>());
    }
}

TEST_F(ShootingTest, TheAnswerToAShotDoesntKeepWhoIsLeaving) {
    Start();
    Fire();
    FakeGameServer::Call& shot = server.calls.back();
    // Taken before Leave, which makes a call of its own.
    auto answer = shot.promise;
    feature->Leave();
    answer.Give(engine::RpcReply{{}, Wire::Encode(qwpb::ResShooting())});
    world.Step();
    // No exit event has come by now; the user is let go once Patience has passed.
    world.Run(Activity::Patience + 0.1);
    EXPECT_FALSE(Activity::Mine());
    // It is a record all the same.
    Tell(qwpb::ET_ExitShootingRange, "me", 70);
    EXPECT_EQ(Booth().displayScore->text, "70");
}

TEST_F(ShootingTest, WhoWasAtItBeforeIsSeenAtItWithHisPoints) {
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_Players);
    auto& bob = *event.mutable_roomplayerlist()->add_players();
    bob.set_accountid("bob");
    bob.set_quvelometa("{}");
    bob.mutable_shootingplayer()->set_objectid("/Range/Booth");
    bob.mutable_shootingplayer()->set_score(900);
    // The room tells of him before the map is there.
    DestroyNow(*range);
    Push(event);
    // With the booth gone, the place and the latest points have to be kept, 1200 in place of 900,
    // until OnAvatar can seat him.
    Tell(qwpb::ET_Shot, "bob", 1200);
    range = Place("Range");
    feature->OnAvatar(*WorldPlayerRegistry::Get("bob"));
    EXPECT_TRUE(CharacterSeat::Of("bob"));
    EXPECT_EQ(Booth().displayScore->text, "1,200");
}

TEST_F(ShootingTest, OthersTakeTheBoothUntilTheyAreGone) {
    Tell(qwpb::ET_SetShootingRange, "ann");
    EXPECT_TRUE(CharacterSeat::Of("ann"));
    EXPECT_FALSE(Tap(Booth().Object()));
    Tell(qwpb::ET_Shot, "ann", 1200);
    EXPECT_EQ(Booth().displayScore->text, "1,200");
    // No game was finished here, so the board falls back to a high score of 0.
    Leave("ann");
    EXPECT_EQ(Booth().displayScore->text, "0");
    EXPECT_TRUE(Tap(Booth().Object()));
}

// --- The points ------------------------------------------------------------------------------------

TEST(ShootingScore, AChainOfPerfectShotsGrowsIsFreeAndEndsWithTheHighestScore) {
    using Judgement = ShootingScore::Judgement;
    engine::TestWorld world;
    auto setting = engine::Make<WorldShootingObjectSetting>();
    setting->shot_cnt = 3;
    ShootingScore score(*setting, {});
    for (int64_t expected : {100, 200, 300, 400}) {
        ShootingScore::Shot shot = score.Hit(0, 1);
        EXPECT_EQ(shot.score, expected);
        EXPECT_EQ(score.ShotsLeft(), 3);
    }
    ShootingScore::Shot last = score.Hit(0, 1);
    EXPECT_EQ(last.score, 2000);
    EXPECT_EQ(last.chain, 0);
    EXPECT_EQ(score.ShotsLeft(), 2);
    EXPECT_EQ(score.Hit(0.2F, 1).judgement, Judgement::Nice);
    ShootingScore::Shot edge = score.Hit(0.5F, 1);
    EXPECT_EQ(edge.score, 0);
    EXPECT_EQ(edge.judgement, Judgement::Miss);
    // Seven hits, the one without points included: 7 * 7 gives 49 percent at a coefficient of 1.
    EXPECT_EQ(score.MovingChance(), 49);
}

}  // namespace
}  // namespace QuveloWorld
