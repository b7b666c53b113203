#pragma once

#include "engine/base/Ref.h"

namespace engine {

/// A named settings object: one instance for each path, read from a ".data" file by its listed fields.
/// Its type is listed with ENGINE_COMPONENT.
class DataAsset : public Asset {
public:
    /// When it was loaded, before any `OnCreate` of the scene that refers to it.
    virtual void OnEnable() {}
    /// Both at its end, in this order.
    virtual void OnDisable() {}
    virtual void OnDestroy() {}

private:
    void OnEnd() final {
        OnDisable();
        OnDestroy();
    }
};

}  // namespace engine
