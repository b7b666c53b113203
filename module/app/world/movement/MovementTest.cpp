/*
 * Plays movement through in a simulated world and checks what can be seen of it: places, states
 * and what the room is told. The fixture builds one kind of character for the user and one for
 * others; tests then steer the user by a fake joystick, push events in another user's name, or
 * call the components directly. Nothing happens until world.Run or world.Step lets time pass, so
 * the waits between steps are part of each test. GroundTest, SwimmingTest and ReachTest repeat
 * their checks with several values, and InputTest puts the real screen in place of the fake
 * joystick.
 */
#include "engine/device/Input.h"
#include "engine/device/Keyboard.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/area/zone/MovementAreas.h"
#include "module/app/world/avatar/IKController.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/gesture/Gestures.h"
#include "module/app/world/hud/WorldHud.h"
#include "module/app/world/movement/ActionEffectListener.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/movement/CharacterSeat.h"
#include "module/app/world/movement/IMoveInput.h"
#include "module/app/world/movement/JumpEffects.h"
#include "module/app/world/movement/MoveListener.h"
#include "module/app/world/movement/PlayerListeners.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/movement/QuveloWorldJoystick.h"
#include "module/app/world/movement/WorldInputController.h"
#include "module/app/world/quest/WorldQuestManager.h"
#include "module/app/world/room/IItems.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/testing/PlayerShape.h"
#include "module/app/world/testing/ReadyMap.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

using Lines = std::vector<std::string>;
using engine::Vector3;

/// Which items are at work on the user.
class FakeItems : public WorldFeature, public IItems {
public:
    // Tests write to it directly. The name that is asked for is ignored, so the items count for
    // whoever asks.
    std::vector<ActivatedItem> active;

    std::vector<ActivatedItem> GetActivatedList(std::string_view) const override { return active; }
    bool Has(std::string_view, ITEM_TYPE type) const override {
        return std::ranges::find(active, type, &ActivatedItem::type) != active.end();
    }
    engine::Event<const std::string&>& OnChanged() override { return changed_; }
    engine::Answer<> UseItem(const std::string&, const std::string&) override {
        return engine::Result<>(engine::Error::Cancelled());
    }
    void DeactivateItem(const std::string& key) override {
        // Takes the item off the list without raising the event of OnChanged; tests see the use of
        // an item by the list alone.
        std::erase_if(active, [&key](const auto& item) { return item.key == key; });
    }

private:
    engine::Event<const std::string&> changed_;
};

class MovementTest : public WorldTest {
protected:
    MovementTest() {
        auto& shelf = world.Create("Characters");
        // Switched off before the characters are built on it, so that these originals don't take
        // part in the world; they only serve as templates.
        shelf.SetActive(false);
        players->localPlayerContainer = Character<CharacterMovementController>(shelf);
        players->remotePlayerContainer = Character<MoveListener>(shelf);
    }
    template <typename Movement>
    static engine::Shared<engine::Template> Character(engine::SceneObject& shelf) {
        auto& player = engine::SceneObject::Create("Player", shelf);
        player.Add<engine::Body>().frozen = engine::Body::Rotation;
        player.Add<engine::Collider>(ShapeAsPlayer);
        player.Add<PlainContainer>();
        player.Add<AvatarMotions>();
        player.Add<QuveloStateController>();
        player.Add<JumpEffects>();
        player.Add<ActionEffectListener>();
        player.Add<Movement>();
        // An ordinary if is enough, as both components exist whatever Movement is. They carry out
        // what the room tells of somebody else, which the user's own character doesn't need.
        if (std::same_as<Movement, MoveListener>) {
            player.Add<ActionListener>();
            player.Add<ChangeStatusListener>();
        }
        return engine::Make<engine::Template>(player);
    }

    /// What the user's device has told the room since the last time.
    std::vector<qwpb::ReqMove> Told() {
        // The stream gives everything written since the start, so the part up to told_ is skipped.
        // With 12 messages in all and 9 seen before, the last 3 are returned. Tests also call this
        // without using the result, to drop what came before the part they check.
        auto all = server.Stream(QCommon::Move).Written<qwpb::ReqMove>();
        std::vector<qwpb::ReqMove> told(all.begin() + long(told_), all.end());
        told_ = all.size();
        return told;
    }
    /// What another device tells of its user.
    void Move(const std::string& user, Vector3 local, const std::string& ground = {},
              float period = 0.1F, int jumpState = 0) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Move);
        event.set_sender(user);
        // Stamped with the present time, so a single move isn't late and takes its full period.
        // Several pushed at once grow late while they wait for each other.
        event.set_ts(dispatcher->serverTime().Now());
        // Local and global place are the same here. A test that names a ground therefore gives
        // metres from that ground, and the global place is right only without one.
        qwpb::Move& move = *event.mutable_movedata();
        *move.mutable_local() = *move.mutable_global() = StreamEvent::FromVector3(local);
        move.set_ground(ground);
        move.set_period(period);
        move.set_jumpstate(jumpState);
        Push(event);
    }
    void Act(const std::string& user, const std::string& key) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Action);
        event.set_sender(user);
        event.mutable_actiondata()->set_key(key);
        Push(event);
        // Gives the event time to arrive and take effect before the test looks.
        world.Run(0.2);
    }
    FakeMoveInput& joystick = scene.Add<FakeMoveInput>();

private:
    size_t told_ = 0;
};

TEST_F(MovementTest, TheJoystickMakesTheUserWalkThenRunAndTellsTheRoomTenTimesASecond) {
    Begin();
    PlayerInfo& me = Come("me");
    world.Run(0.5);
    // Drops what was told while arriving, so that the count further down covers just the two
    // seconds of walking and running.
    Told();
    joystick.way = {0, 0.5F};
    world.Run(1);
    // Half a push for a second leads about 1.2 m ahead, a full one to the side about 3.4 m; the
    // same second thus tells walking from running.
    EXPECT_NEAR(me.object->Position().z, 1.2F, 0.1F);
    EXPECT_EQ(me.Get<QuveloStateController>()->currState(), QUVELO_STATE::WALK);
    joystick.way = {1, 0};
    world.Run(1);
    EXPECT_NEAR(me.object->Position().x, 3.4F, 0.2F);
    EXPECT_NEAR(me.object->Angles().y, 90, 1);
    EXPECT_EQ(me.Get<QuveloStateController>()->currState(), QUVELO_STATE::RUN);
    // Two runs of one second at ten messages each make 20. The margin of 3 leaves room for the
    // start and for the change of direction.
    EXPECT_NEAR(Told().size(), 20, 3);
    joystick.way = {};
    // Stopping may still be told. Only what comes after this half second has to be silence.
    world.Run(0.5);
    Told();
    world.Run(2);
    EXPECT_TRUE(Told().empty());
}

