/*
 * Checks that a player's motions outlive the avatar: states, numbers and modes pass to the next
 * one, a follower's gesture keeps in step with its leader's, and a gesture that ends without an
 * avatar stays ended. The avatars are bare objects with an animator on a small hand-made graph,
 * and are there as soon as they are asked for. Gestures are made known through the asset cache and
 * the shell's answers, so that the usual loading finds them.
 */
#include "module/app/room-common/AvatarMotions.h"

#include <gtest/gtest.h>

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/testing/TestWorld.h"

using namespace VezeZurozu::Net;
using engine::Clip;
using engine::MotionGraph;
using engine::MotionPlayer;
using engine::SceneObject;
using engine::Shared;

namespace {

Shared<Clip> MakeClip(float length) {
    auto clip = engine::Make<Clip>();
    clip->length = length;
    return clip;
}

Shared<MotionGraph> MakeGraph() {
    auto graph = engine::Make<MotionGraph>();
    graph->parameters = {{.name = "Speed"}, {.name = "Repeat"}};
    auto state = [](const char* name) {
        return engine::MotionState{.name = name, .clip = MakeClip(1)};
    };
    // "ACTION1" and "ACTION2" must be in the first layer: gestures are played in these states, and
    // their end is read from that layer.
    graph->layers = {{.name = "Base",
                      .states = {state("IDLE"), state("WALK"), state("ACTION1"), state("ACTION2")}},
                     {.name = "Game", .states = {state(""), state("GAME_WIN")}}};
    // Hidden unless a mode names it, and 0 again once the mode has gone.
    graph->layers[1].weight = 0;
    return graph;
}

/// Its avatars are there at once: objects that only move.
class MovingContainer : public AvatarContainer {
public:
    // One graph for all avatars of a player, so a clip taken from it is the very one that an
    // override replaces on each of them.
    Shared<MotionGraph> graph = MakeGraph();

protected:
    Kind GetKind() const override { return {.graph = graph}; }
    void Load(DETAIL, Complete complete) override {
        auto& model = SceneObject::Create("avatar");
        model.Add<MotionPlayer>();
        // Called within `Create`, so the tests can read the animator right after `Build`.
        OnLoaded(&model, complete);
    }
};

class AvatarMotionsTest : public testing::Test {
protected:
    struct Player {
        MovingContainer& container;
        AvatarMotions& motions;
        // Asks the container each time, since every `Build` brings another animator. It needs an
        // avatar to be there.
        MotionPlayer& Animator() const { return *container.Animator(); }
        void Build() const { container.Create({}, DETAIL::HIGH); }
    };
    Player Come(const std::string& name) {
        SceneObject& object = world.Create(name);
        auto& container = object.Add<MovingContainer>();
        return {container, object.Add<AvatarMotions>()};
    }
    // Has to come before `ChangeAnimation`, whose search for the content ends in these answers.
    void Know(const std::string& gesture, float length) {
        QuveloAssetCache::Set(gesture, MakeClip(length));
        world.shell.Answer("isNullContent", false);
        world.shell.Answer(
            "findContentJson",
            engine::ShellValue(R"({"id":")" + gesture + R"(","path":"$)" + gesture + R"("})"));
    }

