/*
 * Keeps a component's enabled state and the list of its running routines, which start only while
 * its object is in the scene.
 */
#include "engine/scene/Component.h"

#include "engine/base/Log.h"
#include "engine/scene/Describe.h"
#include "engine/scene/Life.h"

namespace engine {

void Component::SetEnabled(bool enabled) {
    if (enabled_ == enabled) return;
    enabled_ = enabled;
    detail::Life::Refresh(*this);
}

bool Component::Active() const { return enabled_ && object_->InScene(); }

RoutineHandle Component::Start(Routine routine) {
    // Only the object is asked, so a disabled component can still start one.
    if (!object_->InScene()) {
        Log::Error(detail::Describe(this) + " is hidden and can't start a routine");
        return {};
    }
    // Ended runs are cleared here.
    std::erase_if(routines_, [](const auto& run) { return run->done || run->stopped; });
    auto handle = routine.Release();
    return RoutineHandle(detail::StartRun(handle, handle.promise(), this, &routines_));
}

void Component::StopRoutines() {
    // One may be running and start others while it ends.
    for (const auto& run : std::exchange(routines_, {})) detail::StopRun(run);
}

}  // namespace engine
