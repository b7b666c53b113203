/*
 * Keeps named values, tells their listeners of changes and mirrors the stored ones in the
 * preferences. SetValue drops what is no change and hands the rest to ForceValue, which writes the
 * preference, brings every stored variable of the same name and type up to date and only then
 * raises OnChanged. All living variables share one registry; the first to enter it connects the
 * handlers for unloaded scenes and a changed user, the last to leave ends them. A world's end
 * resets in two passes, so that variables which follow others can listen again after all listeners
 * were dropped.
 */
#include "module/app/state/SharedVariable.h"

#include <map>

#include "engine/base/Json.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Component.h"
#include "engine/scene/Scenes.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/settings/NativePreference.h"
#include "module/app/state/StringParams.h"

using namespace VezeZurozu::Net;

ENGINE_ENUM(SharedVariableBase::MODE, NORMAL, PERMANT, INSTANCE)
ENGINE_COMPONENT(BoolVariable, "VezeZurozu.Net.BoolVariable", isKept, useInitialValue, initialValue,
                 savedValue, mode, savePermanent)
ENGINE_COMPONENT(IntVariable, "VezeZurozu.Net.IntVariable", isKept, useInitialValue, initialValue,
                 savedValue, mode, savePermanent)
ENGINE_COMPONENT(FloatVariable, "VezeZurozu.Net.FloatVariable", isKept, useInitialValue,
                 initialValue, savedValue, mode)
ENGINE_COMPONENT(StringVariable, "VezeZurozu.Net.StringVariable", isKept, useInitialValue,
                 initialValue, savedValue, mode)
ENGINE_COMPONENT(Vector2Variable, "VezeZurozu.Net.Vector2Variable", isKept, useInitialValue,
                 initialValue, savedValue, mode)

