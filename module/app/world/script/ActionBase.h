#pragma once

#include <map>

#include "engine/scene/Routine.h"
#include "module/app/world/script/ActionSystemCommon.h"

namespace QuveloWorld {

/// What scripts of maps do: a class with `Do` and a line with its fields. One action may stand in several scripts.
class ActionBase : public ActionVariable {
public:
    void Reset() override;

protected:
    /// What takes time; a newer one of that owner ends the older.
    void Start(const ActionRun& run, engine::Routine routine);
    void Stop(const engine::Ref<engine::SceneObject>& owner);
    /// For any owner.
    bool IsRunning() const;

private:
    std::map<engine::Ref<engine::SceneObject>, engine::RoutineHandle> running_;
};

}  // namespace QuveloWorld