    engine::TestWorld world;
};

TEST_F(AvatarMotionsTest, AnotherAvatarMovesAsTheFormerDid) {
    Player ann = Come("ann");
    ann.motions.SetNumber("Speed", 3);
    ann.motions.PlayAnimation("WALK");
    auto walk = ann.container.graph->layers[0].states[1].clip;
    auto swim = MakeClip(1);
    auto& game = world.Create("Game");
    ann.motions.AddMode(game, {"Game", {{walk, swim}}});
    // All was set before there was an avatar. The first round shows what was kept meanwhile, the
    // second what one avatar hands on to the next.
    for (int i = 0; i < 2; ++i) {
        ann.Build();
        EXPECT_EQ(ann.Animator().StateName(), "WALK");
        EXPECT_EQ(ann.Animator().Number("Speed"), 3);
        EXPECT_EQ(ann.Animator().LayerWeight(1), 1);
        EXPECT_EQ(ann.Animator().overrides, (std::vector<engine::ClipOverride>{{walk, swim}}));
    }
    ann.motions.PlayAnimation("GAME_WIN");
    // Only the second layer has this state, and the mode shows that layer. The first one goes on
    // walking.
    EXPECT_EQ(ann.Animator().StateName(1), "GAME_WIN");
    EXPECT_EQ(ann.Animator().StateName(), "WALK");
    // A mode ends with what brought it.
    DestroyNow(game);
    // The mode's end is noticed by a watch, which needs a step to run.
    world.Step();
    EXPECT_EQ(ann.Animator().LayerWeight(1), 0);
    EXPECT_TRUE(ann.Animator().overrides.empty());
}

TEST_F(AvatarMotionsTest, GesturesFollowTheLeaderAndSurviveTheAvatar) {
    Player ann = Come("ann");
    Player bob = Come("bob");
    std::vector<bool> told;
    // Hears bob's gestures only; ann's leave no entry.
    bob.motions.OnGesture().Add(bob.motions, [&told](bool plays) { told.push_back(plays); });
    ann.Build();
    bob.Build();
    Know("bow", 2);
    ann.motions.ChangeAnimation("bow");
    ASSERT_TRUE(world.RunUntil([&] { return ann.motions.PlayingGesture() == "bow"; }));
    EXPECT_EQ(ann.Animator().StateName(), "ACTION1");
    EXPECT_EQ(ann.Animator().StateLength(), 2);
    // Brings ann to about a quarter of the 2 second clip. If bob ignored the leader he would start
    // at 0, far outside the tolerance of 0.02.
    world.Run(0.5);
    bob.motions.ChangeAnimation("bow", "ann");
    ASSERT_TRUE(world.RunUntil([&] { return !told.empty(); }));
    EXPECT_EQ(bob.Animator().StateName(), "ACTION1");
    EXPECT_NEAR(bob.Animator().StateTime(), ann.Animator().StateTime(), 0.02);

    // Whoever sees another avatar of bob's sees the same moment of it.
    world.Run(0.5);
    bob.Build();
    EXPECT_NEAR(bob.Animator().StateTime(), ann.Animator().StateTime(), 0.02);
    // No content is found now, so the wish changes nothing. Little more than 1 of the 2 seconds
    // has passed, so "bow" cannot have ended by itself either.
    world.shell.Answer("findContentJson", engine::ShellValue());
    bob.motions.ChangeAnimation("unknown");
    world.Run(0.1);
    EXPECT_EQ(bob.motions.PlayingGesture(), "bow");
    bob.motions.CancelAnimation();
    EXPECT_EQ(bob.Animator().StateName(), "IDLE");
    // The graph leaves a gesture by itself, too.
    Know("wave", 1);
    bob.motions.ChangeAnimation("wave");
    // The third entry is the beginning of "wave", after the beginning and the cancelling of "bow".
    ASSERT_TRUE(world.RunUntil([&] { return told.size() == 3; }));
    // The second gesture takes the other state, though the first was cancelled.
    EXPECT_EQ(bob.Animator().StateName(), "ACTION2");
    bob.motions.PlayAnimation("WALK");
    // Walking has replaced the gesture's state; the step lets the watch see that and tell the last
    // false.
    world.Step();
    EXPECT_EQ(told, (std::vector{true, false, true, false}));
}

TEST_F(AvatarMotionsTest, AGestureThatEndedUnseenIsNotSeenLater) {
    Player ann = Come("ann");
    ann.Build();
    Know("bow", 1);
    ann.motions.ChangeAnimation("bow");
    ASSERT_TRUE(world.RunUntil([&] { return ann.motions.PlayingGesture() == "bow"; }));
    // Too far away to have an avatar.
    ann.container.Create({}, DETAIL::NONE);
    // With no animator to ask, the clock ends the gesture after its 1 second, as "Repeat" was
    // never set.
    ASSERT_TRUE(world.RunUntil([&] { return ann.motions.PlayingGesture().empty(); }));
    ann.Build();
    // The former avatar went in the midst of "ACTION1", and that state was kept. The rest state
    // asked for at the gesture's end is played over it.
    EXPECT_EQ(ann.Animator().StateName(), "IDLE");
}

}  // namespace

ENGINE_TYPE(MovingContainer, "MovingContainer")
