#include "engine/graphics/DriverMemory.h"

#include <malloc.h>
#include <sys/mman.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <cstdlib>
#include <functional>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

#include "engine/base/Attention.h"
#include "engine/base/Time.h"
#include "engine/jobs/Errand.h"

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

uintptr_t UpToPage(uintptr_t place, uintptr_t size = page) {
    return (place + size - 1) / size * size;
}
uintptr_t HeapEnd() { return reinterpret_cast<uintptr_t>(sbrk(0)); }

std::vector<void (*)()>& Reserves() {
    static std::vector<void (*)()> all;
    return all;
}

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
        auto* place = reinterpret_cast<void*>(begin);
        madvise(place, end - begin, MADV_HUGEPAGE);
        madvise(place, end - begin, MADV_POPULATE_WRITE);
    });
}

/// Threads have heaps of their own, of 64 MB each. What is free at the end of one stays with it, and after large
/// pictures that is much. A single piece may find its place before the end, or not reach it: so many fill a heap.
void DropEndOfOwnHeap() {
    constexpr size_t size = 15 << 20;
    constexpr size_t smallPage = 4096;
    std::array<void*, 4> unused{};
    for (void*& piece : unused) {
        piece = std::malloc(size);
        if (!piece) continue;
        uintptr_t begin = UpToPage(reinterpret_cast<uintptr_t>(piece), smallPage);
        madvise(reinterpret_cast<void*>(begin), size - smallPage, MADV_DONTNEED);
    }
    for (void* piece : unused) std::free(piece);
}

/// All that is free but for what frames take and leave. The allocator stands still meanwhile, some 50 ms.
void GiveBack() {
    constexpr size_t enoughForFrames = 8 << 20;
    for (auto* drop : Reserves()) drop();
    SendWorkers(DropEndOfOwnHeap);
    TheHelper().Do([] {
        // What the workers let go of goes with it.
        constexpr auto theirTime = std::chrono::milliseconds(100);
        std::this_thread::sleep_for(theirTime);
        malloc_trim(enoughForFrames);
    });
}

/// Nothing is touched, and frames take no more memory than before.
class Rest {
public:
    /// `used`: the end of what is in use.
    double Seconds(uintptr_t used) {
        double now = Time::Real();
        if (Attention::Rest() < 1 || used > most_) {
            most_ = used;
            begin_ = now;
        }
        return now - begin_;
    }

private:
    uintptr_t most_ = 0;
    double begin_ = 0;
};

bool isNewPlace = false;

/// Then nobody needs a reserve. The first touch brings it back, before what it opens asks for it.
bool IsAtRest(uintptr_t used) {
    static Rest rest;
    static bool isAtRest = false;
    bool rests = rest.Seconds(used) > (isNewPlace ? 3 : 10);
    if (std::exchange(isAtRest, rests) == rests) return rests;
    ready = UpToPage(used);
    if (rests) {
        GiveBack();
    } else {
        isNewPlace = false;
    }
    return rests;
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
    uintptr_t used = UsedEnd();
    if (IsAtRest(used)) return;
    uintptr_t end = HeapEnd();
    uintptr_t begin = std::max(ready, UpToPage(used));
    uintptr_t wanted = std::min(used + lead, end) / page * page;
    if (wanted >= begin + least) MakeReady(begin, wanted);
}

void BeforeGivingBack(void (*drop)()) { Reserves().push_back(drop); }

void PlaceHasChanged() { isNewPlace = true; }

void GiveMemoryBack() {
    if (ready == 0) return;
    // What lies behind it has to be made ready anew.
    ready = UpToPage(UsedEnd());
    GiveBack();
}

}  // namespace engine::gpu
