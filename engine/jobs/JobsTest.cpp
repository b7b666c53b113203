/*
 * Runs jobs against real worker threads and checks what comes back on the main thread. Values,
 * thrown exceptions and returned errors arrive through an `Answer`, nested loops end with the
 * right sum, and an errand is counted once per worker.
 */
#include "engine/jobs/Jobs.h"

#include <atomic>
#include <chrono>
#include <mutex>
#include <set>
#include <stdexcept>
#include <string>
#include <thread>

#include "engine/jobs/Errand.h"
#include "engine/testing/TestWorld.h"

namespace engine {

TEST(Jobs, AnswersComeOnTheMainThreadAndExceptionsAsErrors) {
    TestWorld world;
    Answer<int> sum = Jobs::Run([] { return OnMainThread() ? 0 : 5; });
    Answer<> failed = Jobs::Run([] { throw std::runtime_error("no luck"); });
    // A job's own `Result<int>` is unwrapped, so this is an `Answer<int>` and no result within a
    // result.
    Answer<int> refused = Jobs::Run([]() -> Result<int> { return Error{"no"}; });
    std::string heard;
    Scope owner;
    sum.Then(owner, [&](const Result<int>& result) { heard += std::to_string(*result); });
    // Even if the job is done by now, nothing is heard before the world settles.
    EXPECT_EQ(heard, "");
    world.Settle();
    EXPECT_EQ(heard, "5");
    EXPECT_EQ(failed.Get().Error().text, "no luck");
    EXPECT_EQ(refused.Get().Error().text, "no");
}

TEST(Jobs, ALoopRunsEachNumberOnceAlsoInsideOfJobs) {
    TestWorld world;
    std::atomic<int> calls = 0;
    Jobs::Each(50, [&](size_t) { Jobs::Each(20, [&](size_t i) { calls += int(i); }); });
    // 0 + 1 + ... + 19 is 190, and the outer loop adds it fifty times: 9500.
    EXPECT_EQ(calls, 50 * 190);
    EXPECT_THROW(Jobs::Each(100,
                            [](size_t i) {
                                if (i == 70) throw std::runtime_error("stop");
                            }),
                 std::runtime_error);
}

TEST(Jobs, EachWorkerDoesAnErrandOnce) {
    TestWorld world;
    static std::mutex mutex;
    static std::multiset<std::thread::id> done;
    SendWorkers([] {
        std::scoped_lock lock(mutex);
        done.insert(std::this_thread::get_id());
    });
    // The core count may be told as 0, which still has to give one worker.
    size_t workers = std::max(std::thread::hardware_concurrency(), 2U) - 1;
    auto count = [] {
        std::scoped_lock lock(mutex);
        return done.size();
    };
    // Waits up to five seconds, 500 times 10 ms.
    for (int i = 0; i < 500 && count() < workers; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    Jobs::Each(100, [](size_t) {});
    std::scoped_lock lock(mutex);
    EXPECT_EQ(done.size(), workers);
    // A set drops repeated ids, so equal sizes mean that no thread came twice.
    EXPECT_EQ(std::set(done.begin(), done.end()).size(), workers);
}

}  // namespace engine
