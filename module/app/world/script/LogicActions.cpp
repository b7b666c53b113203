/*
 * Runs actions that choose among other actions, and actions that write to variables or switch
 * objects. The conditional one may wait, then evaluates its conditions and passes one of two lists
 * to DoActions; the random one draws an entry by weight and passes on just that. Both hand
 * Initialize and Terminate down to what they hold, so nested actions are set up and ended with the
 * outer one. The assigning ones work out a value and share one helper that writes and logs it;
 * scripts that watch the variable may run inside that write.
 */
#include "module/app/world/script/LogicActions.h"

#include <algorithm>

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"

ENGINE_COMPONENT(QuveloWorld::ActionConditionalAction, "QuveloWorld.ActionConditionalAction",
                 delayTime, conditions, invert, ifTrue, ifFalse)
ENGINE_RECORD(QuveloWorld::ActionRandom::RatedAction, action, rate)
ENGINE_COMPONENT(QuveloWorld::ActionRandom, "QuveloWorld.ActionRandom", actions)
ENGINE_COMPONENT(QuveloWorld::ActionAssignBool, "QuveloWorld.ActionAssignBool", boolValue, newValue)
ENGINE_COMPONENT(QuveloWorld::ActionAssignInteger, "QuveloWorld.ActionAssignInteger", integerValue,
                 assignOperator, newValue)
ENGINE_COMPONENT(QuveloWorld::ActionAssignFloat, "QuveloWorld.ActionAssignFloat", floatValue,
                 assignOperator, newValue)
ENGINE_COMPONENT(QuveloWorld::ActionAssignString, "QuveloWorld.ActionAssignString", stringValue,
                 newValue)
ENGINE_COMPONENT(QuveloWorld::ActionSetActive, "QuveloWorld.ActionSetActive", active)

