/*
 * Measures what the animation step costs for thirty figures as a multiple of merely evaluating the
 * same curves, and reports an error above five. A ratio depends less on the machine than a time
 * would.
 */
#include <benchmark/benchmark.h>

#include <chrono>

#include "engine/animation/MotionPlayer.h"
#include "engine/assets/Resources.h"
#include "engine/scene/Template.h"
#include "engine/world/World.h"

namespace engine {
namespace {

/// Thirty figures that walk, each between two clips. Bound: five times the reading of their curves.
void ThirtyWalk(benchmark::State& state) {
    WorldOptions options;
    options.draws = false;
    World world(options);
    world.Step();
    auto figure = Resources::Load<Template>("figures/figure");
    auto walk = Resources::Load<Clip>("figures/walk");
    auto idle = Resources::Load<Clip>("figures/idle");
    auto graph = Make<MotionGraph>();
    graph->parameters = {{"speed", MotionParameter::Kind::Float, 0.6F}};
    // The speed of 0.6 lies between idle at 0 and walk at 1, so both clips count.
    MotionState move{"move", {}, {{idle, 0}, {walk, 1}}, "speed", 1, {}};
    graph->layers = {{"base", {move}, {}, 1, false, {}}};
    for (int i = 0; i < 30; ++i)
        Instantiate(*figure).Add<MotionPlayer>([&](MotionPlayer& player) { player.graph = graph; });
    // The players' first frame, which gets 0 seconds, is over before measuring begins.
    world.Step();

    using Clock = std::chrono::steady_clock;
    Clock::duration whole{};
    Clock::duration bare{};
    float sum = 0;
    for (auto _ : state) {
        auto began = Clock::now();
        detail::RunAnimation();
        auto animated = Clock::now();
        for (int i = 0; i < 30; ++i) {
            for (const Clip* clip : {idle.Get(), walk.Get()}) {
                for (const ClipTrack& track : clip->tracks) {
                    for (const Curve& curve : track.curves) sum += curve.At(0.3F);
                }
            }
        }
        whole += animated - began;
        bare += Clock::now() - animated;
    }
    // Without a use of the sum, the compiler could drop the loop that is compared with.
    benchmark::DoNotOptimize(sum);
    // Taken over the whole run, so one slow frame weighs little: 10 ms against 2.5 ms gives 4.
    double times = double(whole.count()) / double(bare.count());
    state.counters["times_bare"] = times;
    if (times > 5) state.SkipWithError("animating costs far more than its curves");
}
BENCHMARK(ThirtyWalk)->Unit(benchmark::kMillisecond)->Iterations(500);

}  // namespace
}  // namespace engine
