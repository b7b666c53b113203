/*
 * Measures what frames cost in a World that doesn't draw: one with idle objects, hooks and
 * watches, reads through a Ref, and 100,000 short routines at a time. Each benchmark builds its
 * own World first, and everything it measures lives inside that.
 */
#include <benchmark/benchmark.h>

#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"
#include "engine/world/World.h"

namespace engine {
namespace {

WorldOptions Quiet() {
    WorldOptions options;
    options.draws = false;
    return options;
}

class Busy : public Component {
public:
    int frames = 0;
    void OnFrame() override { ++frames; }
};

/// An idle frame: 10,000 objects, 1,000 of them with a hook, 1,000 watches. Bound: 0.3 ms.
void IdleFrame(benchmark::State& state) {
    World world(Quiet());
    for (int i = 0; i < 10'000; ++i) {
        SceneObject& object = SceneObject::Create("Object");
        if (i % 10 == 0) object.Add<Busy>();
    }
    // Stays 0, so no watch has a change to report in the measured frames.
    int watched = 0;
    for (int i = 0; i < 1000; ++i) Watch(Always(), [&watched] { return watched; }, [](int) {});
    // The first Step also runs the start-up hooks, so it is kept out of the measured loop.
    world.Step();
    for (auto _ : state) world.Step();
}
BENCHMARK(IdleFrame)->Unit(benchmark::kMicrosecond);

/// Bound: 3 ns each.
void RefAccess(benchmark::State& state) {
    World world(Quiet());
    Ref busy = SceneObject::Create("Object").Add<Busy>();
    for (auto _ : state) benchmark::DoNotOptimize(busy->frames);
}
BENCHMARK(RefAccess);

Routine OneFrame() { co_await NextFrame{}; }

void Routines(benchmark::State& state) {
    World world(Quiet());
    for (auto _ : state) {
        for (int i = 0; i < 100'000; ++i) Dispatcher::Start(OneFrame());
        // One measured round covers 100,000 starts and both frames.
        world.Step();
        world.Step();
    }
}
BENCHMARK(Routines)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace engine
