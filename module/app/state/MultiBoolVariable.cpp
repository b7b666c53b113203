/*
 * A list of conditions, each with an operator and an optional inversion, is worked out into one
 * bool. The result is computed anew whenever it is asked for, and also when a followed condition
 * changes.
 */
#include "module/app/state/MultiBoolVariable.h"

#include "engine/base/Record.h"
#include "engine/scene/Component.h"

using VezeZurozu::Net::MultiBoolVariable;

ENGINE_ENUM(MultiBoolVariable::OPERATOR, INITIAL, AND, OR)
ENGINE_RECORD(MultiBoolVariable::Condition, opeator, value, invertValue)
ENGINE_COMPONENT(MultiBoolVariable, "VezeZurozu.Net.MultiBoolVariable", conditions)

namespace VezeZurozu::Net {

// Goes strictly from left to right, without precedence: false, OR true, AND false gives (false ||
// true) && false, so false. Without any usable condition the result is true.
bool MultiBoolVariable::Evaluate(const std::vector<Condition>& conditions, std::string* told) {
    // Indexed by the operator's number, so the order must be that of the enum.
    constexpr const char* signs[] = {"", "&&", "||"};
    bool result = true;
    for (const Condition& condition : conditions) {
        if (!condition.value) continue;
        // Unequal means inverted: true with `invertValue` gives false.
        bool is = condition.value->value() != condition.invertValue;
        switch (condition.opeator) {
            // Drops whatever was worked out before it.
            case OPERATOR::INITIAL: result = is; break;
            case OPERATOR::AND: result = result && is; break;
            case OPERATOR::OR: result = result || is; break;
            default: continue;
        }
        if (!told) continue;
        *told += signs[int(condition.opeator)] + condition.value->name + (is ? "=True" : "=False");
    }
    return result;
}

std::string MultiBoolVariable::Describe(const std::vector<Condition>& conditions) {
    std::string text;
    for (const Condition& condition : conditions) {
        if (!condition.value) continue;
        if (condition.opeator == OPERATOR::AND) text += " AND ";
        if (condition.opeator == OPERATOR::OR) text += " OR ";
        text += (condition.invertValue ? "NOT " : "") + condition.value->debugString();
    }
    return text;
}

const bool& MultiBoolVariable::value() {
    // Kept in a member, since a reference to it is returned.
    now_ = Evaluate(conditions);
    return now_;
}

void MultiBoolVariable::Follow(const engine::Tracked&) {
    // The starting value is set before the conditions are followed; from then on a change of one
    // evaluates the whole list.
    SetSilently(Evaluate(conditions));
    for (const Condition& condition : conditions) {
        if (condition.value)
            FollowVariable(condition.value, [this] { SetValue(Evaluate(conditions)); });
    }
}

}  // namespace VezeZurozu::Net
