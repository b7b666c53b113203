#include <benchmark/benchmark.h>

#include <ctime>

#include "engine/assets/Resources.h"
#include "engine/scene/Template.h"
#include "engine/world/World.h"
#include "module/app/room-common/ChatLog.h"
#include "module/app/world/hub/WorldController.h"
#include "module/app/world/hud/WorldHud.h"

namespace QuveloWorld {

namespace {

/// Frames with a new line each, in a log of 10,000 that is open: all but the drawing. Bound: 0.3 ms.
void ALineMore(benchmark::State& state) {
    engine::WorldOptions options;
    options.draws = false;
    engine::World world(options);
    engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
    auto& scene = engine::SceneObject::Create("World");
    auto& log = scene.Add<ChatLog>();
    scene.Add<WorldHud>();
    scene.Add<WorldController>();
    int count = 0;
    auto say = [&] {
        log.AddMessage(
            {.type = WorldChatLog::Type::OtherChat,
             .message = "Who comes along to the beach? We need " + std::to_string(++count),
             .name = "Bob"});
    };
    for (int i = 0; i < 10'000; ++i) say();
    for (int i = 0; i < 60; ++i) world.Step();

    // Of the processor: others work on the same machine.
    std::clock_t began = std::clock();
    for (auto _ : state) {
        say();
        world.Step();
    }
    double took = 1000 * double(std::clock() - began) / CLOCKS_PER_SEC;
    if (took / double(state.iterations()) > 0.3) state.SkipWithError("more than 0.3 ms a line");
}
BENCHMARK(ALineMore)->Unit(benchmark::kMicrosecond)->Iterations(500);

}  // namespace

}  // namespace QuveloWorld
