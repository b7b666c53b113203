/*
 * Runs small scenes frame by frame in a TestWorld and compares what components, routines and waits
 * did with the exact sequence expected. Tellers, Ended objects and routines write lines to the
 * shared `story`, and `Told` takes them out, so a test is a row of actions with the story checked
 * in between. As the story outlives a single test, tests empty it before the part they care about.
 * `world.Expect` stands ahead of the step or call that is to log an error.
 */
#include <gtest/gtest.h>

#include "engine/base/Answer.h"
#include "engine/scene/Ask.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

/// What happened, compared as a whole.
std::vector<std::string> story;

std::vector<std::string> Told() { return std::exchange(story, {}); }

class Teller : public Component {
public:
    // An object without a name gives lines that begin with the dot, such as ".disable".
    std::string Line(const char* hook) { return Object().name + "." + hook; }
    void OnCreate() override { story.push_back(Line("create")); }
    void OnEnable() override { story.push_back(Line("enable")); }
    void OnStart() override { story.push_back(Line("start")); }
    void OnFrame() override { story.push_back(Line("frame")); }
    void OnDisable() override { story.push_back(Line("disable")); }
    void OnDestroy() override { story.push_back(Line("destroy")); }
};

class EarlyTeller : public Teller {
public:
    static constexpr int Order = -100;
};

using Story = std::vector<std::string>;

// Create and enable happen inside `Add`, while start waits for the next frame and isn't repeated
// after hiding. `Destroy` leaves a its last frame, so a.frame still precedes a.disable and
// a.destroy.
TEST(Component, HooksRunInTheStatedOrder) {
    TestWorld world;
    Told();
    auto& a = world.Create("a");
    a.Add<Teller>();
    world.Create("b").Add<EarlyTeller>();
    EXPECT_EQ(Told(), (Story{"a.create", "a.enable", "b.create", "b.enable"}));
    world.Step();
    EXPECT_EQ(Told(), (Story{"b.start", "a.start", "b.frame", "a.frame"}));
    a.SetActive(false);
    world.Step();
    EXPECT_EQ(Told(), (Story{"a.disable", "b.frame"}));
    a.SetActive(true);
    Destroy(a);
    world.Step();
    EXPECT_EQ(Told(), (Story{"a.enable", "b.frame", "a.frame", "a.disable", "a.destroy"}));
}

/// Wants to go home when its end has begun.
class Guest : public Component {
public:
    void OnDestroy() override {
        Object().SetParent(nullptr);
        EXPECT_NO_THROW(Object().Survive());
    }
};

TEST(SceneObject, WhatIsEndingCanNeitherMoveOutNorSurvive) {
    TestWorld world;
    auto& host = world.Create("host");
    Ref<SceneObject> guest(SceneObject::Create("guest", host));
    guest->Add<Guest>();
    DestroyNow(host);
    // Had either call in `OnDestroy` taken effect, the guest would live on as a root and this
    // reference would be true.
    EXPECT_FALSE(guest);
}

// Under a hidden parent a component doesn't even get `OnCreate`; it comes with `OnEnable` in the
// call that shows the parent, not in the next frame.
TEST(Component, AHiddenObjectGetsItsHooksWhenItIsShown) {
    TestWorld world;
    auto& parent = world.Create("parent");
    parent.SetActive(false);
    auto& child = SceneObject::Create("child", parent);
    child.Add<Teller>();
    Told();
    world.Step();
    EXPECT_EQ(Told(), Story{});
    parent.SetActive(true);
    EXPECT_EQ(Told(), (Story{"child.create", "child.enable"}));
    DestroyNow(parent);
    EXPECT_EQ(Told(), (Story{"child.disable", "child.destroy"}));
}

class EndsItself : public Component {
public:
    int value = 7;
    void OnFrame() override {
        // The object ends here, yet `value` is read on the next line; that works because the
        // memory stays until the end of the frame.
        DestroyNow(Object());
        story.push_back("still here " + std::to_string(value));
    }
};

TEST(Component, MayDestroyItselfInItsOwnHook) {
    TestWorld world;
    Ref object = world.Create("x");
    Ref component = object->Add<EndsItself>();
    Told();
    world.Step();
    EXPECT_EQ(Told(), Story{"still here 7"});
    EXPECT_FALSE(object);
    EXPECT_FALSE(component);
    EXPECT_THROW(component->value = 1, MissingObject);
}

TEST(Ref, SaysWhatWasNeverSet) {
    TestWorld world;
    Ref<EndsItself> empty;
    std::string said;
    try {
        empty->value = 1;
    } catch (const MissingObject& error) {
        said = error.what();
    }
    EXPECT_NE(said.find("EndsItself` was used that was never set"), std::string::npos) << said;
}

class Failing : public Component {
public:
    void OnFrame() override { throw std::runtime_error("no luck"); }
};

TEST(Component, AFailingHookStopsNobodyElse) {
    TestWorld world;
    world.Create("bad").Add<Failing>();
    world.Create("good").Add<Teller>();
    Told();
    world.Expect("no luck");
    world.Step();
    EXPECT_EQ(Told(), (Story{"good.start", "good.frame"}));
}

// Tells when a routine's locals are destroyed. It is filled in place with braces, so no temporary
// adds a second line.
struct Ended {
    std::string name;
    ~Ended() { story.push_back(name + " ended"); }
};

Routine Inner() {
    Ended inner{"inner"};
    co_await Seconds(5);
}

Routine Outer() {
    Ended outer{"outer"};
    co_await Inner();
}

// The step leaves Outer waiting for Inner and Inner for its five seconds. Hiding the object drops
// both within the call, after the hook.
TEST(Routine, DroppedHalfWayRunsItsDestructorsInnermostFirst) {
    TestWorld world;
    auto& object = world.Create();
    auto& teller = object.Add<Teller>();
    teller.Start(Outer());
    world.Step();
    Told();
    object.SetActive(false);
    EXPECT_EQ(Told(), (Story{".disable", "inner ended", "outer ended"}));
}

Routine GoRound(double seconds, int* rounds) {
    // The count goes up after the wait, so it tells waits that ended, not those that began.
    for (;; ++*rounds) co_await Seconds(seconds);
}

// If zero or less ended at once, the routine would spin without giving the frame back; if NaN
// never ended, the count would stay 0.
TEST(Routine, AWaitLastsUntilTheNextFrameWhateverNumberItGets) {
    TestWorld world;
    for (double seconds : {0.0, -1.0, -1e38, std::nan("")}) {
        int rounds = 0;
        RoutineHandle handle = Dispatcher::Start(GoRound(seconds, &rounds));
        for (int i = 0; i < 5; ++i) world.Step();
        EXPECT_NEAR(rounds, 5, 1) << seconds;
        // The routine writes through a pointer to this turn's `rounds`, so it must stop before
        // that goes out of scope.
        handle.Stop();
    }
}

RoutineOf<int> Seven() {
    co_await NextFrame{};
    co_return 7;
}

Routine Fails() {
    co_await NextFrame{};
    throw std::runtime_error("child failed");
}

// Takes three frames: one for Seven, one for the Fails that is caught, one for the last, whose
// exception leaves the routine. The failed Answer is ready already and costs no frame.
Routine Parent() {
    int seven = co_await Seven();
    story.push_back("got " + std::to_string(seven));
    try {
        co_await Fails();
    } catch (const std::exception& error) {
        story.push_back(error.what());
    }
    Result<int> late = co_await Answer<int>(Error{"nothing there"});
    story.push_back(late.Error().text);
    co_await Fails();
}

// A negative `enough` skips the loop, as `*frames` is 0 or more, and throws before the first wait;
// the test can read that answer without a step.
RoutineOf<Result<int>> Counts(int* frames, int enough) {
    while (*frames < enough) {
        co_await NextFrame{};
        ++*frames;
    }
    if (enough < 0) throw std::logic_error("not a number");
    co_return enough;
}

