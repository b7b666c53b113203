/*
 * Runs work on a process-wide pool of threads. Loops are shared between the caller and the
 * workers, ordinary jobs wait in a queue for the workers, and jobs apart get threads of their own
 * that are started as needed. One mutex guards the queues, the list of loops and the counters, and
 * is released while a job, a loop's function or an errand runs. Workers take loops first, then
 * jobs, then a new errand.
 */
#include "engine/jobs/Jobs.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <deque>
#include <exception>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "engine/jobs/Errand.h"

namespace engine {

namespace {

/// A loop that several threads share; lives on the stack of the one that began it.
struct Loop {
    const std::function<void(size_t)>& function;
    size_t count;
    // Taken with an atomic increment, so each index goes to one thread only. It may run past
    // count.
    std::atomic<size_t> next = 0;
    // Workers inside the loop, not counting its owner; changed only under the pool's mutex.
    int helpers = 0;
    std::exception_ptr error = nullptr;

    bool Open() const { return next < count; }
};

/// Never freed: workers wait in it until the process ends.
class Pool {
public:
    static Pool& Get() {
        static auto* pool = new Pool();
        return *pool;
    }

    void Add(std::function<void()> job) {
        std::scoped_lock lock(mutex_);
        jobs_.push_back(std::move(job));
        wake_.notify_one();
    }

    void AddApart(std::function<void()> job) {
        std::scoped_lock lock(mutex_);
        apart_.push_back(std::move(job));
        // Every idle thread can take one waiting job. With one idle and one job already queued,
        // the new job makes two, so another thread starts.
        if (apart_.size() <= idleApart_) return wakeApart_.notify_one();
        std::thread([this] { WorkApart(); }).detach();
    }

    void Share(Loop& loop) {
        {
            std::scoped_lock lock(mutex_);
            loops_.push_back(&loop);
        }
        wake_.notify_all();
        // The caller works too, so the loop gets done even if every worker is busy, for instance
        // when a job starts a loop itself.
        Help(loop);
        std::unique_lock lock(mutex_);
        // Once it is off the list no further worker can join. Those inside still use the loop on
        // the caller's stack, so it must wait until they have left.
        std::erase(loops_, &loop);
        helped_.wait(lock, [&loop] { return loop.helpers == 0; });
    }

    void Send(void (*errand)()) {
        std::scoped_lock lock(mutex_);
        errand_ = errand;
        ++errands_;
        wake_.notify_all();
    }

    bool Idle() {
        std::scoped_lock lock(mutex_);
        return jobs_.empty() && apart_.empty() && running_ == 0;
    }

private:
    Pool() {
        loops_.reserve(64);
        unsigned cores = std::max(std::thread::hardware_concurrency(), 2U);
        // Starts at 1 because the thread that shares a loop also works. There is at least one
        // worker, as cores is at least 2.
        for (unsigned i = 1; i < cores; ++i) std::thread([this] { Work(); }).detach();
    }

    void Work() {
        // Each worker remembers the count of errands it has seen. If two are sent before it looks,
        // it does only the later one.
        size_t errandsDone = 0;
        std::unique_lock lock(mutex_);
        while (true) {
            // Somebody stands and waits for a loop, so loops come first.
            auto open = std::ranges::find_if(loops_, &Loop::Open);
            if (open != loops_.end()) {
                Loop& loop = **open;
                ++loop.helpers;
                lock.unlock();
                Help(loop);
                lock.lock();
                // Counted down under the lock, so the owner can't miss the notice between its
                // check and its wait.
                if (--loop.helpers == 0) helped_.notify_all();
            } else if (!jobs_.empty()) {
                Do(jobs_, lock);
            } else if (std::exchange(errandsDone, errands_) != errands_) {
                auto* errand = errand_;
                lock.unlock();
                errand();
                lock.lock();
            } else {
                wake_.wait(lock);
            }
        }
    }

    /// A thread waits a while for the next job, then it ends.
    void WorkApart() {
        constexpr auto patience = std::chrono::seconds(5);
        std::unique_lock lock(mutex_);
        while (true) {
            while (!apart_.empty()) Do(apart_, lock);
            ++idleApart_;
            wakeApart_.wait_for(lock, patience, [this] { return !apart_.empty(); });
            --idleApart_;
            // Looks at the queue itself, since a job may arrive just as the time runs out.
            // AddApart may have counted on this thread to take it.
            if (!apart_.empty()) continue;
            auto* errand = errand_;
            lock.unlock();
            if (errand) errand();
            return;
        }
    }

    // The caller must hold the lock and have found the queue not empty; the lock is held again on
    // return.
    void Do(std::deque<std::function<void()>>& jobs, std::unique_lock<std::mutex>& lock) {
        std::function<void()> job = std::move(jobs.front());
        jobs.pop_front();
        ++running_;
        lock.unlock();
        job();
        // Frees what the job captured while the lock is open and the job still counts as running.
        // When Idle says true, those captures are gone.
        job = nullptr;
        lock.lock();
        --running_;
    }

    void Help(Loop& loop) {
        for (size_t i = loop.next++; i < loop.count; i = loop.next++) {
            try {
                loop.function(i);
            } catch (...) {
                std::scoped_lock lock(mutex_);
                if (!loop.error) loop.error = std::current_exception();
                // Ends the loop early: indices already begun are finished, the others are left
                // out. Only the first error is kept.
                loop.next = loop.count;
            }
        }
    }

    std::mutex mutex_;
    std::condition_variable wake_;
    std::condition_variable helped_;
    std::deque<std::function<void()>> jobs_;
    std::condition_variable wakeApart_;
    std::deque<std::function<void()>> apart_;
    size_t idleApart_ = 0;
    std::vector<Loop*> loops_;
    int running_ = 0;
    void (*errand_)() = nullptr;
    size_t errands_ = 0;
};

}  // namespace

void Jobs::Each(size_t count, const std::function<void(size_t)>& function) {
    Loop loop{.function = function, .count = count};
    // Nothing to share: a single call runs right here, and its exception passes straight to the
    // caller.
    if (count < 2) {
        if (count) function(0);
        return;
    }
    Pool::Get().Share(loop);
    // All helpers have left by now, so the error can be read without the lock.
    if (loop.error) std::rethrow_exception(loop.error);
}

// The job must not throw: nothing in the pool catches it, and an exception that leaves a thread
// ends the process.
void Jobs::Add(std::function<void()> job) { Pool::Get().Add(std::move(job)); }

void Jobs::AddApart(std::function<void()> job) { Pool::Get().AddApart(std::move(job)); }

void SendWorkers(void (*errand)()) { Pool::Get().Send(errand); }

bool Jobs::Idle() { return Pool::Get().Idle(); }

}  // namespace engine
