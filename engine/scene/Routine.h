#pragma once

#include <coroutine>
#include <cstdint>
#include <exception>
#include <functional>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "engine/base/Ref.h"

namespace engine {

/// The moment of the frame in which a wait is asked whether it still lasts.
enum class WaitStep : uint8_t { Frame, FixedStep, EndOfFrame };

namespace detail {

struct PromiseBase;

/// One started routine with all routines that it awaits.
struct Run {
    /// Its frame; destroying it ends the awaited ones first.
    std::coroutine_handle<> root;
    /// What is resumed next: the innermost routine.
    std::coroutine_handle<> leaf;
    /// The wait it stands at, in the innermost routine's frame.
    void* wait = nullptr;
    bool (*waiting)(void* wait) = nullptr;
    /// What the wait threw when it was asked; the routine that stands at it gets it.
    std::exception_ptr fault;
    WaitStep step = WaitStep::Frame;
    uint64_t waitsSince = 0;
    uint64_t waitsSincePass = 0;
    Place owner;
    bool hasOwner = false;
    bool running = false;
    bool stopped = false;
    bool done = false;

    ~Run();
};

void BeginWait(Run& run, std::coroutine_handle<> leaf, void* wait, bool (*waiting)(void*),
               WaitStep step);
/// `list` gets the run before it begins, so that it can already be stopped from inside.
std::shared_ptr<Run> StartRun(std::coroutine_handle<> root, PromiseBase& promise,
                              const Tracked* owner,
                              std::vector<std::shared_ptr<Run>>* list = nullptr);
void StopRun(const std::shared_ptr<Run>& run);
/// Asks the waits of this step and resumes what is due, in the order started.
void ResumeRoutines(WaitStep step);
/// Ends those whose owner was destroyed.
void DropOrphanedRoutines();

template <typename Wait>
concept Waitable = requires(Wait& wait) {
    { wait.Waiting() } -> std::convertible_to<bool>;
};

/// Awaits anything with `bool Waiting()`: asked once here, then once a frame.
template <Waitable Wait>
struct WaitAwaiter {
    Wait& wait;
    Run& run;

    // The analyzer can't follow what a coroutine keeps.
    bool await_ready() { return !run.stopped && !wait.Waiting(); }  // NOLINT(clang-analyzer-core.*)
    void await_suspend(std::coroutine_handle<> leaf) {
        WaitStep step = WaitStep::Frame;
        if constexpr (requires { Wait::step; }) step = Wait::step;
        BeginWait(
            run, leaf, &wait, [](void* at) { return static_cast<Wait*>(at)->Waiting(); }, step);
    }
    decltype(auto) await_resume() {
        if (run.fault) std::rethrow_exception(std::exchange(run.fault, nullptr));
        if constexpr (requires { wait.Take(); }) return wait.Take();
    }
};

struct PromiseBase {
    Run* run = nullptr;
    std::coroutine_handle<> parent;
    std::exception_ptr error;

    std::suspend_always initial_suspend() noexcept { return {}; }
    auto final_suspend() noexcept {
        struct ToParent {
            bool await_ready() noexcept { return false; }
            std::coroutine_handle<> await_suspend(std::coroutine_handle<>) noexcept {
                return parent ? parent : std::noop_coroutine();
            }
            void await_resume() noexcept {}
            std::coroutine_handle<> parent;
        };
        if (!parent) run->done = true;
        return ToParent{parent};
    }
    void unhandled_exception() { error = std::current_exception(); }

    template <typename Wait>
    decltype(auto) await_transform(Wait&& wait) {
        if constexpr (Waitable<std::remove_reference_t<Wait>>) {
            return WaitAwaiter<std::remove_reference_t<Wait>>{wait, *run};
        } else {
            return std::forward<Wait>(wait).AwaitedBy(*run);  // NOLINT(clang-analyzer-core.*)
        }
    }
};

template <typename T>
struct PromiseValue : PromiseBase {
    std::optional<T> value;
    void return_value(T result) { value = std::move(result); }
    T Take() { return std::move(*value); }
};
template <>
struct PromiseValue<void> : PromiseBase {
    void return_void() {}
    void Take() {}
};

}  // namespace detail

/// A coroutine that the frame loop steps; it begins when it is started or awaited. Its parameters are
/// values, and a lambda that is itself a routine captures nothing: references are dead after the
/// first wait.
template <typename T>
class [[nodiscard]] RoutineOf {
public:
    struct promise_type : detail::PromiseValue<T> {
        RoutineOf get_return_object() {
            return RoutineOf(std::coroutine_handle<promise_type>::from_promise(*this));
        }
    };

    RoutineOf(RoutineOf&& other) noexcept : handle_(std::exchange(other.handle_, nullptr)) {}
    RoutineOf& operator=(RoutineOf other) noexcept {
        std::swap(handle_, other.handle_);
        return *this;
    }
    ~RoutineOf() {
        if (handle_) handle_.destroy();
    }

    /// Used by `co_await`: the awaiting routine goes on in the moment this one ends.
    auto AwaitedBy(detail::Run& run) {
        struct Awaiter {
            std::coroutine_handle<promise_type> child;
            detail::Run& run;

            bool await_ready() { return false; }
            std::coroutine_handle<> await_suspend(std::coroutine_handle<> parent) {
                if (run.stopped) return std::noop_coroutine();
                child.promise().run = &run;
                child.promise().parent = parent;
                return child;
            }
            T await_resume() {
                if (child.promise().error) std::rethrow_exception(child.promise().error);
                return child.promise().Take();
            }
        };
        return Awaiter{handle_, run};
    }

    /// Gives up the coroutine to whoever runs it.
    std::coroutine_handle<promise_type> Release() { return std::exchange(handle_, nullptr); }

private:
    explicit RoutineOf(std::coroutine_handle<promise_type> handle) : handle_(handle) {}

    std::coroutine_handle<promise_type> handle_;
};

using Routine = RoutineOf<void>;

/// A started routine. Dropping it changes nothing. `co_await` waits for its end; whoever awaits one
/// that is stopped ends too, quietly. An empty one lasts one frame.
class RoutineHandle {
public:
    RoutineHandle() = default;
    explicit RoutineHandle(std::shared_ptr<detail::Run> run) : run_(std::move(run)) {}

    bool Done() const { return !run_ || run_->done || run_->stopped; }
    /// Runs its destructors; a routine that stops itself runs on to its next `co_await`.
    void Stop() {
        if (run_) detail::StopRun(run_);
    }

    auto AwaitedBy(detail::Run& awaiting) const {
        struct Awaiter {
            std::shared_ptr<detail::Run> run;
            detail::Run& awaiting;
            bool asked = false;

            bool Waiting() {
                if (!run) return !std::exchange(asked, true);
                if (run->stopped) awaiting.stopped = true;
                return !run->done && !run->stopped;
            }
            bool await_ready() { return !awaiting.stopped && !Waiting() && !awaiting.stopped; }
            void await_suspend(std::coroutine_handle<> leaf) {
                detail::BeginWait(
                    awaiting, leaf, this,
                    [](void* at) { return static_cast<Awaiter*>(at)->Waiting(); }, WaitStep::Frame);
            }
            void await_resume() {}
        };
        return Awaiter{run_, awaiting};
    }

private:
    std::shared_ptr<detail::Run> run_;
};

/// Runs routines that must outlive a screen: they survive scenes and hidden objects.
class Dispatcher {
public:
    static RoutineHandle Start(Routine routine);
    /// Ends with the owner's destruction.
    static RoutineHandle Start(Routine routine, const Tracked& owner);
};

}  // namespace engine