namespace QuveloWorld {

using ASSIGN_OP = ActionSystemCommon::ASSIGN_OP;

// --- Actions that run others -----------------------------------------------------------------------

void ActionConditionalAction::Initialize(const ActionRun& run) {
    ActionSystemCommon::Initialize(ifTrue, run);
    ActionSystemCommon::Initialize(ifFalse, run);
    ActionSystemCommon::Initialize(conditions);
}
void ActionConditionalAction::Terminate(engine::SceneObject& owner) {
    ActionSystemCommon::Terminate(ifTrue, owner);
    ActionSystemCommon::Terminate(ifFalse, owner);
}

void ActionConditionalAction::Do(const ActionRun& run) {
    // A new call replaces a delay that still runs for the same owner, even if the new one acts at
    // once. With a delay of 2 s, calls at 0 s and 1 s act once, at 3 s. Delays of other owners go
    // on.
    Stop(run.owner);
    // A delay of 0 or less acts within this call, without waiting for a frame.
    if (delayTime.Get() > 0) return Start(run, Delay(run));
    ActionSystemCommon::LogWarning("ConditionalAction({0}): OK (Instantly)", name);
    Choose(run);
}

// Takes the run by value: the routine goes on after Do has returned, when a reference to the
// caller's run might no longer hold.
engine::Routine ActionConditionalAction::Delay(ActionRun run) {
    co_await engine::Seconds(delayTime.Get());
    ActionSystemCommon::LogWarning("ConditionalAction({0}): OK (Delayed: {1})", name,
                                   delayTime.Get());
    Choose(run);
}

void ActionConditionalAction::Choose(const ActionRun& run) const {
    // With no conditions and no inversion, ifTrue runs.
    bool result = ActionSystemCommon::Evaluate(conditions, invert, "ConditionalAction", name);
    ActionSystemCommon::DoActions(result ? ifTrue : ifFalse, run, "ConditionalAction", name,
                                  result);
}

// Looks at both lists whatever the conditions say now, since either may run at the tap.
bool ActionConditionalAction::showIconEffect() {
    return ActionSystemCommon::IsIconEffectShow(ifTrue) ||
           ActionSystemCommon::IsIconEffectShow(ifFalse);
}
// Searches the nested lists too, so an action is found however deep it sits in conditional ones.
bool ActionConditionalAction::HasType(std::string_view typeName) {
    return ActionBase::HasType(typeName) || ActionSystemCommon::HasActionType(ifTrue, typeName) ||
           ActionSystemCommon::HasActionType(ifFalse, typeName);
}

void ActionRandom::Initialize(const ActionRun& run) {
    for (const RatedAction& each : actions) {
        if (each.action) each.action->Initialize(run);
    }
}
void ActionRandom::Terminate(engine::SceneObject& owner) {
    for (const RatedAction& each : actions) {
        if (each.action) each.action->Terminate(owner);
    }
}

void ActionRandom::Do(const ActionRun& run) {
    float total = 0;
    // Negative weights count as 0, in step with the loop below that passes over them; otherwise
    // they would shrink the range of the draw.
    for (const RatedAction& each : actions) total += std::max(0.0F, each.rate);
    float left = engine::Random::Range(0.0F, total);
    const RatedAction* chosen = nullptr;
    for (const RatedAction& each : actions) {
        // Without this a draw of exactly 0 would choose a leading entry of weight 0.
        if (each.rate <= 0) continue;
        chosen = &each;  // the last one takes what rounding leaves
        if ((left -= each.rate) <= 0) break;
    }
    // The list is empty or has no positive weight.
    if (!chosen) return;
    ActionSystemCommon::Log("Random({0}): OK ({1})", name,
                            chosen->action ? chosen->action->name : "null action");
    // An entry without an action can be drawn as well; its weight is the chance that nothing
    // happens.
    ActionSystemCommon::DoActions({chosen->action}, run, "Random", name);
}

bool ActionRandom::showIconEffect() {
    return std::ranges::any_of(
        actions, [](const auto& each) { return each.action && each.action->showIconEffect(); });
}

// --- Values ----------------------------------------------------------------------------------------

namespace {

/// Whole numbers wrap around; divided by 0 they are 0.
int32_t Calculate(int32_t old, ASSIGN_OP how, int32_t by) {
    // In 64 bits none of the operations can overflow, which would be undefined for signed 32-bit
    // numbers; the cast back then wraps. 2147483647 + 1 becomes -2147483648, and so does
    // -2147483648 / -1.
    int64_t a = old;
    switch (how) {
        case ASSIGN_OP::ASSIGN: return by;
        case ASSIGN_OP::ADD: return int32_t(a + by);
        case ASSIGN_OP::SUBSTRACT: return int32_t(a - by);
        case ASSIGN_OP::MULTIPLY: return int32_t(a * by);
        case ASSIGN_OP::DIVIDE: return by == 0 ? 0 : int32_t(a / by);
    }
    // Reached only with a value that is none of the enumerators.
    return 0;
}
// Division by 0 isn't caught here as it is for whole numbers: 1 / 0 gives infinity and 0 / 0 gives
// NaN.
float Calculate(float old, ASSIGN_OP how, float by) {
    switch (how) {
        case ASSIGN_OP::ASSIGN: return by;
        case ASSIGN_OP::ADD: return old + by;
        case ASSIGN_OP::SUBSTRACT: return old - by;
        case ASSIGN_OP::MULTIPLY: return old * by;
        case ASSIGN_OP::DIVIDE: return old / by;
    }
    return 0;
}

// Kind and field serve only the log. The value is read back after the write, so if a watching
// script has changed it meanwhile, the log shows what that script left.
template <typename Variable, typename T>
void Assign(const engine::Shared<Variable>& variable, const T& newValue, const char* kind,
            const char* field, const std::string& name) {
    if (!variable) {
        return ActionSystemCommon::LogWarning("{0}({1}): {2}(or newValue) is NULL!", kind, name,
                                              field);
    }
    variable->SetValue(newValue);
    ActionSystemCommon::Log("{0}({1}): OK ({2} = {3})", kind, name, variable->name,
                            variable->value());
}

}  // namespace

void ActionAssignBool::Do(const ActionRun&) {
    Assign(boolValue, newValue.Get(), "AssignBool", "boolValue", name);
}
void ActionAssignInteger::Do(const ActionRun&) {
    // The 0 only keeps a missing variable from being read; Assign then warns and writes nothing.
    int32_t old = integerValue ? integerValue->value() : 0;
    Assign(integerValue, Calculate(old, assignOperator, newValue.Get()), "AssignInteger",
           "integerValue", name);
}
void ActionAssignFloat::Do(const ActionRun&) {
    float old = floatValue ? floatValue->value() : 0;
    Assign(floatValue, Calculate(old, assignOperator, newValue.Get()), "AssignFloat", "floatValue",
           name);
}
void ActionAssignString::Do(const ActionRun&) {
    Assign(stringValue, newValue.Get(), "AssignString", "stringValue", name);
}

void ActionSetActive::Do(const ActionRun& run) {
    // Without a parameter it does nothing and, unlike the assigning actions, logs no warning.
    if (!run.parameter) return;
    run.parameter->SetActive(active.Get());
    ActionSystemCommon::Log("SetActive({0}): OK ({1}, {2})", name, active.Get(),
                            run.parameter->name);
}

}  // namespace QuveloWorld
