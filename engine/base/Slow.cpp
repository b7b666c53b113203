/*
 * Holds functions back for a set number of seconds per kind. Bring either calls its function at
 * once or queues it; the entry that finds its queue empty posts BringDue, which reposts itself
 * until the front entry is due and then works through the queue. One lock guards the queues, and
 * functions run outside it.
 */
#include "engine/base/Slow.h"

#include <array>
#include <deque>
#include <mutex>
#include <utility>

#include "engine/base/Answer.h"
#include "engine/base/Time.h"

namespace engine {

namespace {

struct Late {
    double since;
    std::function<void()> function;
};

struct Queue {
    double seconds = 0;
    /// The first one stays until it has run, so that nothing overtakes it.
    std::deque<Late> waiting;
};

struct Queues {
    std::mutex lock;
    std::array<Queue, 3> all;
};

/// Never freed: other threads may ask while the process ends.
Queues& TheQueues() {
    static auto* queues = new Queues();
    return *queues;
}

void BringDue(Queue& queue) {
    std::unique_lock lock(TheQueues().lock);
    while (!queue.waiting.empty()) {
        if (Time::Real() < queue.waiting.front().since + queue.seconds)
            return Post([&queue] { BringDue(queue); });
        auto function = std::exchange(queue.waiting.front().function, nullptr);
        lock.unlock();
        // The lock is open here, so the function may itself call Bring. Its emptied entry stays in
        // front, so such a call queues behind it and posts no second BringDue.
        std::exchange(function, nullptr)();
        lock.lock();
        queue.waiting.pop_front();
    }
}

}  // namespace

void Slow::Set(Kind kind, double seconds) {
    std::lock_guard guard(TheQueues().lock);
    TheQueues().all.at(size_t(kind)).seconds = seconds;
}

void Slow::Bring(Kind kind, std::function<void()> function) {
    Queue& queue = TheQueues().all.at(size_t(kind));
    {
        std::lock_guard guard(TheQueues().lock);
        if (queue.seconds > 0 || !queue.waiting.empty()) {
            queue.waiting.push_back({Time::Real(), std::move(function)});
            if (queue.waiting.size() == 1) Post([&queue] { BringDue(queue); });
            return;
        }
    }
    function();
}

void detail::EndSlow() {
    // Declared before the guard, so the dropped functions are destroyed after the lock is
    // released.
    std::array<Queue, 3> old;
    std::lock_guard guard(TheQueues().lock);
    std::swap(old, TheQueues().all);
}

}  // namespace engine