TEST_F(MovementTest, WhoLooksThroughTheOwnEyesOrIntoTheOwnCameraTurnsWithIt) {
    auto& eye = world.Create("Eye");
    eye.Add<engine::Camera>();
    auto& camera = eye.Add<ThirdPersonCamera>();
    Begin();
    PlayerInfo& me = Come("me");
    world.Run(1.2);
    camera.SetCameraRotation(60, 0);
    world.Run(0.1);
    // In the usual view the camera may turn by 60 degrees and the character keeps looking ahead.
    // This is the counterpart to the two views below.
    EXPECT_NEAR(me.object->Angles().y, 0, 0.1F);
    struct View {
        VIEW_MODE mode;
        float heading;
    };
    for (const View& view : {View{VIEW_MODE::FPS, 60}, View{VIEW_MODE::SELF, 190}}) {
        camera.ChangeCameraMode(view.mode);
        // Set again after the change of mode, so that both views start from the same 60 degrees.
        camera.SetCameraRotation(60, 0);
        world.Run(0.1);
        // The remainder makes headings that differ by whole turns equal: -170 and 190 are 360
        // apart, which leaves 0.
        EXPECT_NEAR(std::remainder(me.object->Angles().y - view.heading, 360.0F), 0, 0.1F);
    }
}

TEST_F(MovementTest, AJumpEndsOnItsFeetAndAFallNeedsASecondToFindThem) {
    Begin();
    PlayerInfo& me = Come("me");
    world.Run(1.2);
    auto& character = *me.Get<CharacterMovementController>();
    std::vector<JUMP_STATE> states;
    character.jumpStateChanged.Add(scene,
                                   [&](JUMP_STATE, JUMP_STATE now) { states.push_back(now); });
    character.TryJumpAction();
    world.Run(0.4);
    EXPECT_GT(me.object->Position().y, 0.8F);
    world.Run(1.5);
    using enum JUMP_STATE;
    // A short jump goes from JUMPING straight to NONE. LAND belongs to a fall, as the second list
    // shows.
    EXPECT_EQ(states, (std::vector{TRY_JUMP, JUMPING, NONE}));
    states.clear();
    // Set into the air without a jump, the character passes through JUMPING all the same before it
    // counts as falling. Four seconds cover the drop of 15 m, the landing and the pause after it.
    me.object->SetPosition({5, 15, 0});
    world.Run(4);
    EXPECT_EQ(states, (std::vector{JUMPING, FALL, LAND, NONE}));
    EXPECT_NEAR(me.object->Position().y, 0, 0.02F);
}

TEST_F(MovementTest, QuestsHearOfJumpsAndGestures) {
    auto& quests = scene.Add<WorldQuestManager>();
    Lines heard;
    quests.checked.Add(scene,
                       [&](const std::string& type, const std::string&) { heard.push_back(type); });
    Begin();
    auto& character = *Come("me").Get<CharacterMovementController>();
    auto& states = *Come("bob").Get<QuveloStateController>();
    world.Run(1.2);
    // Whatever arriving has raised is dropped here, and the jump is dropped again before the
    // gestures, so each list holds one part alone.
    heard.clear();
    character.TryJumpAction();
    world.Run(2);
    EXPECT_EQ(heard, (Lines{"jumpstart", "floating"}));
    heard.clear();
    states.UpdateActionState("ACTION:QW_POSE_01");
    auto& mine = *character.Object().Get<QuveloStateController>();
    // One key has a third part and the other doesn't, so both forms are covered.
    mine.UpdateActionState("ACTION:QW_POSE_01:False");
    mine.UpdateActionState("ACTION:QW_POSE_02");
    world.Run(0.1);
    EXPECT_EQ(heard, (Lines{"usegesture", "usepose", "useselfiegesture"}));
}

TEST_F(MovementTest, AParachuteOpensInAFallAndARocketIsUsedUp) {
    auto& items = scene.Add<FakeItems>();
    Begin();
    PlayerInfo& me = Come("me");
    auto& character = *me.Get<CharacterMovementController>();
    world.Run(1.2);
    items.active = {{"item_rocket", ITEM_TYPE::ROCKET_JUMP, 0, 99}};
    character.SetJumpState(JUMP_STATE::TRY_ROCKET_JUMP);
    // Eight seconds are only the upper limit; the run ends as soon as the fall begins, near the
    // highest point. That is why the height can be checked right after it.
    ASSERT_TRUE(world.RunUntil([&] { return character.IsFalling(); }, 8));
    EXPECT_GT(me.object->Position().y, 10);
    EXPECT_TRUE(items.active.empty());
    // By hand it closes, and stays closed.
    character.TryParachuteAction();
    EXPECT_EQ(character.JumpState(), JUMP_STATE::PARACHUTE);
    // From here on an item could open the parachute by itself. After the cancel the state has to
    // be FALL nevertheless, or closing by hand would be undone at once.
    items.active = {{"item_parachute", ITEM_TYPE::PARACHUTE, 0, 99}};
    character.CancelParachuteAction();
    EXPECT_EQ(character.JumpState(), JUMP_STATE::FALL);
    ASSERT_TRUE(world.RunUntil([&] { return !character.IsJumpingState(); }, 8));

    // A new fall, with the item still at work: this time the parachute opens without being asked.
    // IsFalling holds for PARACHUTE too, so the wait ends in either state.
    me.object->SetPosition({0, 40, 0});
    ASSERT_TRUE(world.RunUntil([&] { return character.IsFalling(); }, 8));
    EXPECT_EQ(character.JumpState(), JUMP_STATE::PARACHUTE);
    world.Run(1);
    // One second in, it sinks at less than 2 m/s. The next check wants more than half a metre in
    // the following second, so the character doesn't hang still either.
    EXPECT_GT(character.Velocity().y, -2);
    Vector3 before = me.object->Position();
    world.Run(1);
    EXPECT_GT(glm::distance(me.object->Position(), before), 0.5F);
}

TEST_F(MovementTest, ARocketTakesUpWhoHasLeftTheGroundMeanwhile) {
    Begin();
    auto& character = *Come("me", {0, 5, 0}).Get<CharacterMovementController>();
    // Started 5 m up, the character is in the air without ever having jumped. The rocket must not
    // insist on a ground to take off from.
    ASSERT_TRUE(world.RunUntil([&] { return character.IsJumpingState(); }, 1));
    character.SetJumpState(JUMP_STATE::TRY_ROCKET_JUMP);
    world.Run(0.1);
    EXPECT_EQ(character.JumpState(), JUMP_STATE::ROCKET_JUMPING);
}

TEST_F(MovementTest, PlatformsTakeAlongWhoHopsButNotWhereOneJumpsForPoints) {
    auto& lift = Plate("Lift", {0, 0.1F, 3}, {4, 0.2F, 4});
    Begin();
    PlayerInfo& me = Come("me", {0, 0.2F, 3});
    auto& character = *me.Get<CharacterMovementController>();
    for (bool isGame : {false, true}) {
        // Where one jumps for points the platform has to lose whoever leaves it, as otherwise it
        // would carry the player to the goal of each jump.
        WorldFlags::Set(isJumpGame, isGame);
        world.Run(1.5);
        // In the second round this also makes sure that the character has come down from the first
        // hop; otherwise a null ground afterwards would prove nothing.
        ASSERT_EQ(character.Ground(), &lift);
        character.TryJumpAction();
        world.Run(0.2);
        EXPECT_EQ(character.Ground(), isGame ? nullptr : &lift);
    }
}

TEST_F(MovementTest, AMovingPlatformCarriesEverybodyAndIsToldByItsPath) {
    auto& lift = Plate("Lift", {0, 0.1F, 3}, {2, 0.2F, 2});
    Begin();
    PlayerInfo& me = Come("me", {0, 0.3F, 3});
    PlayerInfo& bob = Come("bob", {0, 0, 0});
    world.Run(1);
    EXPECT_EQ(me.Get<CharacterMovementBase>()->Ground(), &lift);
    EXPECT_EQ(Told().back().movedata().ground(), "/Lift");
    // Half a metre beside the lift's origin, measured in metres although the lift is 2 m wide.
    Move("bob", {0.5F, 0.5F, 0}, "/Lift");
    world.Run(0.5);
    for (int i = 0; i < 60; ++i) {
        // 60 steps of 0.05 m move the lift by 3 m. The user was at 0 and ends at 3, Bob was at 0.5
        // and ends at 3.5, though neither is told anything new meanwhile.
        lift.SetPosition(lift.Position() + Vector3(0.05F, 0, 0));
        world.Step();
    }
    EXPECT_NEAR(me.object->Position().x, 3, 0.06F);
    EXPECT_NEAR(bob.object->Position().x, 3.5F, 0.06F);
}

// A ground at (10, 1, 0) by size and turn, and the local place that (12, 1, 0) has to get on it.
struct GroundCase {
    const char* name;
    Vector3 size;
    Vector3 angles;
    Vector3 local;
};
class GroundTest : public MovementTest, public testing::WithParamInterface<GroundCase> {};

TEST_P(GroundTest, EveryDeviceWorksOutTheSamePlace) {
    auto& ground = world.Create("Ground");
    ground.SetPosition({10, 1, 0});
    ground.SetLocalScale(GetParam().size);
    ground.SetAngles(GetParam().angles);
    Footing footing;
    footing.StepOn(&ground);
    Vector3 position{12, 1, 0};
    // The place is 2 m along the world's x from the origin. Untouched, that is (2, 0, 0); a ground
    // of size 1 turned by 90 degrees looks along x, so it is 2 ahead, (0, 0, 2); a ground of
    // another size keeps the world's axes and gives (2, 0, 0) in spite of its turn.
    EXPECT_LT(glm::distance(footing.ToLocal(position), GetParam().local), 0.001F);
    EXPECT_LT(glm::distance(footing.ToWorld(GetParam().local), position), 0.001F);
    // From then on it turns with its ground.
    ground.SetAngles(GetParam().angles + Vector3(0, 90, 0));
    // Another quarter turn about y takes 2 m along x to 2 m against z, so the point lies at (10,
    // 1, -2) in all three cases.
    EXPECT_LT(glm::distance(footing.ToWorld(GetParam().local), Vector3(10, 1, -2)), 0.001F);
}

INSTANTIATE_TEST_SUITE_P(Sizes, GroundTest,
                         testing::Values(GroundCase{"Usual", {1, 1, 1}, {0, 0, 0}, {2, 0, 0}},
                                         GroundCase{"Turned", {1, 1, 1}, {0, 90, 0}, {0, 0, 2}},
                                         GroundCase{"Large", {4, 1, 2}, {0, 90, 0}, {2, 0, 0}}),
                         [](const auto& param) { return std::string(param.param.name); });

TEST_F(MovementTest, WhatACharacterCarriesItselfIsNoGround) {
    Begin();
    PlayerInfo& me = Come("me");
    PlayerInfo& bob = Come("bob", {2, 0, 0});
    // A child of the user's own object: it moves whenever the user does, so standing on it would
    // push the user on without end.
    auto& car = engine::SceneObject::Create("Car", *me.object);
    auto& mine = *me.Get<CharacterMovementBase>();
    engine::SceneObject* former = mine.Ground();
    mine.SetGround(&car);
    EXPECT_EQ(mine.Ground(), former);
    bob.Get<CharacterMovementBase>()->SetGround(&car);
    // Bob now stands on the car that the user carries. Stepping on Bob would close a circle in
    // which both carry each other, so this is refused although Bob isn't below the user in the
    // scene.
    mine.SetGround(bob.object.Get());
    EXPECT_EQ(mine.Ground(), former);
}

TEST_F(MovementTest, OthersAreInTheWayButNotWhereOneJumpsForPoints) {
    Begin();
    PlayerInfo& me = Come("me");
    Come("bob", {0, 0, 2});
    for (bool isGame : {false, true}) {
        WorldFlags::Set(isJumpGame, isGame);
        // Both rounds start from the same place, with Bob 2 m ahead. A second of running would
        // lead past him if he weren't in the way.
        me.object->SetPosition({0, 0, 0});
        joystick.way = {0, 1};
        world.Run(1);
        EXPECT_EQ(me.object->Position().z > 2, isGame);
        joystick.way = {};
        world.Run(0.2);
    }
}

TEST_F(MovementTest, AnotherPlayerGoesTheWayThatWasToldAndCatchesUp) {
    Begin();
    PlayerInfo& bob = Come("bob");
    Move("bob", {1, 0, 0}, "", 1);
    world.Run(0.6);
    // After 0.6 s of a way of one second it should be a little past the middle. The margin allows
    // for the wait until the first sample is fetched.
    EXPECT_NEAR(bob.object->Position().x, 0.5F, 0.15F);
    world.Run(1);
    EXPECT_NEAR(bob.object->Position().x, 1, 0.001F);
    // Eight ways of 0.4 s would take 3.2 s, but only 2 are given. The first takes its full time,
    // the next is about 0.4 s late and is halved, and once the delay passes 0.6 s the rest take no
    // time at all.
    for (int i = 2; i <= 9; ++i) Move("bob", {float(i), 0, 0}, "", 0.4F);
    world.Run(2);
    EXPECT_NEAR(bob.object->Position().x, 9, 0.001F);
}

