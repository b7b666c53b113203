#pragma once

#include <string>

#include "engine/scene/Component.h"
#include "engine/scene/Routine.h"
#include "module/app/world/script/ActionSystemCommon.h"

namespace QuveloWorld {

/// A script that runs when the map is there, and again whenever the answer of its conditions may have changed.
class DoAction : public engine::Component {
public:
    using WATCHING_OPTION = ActionSystemCommon::WATCHING_OPTION;

    bool watchingChanges = true;
    /// Not again once they have been true, or false.
    WATCHING_OPTION watchingChangesOption = WATCHING_OPTION::ALWAYS;
    ActionSystemCommon::Conditions conditions;
    bool invert = false;
    /// Not before the user sees the room.
    bool waitForLoading = true;
    ActionSystemCommon::Actions ifTrue;
    ActionSystemCommon::Actions ifFalse;
    /// What the actions are about; without it this object.
    engine::Ref<engine::SceneObject> parameter;
    /// For who reads the map.
    std::string comment;

    /// What its conditions say, into the log.
    void Print();

    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    ActionRun Run() const;
    engine::Routine Begin();
    void Execute();

    ConditionWatch watch_;
    bool stopOnce_ = false;
};

}  // namespace QuveloWorld
