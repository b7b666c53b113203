/*
 * Tracks who wants the loading overlay, in one set of keys for the spinner and one for the empty
 * overlay. Showing and hiding go through Apply, which raises the event only when the first key
 * arrives or the last one leaves. Keys are not counted: one hide ends any number of shows with the
 * same key.
 */
#include "module/QUVELO.GUI/Loading.h"

#include <set>

#include "engine/base/Random.h"

namespace {

struct State {
    std::set<std::string, std::less<>> spinner;
    std::set<std::string, std::less<>> empty;
    engine::Event<bool> changed;
};
engine::Global<State> state;

/// Changes the keys and tells when that made the overlay appear or disappear.
template <typename Change>
void Apply(Change change) {
    bool before = Loading::HasLoading();
    change();
    if (Loading::HasLoading() != before) state->changed.Raise(!before);
}

}  // namespace

void Loading::Scope::Dispose() {
    // The key is emptied before the call, so a second Dispose, or the destructor after it, does
    // nothing.
    if (!key_.empty()) HideLoading(std::exchange(key_, {}));
}

Loading::Scope Loading::Create(std::string_view key) {
    std::string held = key.empty() ? engine::Random::Id() : std::string(key);
    ShowLoading(held);
    return Scope(held);
}

void Loading::ShowLoading(std::string_view key, bool empty) {
    Apply([=] { (empty ? state->empty : state->spinner).emplace(key); });
}

void Loading::HideLoading(std::string_view key) {
    Apply([key] {
        // The caller does not say which kind it showed, so both sets are searched.
        for (auto* keys : {&state->spinner, &state->empty}) {
            if (auto found = keys->find(key); found != keys->end()) keys->erase(found);
        }
    });
}

void Loading::HideAllLoading() {
    Apply([] {
        state->spinner.clear();
        state->empty.clear();
    });
}

bool Loading::HasLoading() { return !state->spinner.empty() || !state->empty.empty(); }
engine::Event<bool>& Loading::Changed() { return state->changed; }
