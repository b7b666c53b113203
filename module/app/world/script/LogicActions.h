/*
 * Declares the actions with which a script branches, leaves things to chance, writes to variables
 * and switches an object on or off. Their fields are the map's data, and callers drive them
 * through ActionBase: Initialize, then Do as often as needed, then Terminate. One action may serve
 * several owners, so who it acts for comes with each ActionRun and isn't kept in a field here.
 */
#pragma once

#include <vector>

#include "module/app/world/script/ActionBase.h"

namespace QuveloWorld {

/// Other actions, if its conditions hold, maybe after a while.
class ActionConditionalAction : public ActionBase {
public:
    /// Seconds. The conditions are asked then.
    FloatValue delayTime;
    ActionSystemCommon::Conditions conditions;
    bool invert = false;
    ActionSystemCommon::Actions ifTrue;
    ActionSystemCommon::Actions ifFalse;

    void Initialize(const ActionRun& run) override;
    void Terminate(engine::SceneObject& owner) override;
    void Do(const ActionRun& run) override;
    bool showIconEffect() override;
    bool HasType(std::string_view typeName) override;

private:
    void Choose(const ActionRun& run) const;
    // Started by Do for the run's owner, and dropped by the next Do for that owner if it is still
    // waiting.
    engine::Routine Delay(ActionRun run);
};

/// One of several, by chance. What has no weight is never chosen.
class ActionRandom : public ActionBase {
public:
    struct RatedAction {
        engine::Shared<ActionVariable> action;
        // A share of the sum of all positive rates and not a percentage: 1 and 3 give chances of
        // 25% and 75%.
        float rate = 0;
    };
    std::vector<RatedAction> actions;

    void Initialize(const ActionRun& run) override;
    void Terminate(engine::SceneObject& owner) override;
    void Do(const ActionRun& run) override;
    bool showIconEffect() override;
};

class ActionAssignBool : public ActionBase {
public:
    engine::Shared<BoolVariable> boolValue;
    BoolValue newValue;
    void Do(const ActionRun& run) override;
};
class ActionAssignInteger : public ActionBase {
public:
    engine::Shared<IntVariable> integerValue;
    // Except for ASSIGN, the variable's present value is the left operand: SUBSTRACT with 3 turns
    // 10 into 7.
    ActionSystemCommon::ASSIGN_OP assignOperator = ActionSystemCommon::ASSIGN_OP::ASSIGN;
    IntValue newValue;
    void Do(const ActionRun& run) override;
};
class ActionAssignFloat : public ActionBase {
public:
    engine::Shared<FloatVariable> floatValue;
    ActionSystemCommon::ASSIGN_OP assignOperator = ActionSystemCommon::ASSIGN_OP::ASSIGN;
    FloatValue newValue;
    void Do(const ActionRun& run) override;
};
class ActionAssignString : public ActionBase {
public:
    engine::Shared<StringVariable> stringValue;
    StringValue newValue;
    void Do(const ActionRun& run) override;
};

/// Shows or hides what the script is about.
class ActionSetActive : public ActionBase {
public:
    BoolValue active;
    void Do(const ActionRun& run) override;
};

}  // namespace QuveloWorld