TEST_F(MovementTest, WhoTakesItsOwnPictureHoldsTheCameraAsHighAsItTells) {
    Begin();
    PlayerInfo& bob = Come("bob");
    auto camera = [&bob] { return bob.object->Child("SelfieCamera"); };
    auto change = [this](qwpb::RoomPlayer_Busy status) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_ChangeStatus);
        event.set_sender("bob");
        event.set_busystatus(status);
        Push(event);
    };
    // The status alone brings the camera into the hand; no angle has been told yet.
    change(qwpb::RoomPlayer_Busy_B_Selfie);
    ASSERT_TRUE(camera());
    EXPECT_EQ(bob.Get<IKController>()->cameraGripOn.Get(), camera());
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_Move);
    event.set_sender("bob");
    event.mutable_movedata()->set_cameraangle(40);
    Push(event);
    world.Run(1);
    // The told 40 becomes 40 / 80 + 1 = 1.5, which is the height of the camera here.
    EXPECT_NEAR(camera()->LocalPosition().y, 1.5F, 0.01F);
    change(qwpb::RoomPlayer_Busy_B_Idle);
    EXPECT_FALSE(camera());
}

TEST_F(MovementTest, WhatOthersSendOutOfTheOrdinaryChangesNothing) {
    Begin();
    PlayerInfo& bob = Come("bob");
    // A period of 1e9 s is cut to 2 s, the unknown jump state is passed over, and for a path that
    // is no ground of the map the global place counts.
    Move("bob", {1, 0, 0}, "/World", 1e9F, 12345);
    // Just longer than the 2 s to which the period is cut, so the way is over.
    world.Run(2.2);
    EXPECT_NEAR(bob.object->Position().x, 1, 0.001F);
    EXPECT_EQ(bob.Get<CharacterMovementBase>()->JumpState(), JUMP_STATE::NONE);
    EXPECT_EQ(bob.Get<CharacterMovementBase>()->Ground(), nullptr);
}

TEST_F(MovementTest, OthersGesturesAreSeenAndNewcomersAreToldOfMine) {
    Begin();
    auto& mine = *Come("me").Get<QuveloStateController>();
    PlayerInfo& bob = Come("bob");
    Act("bob", "ACTION:wave");
    EXPECT_EQ(bob.Get<QuveloStateController>()->currAction(), "wave");
    // Waits, drops what was told until then, and lets Bob ask. What it returns is therefore
    // nothing but the answer to that question.
    auto answers = [&] {
        world.Run(0.5);
        Told();
        Act("bob", "REQUEST_SYNC");
        Lines keys;
        for (const auto& told : Told()) {
            if (told.has_actiondata()) keys.push_back(told.actiondata().key());
        }
        return keys;
    };
    mine.UpdateActionState("ACTION:wave");
    // The wave has ended within the half second that answers waits, so only the setting for
    // repeats is told.
    EXPECT_EQ(answers(), (Lines{"ONCE"}));
    // It is over; gestures go on from the next one on.
    mine.SetRepeatAction(true);
    EXPECT_EQ(answers(), (Lines{"REPEAT"}));
    mine.SetRepeatAction(false);
    mine.UpdateActionState("ACTION:QW_POSE_01");
    // A pose lasts, so it follows the setting, in that order.
    EXPECT_EQ(answers(), (Lines{"ONCE", "SYNC_ACTION:QW_POSE_01"}));
    mine.TryOut("ACTION:QW_POSE_02:false");
    // While something is being tried out, others hear neither of that nor of the pose held before.
    EXPECT_EQ(answers(), (Lines{"ONCE"}));
}

TEST_F(MovementTest, WhoOnlyWatchesIsToldOfMyPose) {
    Begin();
    Come("me").Get<QuveloStateController>()->UpdateActionState("ACTION:QW_POSE_01");
    Come("bob");
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_ChangePlayType);
    event.set_sender("bob");
    event.mutable_changeplaytype()->set_accountid("bob");
    // As a spectator Bob has no character to show, yet his question has to be answered like a
    // player's.
    event.mutable_changeplaytype()->set_playtype(qwcommonpb::RoomPlayType_Enum_Spectator);
    Push(event);
    // Drops the pose as it was first told, so that the list below holds only the answer.
    Told();
    Act("bob", "REQUEST_SYNC");
    Lines keys;
    for (const auto& told : Told()) {
        if (told.has_actiondata()) keys.push_back(told.actiondata().key());
    }
    EXPECT_EQ(keys, (Lines{"ONCE", "SYNC_ACTION:QW_POSE_01"}));
}

TEST_F(MovementTest, AfterABrokenLineEverybodyIsSeenInTheRightPose) {
    Begin();
    Come("me").Get<QuveloStateController>()->UpdateActionState("ACTION:QW_POSE_01");
    auto& bob = *Come("bob").Get<QuveloStateController>();
    Act("bob", "ACTION:QW_POSE_02");
    Told();
    // The list of players stands for what the room sends after the line is back. It names Bob but
    // no pose, so the pose that was known of him is given up.
    qwpb::DivisionEvent list;
    list.set_eventtype(qwpb::ET_Players);
    qwpb::RoomPlayer& listed = *list.mutable_roomplayerlist()->add_players();
    listed.set_accountid("bob");
    listed.set_quvelometa("{}");
    Push(list);
    // He may have got up meanwhile, and tells if he hasn't.
    EXPECT_EQ(bob.currState(), QUVELO_STATE::IDLE);
    // Coming a second time makes the user tell the own setting and pose anew, and then ask the
    // others for theirs. The question is what brings back a pose that Bob still holds.
    Come("me");
    Lines keys;
    for (const auto& told : Told()) {
        if (told.has_actiondata()) keys.push_back(told.actiondata().key());
    }
    EXPECT_EQ(keys, (Lines{"ONCE", "SYNC_ACTION:QW_POSE_01", "REQUEST_SYNC"}));
}

TEST_F(MovementTest, WhoComesTellsWhetherItsGesturesGoOn) {
    scene.Add<Gestures>();
    // Set before the user comes, since the setting is told on arrival. Without it the first key
    // would be ONCE.
    Gestures::SetRepeated(true);
    Begin();
    Come("me");
    std::vector<std::string> keys;
    for (const auto& told : Told()) {
        if (told.has_actiondata()) keys.push_back(told.actiondata().key());
    }
    EXPECT_EQ(keys, (Lines{"REPEAT", "REQUEST_SYNC"}));
}

TEST_F(MovementTest, NobodyPosesWhileSwimming) {
    auto wave = engine::Make<engine::Clip>();
    // Long enough that the gesture from the first event would still be playing at the last check
    // if nothing ended it.
    wave->length = 9;
    QuveloAssetCache::Set("ANI_WAVE", wave);
    // These two answers and the cache entry make the key lead to the clip. The first check proves
    // that it does, so the empty answer in the water can't come from a missing clip.
    world.shell.Answer("isNullContent", false);
    world.shell.Answer("findContentJson",
                       engine::ShellValue(R"({"id":"ANI_WAVE","path":"$ANI_WAVE"})"));
    Begin();
    PlayerInfo& bob = Come("bob");
    auto& motions = *bob.Get<AvatarMotions>();
    Act("bob", "ACTION:ANI_WAVE");
    EXPECT_EQ(motions.PlayingGesture(), "ANI_WAVE");
    bob.Get<CharacterMovementBase>()->EnterArea(scene, MOVE_AREA::WATER);
    Act("bob", "ACTION:ANI_WAVE");
    EXPECT_EQ(motions.PlayingGesture(), "");
}

