#include <gtest/gtest.h>

#include "engine/animation/ClipPlayer.h"
#include "engine/animation/Humanoid.h"
#include "engine/animation/MotionPlayer.h"
#include "engine/assets/AssetFormat.h"
#include "engine/base/Record.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

std::string told;

class Foot : public Component, public MotionListener {
public:
    float lift = 0;
    void OnStep(const std::string& side) { told += side; }
    void OnStateBegin(std::string_view state, int) override { told += "+" + std::string(state); }
    void OnStateEnd(std::string_view state, int) override { told += "-" + std::string(state); }
};

}  // namespace
}  // namespace engine

ENGINE_COMPONENT(engine::Foot, "Test.Foot", lift)
ENGINE_CALLS(engine::Foot, OnStep)

namespace engine {
namespace {

Curve Line(float from, float to, float seconds) {
    float slope = (to - from) / seconds;
    return {{{0, from, slope, slope}, {seconds, to, slope, slope}}};
}

/// Moves the bone "A/Hand" from one x to another within a second.
Shared<Clip> Moving(const std::string& name, float from, float to) {
    auto clip = Make<Clip>();
    clip->name = name;
    clip->tracks.push_back(
        {"A/Hand", TrackKind::Position, "", {Line(from, to, 1), Line(0, 0, 1), Line(0, 0, 1)}});
    return clip;
}

class AnimationTest : public testing::Test {
protected:
    AnimationTest() { told.clear(); }
    void TearDown() override { clips.clear(); }

    TestWorld world;
    std::vector<Shared<Clip>> clips;
    SceneObject& figure = world.Create("Figure");
    SceneObject& hand = SceneObject::Create("Hand", SceneObject::Create("A", figure));
    float X() { return std::round(hand.LocalPosition().x * 100) / 100; }
};

TEST_F(AnimationTest, AGraphFollowsItsParametersAndBlends) {
    auto graph = Make<MotionGraph>();
    graph->parameters = {{"go", MotionParameter::Kind::Trigger, 0},
                         {"speed", MotionParameter::Kind::Float, 0}};
    MotionState idle{"idle", Moving("idle", 0, 0), {}, "", 1, {{"walk", {{"go"}}, 0.5F, -1}}};
    MotionState walk{"walk",  {}, {{Moving("slow", 2, 2), 0}, {Moving("fast", 4, 4), 1}},
                     "speed", 1,  {{"idle", {}, 0, 3}}};
    graph->layers = {{"base", {idle, walk}, {}, 1, false, {}}};
    auto& player = figure.Add<MotionPlayer>([&](MotionPlayer& each) { each.graph = graph; });
    figure.Add<Foot>();
    world.Step(0.1);
    player.Trigger("go");
    world.Step(0.1);
    EXPECT_EQ(player.StateName(), "walk");
    EXPECT_FALSE(player.Flag("go"));
    world.Step(0.25);
    EXPECT_EQ(X(), 1);
    player.SetNumber("speed", 0.5F);
    world.Step(0.3);
    EXPECT_EQ(X(), 3);
    world.Run(3);
    EXPECT_EQ(player.StateName(), "idle");
    EXPECT_EQ(told, "+idle-idle+walk-walk+idle");

    player.overrides = {{idle.clip, Moving("other", 9, 9)}};
    player.Evaluate(0);
    EXPECT_EQ(X(), 9);
    player.overrides.clear();
    EXPECT_TRUE(player.Play("walk", 0, 0.5F));
    player.Evaluate(0);
    EXPECT_EQ(X(), 3);
    EXPECT_FALSE(player.Play("fly"));
}

TEST_F(AnimationTest, EventsAreToldOncePerRunInOrder) {
    auto clip = Moving("walk", 0, 1);
    clip->events = {{0, "OnStep", "L"}, {0.5F, "OnStep", "R"}};
    figure.Add<Foot>();
    auto& player = figure.Add<ClipPlayer>([&](ClipPlayer& each) { each.clips = {clip}; });
    world.Step(0.1);
    EXPECT_EQ(X(), 0);
    world.Step(0.3);
    EXPECT_EQ(told, "L");
    world.Step(0.3);
    world.Step(0.3);
    EXPECT_EQ(told, "LR");
    world.Step(0.3);
    EXPECT_EQ(told, "LRL");
    EXPECT_EQ(X(), 0.2F);
    clip->loops = false;
    world.Run(1);
    EXPECT_FALSE(player.Playing());
    EXPECT_EQ(X(), 1);
}

TEST_F(AnimationTest, AClipKeepsEverythingInItsFile) {
    auto clip = Moving("wave", 1, 3);
    clip->tracks.push_back({"A/Hand", TrackKind::Field, "Foot.lift", {Line(0, 10, 1)}});
    clip->tracks.push_back({"A/Nobody", TrackKind::Active, "", {Line(0, 0, 1)}});
    clip->tracks.push_back({"A", TrackKind::Rotation, "", {{}, {}, {}, {}}});
    const AssetFormat& format = *AssetFormat::Find("x.clip");
    std::vector<uint8_t> bytes = format.write(*clip);
    for (size_t size = 0; size < bytes.size(); ++size) {
        EXPECT_FALSE(format.read(std::span(bytes).first(size))) << size;
    }
    struct Nothing : AssetSource {
        Shared<Asset> Find(std::string_view, const std::type_info&) override { return nullptr; }
    } source;
    auto made = (*format.read(bytes))(source);
    auto& foot = hand.Add<Foot>();
    dynamic_cast<Clip&>(**made).Sample(figure, 0.5F);
    EXPECT_EQ(X(), 2);
    EXPECT_FLOAT_EQ(foot.lift, 5);
    EXPECT_EQ(hand.Parent()->LocalRotation(), Quaternion());
}

TEST_F(AnimationTest, AHumanPoseGoesThereAndBack) {
    auto& person = world.Create("Person");
    auto& hips = SceneObject::Create("Hips", person);
    hips.SetLocalPosition({0, 0.9F, 0});
    auto& arm = SceneObject::Create("LeftUpperArm", hips);
    arm.SetLocalAngles({10, 20, 30});
    auto& human = person.Add<Humanoid>();
    EXPECT_EQ(human.Pose().muscles, std::vector<float>(HumanPose::muscleCount, 0));
    arm.SetLocalAngles({-40, 100, 15});
    hips.SetLocalAngles({0, 90, 0});
    HumanPose pose = human.Pose();
    Quaternion turned = arm.LocalRotation();
    arm.SetLocalAngles({0, 0, 0});
    hips.SetLocalAngles({0, 0, 0});
    human.SetPose(FromJson<HumanPose>(ToJson(pose)));
    EXPECT_LT(AngleBetween(arm.LocalRotation(), turned), 0.1F);
    EXPECT_TRUE(AboutEqual(hips.LocalAngles(), Vector3(0, 90, 0)));
    pose.muscles[5] = NAN;
    pose.bodyPosition.y = 7;
    human.SetPose(pose);
    EXPECT_LT(hips.LocalPosition().y, 1);
}

TEST_F(AnimationTest, AClipComesBackFromItsFile) {
    auto clip = Moving("move", 1, 2);
    clip->loops = false;
    clip->tracks.push_back(
        {"A", TrackKind::Active, "", {{{{0, 1, 0, std::numeric_limits<float>::infinity()}}}}});
    clip->events.push_back({0.5F, "OnStep", "left"});
    const AssetFormat& format = *AssetFormat::Find("move.clip");
    std::vector<uint8_t> file = format.write(*clip);
    struct : AssetSource {
        Shared<Asset> Find(std::string_view, const std::type_info&) override { return {}; }
    } source;
    Shared<Asset> read = *(*format.read(file))(source);
    EXPECT_EQ(format.write(*read), file);
    dynamic_cast<Clip&>(*read).Sample(figure, 0.5F);
    EXPECT_EQ(X(), 1.5F);
    EXPECT_FALSE(format.read(std::span(file).first(20)));
}

}  // namespace
}  // namespace engine
