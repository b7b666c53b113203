#pragma once

#include <memory>
#include <string>

#include "engine/scene/Routine.h"
#include "module/app/room-common/PoolSlot.h"

namespace QuveloWorld {

/// Shows an effect where its object appears, and one where it vanishes.
class AutoParticle : public engine::Component {
public:
    /// Keys of the common pool; "" for none.
    std::string fxOnEnable;
    std::string fxOnDisable;
    /// In the world's directions.
    engine::Vector3 offsetEnable;
    engine::Vector3 offsetDisable;

    void OnEnable() override { Show(fxOnEnable, offsetEnable); }
    void OnDisable() override { Show(fxOnDisable, offsetDisable); }

private:
    using Effect = std::shared_ptr<VezeZurozu::Net::PoolSlot>;
    void Show(const std::string& key, engine::Vector3 offset);
    /// Below the room, since this object may be gone before the effect is.
    static engine::Routine Play(Effect effect, std::string key,
                                engine::Ref<engine::SceneObject> room, engine::Vector3 at);

    Effect shown_;
};

/// Fills its object with one of the common pool.
class ObjectAutoLoader : public engine::Component {
public:
    std::string objectKey;
    /// Hides its own object once the other one has run.
    bool autoHide = false;

    engine::SceneObject* loaded() const { return slot_.Get(); }

    void OnStart() override;
    void OnEnable() override;

private:
    engine::Routine AutoHide();

    VezeZurozu::Net::PoolSlot slot_;
};

}  // namespace QuveloWorld
