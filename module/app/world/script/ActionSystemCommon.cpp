/*
 * Evaluates the conditions of map scripts, runs their lists of actions and watches the conditions
 * for changes. Scripts hand their lists to Initialize when created, to Evaluate and DoActions when
 * they run, and their actions to Terminate at the end. ConditionWatch registers the conditions and
 * calls one function when one of them changes. The first part lets a map write a plain value in
 * place of a whole record.
 */
#include "module/app/world/script/ActionSystemCommon.h"

#include <algorithm>

#include "engine/base/Record.h"

using QuveloWorld::ActionSystemCommon;

ENGINE_ENUM(ActionSystemCommon::COMPARE_OP, EQUAL, LESS_THAN, LESS_THAN_OR_EQUAL_TO, GREATER_THAN,
            GREATER_THAN_OR_EQUAL_TO)
ENGINE_ENUM(ActionSystemCommon::ASSIGN_OP, ASSIGN, ADD, SUBSTRACT, MULTIPLY, DIVIDE)
ENGINE_ENUM(ActionSystemCommon::WATCHING_OPTION, ALWAYS, ONCE_TRUE, ONCE_FALSE)
ENGINE_ENUM(ActionSystemCommon::WATCHING_OPTION_TRIGGER, ALWAYS, ONCE)
ENGINE_RECORD(QuveloWorld::BoolValue, useConst, value, valueConst)
ENGINE_RECORD(QuveloWorld::IntValue, useConst, value, valueConst)
ENGINE_RECORD(QuveloWorld::FloatValue, useConst, value, valueConst)
ENGINE_RECORD(QuveloWorld::StringValue, useConst, value, valueConst)

// --- How maps write values --------------------------------------------------------------------------

namespace {

template <typename Value>
class ValueKind : public engine::detail::RecordKind {
public:
    ValueKind() : RecordKind(typeid(Value)) {}
    // A plain value such as 5 sets useConst and puts 5 into valueConst. An object such as
    // {"value": "Score"} switches useConst off, then has its fields read like any other record.
    bool Read(void* value, const engine::Json& json, engine::FieldReader& reader) const override {
        Value& read = *static_cast<Value*>(value);
        if (!json.IsObject()) {
            read.useConst = true;
            return engine::KindOf<decltype(read.valueConst)>().Read(&read.valueConst, json, reader);
        }
        // Set before the fields are read, so that a useConst written in the map has the last word.
        if (!json["value"].Missing()) read.useConst = false;
        return RecordKind::Read(value, json, reader);
    }
};

}  // namespace

// The header only declares New, so a further kind of value needs its own instantiation below.
template <typename Variable, typename T>
engine::Kind* engine::detail::KindFor<ActionSystemCommon::Value<Variable, T>>::New() {
    return new ValueKind<ActionSystemCommon::Value<Variable, T>>();
}
template struct engine::detail::KindFor<QuveloWorld::BoolValue>;
template struct engine::detail::KindFor<QuveloWorld::IntValue>;
template struct engine::detail::KindFor<QuveloWorld::FloatValue>;
template struct engine::detail::KindFor<QuveloWorld::StringValue>;

namespace QuveloWorld {

bool ActionSystemCommon::Evaluate(const Conditions& conditions, bool invertResult,
                                  std::string_view script, std::string_view name) {
    std::string told;
    bool result =
        VezeZurozu::Net::MultiBoolVariable::Evaluate(conditions, IsLogged() ? &told : nullptr);
    Log("{0}({1}) - evaluate: {2}", script, name,
        conditions.empty() ? "true (empty condition)" : told);
    return result != invertResult;
}

void ActionSystemCommon::DoActions(const Actions& actions, const ActionRun& run,
                                   std::string_view script, std::string_view name, bool condition) {
    // Scripts may call each other in a circle, and more than one each time.
    constexpr int deepest = 32;
    constexpr int most = 10'000;
    // Both counters are shared by all scripts. depth is how many calls are inside one another: 32
    // may run, and the 33rd is refused. done counts actions over the whole nest, as only an
    // outermost call sets it back.
    static int depth = 0;
    static int done = 0;
    if (depth >= deepest) return LogWarning("{0}({1}) - stopped: it calls itself", script, name);
    if (depth == 0) done = 0;
    // Its destructor lowers depth on each way out, the early return in the loop included.
    struct Level {
        Level() { ++depth; }
        ~Level() { --depth; }
        Level(const Level&) = delete;
        Level& operator=(const Level&) = delete;
    } level;
    // One of them may end the script with its list.
    for (const auto& action : Actions(actions)) {
        // The 10,001st action is refused. done stays above the limit, so the calling lists stop
        // too at their next action instead of going on.
        if (++done > most) return LogWarning("{0}({1}) - stopped: it never ends", script, name);
        Log("{0}({1}) - condition: {2}, Action: {3}", script, name, condition,
            action ? action->name : "NULL");
        if (action) action->Do(run);
    }
}

void ActionSystemCommon::Initialize(const Actions& actions, const ActionRun& run) {
    for (const auto& action : actions) {
        if (action) action->Initialize(run);
    }
}
void ActionSystemCommon::Initialize(const Conditions& conditions) {
    for (const Condition& condition : conditions) {
        // A condition that several scripts list is awoken for each, so OnAwake must bear repeated
        // calls, as ConditionContent's does.
        if (condition.value) condition.value->OnAwake();
    }
}
void ActionSystemCommon::Terminate(const Actions& actions, engine::SceneObject& owner) {
    for (const auto& action : actions) {
        if (action) action->Terminate(owner);
    }
}

bool ActionSystemCommon::IsIconEffectShow(const Actions& actions) {
    return std::ranges::any_of(
        actions, [](const auto& action) { return action && action->showIconEffect(); });
}
bool ActionSystemCommon::HasActionType(const Actions& actions, std::string_view typeName) {
    return std::ranges::any_of(
        actions, [&](const auto& action) { return action && action->HasType(typeName); });
}

// EQUAL goes through default. For floats CompareTo ranks NaN lowest: NaN against 1 comes in as
// less, so LESS_THAN holds, while NaN against NaN is equal.
bool ActionSystemCommon::Fits(std::weak_ordering order, COMPARE_OP compare) {
    switch (compare) {
        case COMPARE_OP::LESS_THAN: return order < 0;
        case COMPARE_OP::LESS_THAN_OR_EQUAL_TO: return order <= 0;
        case COMPARE_OP::GREATER_THAN: return order > 0;
        case COMPARE_OP::GREATER_THAN_OR_EQUAL_TO: return order >= 0;
        default: return order == 0;
    }
}

void ConditionWatch::Begin(const ActionSystemCommon::Conditions& conditions,
                           std::function<void()> changed) {
    End();
    for (const auto& condition : conditions) {
        // It may stand there twice, as in "A and B, or C, and A". One change is told once.
        if (!condition.value || std::ranges::count(watched_, condition.value) > 0) continue;
        condition.value->Register();
        watched_.push_back(condition.value);
        condition.value->OnChanged.Add(listening_, [changed](bool) { changed(); });
    }
}

void ConditionWatch::End() {
    listening_.Restart();
    // The list is emptied first, so that each Register gets one Unregister even when End is called
    // again, as the destructor does.
    for (const auto& condition : std::exchange(watched_, {})) {
        if (condition) condition->Unregister();
    }
}

}  // namespace QuveloWorld