TEST_F(MovementTest, OnlySoManyEffectsHitSomebodyAtOnce) {
    Begin();
    auto& hits = *Come("bob").Get<ActionEffectListener>();
    std::vector<ActionEffectListener::BoneAndOffset> place(1);
    // Refers to the list itself, so it hands out whatever the list holds at the time, including
    // the place added later.
    auto again = [&] { return place; };
    // One that is accepted; each entry below spoils a single thing in a copy of it. Bone 55 is
    // still taken, 56 and -1 are not.
    ActionEffect hit{.target = "bob", .effect = "FX_Hit", .group = "guns", .most = 1, .bone = 55};
    const std::function<void(ActionEffect&)> spoil[] = {
        [](ActionEffect& bad) { bad.bone = 56; },
        [](ActionEffect& bad) { bad.bone = -1; },
        [](ActionEffect& bad) { bad.offset.x = NAN; },
        [](ActionEffect& bad) { bad.effect = "Vehicle_Bus"; },
        [](ActionEffect& bad) { bad.effect = "../FX_Hit"; },
    };
    for (const auto& change : spoil) {
        ActionEffect bad = hit;
        change(bad);
        hits.Attach(bad);
        // Index 0 means that the first place is still free, so the spoilt effect hasn't taken it.
        EXPECT_EQ(hits.FindBone("guns", 1, place, again), 0) << bad.Key();
    }
    hits.Attach(hit);
    EXPECT_EQ(hits.FindBone("guns", 1, place, again), -1);
    // Now two would be allowed, but the only place there is has been taken. With a second place
    // the answer is its index, 1.
    EXPECT_EQ(hits.FindBone("guns", 2, place, again), -1);
    place.push_back({.bone = 3});
    EXPECT_EQ(hits.FindBone("guns", 2, place, again), 1);
    // One that can't be had frees its place.
    world.Run(6);
    // The limit is one again, which was refused while the hit counted. That a place is given shows
    // that it no longer does.
    EXPECT_EQ(hits.FindBone("guns", 1, place, again), 1);
}

TEST_F(MovementTest, AGestureIsToldOnceAndDroppedByOneWhoWalks) {
    Begin();
    PlayerInfo& me = Come("me");
    world.Run(1);
    Told();
    auto& character = *me.Get<CharacterMovementController>();
    auto& states = *me.Get<QuveloStateController>();
    character.UpdateActionKey("ACTION:QW_POSE_01");
    world.Run(0.5);
    auto told = Told();
    // Half a second holds several ticks, yet the gesture is told a single time and nothing else
    // with it, as the user stands still.
    ASSERT_EQ(told.size(), 1U);
    EXPECT_EQ(told[0].actiondata().key(), "ACTION:QW_POSE_01");
    EXPECT_EQ(character.LastActionKey(), "QW_POSE_01");
    EXPECT_EQ(states.currState(), QUVELO_STATE::ACTION);
    joystick.way = {0, 1};
    world.Run(0.3);
    EXPECT_EQ(states.currState(), QUVELO_STATE::RUN);
    character.UpdateActionKey("ACTION:QW_POSE_02");
    world.Run(0.3);
    // A key that comes while running is dropped and not kept for later, so the last one is still
    // the first pose.
    EXPECT_EQ(character.LastActionKey(), "QW_POSE_01");
}

TEST_F(MovementTest, WhoSitsGoesWithTheSeatAndGetsUpAtTheFirstFreeExit) {
    auto& chair = world.Create("Chair");
    // The exits are children of the chair and go wherever it goes, 1 m to its left and right and 2
    // m above it.
    chair.SetPosition({0, 0.5F, 5});
    auto& left = engine::SceneObject::Create("Left", chair);
    left.SetLocalPosition({-1, 2, 0});
    auto& right = engine::SceneObject::Create("Right", chair);
    right.SetLocalPosition({1, 2, 0});
    Begin();
    PlayerInfo& me = Come("me");
    Come("bob", {2, 0, 5});
    Come("carl", {4, 0, 5}).mode = qwcommonpb::RoomPlayType_Enum_Spectator;
    auto sit = [&](engine::SceneObject& stay) {
        return engine::Ref(stay.Add<CharacterSeat>([&](CharacterSeat& seat) {
            seat.user = "me";
            seat.place = chair;
            seat.exits = {left, right};
        }));
    };
    auto first = sit(world.Create("First stay"));
    auto& stay = world.Create("Stay");
    auto seat = sit(stay);
    // The second seat for the same user has ended the first, and the reference to it has become
    // null.
    EXPECT_FALSE(first);
    joystick.way = {0, 1};
    chair.SetPosition({3, 0.5F, 5});
    world.Run(0.5);
    // Compared exactly: the seat sets the place anew in each late frame, so the joystick that is
    // being pushed can't add anything.
    EXPECT_EQ(me.object->Position(), Vector3(3, 0.5F, 5));
    EXPECT_EQ(CharacterSeat::Of("me"), seat.Get());
    EXPECT_EQ(me.Get<CharacterMovementBase>()->Ground(), &chair);
    // The push doesn't move the character but is still noticed as the wish to leave the seat.
    EXPECT_TRUE(me.Get<CharacterMovementController>()->WantsToGetUp());
    joystick.way = {};
    // However high it is, nobody falls off.
    chair.SetPosition({3, 20, 5});
    world.Run(0.5);
    EXPECT_FALSE(me.Get<CharacterMovementBase>()->IsJumpingState());
    EXPECT_FALSE(me.Get<CharacterMovementController>()->WantsToGetUp());
    chair.SetPosition({3, 0.5F, 5});
    world.Step();
    // Bob stands at the left one. Who only watches is in nobody's way.
    engine::DestroyNow(stay);
    EXPECT_FALSE(me.Get<engine::Body>()->kinematic);
    // With the chair at x = 3 the exits lie at 2 and 4. Bob stands at 2, and Carl at 4 doesn't
    // count, so it is 4. From a height of 2.5 the exit leads down to the ground.
    EXPECT_NEAR(me.object->Position().x, 4, 0.001F);
    EXPECT_NEAR(me.object->Position().y, 0.01F, 0.001F);
    EXPECT_EQ(CharacterSeat::Of("me"), nullptr);
}

