#pragma once

#include "engine/animation/ClipPlayer.h"
#include "engine/physics/Collider.h"
#include "module/app/world/area/show/AnimationPlayer.h"

namespace QuveloWorld {

/// A target of a shooting range: stands until it is hit.
class ShootingTargetController : public engine::Component {
public:
    /// Moves it about while it is enabled.
    engine::Ref<AnimationsRandomPlayer> randomPlayer;
    /// Falls and gets up.
    engine::Ref<engine::ClipPlayer> animation_reaction;
    /// On an object that is called "Target".
    engine::Ref<engine::Collider> collider_target;

    /// Stands at once.
    void Init();
    void Hit();
    /// Gets up.
    void Return();
    void SetMoving(bool moves) const;
    bool isDamaged() const { return isDamaged_; }

private:
    bool isDamaged_ = false;
};

}  // namespace QuveloWorld
