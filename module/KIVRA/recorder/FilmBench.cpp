/*
 * Measures how long a three-second film takes, from its start until its file is deleted again,
 * against its own length. The scene is built once, outside the timed loop; each round starts a
 * fresh routine and steps the world by hand until that routine has stored a result. A failed film,
 * or a mean of more than twice the length, ends the benchmark with an error.
 */
#include <benchmark/benchmark.h>

#include <cmath>
#include <ctime>
#include <optional>
#include <string>

#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/base/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/scene/Template.h"
#include "engine/world/World.h"
#include "module/KIVRA/recorder/Film.h"

namespace KIVRA {

namespace {

using Made = std::optional<engine::Result<std::filesystem::path>>;

// The film moves into the routine, but made is only pointed to: it must live until the routine has
// written it, so Clip steps the world in the same scope.
engine::Routine Run(Film film, Made* made) { *made = co_await Shoot(std::move(film)); }

}  // namespace

/// Three seconds of an avatar that dances, moment after moment. It must not take more than twice as long.
static void Clip(benchmark::State& state) {
    engine::World world({.draws = false});
    world.Step();
    auto& sun = engine::SceneObject::Create("Sun");
    sun.SetAngles({50, -30, 0});
    sun.Add<engine::Light>().intensity = 0.6F;
    auto& eye = engine::SceneObject::Create("Camera");
    eye.SetPosition({0, 0.9F, -2});
    auto& camera = eye.Add<engine::Camera>();
    camera.target =
        engine::Make<engine::RenderTarget>(720, 1280, engine::TargetOptions{.samples = 4});
    auto figure = engine::Resources::Load<engine::Template>("figures/figure");
    engine::SceneObject* hips = engine::Instantiate(*figure).Child("body/hips");

    constexpr double length = 3;
    auto film = [&] {
        return Film{.picture =
                        [&camera] {
                            camera.DrawNow();
                            return camera.target.Get();
                        },
                    .showAt = [hips](double second) -> engine::Answer<> {
                        // The pose depends on the second alone, not on frame time: at 0.5 it is 20
                        // * sin(1.5), nearly 20 degrees.
                        hips->SetLocalAngles({0, 20 * std::sin(float(second) * 3), 0});
                        return {engine::Nothing{}};
                    },
                    .file = CreateTempFilePath(FileKind::Video),
                    .seconds = length};
    };
    double spent = 0;
    // Counts the processor time of the whole process, so busy threads can push it above the real
    // time.
    std::clock_t begin = std::clock();
    for (auto _ : state) {
        double began = engine::Time::Real();
        Made made;
        engine::Dispatcher::Start(Run(film(), &made));
        while (!made) world.Step();
        if (!*made) return state.SkipWithError(made->Error().text.c_str());
        engine::Files::Delete(**made);
        spent += engine::Time::Real() - began;
    }
    auto films = double(state.iterations());
    // Three films that take 18 seconds in all give 18 / 3 / 3 = 2, which still passes.
    double share = spent / films / length;
    state.counters["cpu_s"] = double(std::clock() - begin) / CLOCKS_PER_SEC / films;
    state.counters["times_its_length"] = share;
    if (share > 2)
        state.SkipWithError(("a film took " + std::to_string(share) + " times its length").c_str());
}
BENCHMARK(Clip)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace KIVRA
