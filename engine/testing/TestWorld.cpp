/*
 * Runs a `World` on a clock, folder, random seed and log of its own, so that a test meets the same
 * start each time and moves time itself. `Begin` and `End` make and drop the world, and `Restart`
 * is the two in a row on the same folder. Input methods hand the input over and then step, as the
 * world takes it up in a frame. Error lines go from the log into `Errors`, where `Expect` claims
 * some; the destructor turns unclaimed lines and unmet expectations into test failures.
 */
#include "engine/testing/TestWorld.h"

#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <mutex>

#include "engine/base/Date.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Preferences.h"
#include "engine/base/Random.h"
#include "engine/base/Time.h"
#include "engine/device/Input.h"
#include "engine/device/Keyboard.h"
#include "engine/graphics/Draw.h"
#include "engine/jobs/Jobs.h"

namespace engine {

namespace {

constexpr int64_t firstDay = 1704067200000;  // 2024-01-01 UTC

// The process id keeps test programs that run side by side apart, the count the worlds within one
// of them. Ids come round again, so a folder left by an earlier run is removed first.
std::filesystem::path NewFolder() {
    static std::atomic<int> count = 0;
    auto memory = std::filesystem::path("/dev/shm");
    auto base = std::filesystem::exists(memory) ? memory : std::filesystem::temp_directory_path();
    auto folder = base / ("world-" + std::to_string(getpid()) + "-" + std::to_string(++count));
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    return folder;
}

}  // namespace

struct TestWorld::Errors {
    struct Expected {
        std::string text;
        bool came = false;
    };
    std::mutex lock;
    std::vector<Expected> expected;
    std::vector<std::string> logged;

    // The caller holds `lock`. It doesn't stop at the first match, so one line can meet several
    // expectations.
    bool Claim(const std::string& line) {
        bool claimed = false;
        for (Expected& each : expected) {
            if (line.find(each.text) == std::string::npos) continue;
            claimed = each.came = true;
        }
        return claimed;
    }
};

TestWorld::TestWorld(WorldOptions options)
    : options_(std::move(options)), folder_(NewFolder()), errors_(std::make_shared<Errors>()) {
    // A test that takes so long hangs.
    alarm(1200);
    options_.draws = false;
    // Workers may log too, hence the lock; the lambda shares ownership of the errors rather than
    // pointing at this object.
    Log::SetOutput([errors = errors_](const LogLine& line) {
        if (line.level != LogLevel::Error) return;
        std::lock_guard guard(errors->lock);
        if (!errors->Claim(line.text)) errors->logged.push_back(line.text);
    });
    Begin();
}

// The world ends while the log still comes here, so errors from its shutdown count. Only then is
// the output given back and are the lists read, without the lock.
TestWorld::~TestWorld() {
    alarm(0);
    End();
    detail::Clocks::Restart();
    Log::SetOutput(nullptr);
    for (const std::string& line : errors_->logged) ADD_FAILURE() << "logged error: " << line;
    for (const auto& expected : errors_->expected) {
        if (!expected.came) ADD_FAILURE() << "no error said: " << expected.text;
    }
    // With an error code the removal doesn't throw, which would end the program in a destructor.
    std::error_code ignored;
    std::filesystem::remove_all(folder_, ignored);
}

// Clock, zone, seed and root are set before the world is made, so that its first steps already
// find them. After `Restart` the clock and the seed begin from the same values again.
void TestWorld::Begin() {
    detail::Clocks::Restart();
    detail::Clocks::TakeInHand(firstDay);
    Date::SetZone("UTC");
    Random::Seed(1);
    Files::SetRoot(folder_);
    options_.shell = &shell;
    world_ = std::make_unique<World>(options_);
    // Elsewhere a worker has done it some frames later; here they take no time.
    World::InsertStep("settings", "settings at once", [] {
        if (auto write = detail::OverduePreferences()) write();
    });
}

void TestWorld::End() { world_.reset(); }

void TestWorld::Restart() {
    End();
    Begin();
}

void TestWorld::Step(double seconds) {
    detail::Clocks::Advance(seconds);
    world_->Step();
}

void TestWorld::Run(double seconds) {
    constexpr double frame = 1.0 / 60;
    // 0.04 seconds make two full frames and one of about 0.0067. The last step is taken even for 0
    // seconds, so at least one frame runs.
    for (; seconds > frame; seconds -= frame) Step(frame);
    Step(seconds);
}

bool TestWorld::RunUntil(const std::function<bool()>& test, double limit) {
    // A busy machine takes long for a frame, which isn't the module's fault.
    constexpr double longest = 0.02;
    while (!test()) {
        if (limit <= 0) return false;
        double begin = Time::Real();
        Step();
        // Workers and the network need real time, of which frames take hardly any here; much of it beside others.
        const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(500);
        while (!Jobs::Idle() && std::chrono::steady_clock::now() < end) {
            std::this_thread::sleep_for(std::chrono::microseconds(200));
        }
        if (!detail::HttpIdle()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        // A frame costs its real time but at most 0.02, so the usual limit of 10 lasts for about
        // 500 frames or more.
        limit -= std::min(Time::Real() - begin, longest);
    }
    return true;
}

void TestWorld::Settle() {
    // A finished job is heard of in the next frame, and its answer's listeners in the one after.
    for (int quiet = 0; quiet < 3; ++quiet) {
        while (!Jobs::Idle()) {
            // Counting starts over, so three frames follow the last moment at which a job was seen
            // running.
            quiet = 0;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        Step(0);
    }
}

void TestWorld::Away(double seconds) {
    world_->SetPaused(true);
    detail::Clocks::Advance(seconds);
    world_->SetPaused(false);
    Step();
}

void TestWorld::Touch(Vector2 at) {
    Input::Press(0, at);
    Step();
    Input::Release(0);
    Step();
}

void TestWorld::Drag(Vector2 from, Vector2 to, double seconds) {
    Input::Press(0, from);
    Step();
    // 0.2 seconds give 12 moves. Counting from 1 makes the last share exactly 1, so the finger is
    // at `to` before it lifts.
    int frames = std::max(int(seconds * 60), 1);
    for (int i = 1; i <= frames; ++i) {
        Input::Move(0, Blend(from, to, float(i) / float(frames)));
        Step();
    }
    Input::Release(0);
    Step();
}

void TestWorld::Type(std::string_view text) {
    Keyboard::Type(text);
    Step();
}

void TestWorld::Back() {
    Input::PressBack();
    Step();
}

Image TestWorld::Picture() {
    Draw::Frame();
    return RenderTarget::Screen().Read();
}

void TestWorld::Expect(std::string text) {
    std::lock_guard guard(errors_->lock);
    errors_->expected.push_back({std::move(text)});
    // Errors that came before the call are claimed here, which also marks the expectation as met.
    std::erase_if(errors_->logged,
                  [this](const std::string& line) { return errors_->Claim(line); });
}

}  // namespace engine
