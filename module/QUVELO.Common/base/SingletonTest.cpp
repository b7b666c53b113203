/*
 * Tests the single instances and the cached search by type, along with the lock, the stopwatch and
 * the log service's records. The small classes at the top are registered with the engine under
 * names that the tests then meet again in messages and file names. Several tests depend on when
 * something ends: at once with DestroyNow, at the end of the frame with Dispose of a component, or
 * when a block closes.
 */
#include "module/QUVELO.Common/base/Singleton.h"

#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/base/Record.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Common/base/ComponentEventsProxy.h"
#include "module/QUVELO.Common/base/Lock.h"
#include "module/QUVELO.Common/base/StopwatchLogger.h"
#include "module/QUVELO.Common/content/Velnar.h"

namespace {

using namespace VezeZurozu::Net;
using engine::TestWorld;

class Counter : public SingletonComponent<Counter> {
public:
    int count = 0;
};
// A derived class, to show that a search for Counter finds it while the cache by name files it
// under "Clicker".
class Clicker : public Counter {};
class Rules : public SingletonAsset<Rules> {
public:
    int limit = 0;
};

}  // namespace

ENGINE_COMPONENT(Counter, "Test.Counter", count)
ENGINE_COMPONENT(Clicker, "Test.Clicker")
ENGINE_COMPONENT(Rules, "Test.SingleRules", limit)

namespace {

TEST(SingletonComponent, StandsOnTheOneObjectAndSurvivesARefusedSecond) {
    TestWorld world;
    Environment::Now().debugMode = [] { return true; };
    Counter::instance().count = 3;
    // Two different singletons share the one "Singleton" object.
    EXPECT_EQ(&Counter::instance().Object(), &ComponentEventsProxy::instance().Object());

    auto& second = world.Create("Other").Add<Counter>();
    world.Expect("SingletonComponent<Test.Counter> Already Has Instance !!!!");
    Counter::SetInstance(second);
    DestroyNow(second);
    // Ending the refused one leaves the instance alone, since SetInstance never stored it.
    EXPECT_EQ(Counter::instance().count, 3);
    Counter::Dispose();
    // Dispose asks for the end of the component, which comes with the frame; until the Step the
    // old one is still the instance. After it, instance() makes a new one that counts from 0.
    EXPECT_TRUE(Counter::IsCreated());
    world.Step();
    EXPECT_FALSE(Counter::IsCreated());
    EXPECT_EQ(Counter::instance().count, 0);
}

TEST(SingletonAsset, IsReadUnderItsFullName) {
    TestWorld world;
    engine::Resources::SetFolder(world.Folder());
    // A failed load isn't remembered: the instance stays empty, so the call after the file is
    // written tries again and finds it.
    EXPECT_EQ(Rules::instance(), nullptr);
    ASSERT_TRUE(engine::Files::Write(world.Folder() / "Test.SingleRules.data",
                                     R"({"type": "Test.SingleRules", "limit": 9})"));
    EXPECT_EQ(Rules::instance()->limit, 9);
    Rules::Dispose();
    EXPECT_FALSE(Rules::IsCreated());
}

TEST(FindObject, GivesNothingWhileTheObjectIsSwitchedOff) {
    TestWorld world;
    EXPECT_EQ(FindObject<Counter>::Get(), nullptr);
    auto& counter = world.Create("Screen").Add<Clicker>();
    EXPECT_EQ(FindObject<Counter>::Get(), &counter);
    EXPECT_EQ(FindObjects::Get("Clicker"), &counter);
    counter.Object().SetActive(false);
    // Being switched off hides the object but leaves it in the cache, so the same one is back once
    // it is active.
    EXPECT_EQ(FindObject<Counter>::Get(), nullptr);
    counter.Object().SetActive(true);
    EXPECT_EQ(FindObject<Counter>::Get(), &counter);
    DestroyNow(counter.Object());
    // Nobody removes the entry; its reference turns null with the destroyed object.
    EXPECT_EQ(FindObjects::Get("Clicker"), nullptr);
}

TEST(Lock, FreesItselfAfterItsTime) {
    TestWorld world;
    Lock lock;
    // A time-out of 0 asks without locking, which is why the next Get still succeeds.
    EXPECT_TRUE(lock.Get(0));
    EXPECT_TRUE(lock.Get(0.5F));
    EXPECT_FALSE(lock.Get(0.5F));
    world.Run(0.6);
    EXPECT_TRUE(lock.Get(0.5F));
    lock.Dispose();
    EXPECT_FALSE(lock);
}

TEST(StopwatchLogger, WritesOneLine) {
    TestWorld world;
    world.Step(5);
    std::string told;
    {
        // The inner block ends the stopwatch, and its destructor writes the line. It began at 5
        // seconds and ran for 0.678, so the engine time of 5.678 is shown as 5.68.
        Quvelo::StopwatchLogger stopwatch("Init", [&](std::string_view line) { told += line; });
        world.Step(0.678);
        EXPECT_EQ(stopwatch.ElapsedMilliseconds(), 678);
    }
    EXPECT_EQ(told, "Init : 678ms (5.68s) + #2");
}

TEST(VELNAR, PostsTheNewestBreadcrumbsWithEachRecord) {
    TestWorld world;
    Environment& environment = Environment::Now();
    environment.maxBreadcrumbs = [] { return 3; };
    environment.mode = [] { return std::string("INHOUSE"); };
    environment.logServiceHost = [] { return std::string("https://logs"); };
    environment.logServiceKey = [] { return std::string("key"); };
    world.http.Answer("https://logs/_store", "");
    // In the INHOUSE mode this makes no request: the two counted below come from the later calls.
    VELNAR::Send("nobody hears this");
    // With the bound at 3, these four calls leave b and c in the record.
    for (const char* crumb : {"a", "", "b", "c"}) VELNAR::Breadcrumb(crumb);
    environment.mode = [] { return std::string("REAL"); };
    VELNAR::Send("lost", "why");
    environment.mode = [] { return std::string("RC"); };
    VELNAR::Send("again");
    ASSERT_EQ(world.http.Requests().size(), 2U);
    EXPECT_EQ(
        world.http.Requests()[0].body,
        R"({"projectName":"key","projectVersion":"","body":"[real] lost","logSource":"world-http",)"
        R"("logType":"world-client","platform":"android","country":"","region":"","stage":"real",)"
        R"("lang":"","userId":"defaultId","breadcrumbs":["[00:00:00] b","[00:00:00] c"],)"
        R"("extra":"why"})");
    // The second record still says "real" although the mode has become RC.
    EXPECT_NE(world.http.Requests()[1].body.find("[real] again"), std::string::npos);
    VELNAR::Reset();
    VELNAR::Send("quiet");
    EXPECT_EQ(world.http.Requests().size(), 2U);
}

}  // namespace
