#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Component.h"
#include "module/app/state/SharedVariable.h"

namespace VezeZurozu::Net {

class LocalEventListener;

/// Carries a text, usually packed by `StringParams`, to whoever listens.
class LocalEvent : public SharedVariableBase {
public:
    /// Hears everything, whatever the key, after the listeners in scenes.
    engine::Event<const std::string&> handler;

    /// Listeners with that key hear it, or those without one; the last one first.
    void Raise(const std::string& value, std::string_view key = {}) const;
    void Reset() override;

private:
    friend LocalEventListener;
    struct Listener {
        engine::Ref<LocalEventListener> component;
        std::string key;
    };
    std::vector<Listener> listeners_;
};

/// Lets a template tie an operation to a local event.
class LocalEventListener : public engine::Component {
public:
    /// Also while it is disabled or hidden.
    bool listenOnDisable = false;
    /// Hears only what is raised with its object's name as key.
    bool useNameAsKey = false;
    engine::Shared<LocalEvent> evt;
    engine::Event<const std::string&> onRaised;

    void OnCreate() override { Listen(listenOnDisable); }
    void OnEnable() override { Listen(!listenOnDisable); }
    void OnDisable() override { Stop(!listenOnDisable); }
    void OnDestroy() override { Stop(listenOnDisable); }

private:
    void Listen(bool now);
    void Stop(bool now);
};

}  // namespace VezeZurozu::Net
