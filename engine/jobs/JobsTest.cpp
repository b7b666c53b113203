#include "engine/jobs/Jobs.h"

#include <atomic>
#include <stdexcept>
#include <string>

#include "engine/testing/TestWorld.h"

namespace engine {

TEST(Jobs, AnswersComeOnTheMainThreadAndExceptionsAsErrors) {
    TestWorld world;
    Answer<int> sum = Jobs::Run([] { return OnMainThread() ? 0 : 5; });
    Answer<> failed = Jobs::Run([] { throw std::runtime_error("no luck"); });
    Answer<int> refused = Jobs::Run([]() -> Result<int> { return Error{"no"}; });
    std::string heard;
    Scope owner;
    sum.Then(owner, [&](const Result<int>& result) { heard += std::to_string(*result); });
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
    EXPECT_EQ(calls, 50 * 190);
    EXPECT_THROW(Jobs::Each(100,
                            [](size_t i) {
                                if (i == 70) throw std::runtime_error("stop");
                            }),
                 std::runtime_error);
}

}  // namespace engine