TEST_F(MovementTest, WhoGetsUpIsSeenMovingAsHeDoesThen) {
    Begin();
    PlayerInfo& me = Come("me");
    auto& states = *me.Get<QuveloStateController>();
    // Sits down and gets up at once by the given key, then lets the character's real movement
    // show. The key doesn't decide what is seen in the end.
    auto getUp = [&](const char* key) {
        states.UpdateActionState("ACTION:QW_AC_SIT");
        states.UpdateActionState(key);
        world.Run(0.1);
        return states.currState();
    };
    joystick.way = {0, 1};
    world.Run(0.5);
    // The key says IDLE, but the thumb is still pushing, so the user is seen running.
    EXPECT_EQ(getUp("IDLE"), QUVELO_STATE::RUN);
    joystick.way = {};
    world.Run(0.5);
    // The other way round: the key speaks of a jump while the user stands on the ground. Five
    // metres up, the same key is right.
    EXPECT_EQ(getUp("JUMP_IDLE:JUMPING"), QUVELO_STATE::IDLE);
    me.object->SetPosition({0, 5, 0});
    EXPECT_EQ(getUp("JUMP_IDLE:JUMPING"), QUVELO_STATE::JUMP_IDLE);
}

TEST_F(MovementTest, WhoComesOutOfTheShopInTheAirIsSeenBelowTheParachute) {
    Begin();
    PlayerInfo& me = Come("me");
    auto& states = *me.Get<QuveloStateController>();
    // The second round gives the same pair of states again. It would fail if the repeated state
    // were taken as already shown, although the end of the action had replaced it.
    for (int i = 0; i < 2; ++i) {
        states.UpdateMoveState(MOVE_STATE::IDLE, JUMP_STATE::PARACHUTE);
        EXPECT_EQ(me.Get<AvatarMotions>()->Number("JumpState"), float(JUMP_STATE::PARACHUTE));
        // What was tried on ends so.
        states.UpdateActionState("IDLE");
    }
}

TEST_F(MovementTest, WhoDancesStopsWhereHeTakesAPlace) {
    Begin();
    auto& states = *Come("me").Get<QuveloStateController>();
    states.UpdateActionState("ACTION:QW_POSE_01");
    // The seat names no place, so taking it is enough to end the dance, whether or not the
    // character is moved.
    world.Create("Stay").Add<CharacterSeat>([](CharacterSeat& seat) { seat.user = "me"; });
    EXPECT_EQ(states.currState(), QUVELO_STATE::IDLE);
}

TEST_F(MovementTest, WhoTriesGesturesOutGoesBackToTheOwnPose) {
    Begin();
    auto& states = *Come("me").Get<QuveloStateController>();
    states.UpdateActionState("ACTION:QW_AC_SIT");
    states.TryOut("ACTION:ANI_1:false");
    // A second trial while the first is running. What is remembered must stay the pose from before
    // both, or the end would lead back to ANI_1.
    states.TryOut("ACTION:ANI_2:false");
    states.EndTrial();
    EXPECT_EQ(states.currAction(), "QW_AC_SIT");
    // Not when he has walked away meanwhile.
    states.TryOut("ACTION:ANI_1:false");
    // Walking ends the trial's claim on the former pose, so EndTrial has nothing to bring back.
    states.UpdateMoveState(MOVE_STATE::WALK, JUMP_STATE::NONE);
    states.EndTrial();
    EXPECT_EQ(states.currState(), QUVELO_STATE::WALK);
}

TEST_F(MovementTest, WhoHasOnceSatIsStillMovedByTheRoomAlone) {
    auto& bench = world.Create("Bench");
    bench.SetPosition({0, 0, 3});
    Begin();
    PlayerInfo& me = Come("me");
    PlayerInfo& bob = Come("bob", {0, 0, 3});
    auto& stay = world.Create("Stay");
    stay.Add<CharacterSeat>([&](CharacterSeat& seat) {
        seat.user = "bob";
        seat.place = bench;
    });
    world.Run(0.5);
    // There is no exit, so Bob stays at the bench. What matters is how his body is left behind: it
    // must still not yield when somebody runs into it.
    engine::DestroyNow(stay);
    world.Run(0.2);
    // Read after he has got up, so that getting up itself doesn't count as being pushed.
    Vector3 place = bob.object->Position();
    joystick.way = {0, 1};
    world.Run(3);
    EXPECT_EQ(bob.object->Position(), place);
    // The user has run towards Bob for 3 s and is still before him, so he is in the way as well as
    // unmoved.
    EXPECT_LT(me.object->Position().z, place.z);
}

/// Water from 4 metres below the ground up to its edge, beside another basin.
class SwimmingTest : public MovementTest, public testing::WithParamInterface<int> {
protected:
    SwimmingTest() {
        // Its upper side is at -5 + 0.5 = -4.5. Each water is 4.5 high around -2.25 and so reaches
        // from there up to 0.
        Plate("Bottom", {0, -5, 0}, {40, 1, 40});
        // The usual floor would close the water off at the top.
        engine::DestroyNow(*engine::Scenes::Find("Floor"));
        for (float side : {-1.0F, 1.0F}) {
            auto& water = world.Create("Water");
            // Six metres wide around -3 and 3, the two meet at x = 0 without a gap, and a swimmer
            // crosses from one to the other there.
            water.SetPosition({side * 3, -2.25F, 0});
            water.Add<engine::Collider>([](engine::Collider& shape) { shape.size = {6, 4.5F, 6}; });
            water.Add<FloatingArea>();
        }
    }
};

TEST_P(SwimmingTest, OneFloatsInAnyDepthAndFromOneWaterIntoTheNext) {
    Begin();
    PlayerInfo& me = Come("me", {-3, -1, 0});
    auto run = [&](double seconds) {
        // The parameter is the number of frames per second. At 7, a run of 1.3 s makes 9 steps of
        // about 0.14 s.
        for (int i = 0; i < int(seconds * GetParam()); ++i) world.Step(1.0 / GetParam());
    };
    auto floats = [&] {
        // Both start beyond the range that is expected, so that the first steps replace them.
        float lowest = 0;
        float highest = -9;
        for (int i = 0; i < 3 * GetParam(); ++i) {
            world.Step(1.0 / GetParam());
            lowest = std::min(lowest, me.object->Position().y);
            highest = std::max(highest, me.object->Position().y);
        }
        EXPECT_GT(lowest, -1.1F);
        EXPECT_LT(highest, -0.4F);
        // Bobbing is allowed within 0.4 m. A swimmer that long frames drive up and down more and
        // more would leave this range.
        EXPECT_LT(highest - lowest, 0.4F);
    };
    // Time to settle after the start at 1 m below the edge.
    run(6);
    floats();
    joystick.way = {1, 0};
    run(1.3);
    joystick.way = {};
    run(1);
    // More than half a metre past the border, so the second check of floating takes place in the
    // other water.
    EXPECT_GT(me.object->Position().x, 0.5F);
    floats();
}

