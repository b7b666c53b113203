/*
 * Keeps the names of everything being waited for in two global sets, one with a spinner and one
 * without. Scopes add their key when built and remove it when they end, and the overlay watches
 * the first set to switch its spinner. A key is held once however often it is added, so one
 * removal ends it for all holders.
 */
#include "module/QUVELO.GUI/screen/Loading.h"

#include <set>

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Waits.h"

ENGINE_COMPONENT(Loading, "Loading", spinner)

namespace {

struct Keys {
    std::set<std::string> active;
    std::set<std::string> empty;
    std::set<std::string>& Of(bool isEmpty) { return isEmpty ? empty : active; }
};
engine::Global<Keys> keys;

/// Ends a key with its object.
class LoadingDependency : public engine::Component {
public:
    // Built without a name, it gets a random key, which its destructor removes together with the
    // component.
    Loading::LoadingScope scope;
};

}  // namespace

// Random names keep unnamed scopes from ending one another.
Loading::LoadingScope::LoadingScope(std::string name, bool empty)
    : name_(name.empty() ? engine::Random::Id() : std::move(name)), empty_(empty) {
    ShowLoading(name_, empty_);
}
// The source is left without a name, so its destructor removes nothing.
Loading::LoadingScope::LoadingScope(LoadingScope&& other) noexcept
    : name_(std::exchange(other.name_, {})), empty_(other.empty_) {}

// The old key moves into the parameter, whose destructor ends it.
Loading::LoadingScope& Loading::LoadingScope::operator=(LoadingScope other) noexcept {
    std::swap(name_, other.name_);
    std::swap(empty_, other.empty_);
    return *this;
}

void Loading::LoadingScope::Dispose() {
    // A scope may outlive the application's end.
    if (!name_.empty() && keys) HideLoading(std::exchange(name_, {}), empty_);
}

bool Loading::LoadingScope::IsThere() const {
    return !name_.empty() && keys && keys->Of(empty_).contains(name_);
}

void Loading::Create(const Component& target) { target.Object().Add<LoadingDependency>(); }

void Loading::ShowLoading(const std::string& key, bool empty) { keys->Of(empty).insert(key); }
void Loading::HideLoading(const std::string& key, bool empty) { keys->Of(empty).erase(key); }

void Loading::HideAllLoading() {
    keys->active.clear();
    keys->empty.clear();
}

bool Loading::HasLoading() { return !keys->active.empty() || !keys->empty.empty(); }

void Loading::OnCreate() {
    // Keys without a spinner don't count here, though HasLoading sees them.
    engine::Watch(
        *this, [] { return !keys->active.empty(); },
        [this](bool isWaiting) {
            if (spinner) spinner->SetActive(isWaiting);
        });
}
