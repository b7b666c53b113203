/*
 * Tests players, blending, layers, events, clip files, human poses and constraints on a small
 * figure: Figure, below it A, and below that Hand. The clips move things along straight lines, so
 * an expected x can be worked out by hand, and Foot writes the events and state changes it hears
 * into one shared string whose order is compared. World steps let time pass for everything, while
 * Evaluate moves one player, and with 0 seconds it shows what was just changed. A player's first
 * step lets no time pass, so sums of time begin after it.
 */
#include <gtest/gtest.h>
#include <sanitizer/allocator_interface.h>

#include "engine/animation/ClipPlayer.h"
#include "engine/animation/Constraint.h"
#include "engine/animation/Humanoid.h"
#include "engine/animation/MotionPlayer.h"
#include "engine/assets/AssetFormat.h"
#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

// Shared by every Foot, so the order among several sources shows; the fixture empties it before
// each test.
std::string told;

// Writes down what it hears: the text of a step event, and + or - before the name of a state that
// begins or ends. With `end` set, OnEnd destroys its own object in the midst of the event that
// called it.
class Foot : public Component, public MotionListener {
public:
    float lift = 0;
    bool end = false;
    void OnStep(const std::string& side) { told += side; }
    void OnEnd() {
        if (end) DestroyNow(Object());
    }
    void OnStateBegin(std::string_view state, int) override { told += "+" + std::string(state); }
    void OnStateEnd(std::string_view state, int) override { told += "-" + std::string(state); }
};

}  // namespace
}  // namespace engine

ENGINE_COMPONENT(engine::Foot, "Test.Foot", lift)
ENGINE_CALLS(engine::Foot, OnStep, OnEnd)

namespace engine {
namespace {

// Both keys take the slope of the whole line as their tangents, so nothing bends between them:
// Line(2, 4, 1) is 3 at 0.5. The seconds must not be 0, as the slope is divided by them.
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
    // Rounded to hundredths, so that sums of time steps can be compared exactly.
    float X() { return std::round(hand.LocalPosition().x * 100) / 100; }
};

TEST_F(AnimationTest, AGraphFollowsItsParametersAndBlends) {
    auto graph = Make<MotionGraph>();
    graph->parameters = {{"go", MotionParameter::Kind::Trigger, 0},
                         {"speed", MotionParameter::Kind::Float, 0}};
    // Idle leaves for walk on the trigger "go" and fades for 0.5 seconds. Walk returns without a
    // condition or a fade after 3 runs, and in between mixes its clips by "speed": slow at 0, fast
    // at 1.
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
    // The transition has used the trigger up.
    EXPECT_FALSE(player.Flag("go"));
    // Half of the 0.5 second fade has passed, so x is halfway from idle's 0 to the slow clip's 2.
    world.Step(0.25);
    EXPECT_EQ(X(), 1);
    player.SetNumber("speed", 0.5F);
    // The fade is over after 0.25 and 0.3 seconds. A speed of 0.5 mixes 2 and 4 evenly, which
    // gives 3.
    world.Step(0.3);
    EXPECT_EQ(X(), 3);
    world.Run(3);
    EXPECT_EQ(player.StateName(), "idle");
    EXPECT_EQ(told, "+idle-idle+walk-walk+idle");

    // Overrides are found by the graph's own clip, so the graph itself stays as it is for other
    // players.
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
    // The first frame shows the start of the clip, however long the step is.
    world.Step(0.1);
    EXPECT_EQ(X(), 0);
    world.Step(0.3);
    EXPECT_EQ(told, "L");
    world.Step(0.3);
    world.Step(0.3);
    EXPECT_EQ(told, "LR");
    // Four steps of 0.3 make 1.2: the second run has begun, its event at 0 is told, and x is at
    // 0.2.
    world.Step(0.3);
    EXPECT_EQ(told, "LRL");
    EXPECT_EQ(X(), 0.2F);
    // Without looping the clip ends on its last pose and the player stops, instead of going back
    // to 0.
    clip->loops = false;
    world.Run(1);
    EXPECT_FALSE(player.Playing());
    EXPECT_EQ(X(), 1);
    // A moment stays, also of another clip of the same name.
    EXPECT_TRUE(player.ShowAt("walk", 0.5F));
    world.Run(0.3);
    EXPECT_EQ(X(), 0.5F);
    player.clips = {Moving("walk", 2, 4)};
    // This shows at once, without a step: halfway from 2 to 4 is 3.
    EXPECT_TRUE(player.ShowAt("walk", 0.5F));
    EXPECT_EQ(X(), 3);
    EXPECT_FALSE(player.ShowAt("fly", 0));
}

TEST_F(AnimationTest, AClipKeepsEverythingInItsFile) {
    auto clip = Moving("wave", 1, 3);
    // The name is split at its last dot into the component's type and its field.
    clip->tracks.push_back({"A/Hand", TrackKind::Field, "Foot.lift", {Line(0, 10, 1)}});
    // No object has this path, so sampling must pass over the track and still move the others.
    clip->tracks.push_back({"A/Nobody", TrackKind::Active, "", {Line(0, 0, 1)}});
    // Four curves without keys must leave A unturned.
    clip->tracks.push_back({"A", TrackKind::Rotation, "", {{}, {}, {}, {}}});
    const AssetFormat& format = *AssetFormat::Find("x.clip");
    std::vector<uint8_t> bytes = format.write(*clip);
    // A file that was cut short at any byte must be refused, not read in part.
    for (size_t size = 0; size < bytes.size(); ++size) {
        EXPECT_FALSE(format.read(std::span(bytes).first(size))) << size;
    }
    // Reading has two steps: the bytes give a function, and that makes the asset with the help of
    // a source for other assets. This clip needs none, so the source may find nothing.
    struct Nothing : AssetSource {
        Shared<Asset> Find(std::string_view, const std::type_info&) override { return nullptr; }
    } source;
    auto made = (*format.read(bytes))(source);
    // Equal bytes after writing again show that nothing was lost, without comparing field by
    // field.
    EXPECT_EQ(format.write(**made), bytes);
    auto& foot = hand.Add<Foot>();
    // In the middle, x is halfway from 1 to 3 and lift halfway from 0 to 10.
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
    // The arm is already turned here, yet the muscles are all 0: they count from how the figure
    // stood at first, not from zero angles.
    EXPECT_EQ(human.Pose().muscles, std::vector<float>(HumanPose::muscleCount, 0));
    arm.SetLocalAngles({-40, 100, 15});
    hips.SetLocalAngles({0, 90, 0});
    HumanPose pose = human.Pose();
    Quaternion turned = arm.LocalRotation();
    // Both are turned back, so that what is checked below can come only from SetPose. The pose
    // also goes through JSON and must survive that.
    arm.SetLocalAngles({0, 0, 0});
    hips.SetLocalAngles({0, 0, 0});
    human.SetPose(FromJson<HumanPose>(ToJson(pose)));
    EXPECT_LT(AngleBetween(arm.LocalRotation(), turned), 0.1F);
    EXPECT_TRUE(AboutEqual(hips.LocalAngles(), Vector3(0, 90, 0)));
    // A pose with a muscle that isn't a number must not lift the hips to the 7 it asks for.
    pose.muscles[5] = NAN;
    pose.bodyPosition.y = 7;
    human.SetPose(pose);
    EXPECT_LT(hips.LocalPosition().y, 1);
}

TEST_F(AnimationTest, PosesKeepEveryTurnWithinATenthOfADegree) {
    auto& person = world.Create("Person");
    auto& arm = SceneObject::Create("LeftUpperArm", person);
    arm.SetLocalAngles({10, 20, 30});
    person.SetActive(false);
    auto& human = person.Add<Humanoid>();
    human.Pose();
    // A fixed seed, so that a failure comes again with the same angles.
    SeededRandom random(5);
    float worst = 0;
    for (int i = 0; i < 2000; ++i) {
        // Straight up and straight down are among them.
        Vector3 angles(random.Range(-1, 2) * 90, random.Range(0, 360), random.Range(0, 360));
        // Every other turn is moved off by up to 0.3 degrees, so that angles close to the poles
        // are tried as well as the poles themselves.
        if (i % 2) angles.x += random.Range(-0.3F, 0.3F);
        arm.SetLocalAngles(angles);
        Quaternion turned = arm.LocalRotation();
        HumanPose pose = human.Pose();
        arm.SetLocalAngles({});
        human.SetPose(pose);
        worst = std::max(worst, AngleBetween(arm.LocalRotation(), turned));
    }
    EXPECT_LT(worst, 0.1F);
}

// The clip has events at its start, middle and end. Where one run ends and the next begins, the
// end of the one and the start of the other fall on the same moment, and neither may be lost or
// doubled.
TEST_F(AnimationTest, EventsAtTheSeamOfTwoRunsAreToldOnce) {
    auto clip = Moving("walk", 0, 1);
    clip->events = {{0, "OnStep", "("}, {0.5F, "OnStep", "."}, {1, "OnStep", ")"}};
    auto graph = Make<MotionGraph>();
    graph->layers = {{"base", {{"walk", clip, {}, "", 1, {}}}, {}, 1, false, {}}};
    figure.Add<Foot>();
    auto& player = figure.Add<MotionPlayer>([&](MotionPlayer& each) { each.graph = graph; });
    world.Step();
    EXPECT_EQ(std::exchange(told, ""), "+walk");
    // Standing still at the very start must not tell the event at 0 again and again.
    player.speed = 0;
    world.Run(0.5);
    EXPECT_EQ(told, "");
    player.speed = 1;
    // Eight steps of 0.25 are exactly two runs. The ")" at the end of the second is told already,
    // while the "(" of the third waits for the next step.
    for (int i = 0; i < 8; ++i) world.Step(0.25);
    EXPECT_EQ(std::exchange(told, ""), "(.)(.)");
    // Up to 2.9 this tells "(.", and the one long step to 4.4 tells the rest in order: ")", then a
    // whole run "(.)", then "(".
    for (int i = 0; i < 3; ++i) world.Step(0.3);
    player.Evaluate(1.5F);
    EXPECT_EQ(told, "(.)(.)(");
}

TEST_F(AnimationTest, ABlendGoesFromWhatIsShownToWhatComes) {
    auto still = [](const char* path, float x) {
        auto clip = Make<Clip>();
        clip->tracks.push_back({path, TrackKind::Position, "", {Line(x, x, 1), {}, {}}});
        return clip;
    };
    SceneObject& tail = SceneObject::Create("Tail", figure);
    // Set before the player exists, so 5 is what the tail rests at.
    tail.SetLocalPosition({5, 0, 0});
    auto graph = Make<MotionGraph>();
    MotionState idle{"idle", still("A/Hand", 10), {}, "", 1, {}};
    MotionState walk{"walk",  {}, {{still("A/Hand", 0), 0}, {still("A/Hand", 20), 1}},
                     "speed", 1,  {}};
    MotionState wag{"wag", still("Tail", 9), {}, "", 1, {}};
    graph->parameters = {{"speed", MotionParameter::Kind::Float, 1}};
    graph->layers = {{"base", {idle, walk, wag}, {}, 1, false, {}}};
    auto& player = figure.Add<MotionPlayer>([&](MotionPlayer& each) { each.graph = graph; });
    world.Step();
    EXPECT_EQ(X(), 10);
    player.Fade("walk", 1);
    player.Evaluate(0);
    EXPECT_EQ(X(), 10);
    // Halfway from idle's 10 to 20, as a speed of 1 takes the second clip alone.
    player.Evaluate(0.5F);
    EXPECT_EQ(X(), 15);
    // Cut short, it goes on from there; what the next state doesn't move returns to its rest.
    player.Fade("wag", 1);
    player.Evaluate(0);
    EXPECT_EQ(X(), 15);
    EXPECT_EQ(tail.LocalPosition().x, 5);
    // Wag has no track for the hand, so that goes from the 15 shown to its rest at 0, which is 7.5
    // by now. The tail goes from its rest at 5 to 9 and is at 7.
    player.Evaluate(0.5F);
    EXPECT_EQ(X(), 7.5F);
    EXPECT_EQ(tail.LocalPosition().x, 7);
    player.Evaluate(0.5F);
    EXPECT_EQ(X(), 0);
    EXPECT_EQ(tail.LocalPosition().x, 9);
}

TEST_F(AnimationTest, LayersCoverAddAndKeepToTheirObjects) {
    hand.SetLocalPosition({1, 0, 0});
    SceneObject& finger = SceneObject::Create("Finger", hand);
    auto both = Moving("both", 4, 4);
    both->tracks.push_back({"A", TrackKind::Position, "", {Line(3, 3, 1), {}, {}}});
    auto graph = Make<MotionGraph>();
    // The first layer gives 2. The second covers it by half with 4, which makes 3, and is kept to
    // the hand, so its track for A does nothing. The third adds to what is below, but has no
    // weight yet.
    graph->layers = {{"base", {{"a", Moving("low", 2, 2), {}, "", 1, {}}}, {}, 1, false, {}},
                     {"hands", {{"b", both, {}, "", 1, {}}}, {}, 0.5F, false, {"A/Hand"}},
                     {"more", {{"c", Moving("up", 7, 7), {}, "", 1, {}}}, {}, 0, true, {}}};
    auto& player = figure.Add<MotionPlayer>([&](MotionPlayer& each) { each.graph = graph; });
    world.Step();
    EXPECT_EQ(X(), 3);
    EXPECT_EQ(hand.Parent()->LocalPosition().x, 0);
    // The adding layer counts from the hand's rest at 1: half of 7 - 1 is 3, and 3 + 3 is 6.
    player.SetLayerWeight(player.LayerNumber("more"), 0.5F);
    player.Evaluate(0);
    EXPECT_EQ(X(), 6);
    EXPECT_EQ(player.LayerNumber("legs"), -1);
    // The -1 for an unknown name may be passed on and changes no layer.
    player.SetLayerWeight(-1, 1);

    // Off and on again: the first state anew, weights as they were, the rest still known.
    player.SetLayerWeight(1, 0);
    finger.SetActive(false);
    figure.SetActive(false);
    figure.SetActive(true);
    world.Step();
    EXPECT_EQ(player.LayerWeight(2), 0.5F);
    // The second layer is off, so this is 2 + 3. Had the rest been read again from the 6 shown
    // before, the last layer would add just 0.5.
    EXPECT_EQ(X(), 5);
}

// Each beginning state changes something that the player is using at that moment: the state, the
// graph, then the list of components, followed by an exception.
TEST_F(AnimationTest, ListenersMayChangeWhatPlays) {
    struct Meddler : Component, MotionListener {
        std::function<void(std::string_view)> begin;
        void OnStateBegin(std::string_view state, int) override { begin(state); }
    };
    auto clip = Moving("a", 1, 1);
    auto graphOf = [&](const char* first) {
        auto graph = Make<MotionGraph>();
        graph->layers = {
            {"", {{first, clip, {}, "", 1, {}}, {"next", clip, {}, "", 1, {}}}, {}, 1, false, {}}};
        return graph;
    };
    auto& player =
        figure.Add<MotionPlayer>([&](MotionPlayer& each) { each.graph = graphOf("one"); });
    std::string begun;
    figure.Add<Meddler>([&](Meddler& each) {
        each.begin = [&](std::string_view state) {
            begun += std::string(state) + " ";
            if (state == "one") player.Play("next");
            if (state == "next") player.graph = graphOf("two");
            if (state == "two") figure.Add<Foot>();
            if (state == "two") throw std::runtime_error("no two");
        };
    });
    // The listener's exception is to be reported and must not keep the player from staying in
    // "two".
    world.Expect("no two");
    for (int i = 0; i < 4; ++i) world.Step();
    EXPECT_EQ(begun, "one next two ");
    EXPECT_EQ(player.StateName(), "two");
    // Now the event at 0 destroys the figure, and with it the player that is just telling the
    // event.
    clip->events = {{0, "OnEnd", ""}};
    figure.Get<Foot>()->end = true;
    player.Play("next");
    world.Run(0.1);
    EXPECT_FALSE(Scenes::Find("Figure"));
}

TEST_F(AnimationTest, AGraphIsReadFromItsFileWithItsClips) {
    std::filesystem::path folder = world.Folder() / "content";
    Resources::SetFolder(folder);
    ASSERT_TRUE(
        Files::Write(folder / "walk.clip", AssetFormat::Find("x.clip")->write(*Moving("", 2, 4))));
    std::string text =
        R"({"type": "engine.MotionGraph", "layers": [{"states": [{"name": "walk", "clip": "walk"}]}]})";
    ASSERT_TRUE(Files::Write(folder / "moves.data", text));
    auto graph = Resources::Load<MotionGraph>("moves");
    ASSERT_TRUE(graph);
    auto& player = figure.Add<MotionPlayer>([&](MotionPlayer& each) { each.graph = graph; });
    // In a looping clip 1.5 runs are the middle of the second one, halfway from 2 to 4.
    player.Play("walk", 0, 1.5F);
    player.Evaluate(0);
    EXPECT_EQ(X(), 3);
}

// Walk names Test.Foot as its listener, so the figure's Foot hears of walk alone. Where no state
// names it, as in the first test, it hears of all.
TEST_F(AnimationTest, AStateCarriesAListenerOfItsOwn) {
    auto graph = Make<MotionGraph>();
    auto clip = Moving("a", 1, 1);
    graph->layers = {{"",
                      {{"idle", clip, {}, "", 1, {}}, {"walk", clip, {}, "", 1, {}, {"Test.Foot"}}},
                      {},
                      1,
                      false,
                      {}}};
    figure.Add<Foot>();
    auto& player = figure.Add<MotionPlayer>([&](MotionPlayer& each) { each.graph = graph; });
    for (const char* state : {"idle", "walk", "idle"}) {
        player.Play(state);
        world.Step();
    }
    EXPECT_EQ(told, "+walk-walk");
}

TEST_F(AnimationTest, ConstraintsFollowWhatThePosesMoved) {
    auto graph = Make<MotionGraph>();
    graph->layers = {{"", {{"a", Moving("up", 3, 3), {}, "", 1, {}}}, {}, 1, false, {}}};
    figure.Add<MotionPlayer>([&](MotionPlayer& each) { each.graph = graph; });
    auto& other = world.Create("Other");
    other.SetPosition({0, 4, 0});
    other.SetAngles({0, 90, 0});
    auto& label = world.Create("Label");
    auto& constraint = label.Add<Constraint>([&](Constraint& each) {
        // The hand is at (3, 0, 0) after the player's step and weighs 1, the other at (0, 4, 0)
        // weighs 3, and the empty source doesn't count. That gives (0.75, 3, 0), and the offset
        // adds 1 to z.
        each.sources = {{hand, 1}, {other, 3}, {}};
        each.offset = {0, 0, 1};
    });
    world.Step();
    EXPECT_LT(glm::distance(label.Position(), Vector3(0.75F, 3, 1)), 0.001F);
    constraint.sources = {{other, 1}};
    // The offset now turns with the source: 90 degrees about y bring (0, 0, 1) to (1, 0, 0).
    constraint.turns = true;
    world.Step();
    EXPECT_LT(glm::distance(label.Position(), Vector3(1, 4, 0)), 0.001F);
    EXPECT_NEAR(label.Angles().y, 90, 0.01F);
    // With its last source gone, the label stays where it was instead of falling to zero.
    DestroyNow(other);
    world.Step();
    EXPECT_LT(glm::distance(label.Position(), Vector3(1, 4, 0)), 0.001F);
}

TEST_F(AnimationTest, NewClipsShowInFiguresThatNobodySaw) {
    auto standing = [](float x) {
        auto graph = Make<MotionGraph>();
        graph->layers = {
            {"base", {{"idle", Moving("idle", x, x), {}, "", 1, {}}}, {}, 1, false, {}}};
        return graph;
    };
    auto& player = figure.Add<MotionPlayer>([&](MotionPlayer& each) {
        each.graph = standing(1);
        each.writesUnseen = false;
    });
    world.Run(0.1);
    player.graph = standing(2);
    world.Step();
    // It may be seen in this very frame.
    EXPECT_EQ(X(), 2);
    // The new graph has been written once by now. After that an unseen player leaves the hand
    // alone, so it stays where it is put.
    hand.SetLocalPosition({5, 0, 0});
    world.Step();
    EXPECT_EQ(X(), 5);
}

size_t allocations = 0;

// The graph covers a blend, an override and an adding layer, and a plain ClipPlayer runs beside
// it. "go" stays off, so no transition begins while allocations are counted.
TEST_F(AnimationTest, AdvancingAllocatesNothing) {
    auto graph = Make<MotionGraph>();
    MotionState mixed{"mixed", {}, {{Moving("slow", 0, 2), 0}, {Moving("fast", 4, 4), 1}},
                      "speed", 1,  {}};
    MotionState idle{"idle", Moving("idle", 0, 1), {}, "", 1, {{"mixed", {{"go"}}, 0.1F, -1}}};
    graph->parameters = {{"speed", MotionParameter::Kind::Float, 0.5F},
                         {"go", MotionParameter::Kind::Bool, 0}};
    graph->layers = {{"base", {mixed, idle}, {}, 1, false, {}},
                     {"over", {idle}, {}, 0.5F, true, {}}};
    figure.Add<MotionPlayer>([&](MotionPlayer& each) {
        each.graph = graph;
        each.overrides = {{idle.clip, mixed.blends[0].clip}};
    });
    world.Create("Other").Add<ClipPlayer>([&](ClipPlayer& each) { each.clips = {idle.clip}; });
    // What is allocated once, when playing begins, should be done before counting starts.
    world.Run(0.2);
    // Static, because the hooks are plain function pointers and their lambdas can capture nothing.
    // The hooks stay installed, so this also switches them off for later.
    static bool counts;
    counts = true;
    __sanitizer_install_malloc_and_free_hooks(
        [](const volatile void*, size_t) { allocations += counts; }, [](const volatile void*) {});
    // Called directly, as a world step would count allocations of other systems too.
    for (int i = 0; i < 10; ++i) detail::RunAnimation();
    counts = false;
    EXPECT_EQ(allocations, 0U);
}

}  // namespace
}  // namespace engine