TEST_P(SwimmingTest, ASeaNeedsNoBottom) {
    scene.Add<ReadyMap>();
    engine::DestroyNow(*engine::Scenes::Find("Bottom"));
    Begin();
    PlayerInfo& me = Come("me", {-3, -1, 0});
    // Twelve seconds above nothing. If the missing ground led to the character being put somewhere
    // else, its x would show it.
    for (int i = 0; i < 12 * GetParam(); ++i) world.Step(1.0 / GetParam());
    EXPECT_NEAR(me.object->Position().x, -3, 0.1F);
}

TEST_P(SwimmingTest, HeadAndArmsStayBeforeAThinWallButOneClimbsOutOverALowEdge) {
    Begin();
    PlayerInfo& me = Come("me", {-3, -1, 0});
    for (float top : {2.0F, 0.1F}) {
        // The centre is 2 m below the upper edge, so the wall of 4 m ends at the given height:
        // first 2 m above the water, then 0.1 m. It is 12 m long and can't be passed at the side
        // within the basin.
        auto& wall = Plate("Wall", {0, top - 2, 0}, {0.1F, 4, 12});
        me.object->SetPosition({-3, -1, 0});
        joystick.way = {1, 0};
        for (int i = 0; i < 4 * GetParam(); ++i) world.Step(1.0 / GetParam());
        float x = me.object->Position().x;
        // Before the high wall the middle of the body stays more than half a metre away, though
        // the wall is only 0.1 m thick. The low one must not hold it there.
        EXPECT_EQ(x < -0.5F, top > 1) << x;
        engine::DestroyNow(wall);
    }
}

// Long steps of 1/7 s are where buoyancy and thin walls go wrong first; 30 and 60 are usual rates.
INSTANTIATE_TEST_SUITE_P(Frames, SwimmingTest, testing::Values(7, 30, 60));

/// What `docs/maps.md` says of a body.
struct Leap {
    /// Metres, to a plate so much higher.
    float gap;
    // Metres by which the far plate's upper side lies above the near one's; 0 for the same height.
    float rise;
    bool jumps;
    bool arrives;
};
class ReachTest : public MovementTest, public testing::WithParamInterface<Leap> {};

TEST_P(ReachTest, ABodyGetsSoFarAndNoFarther) {
    const Leap& leap = GetParam();
    Begin();
    constexpr float high = 3;
    // Its upper side is at 3 and it ends at z = 2. The other begins at z = 2 + gap, with its upper
    // side at 3 + rise.
    Plate("From", {0, high - 0.5F, 0}, {2, 1, 4});
    Plate("To", {0, high - 0.5F + leap.rise, 4 + leap.gap}, {2, 1, 4});
    auto& me = *Come("me", {0, high, -1}).Get<CharacterMovementController>();
    world.Run(0.3);
    joystick.way = {0, 1};
    // 0.15 m before the end of the plate: as late as possible, so that the whole jump counts for
    // the gap.
    constexpr float edge = 1.85F;
    world.RunUntil([&] { return me.Object().Position().z > edge; }, 2);
    if (leap.jumps) me.TryJumpAction();
    world.Run(1.2);
    // Who doesn't arrive has fallen into the gap or stands before the step, in both cases lower
    // than this. For a step of 0.2 m the limit is 3.15, and whoever is stopped there is still at
    // 3.
    EXPECT_EQ(me.Object().Position().y > high + leap.rise - 0.05F, leap.arrives)
        << me.Object().Position().y << " " << me.Object().Position().z;
}

// The pairs enclose the limits: a step of 0.12 m is walked up and one of 0.2 m isn't, a jump
// reaches 0.9 m up but not 1.2, and 2.3 m across but not 3.1. The last two join height and width.
// Changed speed or jump force shows here first.
INSTANTIATE_TEST_SUITE_P(Leaps, ReachTest,
                         testing::Values(Leap{0, 0.12F, false, true}, Leap{0, 0.2F, false, false},
                                         Leap{0.3F, 0.9F, true, true},
                                         Leap{0.3F, 1.2F, true, false}, Leap{2.3F, 0, true, true},
                                         Leap{3.1F, 0, true, false}, Leap{1.9F, 0.5F, true, true},
                                         Leap{1.6F, 0.75F, true, true}));

TEST_F(MovementTest, UnknownActionKeysChangeNothing) {
    Begin();
    auto& states = *Come("bob").Get<QuveloStateController>();
    states.UpdateActionState("ACTION:wave");
    // Besides nonsense there are keys that are nearly right: a known word without its second part,
    // or with one that doesn't exist.
    for (const char* key : {"", ":", "7", "FLY", "COMBINE_ACTION:hug", "SYNC_ACTION",
                            "JUMP_IDLE:UP", "SYNC_ACTION:wave"}) {
        states.UpdateActionState(key);
        EXPECT_EQ(states.currAction(), "wave") << key;
        EXPECT_EQ(states.currState(), QUVELO_STATE::ACTION) << key;
    }
}

/// The thumbs on the real screen.
class InputTest : public MovementTest {
protected:
    InputTest() {
        // The fixture has already put the fake into the scene. It has to go before the world
        // begins, so that the real controller is the one that steers.
        engine::DestroyNow(joystick);
        screen = engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        scene.Add<WorldHud>();
        Begin();
        me = Come("me").object;
        world.Run(0.5);
    }
    static engine::Vector2 MiddleOf(const engine::SceneObject& object) {
        // The rectangle is in the object's own coordinates, so its middle has to be turned into a
        // point of the screen before it can be touched.
        engine::Rect rect = engine::UiRect::Find(object)->Local();
        return engine::Vector2(
            object.PointToWorld({rect.x + rect.width / 2, rect.y + rect.height / 2, 0}));
    }
    /// How far the user comes while the thumb is dragged so far from the joystick's middle.
    Vector3 Steer(engine::Vector2 way) {
        Vector3 before = me->Position();
        engine::Vector2 from = MiddleOf(*screen->Child("Hud/BottomLeft/Joystick"));
        world.Drag(from, from + way, 1);
        // Measured at the end of the drag. The half second after it lets the character come to
        // rest, so that the next call starts from standing.
        Vector3 walked = me->Position() - before;
        world.Run(0.5);
        return walked;
    }

    WorldInputController& input = scene.Add<WorldInputController>();
    engine::Ref<engine::SceneObject> screen;
    engine::Ref<engine::SceneObject> me;
};

