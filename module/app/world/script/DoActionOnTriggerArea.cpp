/*
 * Runs actions for a user who is at the zone, and others once that ends. OnActive leads to
 * Activate, at once or after minStayTime, which begins the watch and puts off the first Execute a
 * little. Execute does the actions itself or, with showIcon, only shows the icon, whose click does
 * them. Deactivate undoes all this, but stopOnce_ outlasts the visit.
 */
#include "module/app/world/script/DoActionOnTriggerArea.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"

ENGINE_COMPONENT(QuveloWorld::DoActionOnTriggerArea, "QuveloWorld.DoActionOnTriggerArea",
                 minStayTime, buttonLockTime, iconType, iconOffsetDepth, showIconAlways,
                 watchingChanges, watchingChangesOption, conditions, invert, actions,
                 actionsOutOfTrigger, parameter, comment)

namespace QuveloWorld {

ActionRun DoActionOnTriggerArea::Run() const {
    return {Object(), parameter ? *parameter : Object()};
}

void DoActionOnTriggerArea::Do(const ActionSystemCommon::Actions& list) const {
    ActionSystemCommon::DoActions(list, Run(), "DoActionOnTriggerArea", Object().name);
}

void DoActionOnTriggerArea::OnCreate() {
    WorldObjectArea::OnCreate();
    iconOffset_ = iconOffset;
    ActionSystemCommon::Initialize(actions, Run());
    ActionSystemCommon::Initialize(actionsOutOfTrigger, Run());
    ActionSystemCommon::Initialize(conditions);
}

void DoActionOnTriggerArea::OnDisable() {
    // First, so that it isn't told a second time that the user is gone.
    isActive_ = false;
    WorldObjectArea::OnDisable();
    // Called whether or not the user was there, so each disabling does actionsOutOfTrigger.
    Deactivate();
}

void DoActionOnTriggerArea::OnDestroy() {
    ActionSystemCommon::Terminate(actions, Object());
    ActionSystemCommon::Terminate(actionsOutOfTrigger, Object());
}

// --- Coming and going ------------------------------------------------------------------------------

void DoActionOnTriggerArea::OnActive(bool active) {
    // With an icon, going inactive is ignored: isActive_ and the watch stay as they are until
    // OnDisable.
    bool staysAtWork = showIcon && !active;
    if (active == isActive_ || staysAtWork) return;
    isActive_ = active;
    SetIconEnabled(false);
    if (!active) return Deactivate();
    if (minStayTime <= 0) return Activate();
    staying_ = engine::After(*this, minStayTime, [this] { Activate(); });
}

void DoActionOnTriggerArea::Activate() {
    if (watchingChanges && !actions.empty()) watch_.Begin(conditions, [this] { Execute(); });
    // Kept in staying_, so that Deactivate can still call it off.
    staying_ = engine::After(*this, 0, [this] { Execute(); });
}

void DoActionOnTriggerArea::Deactivate() {
    staying_.End();
    watch_.End();
    lockedUntil_ = 0;
    Do(actionsOutOfTrigger);
}

void DoActionOnTriggerArea::Execute() {
    const std::string name = Object().name;
    if (stopOnce_) {
        return ActionSystemCommon::Log("DoActionOnTriggerArea({0}) - Execute: Stopped by ONCE",
                                       name);
    }
    bool result = ActionSystemCommon::Evaluate(conditions, invert, "DoActionOnTriggerArea", name);
    bool isOnce = watchingChangesOption == WATCHING_OPTION_TRIGGER::ONCE;
    // Set before the actions, which may change a condition and so lead back here. A false result
    // never counts as the one time.
    stopOnce_ = result && isOnce && watchingChanges && !conditions.empty();
    if (showIcon) {
        SetIconEnabled(result);
    } else if (result) {
        Do(actions);
    }
}

// --- Its icon --------------------------------------------------------------------------------------

void DoActionOnTriggerArea::OnClick() {
    double now = engine::Time::Now();
    // With buttonLockTime 2, a click at 10 locks until 12: one at 11.5 is ignored, one at 12
    // counts.
    if (now < lockedUntil_) return;
    lockedUntil_ = now + buttonLockTime;
    Do(actions);
}

void DoActionOnTriggerArea::OnShowIcon() {
    // Starts from the offset saved in OnCreate, else the depth would add up each time the icon
    // shows.
    iconOffset = iconOffset_ + SideOfUser() * iconOffsetDepth;
}

}  // namespace QuveloWorld
