/*
 * Checks that the stores give back what they found, also when they nest and when the world moves
 * on meanwhile. One test covers a figure below a scaled parent, the other a running motion.
 */
#include "module/QUVELO/body/StateStores.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"

namespace {

using namespace Quvelo;
using engine::SceneObject;
using engine::Vector3;

// The members are built in this order: the world makes the root, and the bone needs the root.
struct StateStores : testing::Test {
    engine::TestWorld world;
    SceneObject& root = world.Create("Root");
    SceneObject& bone = SceneObject::Create("Bone", root);
};

TEST_F(StateStores, PutTheFigureIntoTheMiddleAndBack) {
    SceneObject& stage = world.Create("Stage");
    stage.SetLocalScale({2, 2, 2});
    stage.SetLocalPosition({5, 0, 0});
    root.SetParent(&stage);
    // In the world this is (5, 0, 0) + 2 * (1, 2, 3) = (7, 4, 6), so the store has real work to do
    // to reach the origin.
    root.SetLocalPosition({1, 2, 3});
    root.SetLocalAngles({0, 90, 0});
    bone.SetLocalPosition({0, 1, 0});
    LocalPose rootBefore = LocalPose::Of(root);
    {
        RootBoneStore outer(root, {bone}, {LocalPose()});
        // Half the size cancels the stage's 2, so the figure has its true size in the world.
        EXPECT_EQ(root.LocalScale(), Vector3(0.5F));
        EXPECT_EQ(root.Position(), Vector3(0));
        EXPECT_EQ(bone.LocalPosition(), Vector3(0));
        // Neither the rest at 0 nor the original 1, so the check after the inner scope shows which
        // state came back.
        bone.SetLocalPosition({0, 7, 0});
        {
            RootBoneStore inner(root, {bone}, {LocalPose()});
            EXPECT_EQ(bone.LocalPosition(), Vector3(0));
        }
        EXPECT_EQ(bone.LocalPosition(), Vector3(0, 7, 0));
    }
    EXPECT_EQ(bone.LocalPosition(), Vector3(0, 1, 0));
    EXPECT_EQ(root.LocalPosition(), rootBefore.position);
    EXPECT_EQ(root.LocalRotation(), rootBefore.rotation);
    EXPECT_EQ(root.LocalScale(), rootBefore.scale);
}

TEST_F(StateStores, AMotionGoesOnWhereItWas) {
    auto graph = engine::Make<engine::MotionGraph>();
    graph->parameters = {{.name = "speed"},
                         {.name = "jump", .kind = engine::MotionParameter::Kind::Trigger}};
    graph->layers = {{.states = {{.name = "Stand"}, {.name = "Walk"}}}};
    auto& player = root.Add<engine::MotionPlayer>([&](auto& made) { made.graph = graph; });
    world.Step();
    player.SetNumber("speed", 2);
    player.Play("Walk", 0, 0.25F);
    player.Evaluate(0);
    {
        AnimatorStore store(player, true);
        EXPECT_FALSE(player.graph);
        // Lets the world run without the graph, so the state checked below must come from the
        // store.
        world.Step();
    }
    EXPECT_EQ(player.graph, graph);
    EXPECT_EQ(player.StateName(), "Walk");
    EXPECT_EQ(player.StateTime(), 0.25F);
    EXPECT_EQ(player.Number("speed"), 2);
}

}  // namespace
