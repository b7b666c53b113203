#pragma once

#include <compare>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Format.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/state/ActionVariable.h"
#include "module/app/state/MultiBoolVariable.h"

namespace QuveloWorld {

using VezeZurozu::Net::ActionRun;
using VezeZurozu::Net::ActionVariable;
using VezeZurozu::Net::BoolVariable;
using VezeZurozu::Net::FloatVariable;
using VezeZurozu::Net::IntVariable;
using VezeZurozu::Net::StringVariable;

/// What the scripts of maps have in common. Main thread.
class ActionSystemCommon {
public:
    enum class COMPARE_OP : int32_t {
        EQUAL,
        LESS_THAN,
        LESS_THAN_OR_EQUAL_TO,
        GREATER_THAN,
        GREATER_THAN_OR_EQUAL_TO
    };
    enum class ASSIGN_OP : int32_t { ASSIGN, ADD, SUBSTRACT, MULTIPLY, DIVIDE };
    /// Whether a script hears of further changes once its conditions have come true, or false.
    enum class WATCHING_OPTION : int32_t { ALWAYS, ONCE_TRUE, ONCE_FALSE };
    enum class WATCHING_OPTION_TRIGGER : int32_t { ALWAYS, ONCE };

    /// From left to right: "AND" binds no stronger than "OR".
    using OPERATOR = VezeZurozu::Net::MultiBoolVariable::OPERATOR;
    using Condition = VezeZurozu::Net::MultiBoolVariable::Condition;
    using Conditions = std::vector<Condition>;
    using Actions = std::vector<engine::Shared<ActionVariable>>;

    /// In a map a plain value, or {"value": "Score"} for that variable's.
    template <typename Variable, typename T>
    struct Value {
        bool useConst = true;
        engine::Shared<Variable> value;
        T valueConst{};

        Value() = default;
        Value(T constant) : valueConst(std::move(constant)) {}
        T Get() const { return useConst || !value ? valueConst : value->value(); }
        /// When it follows a variable.
        void Watch(const engine::Tracked& owner, std::function<void()> changed) const {
            if (value) value->OnChanged.Add(owner, [changed](const T&) { changed(); });
        }
    };

    /// For the log the kind of script and its name, here and below. True without conditions. Each one is asked.
    static bool Evaluate(const Conditions& conditions, bool invertResult, std::string_view script,
                         std::string_view name);
    /// Begins them in their order; some go on later by themselves.
    static void DoActions(const Actions& actions, const ActionRun& run, std::string_view script,
                          std::string_view name, bool condition = true);

    // When the script that lists them is created, and when it ends.
    static void Initialize(const Actions& actions, const ActionRun& run);
    static void Initialize(const Conditions& conditions);
    static void Terminate(const Actions& actions, engine::SceneObject& owner);

    static bool IsIconEffectShow(const Actions& actions);
    static bool HasActionType(const Actions& actions, std::string_view typeName);

    /// Exact. What is no number equals its like and is below all others.
    template <typename T>
    static bool CompareTo(const T& a, const T& b, COMPARE_OP compare) {
        std::weak_ordering order = std::weak_ordering::equivalent;
        if constexpr (std::floating_point<T>) {
            order = a != a || b != b ? (b != b) <=> (a != a)
                                     : (a < b   ? std::weak_ordering::less
                                        : b < a ? std::weak_ordering::greater
                                                : std::weak_ordering::equivalent);
        } else {
            order = a <=> b;
        }
        return Fits(order, compare);
    }

    /// Free unless debug mode is on.
    template <typename... Args>
    static void Log(std::string_view format, const Args&... values) {
        if (IsLogged()) Debug::Log(logHead + engine::Format(format, values...));
    }
    template <typename... Args>
    static void LogWarning(std::string_view format, const Args&... values) {
        if (IsLogged()) Debug::LogWarning(logHead + engine::Format(format, values...));
    }

private:
    using Debug = VezeZurozu::Net::Debug;
    static constexpr auto logHead = "[ActionSystem] ";
    static bool IsLogged() { return VezeZurozu::Net::Environment::Now().debugMode(); }
    static bool Fits(std::weak_ordering order, COMPARE_OP compare);
};

using BoolValue = ActionSystemCommon::Value<BoolVariable, bool>;
using IntValue = ActionSystemCommon::Value<IntVariable, int32_t>;
using FloatValue = ActionSystemCommon::Value<FloatVariable, float>;
using StringValue = ActionSystemCommon::Value<StringVariable, std::string>;

/// Hears of the conditions' changes until it ends.
class ConditionWatch {
public:
    ConditionWatch() = default;
    ConditionWatch(const ConditionWatch&) = delete;
    ConditionWatch& operator=(const ConditionWatch&) = delete;
    ~ConditionWatch() { End(); }

    /// In place of those before.
    void Begin(const ActionSystemCommon::Conditions& conditions, std::function<void()> changed);
    void End();

private:
    engine::Scope listening_;
    std::vector<engine::Shared<BoolVariable>> watched_;
};

}  // namespace QuveloWorld

namespace engine {
class Kind;
namespace detail {
template <typename T>
struct KindFor;
template <typename Variable, typename T>
struct KindFor<QuveloWorld::ActionSystemCommon::Value<Variable, T>> {
    static Kind* New();
};
}  // namespace detail
}  // namespace engine