// The count is 1 after the first step and 2 after the second; the third leaves the answer time to
// arrive. The dropped routine would count on towards 100, so `frames` staying 2 shows that it
// ended.
TEST(Routine, AnswersWhoeverAskedIt) {
    TestWorld world;
    int frames = 0;
    Answer<int> answer = Ask(Counts(&frames, 2));
    world.Step();
    EXPECT_FALSE(answer.Ready());
    world.Step();
    world.Step();
    EXPECT_EQ(*answer.Get(), 2);
    // Who cancels ends it; who asks for nonsense hears so, too.
    Answer<int> dropped = Ask(Counts(&frames, 100));
    dropped.Cancel();
    world.Step();
    world.Step();
    EXPECT_EQ(frames, 2);
    world.Expect("not a number");
    EXPECT_TRUE(Ask(Counts(&frames, -1)).Get().Error().IsCancelled());
    auto owner = std::make_unique<Scope>();
    Answer<int> orphan = Ask(Counts(&frames, 100), *owner);
    owner.reset();
    world.Step();
    EXPECT_TRUE(orphan.Get().Error().IsCancelled());
}

TEST(Routine, ValuesAndExceptionsReachWhoeverAwaits) {
    TestWorld world;
    Told();
    RoutineHandle handle = Dispatcher::Start(Parent());
    world.Step();
    EXPECT_EQ(Told(), Story{"got 7"});
    world.Step();
    EXPECT_EQ(Told(), (Story{"child failed", "nothing there"}));
    world.Expect("child failed");
    world.Step();
    EXPECT_TRUE(handle.Done());
}

class StopsItself : public Component {
public:
    Routine Work() {
        Ended work{"work"};
        StopRoutines();
        story.push_back("runs on");
        co_await NextFrame{};
        story.push_back("never");
    }
};

// Both conditions raise the same counter: the first throws at 3 and is caught here, the second is
// false at 4 and 5, throws at 6 and ends the routine.
Routine WaitsForWhatFails(int& asked, std::string& told) {
    try {
        co_await Until([&asked] { return ++asked > 2 ? throw std::runtime_error("gone") : false; });
    } catch (const std::runtime_error& error) {
        told += error.what();
    }
    co_await Until([&asked] { return ++asked > 5 ? throw std::runtime_error("lost") : false; });
}
Routine Counts(int& frames) {
    while (true) {
        co_await NextFrame{};
        ++frames;
    }
}

// Eight steps leave room for the six checks, and the routine beside it must count all eight.
TEST(Routine, AFailingTestIsItsOwnWaitsFault) {
    TestWorld world;
    world.Expect("lost");
    int asked = 0;
    int frames = 0;
    std::string told;
    RoutineHandle first = Dispatcher::Start(WaitsForWhatFails(asked, told));
    Dispatcher::Start(Counts(frames));
    for (int i = 0; i < 8; ++i) world.Step();
    EXPECT_EQ(told, "gone");
    EXPECT_TRUE(first.Done());
    EXPECT_EQ(frames, 8);
}

TEST(Routine, ThatStopsItselfRunsOnToItsNextWait) {
    TestWorld world;
    auto& component = world.Create().Add<StopsItself>();
    Told();
    component.Start(component.Work());
    EXPECT_EQ(Told(), (Story{"runs on", "work ended"}));
}

Routine AwaitStopped(RoutineHandle other) {
    Ended waiter{"waiter"};
    co_await other;
    story.push_back("never");
}

TEST(Routine, ThatAwaitsAStoppedOneEndsQuietly) {
    TestWorld world;
    RoutineHandle other = Dispatcher::Start(Outer());
    Dispatcher::Start(AwaitStopped(other));
    Told();
    other.Stop();
    world.Step();
    EXPECT_EQ(Told(), (Story{"inner ended", "outer ended", "waiter ended"}));
}

Routine Moments() {
    co_await FixedStep{};
    story.push_back("fixed");
    co_await EndOfFrame{};
    story.push_back("end");
    co_await NextFrame{};
    story.push_back("next");
}

// The first step is long enough for a fixed step, which falls between the starts and `OnFrame`.
// `NextFrame` continues after `OnFrame`, hence a.frame before next.
TEST(Routine, WaitsForTheMomentsOfAFrame) {
    TestWorld world;
    world.Create("a").Add<Teller>();
    Told();
    Dispatcher::Start(Moments());
    world.Step(0.021);
    EXPECT_EQ(Told(), (Story{"a.start", "fixed", "a.frame", "end"}));
    world.Step();
    EXPECT_EQ(Told(), (Story{"a.frame", "next"}));
}

