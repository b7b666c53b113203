#include "engine/graphics/DriverMemory.h"

#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <condition_variable>
#include <cstdint>
#include <cstdlib>
#include <functional>
#include <mutex>
#include <thread>
#include <utility>

namespace engine::gpu {

namespace {

constexpr int largest = 32 << 20;
constexpr int reserve = 512 << 20;
constexpr uintptr_t page = 2 << 20;

/// A thread of its own: behind the other work of a busy moment it would come too late. The last wish counts.
class Helper {
public:
    void Do(std::function<void()> work) {
        std::unique_lock lock(mutex_);
        work_ = std::move(work);
        if (!std::exchange(isRunning_, true)) std::thread([this] { Run(); }).detach();
        lock.unlock();
        changed_.notify_one();
    }

private:
    [[noreturn]] void Run() {
        std::unique_lock lock(mutex_);
        while (true) {
            changed_.wait(lock, [this] { return work_ != nullptr; });
            auto work = std::exchange(work_, nullptr);
            lock.unlock();
            work();
            lock.lock();
        }
    }

    std::mutex mutex_;
    std::condition_variable changed_;
    std::function<void()> work_;
    bool isRunning_ = false;
};

/// Never freed: the thread goes on as long as the process.
Helper& TheHelper() {
    static auto* helper = new Helper();
    return *helper;
}

uintptr_t UpToPage(uintptr_t place) { return (place + page - 1) / page * page; }
uintptr_t HeapEnd() { return reinterpret_cast<uintptr_t>(sbrk(0)); }

void (*dropReserves)() = nullptr;

/// Where the free end of the heap begins: there lies what finds no room before it. The allocator's own account of that
/// takes six times as long.
uintptr_t UsedEnd() {
    // Else the compiler leaves out what nobody uses.
    void* volatile last = std::malloc(largest / 2);
    auto place = reinterpret_cast<uintptr_t>(last);
    std::free(last);
    return place;
}

/// Behind this nothing of the heap is ready yet.
uintptr_t ready = 0;

void MakeReady(uintptr_t begin, uintptr_t end) {
    ready = end;
    TheHelper().Do([begin, end] {
        madvise(reinterpret_cast<void*>(begin), end - begin, MADV_POPULATE_WRITE);
    });
}

}  // namespace

void KeepMemory() {
    static bool isKept = false;
    if (std::exchange(isKept, true)) return;
    mallopt(M_MMAP_THRESHOLD, largest);
    mallopt(M_TRIM_THRESHOLD, 2 * reserve);
    mallopt(M_TOP_PAD, reserve);
    // It lies at the end of what there was, and the reserve behind it. Only what is used takes memory.
    uintptr_t begin = UpToPage(UsedEnd());
    uintptr_t end = HeapEnd();
    if (begin > 0 && begin < end) {
        madvise(reinterpret_cast<void*>(begin), end - begin, MADV_HUGEPAGE);
        // So much is needed at the start.
        constexpr uintptr_t soon = 128 << 20;
        MakeReady(begin, std::min(begin + soon, end / page * page));
    }
}

void StayAhead() {
    if (ready == 0) return;
    constexpr int framesBetween = 2;
    static int frame = 0;
    if (++frame % framesBetween != 0) return;
    constexpr uintptr_t lead = 64 << 20;
    constexpr uintptr_t least = 16 << 20;
    uintptr_t end = HeapEnd();
    uintptr_t used = UsedEnd();
    uintptr_t begin = std::max(ready, UpToPage(used));
    uintptr_t wanted = std::min(used + lead, end) / page * page;
    if (wanted >= begin + least) MakeReady(begin, wanted);
}

void BeforeGivingBack(void (*drop)()) { dropReserves = drop; }

void GiveMemoryBack() {
    if (ready == 0) return;
    if (dropReserves) dropReserves();
    // What lies behind the reserve has to be made ready anew.
    ready = UpToPage(UsedEnd());
    TheHelper().Do([] { malloc_trim(reserve); });
}

}  // namespace engine::gpu
