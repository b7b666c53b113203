/*
 * Keeps count of the memory V8 takes and refuses more once a bound is reached. Array buffers draw
 * on a budget held by their own allocator. Heap pages and zone memory share one running total,
 * since V8 gets both through the wrapped platform. A Limit on the stack sets the bound for that
 * total while it lives, then books the change to its owner.
 */
#include "engine/script/ScriptMemory.h"

#include <malloc.h>
#include <v8.h>

#include <cstdint>
#include <cstdlib>

#include "engine/script/ScriptStack.h"

namespace engine {

namespace {

// Holds one budget: allocations lower it and frees raise it again, so the length given to Free has
// to be the one allocated.
class CountedBuffers final : public v8::ArrayBuffer::Allocator {
public:
    explicit CountedBuffers(size_t bytes) : left_(bytes) {}

    void* Allocate(size_t length) override {
        if (length > left_) return nullptr;
        // Zero bytes still ask for one, because a null result would read as failure.
        void* memory = std::calloc(length ? length : 1, 1);
        if (memory) left_ -= length;
        return memory;
    }
    void* AllocateUninitialized(size_t length) override { return Allocate(length); }
    void Free(void* data, size_t length) override {
        std::free(data);
        left_ += length;
    }

private:
    size_t left_;
};

// Both are globals because the zone functions below are plain function pointers, which can't carry
// an object.
size_t taken = 0;
// With no Limit alive the bound is out of reach.
size_t mostTaken = SIZE_MAX;

// Subtracts rather than adds, so that a huge length can't wrap around. The first test keeps the
// subtraction from wrapping when the total is already past the bound, as zones can bring about.
bool IsTooMuch(size_t length) { return taken > mostTaken || length > mostTaken - taken; }

/// Of the heap. Large values come here at once, before V8 has looked at its own limits.
class CountedPages final : public v8::PageAllocator {
public:
    explicit CountedPages(v8::PageAllocator& pages) : pages_(pages) {}

    void* AllocatePages(void* address, size_t length, size_t alignment,
                        Permission permissions) override {
        if (IsTooMuch(length)) return nullptr;
        void* made = pages_.AllocatePages(address, length, alignment, permissions);
        if (made) taken += length;
        return made;
    }
    bool FreePages(void* address, size_t length) override {
        // The total falls only once the pages are really gone.
        if (!pages_.FreePages(address, length)) return false;
        taken -= length;
        return true;
    }
    bool ReleasePages(void* address, size_t length, size_t left) override {
        if (!pages_.ReleasePages(address, length, left)) return false;
        // Only the cut tail is given back: of 256 KiB with 64 KiB left, 192 KiB are taken off, and
        // the later free takes off the rest.
        taken -= length - left;
        return true;
    }

    size_t AllocatePageSize() override { return pages_.AllocatePageSize(); }
    size_t CommitPageSize() override { return pages_.CommitPageSize(); }
    void SetRandomMmapSeed(int64_t seed) override { pages_.SetRandomMmapSeed(seed); }
    void* GetRandomMmapAddr() override {
        const ScriptStack::Stay locked;
        return pages_.GetRandomMmapAddr();
    }
    bool SetPermissions(void* address, size_t length, Permission permissions) override {
        return pages_.SetPermissions(address, length, permissions);
    }
    bool DiscardSystemPages(void* address, size_t size) override {
        return pages_.DiscardSystemPages(address, size);
    }
    bool DecommitPages(void* address, size_t size) override {
        return pages_.DecommitPages(address, size);
    }

private:
    v8::PageAllocator& pages_;
};

/// Of the parser and of regular expressions.
class CountedZones final : public v8::ZoneBackingAllocator {
public:
    MallocFn GetMallocFn() const override {
        return [](size_t length) -> void* {
            if (IsTooMuch(length)) return nullptr;
            void* made = std::malloc(length);
            // Counts the block's real size, which may exceed the length just checked. Free is told
            // no length and can only ask for this same size.
            if (made) taken += malloc_usable_size(made);
            return made;
        };
    }
    FreeFn GetFreeFn() const override {
        return [](void* memory) {
            // Has to be read before the block is freed.
            taken -= malloc_usable_size(memory);
            std::free(memory);
        };
    }
};

class CountedPlatform final : public v8::Platform {
public:
    // Keeps references to the platform and its page allocator, so both must outlive this.
    CountedPlatform(v8::Platform& platform, void (*onFatal)())
        : platform_(platform), pages_(*platform.GetPageAllocator()), onFatal_(onFatal) {}

    v8::PageAllocator* GetPageAllocator() override { return &pages_; }
    v8::ZoneBackingAllocator* GetZoneBackingAllocator() override { return &zones_; }
    /// V8 prints the stack right before it ends the process.
    StackTracePrinter GetStackTracePrinter() override { return onFatal_; }

    int NumberOfWorkerThreads() override { return platform_.NumberOfWorkerThreads(); }
    std::shared_ptr<v8::TaskRunner> GetForegroundTaskRunner(v8::Isolate* isolate) override {
        const ScriptStack::Stay locked;
        return platform_.GetForegroundTaskRunner(isolate);
    }
    void CallOnWorkerThread(std::unique_ptr<v8::Task> task) override {
        platform_.CallOnWorkerThread(std::move(task));
    }
    void CallDelayedOnWorkerThread(std::unique_ptr<v8::Task> task, double seconds) override {
        platform_.CallDelayedOnWorkerThread(std::move(task), seconds);
    }
#if V8_MAJOR_VERSION > 10  // Debian 13
    std::unique_ptr<v8::JobHandle> CreateJob(v8::TaskPriority priority,
                                             std::unique_ptr<v8::JobTask> task) override {
        return platform_.CreateJob(priority, std::move(task));
    }
#else  // Debian 12
    std::unique_ptr<v8::JobHandle> PostJob(v8::TaskPriority priority,
                                           std::unique_ptr<v8::JobTask> task) override {
        return platform_.PostJob(priority, std::move(task));
    }
#endif
    double MonotonicallyIncreasingTime() override {
        return platform_.MonotonicallyIncreasingTime();
    }
    double CurrentClockTimeMillis() override { return platform_.CurrentClockTimeMillis(); }
    v8::TracingController* GetTracingController() override {
        return platform_.GetTracingController();
    }

private:
    v8::Platform& platform_;
    CountedPages pages_;
    CountedZones zones_;
    void (*onFatal_)();
};

}  // namespace

std::shared_ptr<void> ScriptMemory::Buffers(size_t bytes) {
    // The shared pointer remembers how to delete the allocator even as void. A caller has to cast
    // it back to v8::ArrayBuffer::Allocator, the type it was stored as.
    return std::shared_ptr<v8::ArrayBuffer::Allocator>(new CountedBuffers(bytes));
}

v8::Platform& ScriptMemory::Counted(v8::Platform& platform, void (*onFatal)()) {
    // Never deleted here, so the reference stays good; each call makes another wrapper.
    return *new CountedPlatform(platform, onFatal);
}

ScriptMemory::Limit::Limit(size_t& own, size_t most)
    : taken_(own), before_(taken), outer_(mostTaken) {
    // Grants what the owner has left on top of the present total: with 50 taken overall, 10 of
    // them its own and 32 allowed, the bound is 72. An owner at or over its limit gets nothing
    // more.
    mostTaken = taken + (most > own ? most - own : 0);
}

ScriptMemory::Limit::~Limit() {
    mostTaken = outer_;
    // If more was freed than taken, the unsigned difference wraps and the sum still comes out
    // lower: from 50 to 45, an own count of 10 becomes 5.
    taken_ += taken - before_;
}

}  // namespace engine