namespace VezeZurozu::Net {

namespace {

/// All there are, in the order they were made.
struct Registry {
    // Doesn't keep a variable alive: its destructor is what takes the entry out.
    std::map<uint32_t, engine::Ref<SharedVariableBase>> variables;
    engine::Connection unloaded;
    engine::Connection user;
};
engine::Global<Registry> registry;

/// A copy: listeners make and end variables.
std::vector<engine::Ref<SharedVariableBase>> All() {
    std::vector<engine::Ref<SharedVariableBase>> all;
    for (const auto& [id, variable] : registry->variables) all.push_back(variable);
    return all;
}

// Compared in lower case, so "WorldLoad" counts and "Home" doesn't.
void OnUnloaded(const std::string& scene) {
    std::string name = engine::Text::Lower(scene);
    if (name == "world" || name == "worldload") SharedVariableBase::ResetAll();
}

// --- How each type is stored

/// By type and name.
const engine::HeldKey stored("#GCN.SV.{0}.{1}#");

// These words are part of the preference keys, so changing one loses what is already stored under
// it.
template <typename T>
constexpr const char* wordOf = "";
template <>
constexpr const char* wordOf<bool> = "Boolean";
template <>
constexpr const char* wordOf<int32_t> = "Int32";
template <>
constexpr const char* wordOf<float> = "Single";
template <>
constexpr const char* wordOf<std::string> = "String";
template <>
constexpr const char* wordOf<engine::Vector2> = "Vector2";

// A bool is kept as 1 or 0, and Load takes 1 alone for true.
void Store(const engine::Key& key, bool value) { NativePreference::SetInt(key, value); }
void Store(const engine::Key& key, int32_t value) { NativePreference::SetInt(key, value); }
void Store(const engine::Key& key, float value) { NativePreference::SetFloat(key, value); }
void Store(const engine::Key& key, const std::string& value) {
    NativePreference::SetString(key, value);
}
void Store(const engine::Key& key, engine::Vector2 value) {
    // StringParams::Write would round to one decimal and turn 0.1234567 into 0.1; this text reads
    // back as the same float.
    auto exact = [](float number) { return engine::Json(number).Write(); };
    NativePreference::SetString(key, "(" + exact(value.x) + ", " + exact(value.y) + ")");
}

void Load(const engine::Key& key, bool& value) { value = NativePreference::GetInt(key) == 1; }
void Load(const engine::Key& key, int32_t& value) { value = NativePreference::GetInt(key); }
void Load(const engine::Key& key, float& value) { value = NativePreference::GetFloat(key); }
void Load(const engine::Key& key, std::string& value) { value = NativePreference::GetString(key); }
void Load(const engine::Key& key, engine::Vector2& value) {
    engine::Vector2 stored;
    // A text that doesn't read leaves the value as it was, which is the first value when OnEnable
    // calls.
    if (StringParams::TryParse(NativePreference::GetString(key), stored)) value = stored;
}

template <typename T>
bool IsSame(const T& a, const T& b) {
    // NaN differs even from itself, so without this setting it twice would count as a change
    // twice.
    if constexpr (std::floating_point<T>) return a == b || (a != a && b != b);
    return a == b;
}

/// A stored one has another value for another user.
template <typename Variable>
void Reread(SharedVariableBase& any) {
    // Each variable is offered to all five types, and the wrong ones return here.
    auto* variable = dynamic_cast<Variable*>(&any);
    if (!variable) return;
    bool isStored = variable->mode != SharedVariableBase::MODE::INSTANCE;
    // IsStored can't be called from out here, so its rule is repeated; only some types have
    // savePermanent.
    if constexpr (requires { variable->savePermanent; }) isStored |= variable->savePermanent;
    if (!isStored) return;
    // A copy, since OnEnable overwrites the value that the reference leads to.
    auto before = variable->value();
    variable->OnEnable();
    // Raised directly: ForceValue would write the value back and tell the namesakes, which are
    // reread in their own turn.
    if (!IsSame(before, variable->value())) variable->OnChanged.Raise(variable->value());
}

}  // namespace

SharedVariableBase::SharedVariableBase() {
    // Must come before the entry below, since an empty map is the sign that nothing is connected.
    if (registry->variables.empty()) {
        registry->unloaded = engine::Scenes::Unloaded().Add(engine::Always(), OnUnloaded);
        registry->user = PhoneUser::Changed().Add(engine::Always(), [] {
            for (const auto& variable : All()) {
                // A listener of an earlier variable may have ended this one.
                if (!variable) continue;
                Reread<BoolVariable>(*variable);
                Reread<IntVariable>(*variable);
                Reread<FloatVariable>(*variable);
                Reread<StringVariable>(*variable);
                Reread<Vector2Variable>(*variable);
            }
        });
        Debug::Log("[SharedVariable] Add SceneUnloaded Handler");
    }
    registry->variables.emplace(Id(), this);
}

SharedVariableBase::~SharedVariableBase() {
    // The registry itself may have ended first. While other variables remain, the connections
    // stay; after the last one, the next to be made connects anew.
    if (!registry || !registry->variables.erase(Id()) || !registry->variables.empty()) return;
    registry->unloaded.End();
    registry->user.End();
    Debug::Log("[SharedVariable] Remove SceneUnloaded Handler");
}

void SharedVariableBase::ResetAll() {
    auto all = All();
    // All are reset before any OnReset: in a single pass, a source reset after its follower would
    // drop the listener that the follower had just added.
    for (const auto& variable : all) {
        if (variable && !variable->isKept) variable->Reset();
    }
    for (const auto& variable : all) {
        // Kept ones are called too, because the sources they follow may have lost their listeners.
        if (variable) variable->OnReset();
    }
    Debug::LogFormat("[SharedVariable] {0} variables reset !!", all.size());
}

// A bool named Flag gives "#GCN.SV.Boolean.Flag#".
template <typename T>
std::string SharedVariable<T>::KEY() const {
    return stored.Of(wordOf<T>, name).Text();
}

// The first value goes in before the stored one, so that it stands when there is no key or when
// the stored text doesn't read.
template <typename T>
void SharedVariable<T>::OnEnable() {
    value_ = FirstValue(savedValue);
    if (IsStored() && NativePreference::HasKey(engine::Key(KEY())))
        Load(engine::Key(KEY()), value_);
}

template <typename T>
bool SharedVariable<T>::SetValue(T newValue) {
    // Compared with the value last set or told, not with value(), which a derived kind may work
    // out afresh.
    if (IsSame(newValue, value_)) return false;
    ForceValue(std::move(newValue));
    return true;
}

template <typename T>
void SharedVariable<T>::ForceValue(T newValue) {
    // References that notice an end, since a listener may end any of these before its turn.
    std::vector<engine::Ref<SharedVariable>> others;
    value_ = newValue;
    if (IsStored()) {
        Store(engine::Key(KEY()), newValue);
        for (const auto& each : All()) {
            auto* other = dynamic_cast<SharedVariable*>(each.Get());
            // The cast has sorted out other types, so a bool and an int both named Flag stay
            // apart.
            if (!other || other == this || other->name != name || !other->IsStored()) continue;
            // All hold the new value before the first listener hears, so whichever of them a
            // listener asks gives the same answer.
            other->value_ = newValue;
            others.emplace_back(other);
        }
    }
    // A listener may set the next one, or end this variable.
    OnChanged.Raise(newValue);
    // Uses locals only, as this variable may be gone. If a listener has set another value
    // meanwhile, the others heard that one already and now get the older; who needs the present
    // one asks value().
    for (const auto& other : others) {
        if (other) other->OnChanged.Raise(newValue);
    }
}

// Nobody is told, as the listeners go first.
template <typename T>
void SharedVariable<T>::Reset() {
    OnChanged.Clear();
    T first = FirstValue({});
    if (IsStored() && !IsSame(first, value_)) Store(engine::Key(KEY()), first);
    value_ = std::move(first);
    // Comes last, else the write above would bring the key back. A variable in mode PERMANT keeps
    // its key, with the first value in it.
    if (mode == MODE::NORMAL) NativePreference::DeleteKey(engine::Key(KEY()));
}

// The bodies are in this file, so another type needs a line here and in the header, and its own
// wordOf, Store and Load.
template class SharedVariable<bool>;
template class SharedVariable<int32_t>;
template class SharedVariable<float>;
template class SharedVariable<std::string>;
template class SharedVariable<engine::Vector2>;

// Only the step from none to one starts following; later registrations are just counted.
void BoolVariable::Register() {
    if (registrations_++ == 0) Follow(watch_);
}

void BoolVariable::Unregister() {
    // The check for more than zero keeps a surplus call from making the count negative, which
    // would spoil the next Register.
    if (registrations_ > 0 && --registrations_ == 0) StopFollowing();
}

// The count stays, since those who registered still go by the changes. Stopping first gives back
// the registrations with the sources before Follow takes new ones.
void BoolVariable::OnReset() {
    if (registrations_ == 0) return;
    StopFollowing();
    Follow(watch_);
}

void BoolVariable::FollowVariable(const engine::Shared<BoolVariable>& source,
                                  std::function<void()> changed) {
    // Reaches down a chain: a source that follows others itself begins to do so with this
    // registration.
    source->Register();
    sources_.push_back(source);
    source->OnChanged.Add(watch_, [changed = std::move(changed)](bool) { changed(); });
}

void BoolVariable::StopFollowing() {
    // Ends the listeners added in this name and readies it for the next Follow.
    watch_.Restart();
    // The list is emptied before the calls, so that one which leads back here finds nothing to
    // unregister a second time.
    for (const auto& source : std::exchange(sources_, {})) {
        if (source) source->Unregister();
    }
}

}  // namespace VezeZurozu::Net
