/*
 * Lets players into a simulated world and checks what their components make of it: motion states
 * and layer weights, bones, sizes and clothes. A test names the components with UseContainer,
 * calls Begin, and then lets players in with Come. Avatars load in simulated time, so tests that
 * need one wait with RunUntil before they touch bones or metadata. News from the server is built
 * as an event and handed in with Push.
 */
#include <gtest/gtest.h>

#include "engine/base/Record.h"
#include "engine/graphics/SkinnedModel.h"
#include "module/app/avatar/OwnLook.h"
#include "module/app/room-common/AvatarBody.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/avatar/AvatarClothes.h"
#include "module/app/world/avatar/AvatarHands.h"
#include "module/app/world/avatar/AvatarMode.h"
#include "module/app/world/avatar/AvatarOverrides.h"
#include "module/app/world/avatar/AvatarScale.h"
#include "module/app/world/avatar/Decorations.h"
#include "module/app/world/avatar/IKController.h"
#include "module/app/world/avatar/PausedModes.h"
#include "module/app/world/avatar/QuveloLoadingContainer.h"
#include "module/app/world/avatar/QuveloSharedVariablesUpdater.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/testing/PlayerShape.h"
#include "module/app/world/testing/WorldTest.h"

using namespace QuveloWorld;

namespace {

class AvatarTest : public WorldTest {
protected:
    engine::MotionPlayer& Animator(const std::string& user) {
        // Only for a player who has come and whose avatar is there: neither pointer is checked.
        return *WorldPlayerRegistry::Get<AvatarContainer>(user)->Animator();
    }
};

TEST_F(AvatarTest, MotionsFollowTheCharactersNumbers) {
    UseContainer<QuveloLoadingContainer, AvatarMotions>();
    Begin();
    auto& motions = *Come("me").Get<AvatarMotions>();
    ASSERT_TRUE(world.RunUntil([&] { return motions.HasAvatar(); }, 10));
    auto after = [&](float state, float jump) {
        motions.SetNumber("State", state);
        motions.SetNumber("JumpState", jump);
        // Half a second lets the graph get into the new state before its name is read.
        world.Run(0.5);
        return Animator("me").StateName();
    };
    EXPECT_EQ(after(1, 0), "WALK");
    EXPECT_EQ(after(2, 0), "RUN");
    // State 4 stands for all that happens in the air; the second number tells the jump, the fall
    // and the parachute apart.
    EXPECT_EQ(after(4, 100), "JUMP_MOVE");
    EXPECT_EQ(after(4, 200), "FALL");
    EXPECT_EQ(after(4, 201), "PARACHUTE");
    EXPECT_EQ(after(0, 0), "IDLE");
    // A gesture lasts while one stands, repeated or once.
    motions.SetNumber("Repeat", 1);
    motions.PlayAnimation("ACTION1");
    // With Repeat at 1 the gesture must still be there after six seconds; at 0 it has to give way
    // to IDLE within half a second.
    world.Run(6);
    EXPECT_EQ(Animator("me").StateName(), "ACTION1");
    motions.SetNumber("Repeat", 0);
    world.Run(0.5);
    EXPECT_EQ(Animator("me").StateName(), "IDLE");
}

TEST_F(AvatarTest, FeetStepTheWayOneGoes) {
    UseContainer<QuveloLoadingContainer, AvatarMotions, AvatarOverrides>();
    Begin();
    PlayerInfo& me = Come("me");
    auto& motions = *me.Get<AvatarMotions>();
    ASSERT_TRUE(world.RunUntil([&] { return motions.HasAvatar(); }, 10));
    const auto* container = me.Get<AvatarContainer>();
    const engine::SceneObject* feet[] = {container->GetBoneTransform(engine::HumanBone::LeftFoot),
                                         container->GetBoneTransform(engine::HumanBone::RightFoot)};
    // The test reads the feet from the bones, which have to move although nobody sees the model.
    container->Animator()->writesUnseen = true;
    // How fast the foot that carries slides over the ground, as a share of the pace.
    auto slides = [&](engine::Vector3 way, int state, float pace) {
        motions.SetNumber("State", float(state));
        // These frames aren't measured. They are two thirds of a second, after which the easing of
        // "Forward" in AvatarOverrides has about 0.1% left to go.
        constexpr int settles = 40;
        constexpr int frames = 90;
        float sum = 0;
        for (int i = 0; i < settles + frames; ++i) {
            // The lower foot counts as the one that carries. It is chosen before the step, so both
            // places that are compared belong to the same foot.
            const engine::SceneObject& foot =
                *std::ranges::min(feet, {}, [](const auto* each) { return each->Position().y; });
            float before = glm::dot(foot.Position(), way);
            // The player is moved by hand, by one frame's share of the pace, and the motions have
            // to keep up with it.
            me.object->SetPosition(me.object->Position() + way * (pace / 60));
            world.Step();
            if (i >= settles) sum += glm::dot(foot.Position(), way) - before;
        }
        // The mean slide per frame, times 60 frames, over the pace. A foot that is fixed to the
        // body gives 1, one that stays on its spot gives 0.
        return sum / frames * 60 / pace;
    };
    constexpr float walking = 1.2F;
    constexpr float running = 3.45F;
    EXPECT_LT(slides({0, 0, 1}, 1, walking), 0.3F);
    // Here the player moves against its own Forward(), so AvatarOverrides has to bring "Forward"
    // to 90, or the feet would step the wrong way.
    EXPECT_LT(slides({0, 0, -1}, 1, walking), 0.3F);
    // In the air for a part of each step.
    EXPECT_LT(slides({0, 0, 1}, 2, running), 0.8F);
    EXPECT_LT(slides({0, 0, -1}, 2, running), 0.8F);
}

TEST_F(AvatarTest, WhoFallsDeepGoesDownOnItsKnees) {
    UseContainer<engine::Body, engine::Collider, QuveloLoadingContainer, AvatarMotions,
                 QuveloStateController, CharacterMovementController>();
    Begin();
    PlayerInfo& me = Come("me");
    // Physics may move the body but not tip it over.
    me.Get<engine::Body>()->frozen = engine::Body::Rotation;
    ShapeAsPlayer(*me.Get<engine::Collider>());
    ASSERT_TRUE(world.RunUntil([&] { return me.Get<AvatarMotions>()->HasAvatar(); }, 10));
    const auto* container = me.Get<AvatarContainer>();
    container->Animator()->writesUnseen = true;
    const engine::SceneObject& hips = *container->GetBoneTransform(engine::HumanBone::Hips);
    // Measured from the player's own place, so the fall itself doesn't change it; only bent knees
    // do.
    auto height = [&] { return hips.Position().y - me.object->Position().y; };
    // A second of standing first, as the upright height is what the later ones are compared with.
    world.Run(1);
    float upright = height();
    // High enough for a landing that is more than the end of a jump.
    me.object->SetPosition({5, 15, 0});
    auto& character = *me.Get<CharacterMovementController>();
    ASSERT_TRUE(world.RunUntil([&] { return character.JumpState() == JUMP_STATE::LAND; }, 5));
    world.Run(0.3);
    // 0.3 seconds into the landing the hips have to be below 85% of their usual height; 1.5
    // seconds later they must be back within two centimetres.
    EXPECT_LT(height(), 0.85F * upright);
    world.Run(1.5);
    EXPECT_NEAR(height(), upright, 0.02F);
}

TEST_F(AvatarTest, WhoHasJumpedBeforeSitsCalmlyInAVehicle) {
    UseContainer<engine::Body, engine::Collider, QuveloLoadingContainer, AvatarMotions,
                 QuveloStateController, CharacterMovementController>();
    Begin();
    PlayerInfo& me = Come("me");
    me.Get<engine::Body>()->frozen = engine::Body::Rotation;
    ShapeAsPlayer(*me.Get<engine::Collider>());
    auto& motions = *me.Get<AvatarMotions>();
    ASSERT_TRUE(world.RunUntil([&] { return motions.HasAvatar(); }, 10));
    world.Run(1);
    // The jump comes before the ride on purpose: what it leaves in the motions' numbers must not
    // disturb the vehicle's layer. Two seconds are there for it to end.
    me.Get<CharacterMovementController>()->TryJumpAction();
    world.Run(2);
    // The function fills in the user and the mode, which OnEnable needs.
    me.object->Add<AvatarMode>([](AvatarMode& ride) {
        ride.user = "me";
        ride.mode = {"Vehicle", {}};
    });
    motions.PlayAnimation("Passenger");
    world.Run(0.5);
    const engine::MotionPlayer& animator = Animator("me");
    // Asked of the layer that the mode names, since the others have states of their own.
    EXPECT_EQ(animator.StateName(animator.LayerNumber("Vehicle")), "Passenger");
}

TEST_F(AvatarTest, APauseSwitchesNothingOnThatWasOff) {
    // No player comes in this test. AvatarMode passes over a user whom it doesn't find, and only
    // its enabled flag is of interest.
    auto& ride = world.Create("Ride").Add<AvatarMode>([](AvatarMode& mode) { mode.user = "me"; });
    ride.SetEnabled(false);
    auto& pause = world.Create("Pause");
    pause.Add<PausedModes>([](PausedModes& modes) { modes.user = "me"; });
    // The end of a pause is when modes are switched on again. This one was off before the pause
    // began, so it has to stay off.
    engine::DestroyNow(pause);
    EXPECT_FALSE(ride.Enabled());
}

TEST_F(AvatarTest, TheHeadTurnsToWhatIsLookedAtAndTheHandToTheCamera) {
    UseContainer<QuveloLoadingContainer, AvatarMotions>();
    Begin();
    PlayerInfo& player = Come("me");
    ASSERT_TRUE(world.RunUntil([&] { return player.Get<AvatarMotions>()->HasAvatar(); }, 10));
    auto* container = player.Get<AvatarContainer>();
    auto& thing = world.Create("Thing");
    auto& look = player.object->Add<IKController>();
    look.lookAtTarget = thing;
    // With all the weight on the head, its angle to the body is the whole turn.
    look.wight_body = 0;
    look.wight_head = 1;
    auto& head = *container->GetBoneTransform(engine::HumanBone::Head);
    auto& hand = *container->GetBoneTransform(engine::HumanBone::RightHand);
    auto aside = [&](engine::Vector3 place) {
        thing.SetPosition(place);
        // Two seconds are enough for the head to settle before the angle is taken.
        world.Run(2);
        return engine::AngleBetween(player.object->Forward(), head.Forward());
    };
    EXPECT_LT(aside({0, 1, 2}), 15);
    // As far aside as ahead makes 45 degrees; the tolerance leaves room for the pose of the
    // animation.
    EXPECT_NEAR(aside({2, 1, 2}), 45, 15);
    // Nobody turns the head right round, nor to what is far away.
    EXPECT_LT(aside({0.1F, 1, -2}), 85);
    // Twenty metres to the side: the head has to come back to nearly straight ahead instead of
    // staying turned.
    EXPECT_LT(aside({20, 1, 0}), 15);
    look.cameraGripOn = thing;
    // Called only to move the thing and let time pass; the angle isn't used. The hand must then
    // reach forward to it.
    aside({0.3F, 1.2F, 1});
    EXPECT_GT(hand.Position().z, 0.2F);
}

TEST_F(AvatarTest, WhoFishesMovesSoWithEmptyHandsUntilThatEnds) {
    UseContainer<QuveloLoadingContainer, AvatarMotions, AvatarHands>();
    Begin();
    auto& motions = *Come("me").Get<AvatarMotions>();
    auto& hands = *WorldPlayerRegistry::Get<AvatarHands>("me");
    ASSERT_TRUE(world.RunUntil([&] { return motions.HasAvatar(); }, 10));
    engine::MotionPlayer& animator = Animator("me");
    auto weight = [&](const char* layer) {
        return animator.LayerWeight(animator.LayerNumber(layer));
    };
    // Something for the left hand, whose numbers have to arrive in the motions as they are set
    // here.
    auto balloon = engine::Make<WorldAttachObjectSetting>();
    balloon->attach = "WorldShadow";
    balloon->leftArmWeight = 0.5F;
    balloon->leftHandTwisted = 0.5F;
    hands.LoadAttachObject("balloon", balloon.Get());
    world.Run(0.1);
    EXPECT_EQ(hands.AttachObject(), "balloon");
    EXPECT_EQ(weight("LeftArm"), 1);
    EXPECT_EQ(animator.Number("LeftArmRaised"), 0.5F);
    EXPECT_EQ(animator.Number("LeftHandTwisted"), 0.5F);

    auto own = engine::Make<engine::Clip>();
    // An odd length by which the clip is recognised below, where the state's length is read.
    own->length = 77;
    auto& stay = world.Create("Stay");
    stay.Add<AvatarMode>([&](AvatarMode& mode) {
        mode.user = "me";
        // "fishing_set" comes without a clip, so Clips leaves it out and the usual one plays when
        // FISHING_SET is asked for.
        mode.mode = {"Fishing", AvatarMode::Clips({{"fishing_idle", own}, {"fishing_set", {}}})};
    });
    world.Run(0.1);
    EXPECT_EQ(weight("Fishing"), 1);
    // The balloon is still attached, but freesHands is on by default, so the arm's layer and the
    // twist of the hand give way to the fishing.
    EXPECT_EQ(weight("LeftArm"), 0);
    EXPECT_EQ(animator.Number("LeftHandTwisted"), 0);
    int layer = animator.LayerNumber("Fishing");
    EXPECT_EQ(animator.StateName(layer), "FISHING_IDLE");
    EXPECT_EQ(animator.StateLength(layer), 77);
    motions.PlayAnimation("FISHING_SET");
    world.Run(2);
    // FISHING_SET is a passing state: it was played once and has led on to the next by itself.
    EXPECT_EQ(animator.StateName(layer), "FISHING_READY");

    // Destroying the object disables the mode, and OnDisable takes back both the layer and the
    // hold on the hands.
    engine::DestroyNow(stay);
    world.Run(0.1);
    EXPECT_EQ(weight("Fishing"), 0);
    // The arm comes up again without another LoadAttachObject, so the hands have kept what they
    // held.
    EXPECT_EQ(weight("LeftArm"), 1);
    // An empty key puts the balloon away for good.
    hands.LoadAttachObject("", nullptr);
    world.Run(0.1);
    EXPECT_EQ(weight("LeftArm"), 0);
}

TEST_F(AvatarTest, MapsHearOfGesturesButNotOfThoseThatAreTriedOut) {
    auto wave = engine::Make<engine::Clip>();
    // Nine seconds, so that the ten seconds further down go past its end.
    wave->length = 9;
    QuveloAssetCache::Set("ANI_WAVE", wave);
    // The shell answers with the description of a content whose path leads to the clip in the
    // cache.
    world.shell.Answer("isNullContent", false);
    world.shell.Answer("findContentJson",
                       engine::ShellValue(R"({"id":"ANI_WAVE","path":"$ANI_WAVE"})"));
    UseContainer<PlainContainer, AvatarMotions, QuveloStateController,
                 QuveloSharedVariablesUpdater>();
    Begin();
    PlayerInfo& me = Come("me");
    auto told = engine::Make<VezeZurozu::Net::StringVariable>();
    // This variable stands for what maps get to hear; the updater writes the running gesture into
    // it.
    me.Get<QuveloSharedVariablesUpdater>()->myAnimationKey = told;
    auto& states = *me.Get<QuveloStateController>();
    states.TryOut("ACTION:ANI_WAVE:false");
    world.Run(0.2);
    EXPECT_EQ(me.Get<AvatarMotions>()->PlayingGesture(), "ANI_WAVE");
    // The gesture plays, but as it is only tried out, the variable stays empty.
    EXPECT_EQ(told->value(), "");
    // It begins again until the user moves, else nobody could buy a short one.
    world.Run(10);
    EXPECT_EQ(me.Get<AvatarMotions>()->PlayingGesture(), "ANI_WAVE");
    // The same gesture, now done in earnest, and this time it is told.
    states.UpdateActionState("ACTION:ANI_WAVE");
    world.Run(0.2);
    EXPECT_EQ(told->value(), "ANI_WAVE");
    states.UpdateActionState("IDLE");
    // No time passes in between: the end of a gesture has to be told at once.
    EXPECT_EQ(told->value(), "");
}

/// Shoes that lift whoever wears them.
void MakeBoots() {
    auto& boots = engine::SceneObject::Create("boots");
    auto& hips = engine::SceneObject::Create("hips", boots);
    auto& moves = engine::SceneObject::Create("expressions", hips);
    // The lift is the local position of "_hips" and the tilt of the foot the angle of "_foot_L".
    // The test below expects these same numbers, 0.07 and 9, from AvatarBody.
    engine::SceneObject::Create("_hips", moves).SetLocalPosition({0, 0.07F, 0});
    engine::SceneObject::Create("_foot_L", moves).SetLocalAngles({0, 9, 0});
    auto& model = engine::SceneObject::Create("skin", boots).Add<engine::SkinnedModel>();
    model.bones = {hips};
    model.root = hips;
    // One triangle that hangs on one bone. Each of the three points needs an entry in the weights,
    // and the one bone its bind pose.
    engine::Geometry geometry{.positions = {{0, 0, 0}, {0.1F, 0, 0}, {0, 0.1F, 0}},
                              .parts = {{0, 1, 2}},
                              .weights = std::vector<engine::BoneWeights>(3),
                              .bindPoses = {engine::Matrix4(1)}};
    model.mesh = engine::Make<engine::Mesh>(geometry);
    model.materials = {engine::Make<engine::Material>("Lit")};
    // Kept under the name that the metadata "$boots" asks for.
    QuveloAssetCache::Set("boots", engine::Make<engine::Template>(boots));
}

TEST_F(AvatarTest, ABodyIsAsTallAsItsAvatarAndStandsOnItsSoles) {
    MakeBoots();
    UseContainer<QuveloLoadingContainer, AvatarBody, engine::Collider>();
    // Set on the container before Begin, so that the player who comes later has a capsule.
    players->localPlayerContainer->Root().Get<engine::Collider>()->kind =
        engine::Collider::Kind::Capsule;
    Begin();
    PlayerInfo& me = Come("me");
    auto& body = *me.Get<AvatarBody>();
    // Until the avatar has loaded, the default height holds; the wait below ends when it is
    // replaced.
    EXPECT_EQ(body.Height(), AvatarBody::DefaultHeight);
    ASSERT_TRUE(world.RunUntil([&] { return body.Height() != AvatarBody::DefaultHeight; }, 10));
    EXPECT_NEAR(body.Height(), 1.055, 0.03);
    // The collider has to follow the avatar's height exactly.
    EXPECT_EQ(me.Get<engine::Collider>()->height, body.Height());

    // A change of the metadata is enough to have the shoes loaded, which takes a while again.
    me.Get<AvatarContainer>()->context()->Metadata.Set(QuveloPropertyFlag::ClothesShoes, "$boots");
    EXPECT_TRUE(world.RunUntil([&] { return body.ShoesHeight() > 0; }, 5));
    EXPECT_NEAR(body.ShoesHeight(), 0.07, 1e-5);
    EXPECT_NEAR(body.FootAngle(), 9, 1e-3);
}

TEST_F(AvatarTest, SizesChangeWhatACharacterCanDoAndGiveWayToSeats) {
    UseContainer<PlainContainer, AvatarScale, CharacterMovementController>();
    Begin();
    PlayerInfo& me = Come("me");
    auto& scale = *me.Get<AvatarScale>();
    auto& movement = *me.Get<CharacterMovementBase>();
    scale.ChangeScale(2);
    // What the character can do changes at once: 1 + 0.3 * 1 for speed and 1 + 0.6 * 1 for the
    // jump. The visible size has hardly begun to grow.
    EXPECT_NEAR(movement.Modifier().speed, 1.3, 1e-5);
    EXPECT_NEAR(movement.Modifier().jump, 1.6, 1e-5);
    EXPECT_LT(me.object->LocalScale().x, 1.5);
    // A little longer than the fade of 0.25 seconds, so the size is exact afterwards.
    world.Run(0.3);
    EXPECT_EQ(me.object->LocalScale(), engine::Vector3(2));
    {
        // The scope plays the seat: it keeps the usual size until the end of this block.
        engine::Scope seat;
        scale.KeepUsual(seat);
        // No frame has run since, so the size must have been set without a fade.
        EXPECT_EQ(me.object->LocalScale(), engine::Vector3(1));
        EXPECT_EQ(movement.Modifier().speed, 1);
        // Noted but not applied while the seat is there.
        scale.ChangeScale(0.5F);
        EXPECT_EQ(scale.Scale(), 1);
    }
    // The first frame finds the seat gone and starts the fade to 0.5. The jump is then 1 - 0.3 *
    // 0.5 = 0.85.
    world.Run(0.3);
    EXPECT_EQ(me.object->LocalScale(), engine::Vector3(0.5F));
    EXPECT_NEAR(movement.Modifier().jump, 0.85, 1e-5);
}

TEST_F(AvatarTest, WhatIsTriedOnLiesOverTheOwnClothesAndGoesWithTheRoom) {
    UseContainer<QuveloLoadingContainer, AvatarMotions, AvatarClothes>();
    scene.Add<Decorations>();
    Begin();
    auto& clothes = *Come("ann").Get<AvatarClothes>();
    auto* container = WorldPlayerRegistry::Get<AvatarContainer>("ann");
    ASSERT_TRUE(world.RunUntil([&] { return clothes.Own().has_value(); }, 10));
    auto& worn = container->context()->Metadata;
    // Written straight into what is worn; binding once more below makes these the player's own
    // clothes.
    worn.Set(QuveloPropertyFlag::ClothesDress, "@DRS_00");
    worn.Set(QuveloPropertyFlag::Hair, "@HAI_00");
    // As if it had come so.
    clothes.OnAvatarBound(*container);
    EXPECT_GT(std::ranges::count(clothes.GetCoordiContentKeyList(), "HAI_00"), 0);
    // Pushes an event about ann and returns her dress, top and shoes with spaces between them. An
    // empty place leaves just its space, so " @TOP_01 " before the shoes means that she has no
    // dress on.
    auto tell = [&](qwpb::EventType kind, const char* category, const char* item) {
        qwpb::DivisionEvent event;
        event.set_eventtype(kind);
        event.set_sender("ann");
        event.mutable_decoration()->set_category(category);
        event.mutable_decoration()->set_item(item);
        event.mutable_decoration()->set_itemtime(5);
        Push(event);
        return worn.Get(QuveloPropertyFlag::ClothesDress) + " " +
               worn.Get(QuveloPropertyFlag::ClothesTop) + " " +
               worn.Get(QuveloPropertyFlag::ClothesShoes);
    };
    std::string shoes = worn.Get(QuveloPropertyFlag::ClothesShoes);
    // A top takes the place of the dress, as the two can't be worn together.
    EXPECT_EQ(tell(qwpb::ET_Decorate, "ClothesTop", "TOP_01"), " @TOP_01 " + shoes);
    // The part from # on doesn't get into the metadata.
    EXPECT_EQ(tell(qwpb::ET_Decorate, "ClothesTop", "TOP_02#FF0000"), " @TOP_02 " + shoes);
    // A category that isn't a known name, be it a word or a number, changes nothing: the last top
    // stays on.
    for (const char* category : {"Nonsense", "-1", "+99"}) {
        EXPECT_EQ(tell(qwpb::ET_Decorate, category, "TOP_03"), " @TOP_02 " + shoes);
    }
    // The dress isn't to be seen now but still counts as her own.
    EXPECT_TRUE(clothes.IsOriginContent(QuveloPropertyFlag::ClothesDress, "DRS_00"));
    // Without the top, her own dress comes back; the two spaces stand around the empty place.
    EXPECT_EQ(tell(qwpb::ET_RemoveDecoration, "ClothesTop", ""), "@DRS_00  " + shoes);
    // Bought, it stays below the next one.
    tell(qwpb::ET_FreezeDeco, "ClothesShoes", "SHO_01");
    // Also for who watches for a while and comes back.
    const auto& description = WorldPlayerRegistry::Get("ann")->member.metadata;
    EXPECT_EQ(description->Get(QuveloPropertyFlag::ClothesShoes), "@SHO_01");
    // Tried on over the shoes that she keeps, so these must show again once the trial is over.
    EXPECT_EQ(tell(qwpb::ET_Decorate, "ClothesShoes", "SHO_02"), "@DRS_00  @SHO_02");
    // Unbinding takes off what was only tried on and leaves what is kept.
    clothes.OnAvatarUnbound(*container);
    EXPECT_EQ(worn.Get(QuveloPropertyFlag::ClothesShoes), "@SHO_01");

    // It also stays when the avatar goes because it is far away.
    tell(qwpb::ET_RemoveDecoration, "ClothesShoes", "");
    // This detail takes the avatar away, yet the list of contents has to go on naming the kept
    // shoes.
    container->Create({}, DETAIL::NONE);
    // Whoever opens the card from the list sees the outfit all the same.
    EXPECT_GT(std::ranges::count(clothes.GetCoordiContentKeyList(), "SHO_01"), 0);
    container->Create({}, DETAIL::HIGH);
    // The avatar is built anew, so the own look is there only after another wait.
    ASSERT_TRUE(world.RunUntil([&] { return clothes.Own().has_value(); }, 10));
    EXPECT_EQ(clothes.Own()->Get(QuveloPropertyFlag::ClothesShoes), "@SHO_01");
}

TEST_F(AvatarTest, ANewFaceIsTheUsersBelowWhatIsTriedOn) {
    UseContainer<QuveloLoadingContainer, AvatarMotions, AvatarClothes>();
    Begin();
    auto& clothes = *Come("me").Get<AvatarClothes>();
    auto& avatar = Quvelo::QuveloContext::Create(&world.Create("Application"));
    // Binds an avatar that was made outside, so the test can look at its metadata directly.
    WorldPlayerRegistry::Get<AvatarContainer>("me")->BindQuvelo(avatar);
    ASSERT_TRUE(world.RunUntil([&] { return clothes.Own().has_value(); }, 10));
    // Remembered before the trial, to compare the own look with it later.
    const std::string top = avatar.Metadata.Get(QuveloPropertyFlag::ClothesTop);
    clothes.LoadDecorationObject(QuveloPropertyFlag::ClothesTop, "TOP_01");
    // The news is a function that changes a look. It has to be applied to the own look, which lies
    // below the trial.
    OwnLookChanged().Raise(
        [](Quvelo::QuveloMetadata& own) { own.Set(QuveloPropertyFlag::Hair, "@HAI_00"); });
    EXPECT_EQ(clothes.Own()->Get(QuveloPropertyFlag::Hair), "@HAI_00");
    // The top on trial must not have slipped into the own look, while the avatar goes on wearing
    // it.
    EXPECT_EQ(clothes.Own()->Get(QuveloPropertyFlag::ClothesTop), top);
    EXPECT_EQ(avatar.Metadata.Get(QuveloPropertyFlag::ClothesTop), "@TOP_01");
}

TEST_F(AvatarTest, ADressThatIsKeptReplacesATopThatWasOnlyTriedOn) {
    UseContainer<QuveloLoadingContainer, AvatarMotions, AvatarClothes>();
    auto& decorations = scene.Add<Decorations>();
    Begin();
    PlayerInfo& ann = Come("ann");
    ASSERT_TRUE(world.RunUntil([&] { return ann.Get<AvatarClothes>()->Own().has_value(); }, 10));
    // Dress and top with a space between them, so "@DRS_00 " means a dress and no top.
    auto look = [&] {
        const auto& worn = ann.Get<AvatarContainer>()->context()->Metadata;
        return worn.Get(QuveloPropertyFlag::ClothesDress) + " " +
               worn.Get(QuveloPropertyFlag::ClothesTop);
    };
    qwpb::DivisionEvent event;
    event.set_sender("ann");
    qwpb::Decoration& told = *event.mutable_decoration();
    event.set_eventtype(qwpb::ET_Decorate);
    told.set_category("ClothesTop");
    told.set_item("TOP_01");
    told.set_itemtime(5);
    Push(event);
    EXPECT_EQ(look(), " @TOP_01");
    // The same message is used again with the dress in it, now as something that is kept.
    event.set_eventtype(qwpb::ET_FreezeDeco);
    told.set_category("ClothesDress");
    told.set_item("DRS_00");
    told.set_freeze("DRS_00");
    told.set_freezetime(9);
    Push(event);
    // The top was only on trial, so the kept dress takes it off although the top's time isn't
    // over.
    EXPECT_EQ(look(), "@DRS_00 ");
    // An avatar that is built anew has it all put on again.
    decorations.OnAvatar(ann);
    // Putting everything on again must not bring the top back.
    EXPECT_EQ(look(), "@DRS_00 ");
}

TEST_F(AvatarTest, WhoIsToldOfAnewWearsWhatIsToldThen) {
    UseContainer<QuveloLoadingContainer>();
    Begin();
    Come("ann");
    auto* container = WorldPlayerRegistry::Get<AvatarContainer>("ann");
    ASSERT_TRUE(world.RunUntil([&] { return container->IsLoaded(); }, 10));
    // Changed as a copy, so the container learns of the other shoes only through the event.
    Quvelo::QuveloMetadata other = container->Metadata().Clone();
    other.Set(QuveloPropertyFlag::ClothesShoes, "@SHO_02");
    qwpb::DivisionEvent list;
    list.set_eventtype(qwpb::ET_Players);
    qwpb::RoomPlayer& ann = *list.mutable_roomplayerlist()->add_players();
    ann.set_accountid("ann");
    ann.set_quvelometa(other.ToJSON());
    // Ann is already in the room; the list names her again with another look.
    Push(list);
    auto shoes = [&] {
        auto* avatar = container->context();
        // While there is no avatar this gives an empty string, so the wait just goes on.
        return avatar ? avatar->Metadata.Get(QuveloPropertyFlag::ClothesShoes) : "";
    };
    EXPECT_TRUE(world.RunUntil([&] { return shoes() == "@SHO_02"; }, 20));
}

}  // namespace
