#include <benchmark/benchmark.h>
#include <unistd.h>

#include <chrono>
#include <ctime>
#include <fstream>
#include <thread>

#include "engine/base/Attention.h"
#include "engine/base/Time.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/ScreenFrame.h"
#include "engine/scene/Scenes.h"
#include "engine/shell/ShellRecord.h"
#include "engine/world/World.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/shell/Module.h"

namespace {

/// The application at home, as a phone runs it.
class Home {
public:
    Home() : world_(Options()) {
        shell_.Answer("canPlay", true);
        engine::Screen::SetSize(750, 1624);
        while (!IsThere()) Step();
        for (int i = 0; i < 60; ++i) Step();
    }

    /// Milliseconds of processor time, of all threads, for each frame of the next seconds.
    double Spend(double seconds, bool isWhole) {
        int frames = 0;
        std::clock_t begin = std::clock();
        for (; frames < int(seconds * engine::Screen::FrameRate()); ++frames) {
            if (isWhole) engine::gpu::ScreenFrame::Now().Forget();
            Step();
        }
        return double(std::clock() - begin) * 1000 / CLOCKS_PER_SEC / frames;
    }

private:
    engine::WorldOptions Options() {
        engine::WorldOptions options = ModuleOptions();
        options.shell = &shell_;
        return options;
    }
    bool IsThere() {
        auto* application = QuveloApplication::Instance();
        if (!application || !application->IsInitialized()) return false;
        if (!std::exchange(isAsked_, true)) {
            shell_.CallModule("service.NativeProxyServiceHandler.mainContextDependency", 1);
            shell_.CallModule("scene.NativeProxySchemeSceneHandler.open", "quvelo://home");
        }
        return engine::Scenes::Active().Name() == "home" && MainAvatar::MainContext()->WasShown();
    }
    void Step() {
        // A busy machine takes longer for a frame. The avatar moves as far as on a free one.
        double now = engine::Time::Real();
        engine::Time::scale =
            float(1 / (engine::Screen::FrameRate() * (now - std::exchange(last_, now))));
        auto next = std::chrono::steady_clock::now() +
                    std::chrono::microseconds(1'000'000 / engine::Screen::FrameRate());
        world_.Step();
        std::this_thread::sleep_until(next);
    }

    engine::ShellRecord shell_;
    bool isAsked_ = false;
    double last_ = -1;
    engine::World world_;
};

void Hold(benchmark::State& state, const char* name, double value, double bound) {
    state.counters[name] = value;
    if (value > bound)
        state.SkipWithError((std::string(name) + " is " + std::to_string(value)).c_str());
}

/// A second of home, through a second of 60 frames that are drawn whole.
void Rest(benchmark::State& state) {
    Home home;
    constexpr double seconds = 3;
    auto wholes = [&] { return home.Spend(seconds, true) * 60; };
    auto frames = [&] { return home.Spend(seconds, false) * engine::Screen::FrameRate(); };
    for (auto _ : state) {
        engine::Attention::Called();
        double whole = wholes();
        double touched = frames();
        while (engine::Attention::Rest() < 10) home.Spend(0.1, false);
        double untouched = frames();
        state.counters["whole_ms"] = whole;
        Hold(state, "share", touched / whole, 0.33);
        Hold(state, "share_untouched", untouched / whole, 0.25);
    }
}
/// What the process has of the machine's memory, in megabytes.
double Memory() {
    std::ifstream file("/proc/self/statm");
    size_t size = 0;
    size_t resident = 0;
    file >> size >> resident;
    return double(resident) * double(sysconf(_SC_PAGESIZE)) / 1e6;
}

/// Of the application at home, through that of an empty World that draws. Nobody touches either, so neither has a reserve.
void MemoryOfHome(benchmark::State& state) {
    constexpr int seconds = 15;
    double empty = 0;
    {
        engine::World world({});
        engine::SceneObject::Create("Camera").Add<engine::Camera>();
        for (int i = 0; i < seconds * 50; ++i) {
            world.Step();
            std::this_thread::sleep_for(std::chrono::milliseconds(20));
        }
        empty = Memory();
    }
    Home home;
    for (auto _ : state) {
        home.Spend(seconds, false);
        state.counters["MB"] = Memory();
        state.counters["empty_MB"] = empty;
        Hold(state, "times_empty", Memory() / empty, 1.9);
    }
}
BENCHMARK(MemoryOfHome)->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK(Rest)->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace
