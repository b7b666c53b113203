/*
 * Steps started coroutines: StartRun runs one up to its first wait, BeginWait records what it
 * stands at, and ResumeRoutines later asks that wait and resumes the innermost routine. The global
 * scheduler holds runs by shared pointer, so a Run keeps its address while the list grows. The
 * done and stopped flags decide when a coroutine frame is destroyed; the list entry goes later, in
 * the sweep at the end of ResumeRoutines.
 */
#include "engine/scene/Routine.h"

#include <vector>

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/Describe.h"

namespace engine {

namespace detail {

namespace {

struct Scheduler {
    /// In the order started. Ended ones are null until the next sweep.
    std::vector<std::shared_ptr<Run>> runs;
    uint64_t pass = 0;
};
Global<Scheduler> scheduler;

void Drop(Run& run) {
    // Root is cleared before the frame is destroyed, so a second Drop, such as the one in ~Run,
    // finds nothing to do.
    if (auto root = std::exchange(run.root, nullptr)) root.destroy();
}

void LogFailure(const Run& run, const std::exception_ptr& error) {
    std::string owner = run.hasOwner ? " of " + Describe(run.owner.Find()) : "";
    Log::Error("a routine" + owner + " failed: " + Describe(error));
}

/// The root's promise: every promise of ours begins with the base.
PromiseBase& PromiseOf(const Run& run) {
    return std::coroutine_handle<PromiseBase>::from_address(run.root.address()).promise();
}

void Resume(const std::shared_ptr<Run>& run) {
    run->running = true;
    run->leaf.resume();
    run->running = false;
    if (run->done && PromiseOf(*run).error) {
        // Copied out first, because Drop destroys the promise that holds the error.
        std::exception_ptr error = PromiseOf(*run).error;
        Drop(*run);
        LogFailure(*run, error);
    } else if (run->done || run->stopped) {
        Drop(*run);
    }
}

bool OwnerGone(const Run& run) { return run.hasOwner && !run.owner.Find(); }

bool IsDue(Run& run, WaitStep step, uint64_t pass) {
    if (run.step != step || run.running) return false;
    // A wait isn't asked again in the frame, or for the other steps the pass, in which it began. A
    // fixed-step wait begun in pass 7 is skipped in pass 7 but can be asked from pass 8 on, even
    // within the same frame.
    if (step == WaitStep::Frame ? run.waitsSince == Time::Frame() : run.waitsSincePass == pass) {
        return false;
    }
    try {
        // Asking may itself set `stopped`, so the flag is read afterwards; ResumeRoutines then
        // drops the run instead of resuming it.
        return !run.waiting(run.wait) && !run.stopped;
    } catch (...) {
        // Counts as due, so that the routine is resumed and WaitAwaiter rethrows the fault inside
        // it.
        run.fault = std::current_exception();
        return true;
    }
}

}  // namespace

Run::~Run() { Drop(*this); }

void BeginWait(Run& run, std::coroutine_handle<> leaf, void* wait, bool (*waiting)(void*),
               WaitStep step) {
    run.leaf = leaf;
    run.wait = wait;
    run.waiting = waiting;
    run.step = step;
    run.waitsSince = Time::Frame();
    run.waitsSincePass = scheduler->pass;
}

std::shared_ptr<Run> StartRun(std::coroutine_handle<> root, PromiseBase& promise,
                              const Tracked* owner, std::vector<std::shared_ptr<Run>>* list) {
    auto run = std::make_shared<Run>();
    run->root = run->leaf = root;
    if (owner) run->owner = owner->Place();
    run->hasOwner = owner != nullptr;
    // Needed before the first resume, since `co_await` reaches the run through the promise.
    promise.run = run.get();
    scheduler->runs.push_back(run);
    if (list) list->push_back(run);
    Resume(run);
    return run;
}

void StopRun(const std::shared_ptr<Run>& run) {
    if (run->done || run->stopped) return;
    run->stopped = true;
    // A frame can't be destroyed while it executes; Resume drops it once it suspends.
    if (!run->running) Drop(*run);
}

void ResumeRoutines(WaitStep step) {
    if (!scheduler) return;
    uint64_t pass = ++scheduler->pass;
    auto& runs = scheduler->runs;  // grows while routines start others
    for (size_t i = 0; i < runs.size(); ++i) {
        Run& run = *runs[i];
        if (run.done || run.stopped) continue;
        if (OwnerGone(run)) {
            StopRun(std::shared_ptr(runs[i]));
        } else if (IsDue(run, step, pass)) {
            // The pointer is copied because a routine that starts another can make the list
            // reallocate during the call.
            Resume(std::shared_ptr(runs[i]));
        } else if (run.stopped) {
            Drop(run);  // it awaited one that was stopped
        }
    }
    std::erase_if(runs, [](const auto& run) { return run->done || run->stopped; });
}

void DropOrphanedRoutines() {
    if (!scheduler) return;
    auto& runs = scheduler->runs;
    for (size_t i = 0; i < runs.size(); ++i) {
        if (OwnerGone(*runs[i])) StopRun(std::shared_ptr(runs[i]));
    }
}

}  // namespace detail

RoutineHandle Dispatcher::Start(Routine routine) {
    // From here the Run owns the frame; without Release the Routine's destructor would destroy it
    // as well.
    auto handle = routine.Release();
    return RoutineHandle(detail::StartRun(handle, handle.promise(), nullptr));
}

RoutineHandle Dispatcher::Start(Routine routine, const Tracked& owner) {
    auto handle = routine.Release();
    return RoutineHandle(detail::StartRun(handle, handle.promise(), &owner));
}

}  // namespace engine