// "1" was read in the call of `Watch` itself, since `value` is 2 by the first step. After the
// owner's end neither 3 nor the timer is told, though two more seconds run and the timer needed
// one.
TEST(Waits, EndWithTheirOwnerAndSurviveHiding) {
    TestWorld world;
    auto& object = world.Create();
    auto& owner = object.Add<Teller>();
    object.SetActive(false);
    int value = 1;
    Told();
    After(owner, 1, [] { story.push_back("timer"); });
    Watch(owner, [&] { return value; }, [](int now) { story.push_back(std::to_string(now)); });
    value = 2;
    world.Step();
    value = 3;
    DestroyNow(owner);
    world.Run(2);
    EXPECT_EQ(Told(), (Story{"1", "2", ".destroy"}));
}

// The child lies 1 along z from the parent. Turned back by 90 degrees around y and divided by the
// scale of 2, that is (-0.5, 0, 0); with the parent at the origin it stands at (0, 0, 1).
TEST(SceneObject, KeepsItsWorldPlacementUnderANewParent) {
    TestWorld world;
    auto& parent = world.Create("p");
    parent.SetPosition({1, 2, 3});
    parent.SetAngles({0, 90, 0});
    parent.SetLocalScale({2, 2, 2});
    auto& child = world.Create("c");
    child.SetPosition({1, 2, 4});
    child.SetParent(&parent);
    EXPECT_TRUE(AboutEqual(child.Position(), Vector3(1, 2, 4)));
    EXPECT_TRUE(AboutEqual(child.Scale(), Vector3(1, 1, 1)));
    EXPECT_TRUE(AboutEqual(child.LocalPosition(), Vector3(-0.5F, 0, 0)));
    parent.SetPosition({0, 0, 0});
    EXPECT_TRUE(AboutEqual(child.Position(), Vector3(0, 0, 1)));
    world.Expect("can't be put under");
    parent.SetParent(&child);
    EXPECT_EQ(parent.Parent(), nullptr);
}

TEST(SceneObject, WhatFailsWhileItIsMadeLeavesNothingBehind) {
    TestWorld world;
    auto& original = world.Create("original");
    original.Add<Teller>();
    world.Step();
    Told();
    auto fail = [](auto&) { throw std::runtime_error("no"); };
    EXPECT_THROW(Instantiate(original, &original, Keep::Local, fail), std::runtime_error);
    EXPECT_THROW(Instantiate(original, nullptr, Keep::Local, fail), std::runtime_error);
    EXPECT_THROW(original.Add<EarlyTeller>(fail), std::runtime_error);
    EXPECT_EQ(original.ChildCount(), 0U);
    EXPECT_EQ(Scenes::Active().Roots().size(), 1U);
    EXPECT_EQ(original.Components().size(), 1U);
    EXPECT_EQ(Told(), Story());
}

// The copy has to be of the tree as it was before the copy joined it, or it would contain itself.
TEST(SceneObject, ACopyMayStandInItsOriginal) {
    TestWorld world;
    auto& original = world.Create("original");
    SceneObject::Create("child", original);
    auto& copy = Instantiate(original, &original);
    EXPECT_EQ(original.ChildCount(), 2U);
    EXPECT_EQ(copy.ChildCount(), 1U);
}

TEST(Scenes, FindTheOldestActiveComponentOfAnyBase) {
    TestWorld world;
    auto& first = world.Create("first").Add<EarlyTeller>();
    auto& second = world.Create("second").Add<Teller>();
    EXPECT_EQ(Scenes::First<Teller>(), &first);
    EXPECT_EQ(Scenes::All<Teller>(), (std::vector<Teller*>{&first, &second}));
    first.Object().SetActive(false);
    EXPECT_EQ(Scenes::First<Teller>(), &second);
    EXPECT_EQ(Scenes::First<Failing>(), nullptr);
}

}  // namespace
}  // namespace engine
