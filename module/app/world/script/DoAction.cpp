/*
 * Runs one of two lists of actions, as its conditions decide. OnEnable starts a routine that may
 * wait until the loading popup is gone, then begins the watch and calls Execute; with
 * watchingChanges, later changes call Execute again. OnDisable ends the routine and the watch, but
 * stopOnce_ stays, so enabling a script again doesn't revive one that has had its last run.
 */
#include "module/app/world/script/DoAction.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/world/screen/WorldLoadingPopup.h"

ENGINE_COMPONENT(QuveloWorld::DoAction, "QuveloWorld.DoAction", watchingChanges,
                 watchingChangesOption, conditions, invert, waitForLoading, ifTrue, ifFalse,
                 parameter, comment)
ENGINE_CALLS(QuveloWorld::DoAction, Print)

namespace QuveloWorld {

ActionRun DoAction::Run() const { return {Object(), parameter ? *parameter : Object()}; }

void DoAction::OnCreate() {
    ActionSystemCommon::Initialize(ifTrue, Run());
    ActionSystemCommon::Initialize(ifFalse, Run());
    ActionSystemCommon::Initialize(conditions);
}

void DoAction::OnEnable() { Start(Begin()); }

void DoAction::OnDisable() {
    StopRoutines();
    watch_.End();
}

void DoAction::OnDestroy() {
    ActionSystemCommon::Terminate(ifTrue, Object());
    ActionSystemCommon::Terminate(ifFalse, Object());
}

engine::Routine DoAction::Begin() {
    if (waitForLoading) {
        auto isCovered = [] { return WorldBasePopup::FindActive<WorldLoadingPopup>() != nullptr; };
        co_await engine::While(isCovered);
    }
    bool doesAnything = !ifTrue.empty() || !ifFalse.empty();
    // The watch begins before the first Execute, so that changes made by its own actions are heard
    // too.
    if (watchingChanges && doesAnything) watch_.Begin(conditions, [this] { Execute(); });
    Execute();
}

void DoAction::Execute() {
    const std::string name = Object().name;
    if (stopOnce_) {
        return ActionSystemCommon::Log("DoAction({0}) - Execute: Stopped by ONCE", name);
    }
    bool result = ActionSystemCommon::Evaluate(conditions, invert, "DoAction", name);
    // ALWAYS equals neither choice, so isLast stays false. With ONCE_TRUE a false result goes on
    // watching, and the first true one is the last.
    bool isLast = watchingChangesOption ==
                  (result ? WATCHING_OPTION::ONCE_TRUE : WATCHING_OPTION::ONCE_FALSE);
    // Before the actions, which may change what the conditions ask for.
    stopOnce_ = isLast && watchingChanges && !conditions.empty();
    ActionSystemCommon::DoActions(result ? ifTrue : ifFalse, Run(), "DoAction", name, result);
}

void DoAction::Print() {
    ActionSystemCommon::Log("DoAction:Print()\n{0}",
                            VezeZurozu::Net::MultiBoolVariable::Describe(conditions));
}

}  // namespace QuveloWorld
