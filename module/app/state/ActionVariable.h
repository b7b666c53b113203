#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/scene/SceneObject.h"
#include "module/app/state/SharedVariable.h"

namespace VezeZurozu::Net {

/// What a script hands its actions: the object it stands on, and the one it names, else the same.
struct ActionRun {
    engine::Ref<engine::SceneObject> owner;
    engine::Ref<engine::SceneObject> parameter;
};

/// Something to do that has a name: features put in what it does. Also the base of all actions of maps.
class ActionVariable : public SharedVariableBase {
public:
    /// Another action was put in.
    engine::Event<> OnChanged;

    /// In place of the present one; ends with its owner.
    void SetAction(const engine::Tracked& owner, std::function<void()> action);
    void SetAction(const engine::Tracked& owner, std::function<void(bool)> action);
    bool isValid() const { return owner_ && (action_ || actionBool_); }
    /// Does nothing unless that form of action was put in.
    virtual void Invoke();
    virtual void InvokeBool(bool value);

    /// A script that lists it has been created, and ends.
    virtual void Initialize(const ActionRun& /*run*/) {}
    virtual void Terminate(engine::SceneObject& /*owner*/) {}
    /// Returns at once.
    virtual void Do(const ActionRun& /*run*/) { Invoke(); }
    /// Whether the icon that runs it glows.
    virtual bool showIconEffect() { return false; }
    /// Whether it is of that type, or runs one that is: "QuveloWorld.ActionRandom".
    virtual bool HasType(std::string_view typeName);
    /// For the log of scripts.
    virtual std::string debugString() { return name; }

    void Reset() override;

private:
    void Put(const engine::Tracked* owner, std::function<void()> action,
             std::function<void(bool)> actionBool);

    engine::Ref<const engine::Tracked> owner_;
    std::function<void()> action_;
    std::function<void(bool)> actionBool_;
};

}  // namespace VezeZurozu::Net
