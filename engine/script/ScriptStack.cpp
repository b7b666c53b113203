#include "engine/script/ScriptStack.h"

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

    bool Run(const std::function<void()>& work) {
        work_ = &work;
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

}  // namespace

bool ScriptStack::Run(const std::function<void()>& work) {
    Stacks& all = All();
    if (all.resting.empty()) all.resting.push_back(new Stack());
    Stack* stack = all.resting.back();
    all.resting.pop_back();
    all.working.push_back(stack);
    const bool isBack = stack->Run(work);
    all.working.pop_back();
    (isBack ? all.resting : all.left).push_back(stack);
    return isBack;
}

void ScriptStack::Leave() {
    if (!All().working.empty()) All().working.back()->Leave();
}

}  // namespace engine
