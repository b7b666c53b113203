/*
 * Owns the frame: a list of named steps that Step runs in order, from device and input through
 * simulation and layout to drawing and clean-up. There is one World at a time, reached by the
 * static functions through `current`. The constructor sets up the services and the steps, the
 * first Step that isn't refused calls Start, and the destructor takes everything down in a set
 * order. Pausing and quitting only set flags that the next Step looks at, so neither interrupts a
 * frame that is under way.
 */
#include "engine/world/World.h"

#include <algorithm>
#include <list>
#include <stdexcept>

#include "engine/animation/MotionPlayer.h"
#include "engine/assets/Resources.h"
#include "engine/audio/Sound.h"
#include "engine/base/Answer.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Preferences.h"
#include "engine/base/Slow.h"
#include "engine/base/Time.h"
#include "engine/device/Input.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Cover.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/DriverMemory.h"
#include "engine/jobs/Jobs.h"
#include "engine/net/Http.h"
#include "engine/physics/Body.h"
#include "engine/scene/Describe.h"
#include "engine/scene/Life.h"
#include "engine/scene/Routine.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "engine/shell/Shell.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Pointer.h"

namespace engine {

namespace {

constexpr int mostFixedSteps = 10;
constexpr double secondsForLastRequests = 2;

struct FrameStep {
    std::string name;
    std::function<void()> run;
};

World* current = nullptr;

std::vector<void (*)()>& Installers() {
    // Static within the function because AtStart objects may be constructed before this file's own
    // globals are.
    static std::vector<void (*)()> all;
    return all;
}

void ApplyDevice() {
    Screen::Apply();
    Input::Apply();
}

void RunWaits() {
    detail::RunTimers();
    detail::RunWatches();
    detail::ResumeRoutines(WaitStep::Frame);
}

/// An exception ends that step only, so that one bad picture doesn't stop the module.
void RunGuarded(const std::string& name, const std::function<void()>& run) {
    try {
        run();
    } catch (...) {
        Log::Error("the step \"" + name +
                   "\" failed: " + detail::Describe(std::current_exception()));
    }
}

}  // namespace

struct World::State {
    WorldOptions options;
    /// A step may insert others while it runs.
    std::list<FrameStep> steps;
    double lastFrame = 0;
    double fixedRest = 0;
    bool started = false;
    bool paused = false;
    // Remembered until the next Step, so that objects hear of the return within a frame, after its
    // clock has begun.
    bool resumed = false;
    bool quitting = false;
};

AtStart::AtStart(void (*install)()) { Installers().push_back(install); }

World::World(WorldOptions options) : state_(std::make_unique<State>()) {
    // Thrown before `current` is touched, so the World that exists goes on undisturbed.
    if (current) throw std::logic_error("there is a World already");
    current = this;
    detail::TakeMainThread();
    state_->options = std::move(options);
    Files::SetStreaming(std::filesystem::path(Resources::Made) / "streaming");
    detail::ShellQueue::Begin(state_->options.shell);
    state_->lastFrame = Time::Real();
    // The order is what later steps rely on: objects start before their first frame, and layout is
    // done before drawing. The names serve InsertStep and the log, so renaming one breaks whoever
    // inserts before it.
    state_->steps = {
        {"device", ApplyDevice},
        {"scenes", detail::SceneChanges::Apply},
        {"shell", detail::ShellQueue::Serve},
        {"posted", detail::RunPosted},
        {"input", detail::RunPointers},
        {"start",
         [] {
             detail::Life::RunStarts();
             detail::SceneChanges::Answer();
         }},
        {"fixed", [this] { RunFixedSteps(); }},
        {"frame", detail::Life::RunFrame},
        {"waits", RunWaits},
        {"animation", detail::RunAnimation},
        {"late", detail::Life::RunLateFrame},
        {"sound", detail::RunAudio},
        {"layout",
         [] {
             detail::FitCanvases();
             detail::RunLayout();
         }},
        {"draw",
         [this] {
             gpu::StayAhead();
             gpu::LiveFrame frame;
             if (state_->options.draws && !gpu::IsDriverComing()) Draw::Frame();
         }},
        {"end", [] { detail::ResumeRoutines(WaitStep::EndOfFrame); }},
        {"settings",
         [] {
             // Who is killed hears nothing of it.
             if (auto write = detail::OverduePreferences()) Jobs::Run(std::move(write));
         }},
        {"destroy", detail::Life::EndFrame},
    };
    if (state_->options.draws) gpu::LoadDriver();
    Scenes::ActiveChanged().Add(Always(), [](Scene, Scene) { gpu::PlaceHasChanged(); });
    // Comes last, so that an installer finds `current` and the steps in place and can insert its
    // own.
    for (auto* install : Installers()) RunGuarded("start-up", install);
}

World::~World() {
    // Objects hear of the end while they all still exist. Preferences are written after they are
    // gone, so what they store in their last moments is kept. `current` is cleared at the very
    // end, as the static functions may be needed until then.
    detail::Life::TellQuit();
    detail::Life::EndAll();
    detail::EndHttp(secondsForLastRequests);
    detail::WritePreferences();
    detail::EndGlobals();
    detail::ShellQueue::End();
    detail::EndSlow();
    detail::DropPosted();
    gpu::AwaitDriver();
    current = nullptr;
}

void World::Start() {
    state_->started = true;
    auto runHooks = [this](StartMoment moment) {
        // Goes through the whole list for each moment, so hooks of the same moment keep their
        // order. One that throws doesn't hold up the rest.
        for (const StartHook& hook : state_->options.startHooks) {
            if (hook.moment == moment) RunGuarded("start-up", hook.run);
        }
    };
    runHooks(StartMoment::BeforeSplash);
    runHooks(StartMoment::BeforeFirstScene);
    if (state_->options.startsScene) RunGuarded("first scene", detail::SceneChanges::LoadFirst);
    runHooks(StartMoment::AfterFirstScene);
}

bool World::Step() {
    if (state_->quitting) return false;
    if (!state_->started) Start();
    if (state_->paused) {
        // The shell is served even while paused, so its requests don't wait for the return.
        // Nothing else moves, and the clocks stand still.
        detail::ShellQueue::Serve();
        return !state_->quitting;
    }

    double now = Time::Real();
    // Stores the new time and uses the old one: from 10.000 to 10.016 the frame gets 0.016.
    detail::Clocks::BeginFrame(now - std::exchange(state_->lastFrame, now));
    if (std::exchange(state_->resumed, false)) detail::Life::TellPause(false);
    for (const FrameStep& step : state_->steps) RunGuarded(step.name, step.run);
    // If a step quits, the rest of this frame still runs and only the answer changes.
    return !state_->quitting;
}

void World::RunFixedSteps() {
    state_->fixedRest += Time::Delta();
    // Were the fixed step 0.02, a frame of 0.05 would run two and carry 0.01 over to the next. A
    // frame of 0.5 runs ten, and the 0.3 left over is cut to 0.02 below.
    for (int i = 0; i < mostFixedSteps && state_->fixedRest >= Time::fixedStep; ++i) {
        state_->fixedRest -= Time::fixedStep;
        detail::Life::RunFixedStep();
        detail::ResumeRoutines(WaitStep::FixedStep);
        detail::RunBodies();
    }
    // What is more than that is lost: the simulation slows down rather than the frames.
    state_->fixedRest = std::min(state_->fixedRest, double(Time::fixedStep));
    // Objects made during the fixed steps get their start here, before the "frame" step reaches
    // them.
    detail::Life::RunStarts();
}

void World::SetDraws(bool draws) { state_->options.draws = draws; }

void World::SetPaused(bool paused) {
    if (paused == state_->paused) return;
    state_->paused = paused;
    detail::PauseAudio(paused);
    if (paused) {
        // Told before the preferences are written, so that what objects store on hearing it is
        // saved as well.
        detail::Life::TellPause(true);
        detail::WritePreferences();
        gpu::GiveMemoryBack();
    } else {
        // Otherwise the whole pause would count as one long frame.
        state_->lastFrame = Time::Real();
        state_->resumed = true;
    }
}

void World::Quit() {
    if (current) current->state_->quitting = true;
}

// Without a World there is nothing left to go on with, so that counts as quitting too.
bool World::Quitting() { return !current || current->state_->quitting; }

std::vector<std::string> World::Steps() {
    std::vector<std::string> names;
    for (const FrameStep& step : current->state_->steps) names.push_back(step.name);
    return names;
}

void World::InsertStep(std::string_view before, std::string name, std::function<void()> run) {
    auto& steps = current->state_->steps;
    auto at = std::ranges::find(steps, before, &FrameStep::name);
    if (at == steps.end()) {
        throw std::invalid_argument("no step is called \"" + std::string(before) + "\"");
    }
    // Inserting into a list leaves the loop in Step intact. A step put in ahead of one that is
    // still to come runs in this same frame; one put before the running step waits for the next.
    steps.insert(at, {std::move(name), std::move(run)});
}

}  // namespace engine
