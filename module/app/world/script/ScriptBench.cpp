/*
 * Measures how long a frame takes when one variable changes that 1,000 scripts watch, and fails if
 * a script misses a change or the average is above 2 ms. All scripts share one action that counts
 * its runs, which is how the benchmark knows that they have reacted.
 */
#include <benchmark/benchmark.h>

#include <chrono>

#include "engine/world/World.h"
#include "module/app/world/script/ActionBase.h"
#include "module/app/world/script/Conditions.h"
#include "module/app/world/script/DoAction.h"

namespace QuveloWorld {
namespace {

struct Count : ActionBase {
    void Do(const ActionRun& /*run*/) override { ++done; }
    int done = 0;
};

/// Frames in which 1,000 scripts hear that their conditions have changed. Bound: 2 ms.
void AThousandConditions(benchmark::State& state) {
    engine::WorldOptions options;
    options.draws = false;
    engine::World world(options);
    auto score = engine::Make<IntVariable>();
    auto count = engine::Make<Count>();
    for (int i = 0; i < 1000; ++i) {
        engine::SceneObject::Create("Script").Add<DoAction>([&](DoAction& script) {
            auto condition = engine::Make<ConditionInteger>();
            condition->integerValue1 = score;
            condition->integerValue2 = 1;
            condition->OnEnable();  // as after its file was read
            script.conditions.push_back({.value = condition});
            // The same action for both answers, so every change counts, whichever way the
            // condition goes.
            script.ifTrue = script.ifFalse = {count};
            script.waitForLoading = false;
        });
    }
    // Lets the scripts get their first answers over with; the count is then cleared so that it
    // holds only what the timed loop causes.
    for (int i = 0; i < 10; ++i) world.Step();
    count->done = 0;

    auto began = std::chrono::steady_clock::now();
    for (auto _ : state) {
        // Swaps between 0 and 1, so each write is a real change and turns the answer of the
        // comparison with 1.
        score->SetValue(1 - score->value());
        world.Step();
    }
    std::chrono::duration<double, std::milli> took = std::chrono::steady_clock::now() - began;
    // One run for each script and frame: 300 iterations must give 300,000.
    if (count->done != 1000 * state.iterations()) state.SkipWithError("they didn't hear of it");
    if (took.count() / double(state.iterations()) > 2) state.SkipWithError("more than 2 ms");
}
BENCHMARK(AThousandConditions)->Unit(benchmark::kMicrosecond)->Iterations(300);

}  // namespace
}  // namespace QuveloWorld
