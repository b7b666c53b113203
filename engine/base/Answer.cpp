/*
 * Holds the queue through which any thread hands work to the main thread, and the state behind
 * every Answer. A state that becomes ready posts its waiters instead of calling them, so callbacks
 * run from RunPosted. States with waiters or a stop function are listed, so that DropPosted can
 * cut them loose.
 */
#include "engine/base/Answer.h"

#include <mutex>
#include <set>
#include <thread>

#include "engine/base/Log.h"

namespace engine {

namespace {

struct Posted {
    std::mutex lock;
    std::vector<std::function<void()>> functions;
    std::thread::id mainThread = std::this_thread::get_id();
};

/// Never freed: other threads may post while the process ends.
Posted& ThePosted() {
    static auto* posted = new Posted();
    return *posted;
}

std::vector<std::function<void()>> TakePosted() {
    std::lock_guard guard(ThePosted().lock);
    return std::exchange(ThePosted().functions, {});
}

// Made while the program starts, so that the main thread is not simply the first one that posts.
[[maybe_unused]] Posted& madeOnTheMainThread = ThePosted();

/// Answers that somebody waits for. Those that wait may hold what they wait for, so that neither would end.
struct Awaited {
    std::mutex lock;
    std::set<detail::AnswerState*> states;
    static Awaited& Get() {
        static auto* awaited = new Awaited();
        return *awaited;
    }
};

}  // namespace

void Post(std::function<void()> function) {
    std::lock_guard guard(ThePosted().lock);
    ThePosted().functions.push_back(std::move(function));
}

bool OnMainThread() { return std::this_thread::get_id() == ThePosted().mainThread; }

namespace detail {

void RunPosted() {
    // The queue is taken whole and run without the lock: functions may post, and what they post
    // waits for the next call.
    for (auto& function : TakePosted()) {
        try {
            // Moved out first, so that what it holds is freed right after it ran.
            std::exchange(function, {})();
        } catch (const std::exception& error) {
            Log::Error(std::string("posted work failed: ") + error.what());
        }
    }
}

void DropPosted() {
    std::vector<std::shared_ptr<AnswerState>> unanswered;
    {
        std::lock_guard guard(Awaited::Get().lock);
        for (AnswerState* state : Awaited::Get().states) {
            // Null for a state whose destructor is waiting for this lock.
            if (auto living = state->weak_from_this().lock()) unanswered.push_back(living);
        }
    }
    // Outside of the lock, because dropping waiters may destroy other states, whose destructors
    // take it.
    for (const auto& state : unanswered) {
        auto waiters = std::exchange(state->waiters_, {});
        auto stop = std::exchange(state->stop_, {});
    }
    unanswered.clear();
    // What the functions hold may post again while it is dropped.
    while (!TakePosted().empty()) {
    }
}

void TakeMainThread() { ThePosted().mainThread = std::this_thread::get_id(); }

AnswerState::~AnswerState() {
    if (!listed_) return;
    std::lock_guard guard(Awaited::Get().lock);
    Awaited::Get().states.erase(this);
}

void AnswerState::List() {
    if (std::exchange(listed_, true)) return;
    std::lock_guard guard(Awaited::Get().lock);
    Awaited::Get().states.insert(this);
}

void AnswerState::Then(const Tracked& owner, Callback callback) {
    Waiter waiter{owner.Place(), std::move(callback)};
    if (ready_) {
        Tell(std::move(waiter));
    } else {
        waiters_.push_back(std::move(waiter));
        List();
    }
}

void AnswerState::Cancel() {
    if (cancelled_) return;
    // Set before SetCancelled, so that BecomeReady leaves the stop function for the call below.
    cancelled_ = true;
    waiters_.clear();
    if (ready_) return;
    SetCancelled();
    if (auto stop = std::exchange(stop_, {})) stop();
}

void AnswerState::OnCancel(std::function<void()> stop) {
    if (ready_) return;
    stop_ = std::move(stop);
    List();
}

void AnswerState::BecomeReady() {
    ready_ = true;
    if (!cancelled_) stop_ = {};
    for (Waiter& waiter : std::exchange(waiters_, {})) Tell(std::move(waiter));
}

void AnswerState::Tell(Waiter waiter) {
    // Asked again when it runs, as the answer may be cancelled or the owner gone by then.
    Post([self = shared_from_this(), waiter = std::move(waiter)] {
        if (!self->cancelled_ && waiter.owner.Find()) waiter.callback(*self);
    });
}

}  // namespace detail

Error Error::Cancelled() { return {"cancelled", -1}; }

bool Error::IsCancelled() const { return code == -1 && text == "cancelled"; }

}  // namespace engine
