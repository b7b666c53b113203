/*
 * Tests the small show components of a map, each in a `TestWorld` of its own with clips, graphs
 * and meshes made on the spot. Time passes only through `Run` and `Step`, so places within a clip
 * can be worked out beforehand and compared within 0.05 seconds. The last test checks combined
 * geometry number by number instead.
 */
#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/scene/Scenes.h"
#include "engine/testing/TestWorld.h"
#include "module/app/world/area/show/AnimationPlayer.h"
#include "module/app/world/area/show/ResponsiveAreaAnimation.h"
#include "module/app/world/area/show/TemplateLightmapData.h"

namespace QuveloWorld {
namespace {

engine::Shared<engine::Clip> NewClip(const std::string& name) {
    auto clip = engine::Make<engine::Clip>();
    clip->name = name;
    return clip;
}

/// A second long, and only once.
engine::ClipPlayer& AddPlayer(engine::SceneObject& object) {
    return object.Add<engine::ClipPlayer>([](engine::ClipPlayer& player) {
        player.clips = {NewClip("Wave")};
        player.clips[0]->loops = false;
    });
}

TEST(ResponsiveAreaAnimation, GoesOnWhileSomebodyIsThereAndFinishesItsRun) {
    for (bool stopAndPlayable : {true, false}) {
        engine::TestWorld world;
        auto& object = world.Create("Fountain");
        // Inactive while its components are added, so that the player can't begin by itself before
        // `playsAtOnce` is cleared.
        object.SetActive(false);
        auto& player = AddPlayer(object);
        auto& area = object.Add<ResponsiveAreaAnimation>(
            [&](auto& added) { added.stopAndPlayable = stopAndPlayable; });
        object.SetActive(true);
        world.Run(0.5);
        EXPECT_FALSE(player.Playing());
        area.PlayAreaAnimation();
        world.Run(1.5);
        // The clip lasts one second, so 1.5 seconds are one full run and half of the next.
        EXPECT_NEAR(player.TimeInClip(), 0.5, 0.05);
        area.PlayAreaAnimation();
        world.Run(0.2);
        // A second call either begins anew, which leaves 0.2, or lets the run go on: 0.5 + 0.2 =
        // 0.7.
        EXPECT_NEAR(player.TimeInClip(), stopAndPlayable ? 0.2 : 0.7, 0.05);
        area.StopAreaAnimation();
        EXPECT_TRUE(player.Playing());
        // Long enough for both cases: 0.8 or 0.3 seconds of the run are left.
        world.Run(1.2);
        EXPECT_FALSE(player.Playing());
        area.PlayAreaAnimation();
        world.Run(0.5);
        // Switching off in the middle of a run must clear `isRunning_`. Otherwise the next call
        // would take the loop for alive and, without `stopAndPlayable`, return at once.
        object.SetActive(false);
        object.SetActive(true);
        area.PlayAreaAnimation();
        world.Run(1.5);
        EXPECT_TRUE(player.Playing());
    }
}

TEST(AnimationPlayer, PlaysWhatIsBelowIt) {
    engine::TestWorld world;
    auto& object = world.Create("Board");
    auto& own = AddPlayer(object);
    own.playsAtOnce = false;
    own.Stop();
    auto& child = engine::SceneObject::Create("Child", object);
    auto& below = AddPlayer(child);
    auto& player = object.Add<AnimationPlayer>();
    // Both players are still now, so whatever plays later was started by the calls below.
    below.Stop();
    // No clip has this name, so nothing may start.
    player.PlayAnimation("Jump");
    EXPECT_FALSE(below.Playing());
    // Called by name, the method must reach the child's player but leave the one on the object
    // itself alone.
    EXPECT_TRUE(object.Call("PlayAnimation", std::string("Wave")));
    EXPECT_TRUE(below.Playing());
    EXPECT_FALSE(own.Playing());
    // There is no `MotionPlayer` here; the call just has to return.
    player.PlayAnimator("Idle");
}

TEST(AnimationsRandomPlayer, PlaysEachOfItsClipsAtTimes) {
    engine::TestWorld world;
    auto& object = world.Create("Parrot");
    auto& player = object.Add<engine::ClipPlayer>([](engine::ClipPlayer& added) {
        added.clips = {NewClip("A"), NewClip("B"), NewClip("C")};
    });
    auto& random = object.Add<AnimationsRandomPlayer>();
    std::set<std::string> played;
    // If the three are drawn evenly, the chance that one of them is missing after 50 rounds is
    // about 3 × (2/3)^50, some five in a thousand million.
    for (int i = 0; i < 50; ++i) {
        random.SetEnabled(false);
        EXPECT_FALSE(player.Enabled());
        random.SetEnabled(true);
        world.Step();
        EXPECT_TRUE(player.Playing());
        played.insert(player.clips.front()->name);
    }
    EXPECT_EQ(played.size(), 3U);
}

TEST(AnimatorDisable, AnAvatarGoesOnWhereItWasHeldStill) {
    engine::TestWorld world;
    auto graph = engine::Make<engine::MotionGraph>();
    for (const char* layer : {"Base", "Jump"}) {
        graph->layers.push_back({.name = layer,
                                 .states = {{.name = "Idle", .clip = NewClip("Idle")},
                                            {.name = "Dance", .clip = NewClip("Dance")}}});
    }
    auto& animator = world.Create("Avatar").Add<engine::MotionPlayer>(
        [&](engine::MotionPlayer& added) { added.graph = graph; });
    // The second layer is tried at half and at full weight, because what it shows after the pause
    // depends on that.
    for (float weight : {0.5F, 1.0F}) {
        animator.SetLayerWeight(1, weight);
        animator.Play("Dance");
        animator.Play("Idle", 1);
        world.Run(0.4);
        {
            // Holds the animator for the length of this block. The three seconds within must not
            // count, so the dance is still at 0.4 afterwards.
            AnimatorDisable still(animator, true);
            world.Run(3);
            EXPECT_FALSE(animator.Enabled());
        }
        EXPECT_EQ(animator.StateName(), "Dance");
        EXPECT_NEAR(animator.StateTime(), 0.4, 0.05);
        // At full weight the upper layer takes over the dance of the base; at half weight it keeps
        // its own state.
        EXPECT_EQ(animator.StateName(1), weight == 1 ? "Dance" : "Idle");
    }
}

TEST(TemplateLightmapData, WhatStandsStillIsDrawnAsOneThingForEachMaterial) {
    engine::TestWorld world;
    auto& house = world.Create("House");
    house.SetPosition({5, 0, 0});
    auto stone = engine::Resources::Load<engine::Material>("maps/BlockStone");
    auto wood = engine::Resources::Load<engine::Material>("maps/BlockWood");
    engine::Geometry triangle{.positions = {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}}, .parts = {{0, 1, 2}}};
    auto mesh = engine::Make<engine::Mesh>(triangle);
    for (int i = 0; i < 3; ++i) {
        auto& wall = engine::SceneObject::Create("Wall", house);
        wall.SetLocalPosition({float(i), 0, 0});
        // Seen from its other side.
        wall.SetLocalScale({i == 1 ? -1.0F : 1.0F, 1, 1});
        wall.Add<engine::Model>([&](engine::Model& model) {
            model.mesh = mesh;
            // Walls 0 and 1 share stone and become one mesh, wall 2 is alone with wood.
            model.materials = {i < 2 ? stone : wood};
        });
    }
    house.Add<TemplateLightmapData>().StaticMeshCombine();
    auto whole = [](const engine::Material& material) -> engine::SceneObject& {
        return *engine::Scenes::Find("MeshCombine-" + material.name);
    };
    EXPECT_FALSE(house.Child("Wall")->Get<engine::Model>()->Enabled());
    const engine::Geometry& walls = whole(*stone).Get<engine::Model>()->mesh->Read();
    // The second wall's corners are 3, 4, 5. Its negative scale turns the triangle round, so the
    // last two change places to keep the front in front.
    EXPECT_EQ(walls.parts, (engine::Geometry::Parts{{0, 1, 2, 3, 5, 4}}));
    // Positions are relative to the house, without its 5. The mirrored wall stands at 1: corner 0
    // lands at 1 - 0 = 1, and corner 2 at 1 - 1 = 0.
    EXPECT_EQ(walls.positions[3], engine::Vector3(1, 0, 0));
    EXPECT_EQ(walls.positions[5], engine::Vector3(0, 0, 0));
    // In the world the house counts again: 5 + 2 = 7.
    EXPECT_EQ(whole(*wood).Get<engine::Model>()->Box().Min(), engine::Vector3(7, 0, 0));
}

}  // namespace
}  // namespace QuveloWorld
