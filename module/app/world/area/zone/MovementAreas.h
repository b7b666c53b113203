#pragma once

#include <optional>

#include "engine/base/Curve.h"
#include "engine/scene/DataAsset.h"
#include "module/app/world/area/show/ResponsiveAreaAnimation.h"
#include "module/app/world/area/zone/PlayerArea.h"
#include "module/app/world/avatar/AvatarOverrides.h"
#include "module/app/world/movement/Movement.h"

namespace QuveloWorld {

/// Here avatars move like in water, or on snow.
class AnimationOverrideArea : public PlayerArea {
public:
    engine::Shared<AnimationOverrideSetting> setting;

    /// The kind of ground at the first of these places that lies in such an area; none elsewhere.
    static std::optional<int32_t> GetAreaByExitPoints(
        const std::vector<engine::Ref<engine::SceneObject>>& places, bool toGround);

protected:
    void Enter(PlayerInfo& player) override;
    void Leave(PlayerInfo& player) override;
};

/// Water whose surface lies at that height: people float in it.
class FloatingArea : public PlayerArea {
public:
    float waterSurfaceHeight = 0;

protected:
    void Enter(PlayerInfo& player) override;
    void Leave(PlayerInfo& player) override;
};

/// Something moves here while somebody is there.
class AnimationTriggerArea : public PlayerArea {
public:
    /// Unless set, the first one below it.
    engine::Ref<ResponsiveAreaAnimation> areaAnim;

    void OnCreate() override;

protected:
    void Enter(PlayerInfo& player) override;
    void Leave(PlayerInfo& player) override;
    /// Seconds since somebody came last; 0 while nobody is there.
    float Elapsed() const;

private:
    std::optional<double> activateTime_;
};

/// A number that a map changes, or not.
template <typename T>
struct DefaultValue {
    bool useDefault = true;
    T value{};
    const T& Or(const T& usual) const { return useDefault ? usual : value; }
};
using DefaultFloatValue = DefaultValue<float>;
using DefaultVector3Value = DefaultValue<engine::Vector3>;

/// How one moves in some place.
class CharacterMovementParamOverrideSetting : public engine::DataAsset {
public:
    int32_t priority = 0;
    DefaultFloatValue jumpForce, acceleration, accelerationAreaFactor, dragInFall,
        minimumDistanceForFall, durationRequiredToFall, delayAfterLanding, minimumMoveSpeed;
    /// Turned as the area is.
    DefaultVector3Value environmentForce;
    DefaultFloatValue walkAniSpeed, runAniSpeed, jumpIdleAniSpeed, jumpMoveAniSpeed, fallAniSpeed,
        landAniSpeed;

    /// So many seconds after somebody came.
    virtual MovementParameters At(double elapsed) const;
};

/// The same in waves: each value is multiplied by its curve, which begins anew at its end. All but the jump go by the
/// room's time, alike for everybody.
class DynamicCharacterMovementParamOverrideSetting : public CharacterMovementParamOverrideSetting {
public:
    engine::Curve dynamicJumpForce, dynamicAcceleration, dynamicAccelerationAreaFactor,
        dynamicDragInFall, dynamicMinimumDistanceForFall, dynamicDurationRequiredToFall,
        dynamicDelayAfterLanding, dynamicEnvironmentForce;

    MovementParameters At(double elapsed) const override;
};

/// Beside or below an area: its time is the room's.
class WorldAreaTimer : public engine::Component {};

/// Here one walks, jumps and falls otherwise.
class CharacterMovementParamOverrideArea : public AnimationTriggerArea, public IMovementPlace {
public:
    engine::Shared<CharacterMovementParamOverrideSetting> setting;
    /// Unless set, the first one below it.
    engine::Ref<WorldAreaTimer> timer;

    MovementParameters Parameters() const override;
    int Priority() const override { return setting ? setting->priority : -1; }
    void OnCreate() override;

protected:
    void Enter(PlayerInfo& player) override;
    void Leave(PlayerInfo& player) override;
};

}  // namespace QuveloWorld
