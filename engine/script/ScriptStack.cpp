#include "engine/script/ScriptStack.h"

#include <link.h>
#include <signal.h>
#include <ucontext.h>

#include <boost/context/fiber.hpp>
#include <boost/context/protected_fixedsize_stack.hpp>
#include <memory>
#include <vector>

#if __has_feature(address_sanitizer)
#include <sanitizer/common_interface_defs.h>
#include <sanitizer/lsan_interface.h>
#endif

namespace engine {

namespace {

using boost::context::fiber;

/// As much as the main thread has: what scripts call is ours.
constexpr size_t stackBytes = 8 << 20;

/// Tells the sanitizers on which stack we are; they know only those of threads.
struct Side {
    const void* bottom = nullptr;
    size_t size = 0;
    void* fake = nullptr;

    void GoTo([[maybe_unused]] const Side& other, [[maybe_unused]] bool forGood = false) {
#if __has_feature(address_sanitizer)
        __sanitizer_start_switch_fiber(forGood ? nullptr : &fake, other.bottom, other.size);
#endif
    }
    void Arrive([[maybe_unused]] Side* from = nullptr) {
#if __has_feature(address_sanitizer)
        __sanitizer_finish_switch_fiber(fake, from ? &from->bottom : nullptr,
                                        from ? &from->size : nullptr);
#endif
    }
};

/// It waits between two works; once left, it is never gone back to.
class Stack {
public:
    Stack() {
        boost::context::protected_fixedsize_stack all(stackBytes);
        const auto place = all.allocate();
        inner_.size = place.size;
        inner_.bottom = static_cast<const char*>(place.sp) - place.size;
        inside_ =
            fiber(std::allocator_arg, boost::context::preallocated(place.sp, place.size, place),
                  all, [this](fiber&& outside) { return Work(std::move(outside)); });
    }

    bool Run(const std::function<void()>& work, const std::atomic<bool>& isEndless) {
        work_ = &work;
        isEndless_ = &isEndless;
        outer_.GoTo(inner_);
        inside_ = std::move(inside_).resume();
        outer_.Arrive();
        return !hasLeft_;
    }
    void Leave() {
        hasLeft_ = true;
#if __has_feature(address_sanitizer)
        __lsan_register_root_region(inner_.bottom, inner_.size);
#endif
        inner_.GoTo(outer_, true);
        std::move(outside_).resume();
    }

    bool IsEndless() const { return *isEndless_; }

private:
    fiber Work(fiber&& outside) {
        outside_ = std::move(outside);
        for (;;) {
            inner_.Arrive(&outer_);
            (*work_)();
            inner_.GoTo(outer_);
            outside_ = std::move(outside_).resume();
        }
    }

    fiber inside_;
    fiber outside_;
    Side inner_;
    Side outer_;
    const std::function<void()>* work_ = nullptr;
    const std::atomic<bool>* isEndless_ = nullptr;
    bool hasLeft_ = false;
};

/// Never freed: to end one would unwind what stands on it.
struct Stacks {
    std::vector<Stack*> resting;
    std::vector<Stack*> working;
    std::vector<Stack*> left;
};
Stacks& All() {
    static auto* all = new Stacks();
    return *all;
}

/// Where the library's code lies.
struct Code {
    uintptr_t begin = 0;
    uintptr_t end = 0;

    bool Holds(uintptr_t place) const { return begin <= place && place < end; }
};
Code library;

/// Of the main thread, which is stopped by it wherever it is. Ignored by default, and by debuggers.
constexpr int interruption = SIGURG;

}  // namespace

void ScriptStack::SetLibrary(const void* function) {
    library = {.begin = reinterpret_cast<uintptr_t>(function)};
    dl_iterate_phdr(
        [](dl_phdr_info* file, size_t, void*) {
            for (int i = 0; i < file->dlpi_phnum; i++) {
                const auto& part = file->dlpi_phdr[i];
                const uintptr_t begin = file->dlpi_addr + part.p_vaddr;
                const Code code{begin, begin + part.p_memsz};
                if (part.p_type != PT_LOAD || !code.Holds(library.begin)) continue;
                library = code;
                return 1;
            }
            return 0;
        },
        nullptr);
    struct sigaction action{};
    action.sa_sigaction = OnSignal;
    // It may never return: so the thread's mask stays as it is meanwhile, and nobody has to put it back.
    action.sa_flags = SA_SIGINFO | SA_NODEFER | SA_RESTART;
    sigaction(interruption, &action, nullptr);
}

void ScriptStack::Interrupt(pthread_t thread) { pthread_kill(thread, interruption); }

void ScriptStack::OnSignal(int /*signal*/, siginfo_t* /*info*/, void* context) {
    const mcontext_t& registers = static_cast<ucontext_t*>(context)->uc_mcontext;
#ifdef __aarch64__
    const auto at = static_cast<uintptr_t>(registers.pc);
#else
    const auto at = static_cast<uintptr_t>(registers.gregs[REG_RIP]);
#endif
    if (staying_ != 0 || !library.Holds(at)) return;
    // Nothing of ours is half done: this is a call like any other.
    if (All().working.back()->IsEndless()) Leave();
}

bool ScriptStack::Run(const std::function<void()>& work, const std::atomic<bool>& isEndless) {
    Stacks& all = All();
    if (all.resting.empty()) all.resting.push_back(new Stack());
    Stack* stack = all.resting.back();
    all.resting.pop_back();
    all.working.push_back(stack);
    const int stayed = std::exchange(staying_, 0);
    const bool isBack = stack->Run(work, isEndless);
    staying_ = stayed;
    all.working.pop_back();
    (isBack ? all.resting : all.left).push_back(stack);
    return isBack;
}

void ScriptStack::Leave() {
    if (!All().working.empty()) All().working.back()->Leave();
}

}  // namespace engine
