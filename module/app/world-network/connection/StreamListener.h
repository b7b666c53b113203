#pragma once

#include "engine/scene/SceneObject.h"
#include "module/app/world-network/connection/StreamDispatcherBase.h"

namespace VezeZurozu::Net {

/// A component on a player's avatar that listens to a channel for that player.
class StreamListenerBase : public engine::Component {
public:
    virtual void Init(StreamDispatcherBase* dispatcher) = 0;
};

template <typename T>
class StreamListener : public StreamListenerBase {
public:
    /// Set in the component's template, or found by `Init`.
    engine::Shared<T> evt;

    void Init(StreamDispatcherBase* dispatcher) override {
        if (dispatcher && !evt) evt = engine::Shared<T>(dispatcher->QueryEvent<T>());
    }
    void OnDestroy() override { evt = nullptr; }
};

}  // namespace VezeZurozu::Net
