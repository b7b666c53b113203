/*
 * Listener components enter themselves in the event's list, and `Raise` calls those with a fitting
 * key from the newest to the oldest, then `handler`. The flag given to `Listen` and `Stop` says
 * whether this moment of the component's life is the one that counts for it.
 */
#include "module/app/state/LocalEvent.h"

#include <algorithm>
#include <ranges>

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"

using namespace VezeZurozu::Net;

ENGINE_COMPONENT(LocalEvent, "VezeZurozu.Net.LocalEvent", isKept)
ENGINE_COMPONENT(LocalEventListener, "VezeZurozu.Net.LocalEventListener", listenOnDisable,
                 useNameAsKey, evt, onRaised)

namespace VezeZurozu::Net {

void LocalEvent::Raise(const std::string& value, std::string_view key) const {
    // A listener may let go of the last reference to this event.
    engine::Shared<const LocalEvent> held(this);
    // Collected first, because listeners may change the list while they are called.
    std::vector<engine::Ref<LocalEventListener>> hearing;
    for (const Listener& listener : listeners_ | std::views::reverse) {
        if (listener.key == key) hearing.push_back(listener.component);
    }
    for (const auto& component : hearing) {
        // One that an earlier listener has removed is left out.
        bool stillListens =
            std::ranges::find(listeners_, component, &Listener::component) != listeners_.end();
        if (component && stillListens) component->onRaised.Raise(value);
    }
    handler.Raise(value);
}

void LocalEvent::Reset() {
    listeners_.clear();
    handler.Clear();
}

void LocalEventListener::Listen(bool now) {
    if (!now || !evt) return;
    // Keeps a component from standing in the list twice.
    Stop(true);
    evt->listeners_.push_back({*this, useNameAsKey ? Object().name : std::string()});
}

void LocalEventListener::Stop(bool now) {
    if (!now || !evt) return;
    std::erase_if(evt->listeners_,
                  [this](const auto& listener) { return listener.component == engine::Ref(this); });
}

}  // namespace VezeZurozu::Net
