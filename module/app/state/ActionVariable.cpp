/*
 * An action is held in one of two forms, without or with a bool, together with a reference to its
 * owner. Both setters and `Reset` go through `Put`, which replaces owner and both forms and then
 * tells `OnChanged`.
 */
#include "module/app/state/ActionVariable.h"

#include "engine/base/Record.h"
#include "engine/scene/Component.h"

ENGINE_COMPONENT(VezeZurozu::Net::ActionVariable, "VezeZurozu.Net.ActionVariable", isKept)

namespace VezeZurozu::Net {

void ActionVariable::SetAction(const engine::Tracked& owner, std::function<void()> action) {
    Put(&owner, std::move(action), {});
}
void ActionVariable::SetAction(const engine::Tracked& owner, std::function<void(bool)> action) {
    Put(&owner, {}, std::move(action));
}

// The form that isn't given is emptied, so the former action can't live on beside the new one.
void ActionVariable::Put(const engine::Tracked* owner, std::function<void()> action,
                         std::function<void(bool)> actionBool) {
    owner_ = owner;
    action_ = std::move(action);
    actionBool_ = std::move(actionBool);
    OnChanged.Raise();
}

void ActionVariable::Invoke() {
    auto action = action_;  // it may put in the next one
    if (owner_ && action) action();
}
void ActionVariable::InvokeBool(bool value) {
    auto action = actionBool_;
    if (owner_ && action) action(value);
}

bool ActionVariable::HasType(std::string_view typeName) {
    // The type of the actual object, so a derived action is found under its own name.
    const engine::Type* type = engine::Type::Find(typeid(*this));
    return type && type->Name() == typeName;
}

void ActionVariable::Reset() {
    // First, so that the change made by `Put` reaches nobody.
    OnChanged.Clear();
    Put(nullptr, {}, {});
}

}  // namespace VezeZurozu::Net
