#include <benchmark/benchmark.h>

#include "engine/scene/SceneObject.h"
#include "engine/script/ScriptEnvironment.h"
#include "engine/world/World.h"
#include "module/QUVELO.Script/ScriptClasses.h"
#include "module/QUVELO.Script/tweens/QuveloTweener.h"

namespace QUVELO::Script {
namespace {

/// What a frame costs in which scripts move 1,000 things. Bound: 0.3 ms.
void AThousandTweens(benchmark::State& state) {
    engine::WorldOptions options;
    options.draws = false;
    engine::World world(options);
    engine::ScriptEnvironment scripts;
    RegisterScriptClasses(scripts);
    auto move = scripts.Run("thing => { thing.TweenLocalMoveY(5, 3600); }", "move")
                    ->As<engine::ScriptFunction>();
    for (int i = 0; i < 1000; ++i) move({ToScript(&engine::SceneObject::Create("Thing"))});

    for (auto _ : state) Quvelo::Utils::QuveloTweener::StepAll(0.01F);
    if (Quvelo::Utils::QuveloTweener::Count() != 1000) state.SkipWithError("some have ended");
}
BENCHMARK(AThousandTweens)->Unit(benchmark::kMicrosecond);

/// What it costs to go into scripts and come back: once a frame, and for each press of a button. Bound: 20 us.
void ACall(benchmark::State& state) {
    engine::WorldOptions options;
    options.draws = false;
    engine::World world(options);
    engine::ScriptEnvironment scripts;
    const auto call = scripts.Run("() => {}", "call")->As<engine::ScriptFunction>();
    for (auto _ : state) call();
}
BENCHMARK(ACall)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace QUVELO::Script
