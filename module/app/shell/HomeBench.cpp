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

double MainThread() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}

/// What the process has of the machine's memory, in megabytes.
double Memory() {
    std::ifstream file("/proc/self/statm");
    size_t size = 0;
    size_t resident = 0;
    file >> size >> resident;
    return double(resident) * double(sysconf(_SC_PAGESIZE)) / 1e6;
}

/// The application at home, as a phone runs it.
class Home {
public:
    Home() : world_(Options()) {
        shell_.Answer("canPlay", true);
        shell_.Answer("checkPermission", "ALLOWED");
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

    /// Lets frames pass until the scene is there, and so many seconds more.
    void GoTo(std::string_view scene, double seconds) {
        while (engine::Scenes::Active().Name() != scene) Step();
        for (int i = 0; i < int(seconds * engine::Screen::FrameRate()); ++i) Step();
    }
    /// To all areas and back.
    void GoAround() {
        const std::string open = "scene.NativeProxySchemeSceneHandler.open";
        auto goHome = [&] {
            shell_.CallModule("service.NativeProxyServiceHandler.popupCloseAll",
                              shell_.Callback("home"));
            shell_.CallModule(open, "quvelo://home");
            GoTo("home", 0.5);
        };
        shell_.CallModule(open, "quvelo://worldload/preview");
        GoTo("world", 1);
        goHome();
        shell_.CallModule("arcamera.NativeProxyARCameraHandler.openCamera", 0, false, "", "");
        GoTo("home", 2);
        goHome();
        shell_.CallModule("faceeditor.NativeProxyFaceEditorHandler.open", "eye");
        GoTo("home", 1);
        shell_.CallModule("faceeditor.NativeProxyFaceEditorHandler.close");
        GoTo("home", 0.5);
    }

    /// Milliseconds of the main thread in each frame.
    std::vector<double> frames;

private:
    engine::WorldOptions Options() {
        engine::WorldOptions options = ModuleOptions();
        options.shell = &shell_;
        return options;
    }
    bool IsThere() {
        auto* application = QuveloApplication::Instance();
        if (!application || !application->IsInitialized()) return false;
        if (!std::exchange(isAsked_, true))
            shell_.CallModule("scene.NativeProxySchemeSceneHandler.open", "quvelo://home");
        return engine::Scenes::Active().Name() == "home" && MainAvatar::MainContext()->WasShown();
    }
    void Step() {
        // A busy machine takes longer for a frame. The avatar moves as far as on a free one.
        double now = engine::Time::Real();
        engine::Time::scale =
            float(1 / (engine::Screen::FrameRate() * (now - std::exchange(last_, now))));
        auto next = std::chrono::steady_clock::now() +
                    std::chrono::microseconds(1'000'000 / engine::Screen::FrameRate());
        double begin = MainThread();
        world_.Step();
        frames.push_back(MainThread() - begin);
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
/// To world, camera and face editor, and all of it again: the main thread's longest frame, through one of home that is
/// drawn whole. A busy machine takes more for both.
void Ways(benchmark::State& state) {
    Home home;
    for (auto _ : state) {
        home.frames.clear();
        home.Spend(1, true);
        std::ranges::sort(home.frames);
        double whole = home.frames[home.frames.size() / 2];
        home.frames.clear();
        for (int i = 0; i < 2; ++i) home.GoAround();
        constexpr double most = 33;
        state.counters["whole_ms"] = whole;
        state.counters["above_33_ms"] =
            double(std::ranges::count_if(home.frames, [](double spent) { return spent > most; }));
        double longest = std::ranges::max(home.frames);
        state.counters["longest_ms"] = longest;
        Hold(state, "times_whole", longest / whole, 12);
    }
}

/// Of the application at home, through that of an empty World; and after many rounds, through that after three.
void MemoryOfHome(benchmark::State& state) {
    double empty = 0;
    {
        engine::World world({});
        engine::SceneObject::Create("Camera").Add<engine::Camera>();
        for (int i = 0; i < 60; ++i) world.Step();
        empty = Memory();
    }
    Home home;
    // What is free goes back once a place has settled.
    auto settled = [&home] {
        home.GoTo("home", 5);
        return Memory();
    };
    for (auto _ : state) {
        double first = settled();
        for (int i = 0; i < 3; ++i) home.GoAround();
        double third = settled();
        for (int i = 3; i < 20; ++i) home.GoAround();
        double last = settled();
        state.counters["MB"] = first;
        state.counters["after_3_rounds"] = third;
        state.counters["after_20_rounds"] = last;
        Hold(state, "times_empty", first / empty, 1.4);
        Hold(state, "growth", last / third, 1.1);
    }
}

BENCHMARK(Ways)->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK(MemoryOfHome)->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK(Rest)->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace
