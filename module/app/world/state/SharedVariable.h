#pragma once

#include <string>

#include "engine/base/Event.h"
#include "engine/scene/DataAsset.h"

namespace VezeZurozu::Net {

/// A named value through which scenes and features meet without knowing each other. Main thread.
template <typename T>
class SharedVariable : public engine::DataAsset {
public:
    T initialValue{};
    /// Hears each change, once the new value counts.
    engine::Event<const T&> OnChanged;

    const T& value() const { return value_; }
    /// Whether that was a change; the same value again tells nobody.
    bool SetValue(T newValue) {
        if (newValue == value_) return false;
        value_ = std::move(newValue);
        // A listener may set the next one.
        T told = value_;
        OnChanged.Raise(told);
        return true;
    }

    void OnEnable() override { value_ = initialValue; }

private:
    T value_{};
};

class BoolVariable : public SharedVariable<bool> {};
class StringVariable : public SharedVariable<std::string> {};

/// Carries a text, usually packed by `StringParams`, to whoever listens.
class LocalEvent : public engine::DataAsset {
public:
    engine::Event<const std::string&> handler;

    void Raise(const std::string& value) const { handler.Raise(value); }
};

}  // namespace VezeZurozu::Net