TEST_F(InputTest, TheThumbSteersUntilItLeavesOrTheJoystickIsBlocked) {
    Vector3 ahead = Steer({0, 80});
    EXPECT_GT(ahead.z, 0.3F);
    EXPECT_NEAR(ahead.x, 0, 0.05F);
    EXPECT_LT(Steer({-80, 0}).x, -0.3F);
    // The thumb has been lifted at the end of the drag, so nothing of the last direction may
    // remain.
    EXPECT_EQ(input.JoystickDirection(), engine::Vector2(0, 0));
    {
        engine::Scope panel;
        input.Block(panel);
        input.Block(input);
        // Takes back only the block of that one owner. The panel still blocks, so the thumb moves
        // nobody until the panel's scope ends.
        input.Block(input, false);
        EXPECT_NEAR(glm::length(Steer({0, 80})), 0, 0.05F);
    }
    EXPECT_GT(Steer({0, 80}).z, 0.3F);
}

TEST_F(InputTest, TheJoystickPointsNoFartherThanItsRing) {
    auto& stick = *screen->Child("Hud/BottomLeft/Joystick")->Get<QuveloWorldJoystick>();
    // Five long, so it is shortened to (0.6, 0.8). The handle goes up by 0.8 of half the ring's
    // width.
    stick.SetInput({3, 4});
    EXPECT_NEAR(input.JoystickDirection().x, 0.6F, 1e-5F);
    EXPECT_NEAR(stick.handle->Position().y, 0.8F * stick.base->Width() / 2, 1e-3F);
}

TEST_F(InputTest, MapsTakeWaysAwayAndStillHearWhereTheThumbPushes) {
    input.isVPadUp = engine::Make<BoolVariable>();
    input.isVPadRight = engine::Make<BoolVariable>();
    input.isVPadLeft = engine::Make<BoolVariable>();
    auto& stick = *screen->Child("Hud/BottomLeft/Joystick")->Get<QuveloWorldJoystick>();
    constexpr int32_t up = 273, left = 276, space = 32;
    // The space key stands for no direction and must not disturb the others.
    for (int32_t key : {up, left, space}) input.DisableDirection(key, true);
    stick.SetInput({0.6F, 0.8F});
    world.Step();
    // Up is taken away, so y becomes 0. Left is taken away too, but the thumb pushes right, and x
    // stays 0.6 without being lengthened to 1.
    EXPECT_EQ(input.JoystickDirection(), engine::Vector2(0.6F, 0));
    // The variables tell where the thumb pushes, not where it leads: up is true although it is
    // disabled.
    EXPECT_TRUE(input.isVPadUp->value());
    EXPECT_TRUE(input.isVPadRight->value());
    EXPECT_FALSE(input.isVPadLeft->value());
    input.DisableDirection(up, false);
    EXPECT_EQ(input.JoystickDirection(), engine::Vector2(0.6F, 0.8F));
    input.ResetInput();
    EXPECT_EQ(stick.handle->Position(), engine::Vector2(0, 0));
}

TEST_F(InputTest, TheJoystickComesToTheThumbUnlessItIsFixed) {
    auto& stick = *screen->Child("Hud/BottomLeft/Joystick")->Get<QuveloWorldJoystick>();
    engine::Vector2 home = stick.base->Position();
    engine::Vector2 beside = MiddleOf(stick.Object()) + engine::Vector2(60, -40);
    for (bool isFixed : {true, false}) {
        input.ChangeFixed(isFixed);
        stick.OnPress({.position = {beside}});
        EXPECT_EQ(stick.base->Position() == home, isFixed);
        // On a fixed joystick a finger beside the middle already gives a direction. Otherwise the
        // ring comes to the finger, which is then in its middle and gives none.
        EXPECT_EQ(glm::length(stick.Direction()) > 0.1F, isFixed);
        stick.OnRelease({.position = {beside}});
        EXPECT_EQ(stick.base->Position(), home);
    }
}

TEST_F(InputTest, BesideTheRingAFingerGetsTheIconsOfTheWorld) {
    auto& stick = *screen->Child("Hud/BottomLeft/Joystick")->Get<QuveloWorldJoystick>();
    engine::Rect area = engine::UiRect::Find(stick.Object())->Box();
    // Inside the joystick's area, 20 from its edge, but outside the ring.
    engine::Vector2 above(area.x + area.width / 2, area.y + area.height - 20);
    auto& canvas = world.Create("Behind");
    // Drawn behind the screen, so the icon gets a touch only if the joystick lets it through.
    canvas.Add<engine::Canvas>([](engine::Canvas& behind) { behind.order = -1; });
    auto& icon = engine::SceneObject::Create("Icon", canvas);
    auto& place = engine::UiRect::Of(icon);
    place.Fill();
    icon.Add<engine::Picture>();
    int taps = 0;
    icon.Add<engine::Button>().clicked.Add(icon, [&taps] { ++taps; });
    world.Step();
    Vector3 before = me->Position();
    world.Touch(above);
    EXPECT_EQ(taps, 1);
    world.Touch(MiddleOf(stick.base->Object()));
    // The touch on the ring stays with the joystick, so the count doesn't rise.
    EXPECT_EQ(taps, 1);
    EXPECT_EQ(me->Position(), before);
}

TEST_F(InputTest, ArrowKeysSteerAsAThumbDoesWhileTheJoystickIsThere) {
    auto& stick = *screen->Child("Hud/BottomLeft/Joystick")->Get<QuveloWorldJoystick>();
    auto direction = [&] {
        world.Step();
        return stick.Direction();
    };
    engine::Input::Steer({0, 1});
    EXPECT_EQ(direction(), engine::Vector2(0, 1));
    stick.SetInput({1, 0});
    // Thumb and arrow key add up to (1, 1), which is shortened to length 1: about 0.71 each way.
    EXPECT_NEAR(direction().x, std::sqrt(0.5F), 1e-5F);
    // Takes away the thumb's part only; the arrow is still held down, as the check after closing
    // the keyboard shows.
    stick.ResetInput();
    engine::Keyboard::Open({});
    EXPECT_EQ(direction(), engine::Vector2()) << "who writes a W doesn't walk";
    engine::Keyboard::Close();
    EXPECT_NE(direction(), engine::Vector2());
    auto* question = WorldSystemPopup::Create({.title = "Really?"});
    question->Open();
    world.Run(0.5);
    EXPECT_EQ(direction(), engine::Vector2()) << "behind a question nobody drives on";
    question->OnCancel();
    // Time for the question to close; until it has, the keys stay without effect.
    world.Run(1);
    EXPECT_NE(direction(), engine::Vector2());
    stick.Object().SetActive(false);
    EXPECT_EQ(direction(), engine::Vector2());
}

TEST_F(InputTest, TheButtonMakesTheUserJump) {
    QuveloScreen::SetOrientation(engine::Orientation::LandscapeLeft);
    world.Run(0.1);
    // Taken after the change of orientation, so that only the jump counts towards the height.
    float ground = me->Position().y;
    world.Touch(MiddleOf(*screen->Child("Hud/BottomRight/Jump")));
    EXPECT_TRUE(world.RunUntil([&] { return me->Position().y > ground + 0.3F; }, 1));
}

}  // namespace
}  // namespace QuveloWorld
