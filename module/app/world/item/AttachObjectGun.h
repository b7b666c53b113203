#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/scene/Routine.h"
#include "module/app/world/movement/ActionEffectListener.h"
#include "module/app/world/shared/NetworkSyncVariable.h"

namespace QuveloWorld {

enum class HIT_RAYS : int32_t { SINGLE, CROSS };

/// A gun in somebody's hand, a thing of the common pool. It fires by itself, at the same moments on every device. Whom it
/// hits, the holder's device says.
class AttachObjectGun : public engine::Component {
public:
    using Target = ActionEffectListener::BoneAndOffset;

    /// Seconds until the first shot, and between two.
    float fireStart = 0;
    float fireInterval = 1;
    /// Metres.
    float fireDistance = 0;
    /// Seen for a moment at each shot.
    engine::Ref<engine::SceneObject> fireParticle;
    std::string hitEffectKey;
    /// Where somebody can be hit; without them it doesn't fire.
    std::vector<Target> hitBones;
    HIT_RAYS rays = HIT_RAYS::SINGLE;
    /// Of the four other rays from the middle one.
    float rayDistance = 0.1F;
    std::string hitEffectGroup = "AttachObjectGun";
    int maxHitEffectsPerGroup = 5;

    // The pool calls these.
    void OnGet();
    void OnReturn();

    /// Seconds to the first shot on a device that sees a gun which was taken so long ago.
    float UntilShot(float elapsed) const;

private:
    engine::Routine Fire();
    bool CanFire() const;
    bool IsMine() const;
    void Shoot();
    ActionEffectListener* FindTarget() const;
    std::vector<Target> ShuffleBones() const;

    /// The account.
    std::string holder_;
    engine::Ref<engine::SceneObject> player_;
    /// When it was taken, by the room's clock.
    std::unique_ptr<VezeZurozu::Net::World::FloatSyncVariable> syncTime_;
    std::vector<Target> randomBones_;
    engine::RoutineHandle firing_;
    engine::Connection busy_;
};

}  // namespace QuveloWorld
