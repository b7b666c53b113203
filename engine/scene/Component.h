#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <type_traits>
#include <typeinfo>
#include <vector>

#include "engine/base/Ref.h"
#include "engine/scene/Routine.h"

namespace engine {

class Component;
class SceneObject;

namespace detail {

enum HookMask : uint16_t {
    HasStart = 1,
    HasFixedStep = 2,
    HasFrame = 4,
    HasLateFrame = 8,
    HasPause = 16,
    HasQuit = 32,
};

/// What the frame loop knows of a component's class; one a class.
struct ComponentClass {
    ComponentClass(const std::type_info& type, uint16_t hooks, int order, Component* (*make)());

    /// One that knows its class and belongs to no object yet.
    Component* New();

    const std::type_info& type;
    uint16_t hooks;
    int order;
    Component* (*make)();
    /// Components on active objects, oldest first.
    std::vector<Component*> active;
};

template <typename T>
ComponentClass& ClassOf();

class Life;

}  // namespace detail

/// A behaviour of a scene object, which owns it. Override the hooks that are needed; the others cost
/// nothing. `static constexpr int Order` moves a class's per-frame hooks before or after others.
class Component : public Tracked {
public:
    SceneObject& Object() const { return *object_; }

    /// Its own switch; `Active` also asks whether its object is active in the scene.
    bool Enabled() const { return enabled_; }
    void SetEnabled(bool enabled);
    bool Active() const;

    /// Runs until its object is hidden or destroyed; goes on while only this component is disabled.
    RoutineHandle Start(Routine routine);
    void StopRoutines();

    /// Once, when its object is first active in a scene. Everything that was copied or loaded with it
    /// exists by then.
    virtual void OnCreate() {}
    virtual void OnEnable() {}
    virtual void OnDisable() {}
    /// Once, in the next frame, before any per-frame hook.
    virtual void OnStart() {}
    virtual void OnFixedStep() {}
    virtual void OnFrame() {}
    virtual void OnLateFrame() {}
    virtual void OnPause(bool /*paused*/) {}
    virtual void OnQuit() {}
    /// Once, if `OnCreate` ran.
    virtual void OnDestroy() {}

    static constexpr int Order = 0;

protected:
    /// It belongs to its object from here on; no hook has run, and in templates none will.
    virtual void OnAttach() {}

private:
    void Paused() { OnPause(true); }
    void Resumed() { OnPause(false); }

    template <typename T>
    friend T* As(Component* component);
    friend class SceneObject;
    friend class detail::Life;
    friend struct detail::ComponentClass;

    SceneObject* object_ = nullptr;
    detail::ComponentClass* class_ = nullptr;
    std::vector<std::shared_ptr<detail::Run>> routines_;
    /// Counts its turns of being live, so that an old place in a list is recognised.
    uint32_t turn_ = 0;
    bool enabled_ = true;
    bool created_ = false;
    /// `OnEnable` ran and `OnDisable` did not since.
    bool live_ = false;
    bool started_ = false;
    bool destroyed_ = false;
    /// Stands in its class's list of active components.
    bool inClass_ = false;
};

/// The component as a T, which may be an interface; null if it is none. What a class answered once is
/// remembered: scenes ask for the same few kinds all the time. Any thread.
template <typename T>
T* As(Component* component);

namespace detail {

/// A hook that T doesn't override has the base's type.
template <typename OfT, typename OfComponent>
constexpr uint16_t If(OfT, OfComponent, HookMask hook) {
    return std::is_same_v<OfT, OfComponent> ? 0 : hook;
}

template <typename T>
constexpr uint16_t HooksOf() {
    return If(&T::OnStart, &Component::OnStart, HasStart) |
           If(&T::OnFixedStep, &Component::OnFixedStep, HasFixedStep) |
           If(&T::OnFrame, &Component::OnFrame, HasFrame) |
           If(&T::OnLateFrame, &Component::OnLateFrame, HasLateFrame) |
           If(&T::OnPause, &Component::OnPause, HasPause) |
           If(&T::OnQuit, &Component::OnQuit, HasQuit);
}

template <typename T>
ComponentClass& ClassOf() {
    // Never freed: components may still end while the process does.
    static auto* type = new ComponentClass(typeid(T), HooksOf<T>(), T::Order,
                                           []() -> Component* { return new T(); });
    return *type;
}

template <typename T>
Tracked* NewOf() {
    if constexpr (std::derived_from<T, Component>) {
        return ClassOf<T>().New();
    } else {
        return new T();
    }
}

}  // namespace detail

template <typename T>
T* As(Component* component) {
    // A class's address in 48 bits, then how far its T lies behind the component, or that it has none.
    static std::atomic<uint64_t> answers[64];
    constexpr uint64_t none = 0x7FFF;
    if (!component || !component->class_) return dynamic_cast<T*>(component);
    auto type = uint64_t(reinterpret_cast<uintptr_t>(component->class_));
    std::atomic<uint64_t>& answer = answers[type >> 4 & 63];
    uint64_t known = answer.load(std::memory_order_relaxed);
    if (known >> 16 != type) {
        T* found = dynamic_cast<T*>(component);
        std::ptrdiff_t gap =
            found ? reinterpret_cast<char*>(found) - reinterpret_cast<char*>(component) : 0;
        if (gap < 0 || gap >= std::ptrdiff_t(none)) return found;
        known = type << 16 | (found ? uint64_t(gap) : none);
        answer.store(known, std::memory_order_relaxed);
    }
    uint64_t gap = known & 0xFFFF;
    return gap == none ? nullptr : reinterpret_cast<T*>(reinterpret_cast<char*>(component) + gap);
}

}  // namespace engine

/// Gives a component or data asset its full name, and lists the fields that templates set and copies
/// take over. Stands in the type's .cpp, with Record.h.
#define ENGINE_COMPONENT(T, NAME, ...) \
    ENGINE_DETAIL_TABLE(T, NAME, engine::detail::NewOf<T> __VA_OPT__(, ) __VA_ARGS__)
