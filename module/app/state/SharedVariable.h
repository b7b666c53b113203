#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "engine/base/Math.h"
#include "engine/scene/DataAsset.h"

namespace VezeZurozu::Net {

/// Something named through which scenes, features and maps meet without knowing each other. Main thread.
class SharedVariableBase : public engine::DataAsset {
public:
    enum class MODE : int32_t {
        /// Kept in the preferences until the world is left.
        NORMAL,
        /// Kept in the preferences; leaving the world puts the initial value there.
        PERMANT,
        INSTANCE,
    };
    /// Leaving a world doesn't touch it.
    bool isKept = false;

    SharedVariableBase();
    ~SharedVariableBase() override;

    /// As when it was new, without listeners.
    virtual void Reset() {}
    /// After all were reset: what follows others listens to them again.
    virtual void OnReset() {}
    /// By itself, when the scene "world" or "worldload" has gone.
    static void ResetAll();
};

/// A value. The stored ones of one name and type are one value.
template <typename T>
class SharedVariable : public SharedVariableBase {
public:
    bool useInitialValue = true;
    /// Counts until another is set; a stored one counts instead.
    T initialValue{};
    /// With which it begins without an initial one.
    T savedValue{};
    MODE mode = MODE::INSTANCE;
    /// Hears each change, once the new value counts.
    engine::Event<const T&> OnChanged;

    virtual const T& value() { return value_; }
    /// Whether that was a change; the same value again tells nobody.
    bool SetValue(T newValue);
    /// Tells in any case.
    void ForceValue(T newValue);
    /// Of the stored value, in the preferences.
    std::string KEY() const;

    void OnEnable() override;
    void Reset() override;

protected:
    void SetSilently(T newValue) { value_ = std::move(newValue); }
    virtual bool IsStored() const { return mode != MODE::INSTANCE; }

private:
    T FirstValue(const T& otherwise) const { return useInitialValue ? initialValue : otherwise; }

    T value_{};
};

extern template class SharedVariable<bool>;
extern template class SharedVariable<int32_t>;
extern template class SharedVariable<float>;
extern template class SharedVariable<std::string>;
extern template class SharedVariable<engine::Vector2>;

/// Some kinds follow other variables: only while somebody goes by their changes.
class BoolVariable : public SharedVariable<bool> {
public:
    /// Stored whatever the mode says.
    bool savePermanent = false;

    /// Whoever goes by its changes holds one registration.
    void Register();
    void Unregister();
    /// A script that names it has been created.
    virtual void OnAwake() {}
    /// For the log of scripts.
    virtual std::string debugString() { return name; }

    void OnReset() override;
    void OnDisable() override { StopFollowing(); }

protected:
    /// Listens to sources in that name, which ends with the last registration.
    virtual void Follow(const engine::Tracked& /*watch*/) {}
    /// For `Follow`: hears another's changes, and is registered with it as long.
    void FollowVariable(const engine::Shared<BoolVariable>& source, std::function<void()> changed);
    bool IsStored() const override { return savePermanent || SharedVariable::IsStored(); }

private:
    void StopFollowing();

    int registrations_ = 0;
    engine::Scope watch_;
    std::vector<engine::Shared<BoolVariable>> sources_;
};

class IntVariable : public SharedVariable<int32_t> {
public:
    /// Stored whatever the mode says.
    bool savePermanent = false;

protected:
    bool IsStored() const override { return savePermanent || SharedVariable::IsStored(); }
};

class FloatVariable : public SharedVariable<float> {};
class StringVariable : public SharedVariable<std::string> {};
class Vector2Variable : public SharedVariable<engine::Vector2> {};

}  // namespace VezeZurozu::Net
