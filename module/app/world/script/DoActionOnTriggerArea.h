#pragma once

#include <string>

#include "module/app/world/area/WorldObjectArea.h"
#include "module/app/world/script/ActionSystemCommon.h"

namespace QuveloWorld {

/// A script for who comes here and stays, or taps its icon. With an icon it stays at work when the user leaves, until it is
/// switched off.
class DoActionOnTriggerArea : public WorldObjectArea {
public:
    using WATCHING_OPTION_TRIGGER = ActionSystemCommon::WATCHING_OPTION_TRIGGER;

    /// Seconds.
    float minStayTime = 0;
    /// Seconds after a tap in which others do nothing.
    float buttonLockTime = 0;
    ICON_TYPE iconType = ICON_TYPE::ATTACH;
    /// Added to the icon's offset on the side to which the area looks, taken from it on the other.
    engine::Vector3 iconOffsetDepth;
    /// Drivers see it, too.
    bool showIconAlways = false;
    bool watchingChanges = true;
    /// `ONCE`: not again once the conditions have been true.
    WATCHING_OPTION_TRIGGER watchingChangesOption = WATCHING_OPTION_TRIGGER::ALWAYS;
    ActionSystemCommon::Conditions conditions;
    bool invert = false;
    ActionSystemCommon::Actions actions;
    ActionSystemCommon::Actions actionsOutOfTrigger;
    /// What the actions are about; without it this object.
    engine::Ref<engine::SceneObject> parameter;
    /// For who reads the map.
    std::string comment;

    void OnClick() override;
    void OnActive(bool active) override;
    void OnShowIcon() override;
    ICON_TYPE Icon() const override { return iconType; }
    bool IconGlows() const override { return ActionSystemCommon::IsIconEffectShow(actions); }
    bool IsSeenByDrivers() const override { return showIconAlways; }

    void OnCreate() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    ActionRun Run() const;
    void Do(const ActionSystemCommon::Actions& list) const;
    void Activate();
    void Deactivate();
    void Execute();

    engine::Vector3 iconOffset_;
    bool isActive_ = false;
    bool stopOnce_ = false;
    double lockedUntil_ = 0;
    engine::Connection staying_;
    ConditionWatch watch_;
};

}  // namespace QuveloWorld
