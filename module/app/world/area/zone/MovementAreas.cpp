/*
 * Changes how characters move and look while they are in an area. PlayerArea calls Enter and Leave
 * for each player, and these hand the area or its setting to the player's components and take it
 * back. Movement values are not pushed: Parameters() works them out from the setting whenever it
 * is asked, so they can follow a clock. That clock is the room's if a WorldAreaTimer is set or
 * found, else the time since the last entry.
 */
#include "module/app/world/area/zone/MovementAreas.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "module/app/world-network/connection/RoomElapsed.h"
#include "module/app/world/movement/CharacterMovementBase.h"

ENGINE_COMPONENT(QuveloWorld::AnimationOverrideArea, "QuveloWorld.AnimationOverrideArea", setting)
ENGINE_COMPONENT(QuveloWorld::FloatingArea, "QuveloWorld.FloatingArea", waterSurfaceHeight)
ENGINE_COMPONENT(QuveloWorld::AnimationTriggerArea, "QuveloWorld.AnimationTriggerArea", areaAnim)
ENGINE_COMPONENT(QuveloWorld::WorldAreaTimer, "QuveloWorld.WorldAreaTimer")
ENGINE_RECORD(QuveloWorld::DefaultFloatValue, useDefault, value)
ENGINE_RECORD(QuveloWorld::DefaultVector3Value, useDefault, value)
ENGINE_COMPONENT(QuveloWorld::CharacterMovementParamOverrideSetting,
                 "QuveloWorld.CharacterMovementParamOverrideSetting", priority, jumpForce,
                 acceleration, accelerationAreaFactor, dragInFall, minimumDistanceForFall,
                 durationRequiredToFall, delayAfterLanding, minimumMoveSpeed, environmentForce,
                 walkAniSpeed, runAniSpeed, jumpIdleAniSpeed, jumpMoveAniSpeed, fallAniSpeed,
                 landAniSpeed)
ENGINE_COMPONENT(QuveloWorld::DynamicCharacterMovementParamOverrideSetting,
                 "QuveloWorld.DynamicCharacterMovementParamOverrideSetting", dynamicJumpForce,
                 dynamicAcceleration, dynamicAccelerationAreaFactor, dynamicDragInFall,
                 dynamicMinimumDistanceForFall, dynamicDurationRequiredToFall,
                 dynamicDelayAfterLanding, dynamicEnvironmentForce)
ENGINE_COMPONENT(QuveloWorld::CharacterMovementParamOverrideArea,
                 "QuveloWorld.CharacterMovementParamOverrideArea", setting, timer)

namespace QuveloWorld {

using engine::Vector3;

// --- Other motions ---------------------------------------------------------------------------------

void AnimationOverrideArea::Enter(PlayerInfo& player) {
    if (!setting) return;
    if (auto* overrides = player.Get<AvatarOverrides>()) overrides->Add(setting);
    if (auto* character = player.Get<CharacterMovementBase>()) {
        // The setting holds a mask with one bit for each kind of ground. It is compared as a
        // whole, so a mask with both the water and the snow bit matches neither and counts as
        // GROUND.
        constexpr int32_t water = 1 << int(MOVE_AREA::WATER);
        constexpr int32_t snow = 1 << int(MOVE_AREA::SNOW);
        character->EnterArea(*this, setting->area == water  ? MOVE_AREA::WATER
                                    : setting->area == snow ? MOVE_AREA::SNOW
                                                            : MOVE_AREA::GROUND);
    }
}

void AnimationOverrideArea::Leave(PlayerInfo& player) {
    // Leave has to see the same setting as Enter did, since Remove looks for what Add was given.
    if (!setting) return;
    if (auto* overrides = player.Get<AvatarOverrides>()) overrides->Remove(setting);
    if (auto* character = player.Get<CharacterMovementBase>()) character->LeaveArea(*this);
}

// The order of the places decides first, then that of the areas: a later place counts only if no
// area holds the earlier ones. Empty references are skipped.
std::optional<int32_t> AnimationOverrideArea::GetAreaByExitPoints(
    const std::vector<engine::Ref<engine::SceneObject>>& places, bool toGround) {
    for (const auto& place : places) {
        if (!place) continue;
        Vector3 at = place->Position();
        // Areas often begin at the ground itself.
        auto ground = toGround ? CharacterMovementBase::GroundBelow(at) : std::nullopt;
        // Lifted a little, so that a point on the floor doesn't fall just below an area that
        // starts there. Where no ground is found, the place's own height stays.
        if (ground) at = *ground + Vector3(0, 0.01F, 0);
        for (const auto* area : engine::Scenes::All<AnimationOverrideArea>()) {
            if (!area->setting || !area->Shape()) continue;
            engine::Bounds bounds = area->Shape()->Bounds();
            // How far the point lies beyond the box on each axis, negative inside. With centre 0
            // and extent 2, a point at 1.5 gives -0.5 and one at 2.5 gives 0.5. The largest of the
            // three must not exceed 0, so the border still belongs to the area.
            Vector3 off = glm::abs(at - bounds.center) - bounds.extents;
            if (std::max({off.x, off.y, off.z}) <= 0) return area->setting->area;
        }
    }
    return {};
}

void FloatingArea::Enter(PlayerInfo& player) {
    if (auto* character = player.Get<CharacterMovementBase>()) {
        character->EnterWater(*this, waterSurfaceHeight);
    }
}

void FloatingArea::Leave(PlayerInfo& player) {
    if (auto* character = player.Get<CharacterMovementBase>()) character->LeaveWater(*this);
}

// --- What moves because somebody is there ----------------------------------------------------------

void AnimationTriggerArea::OnCreate() {
    PlayerArea::OnCreate();
    if (!areaAnim) areaAnim = Object().GetBelow<ResponsiveAreaAnimation>(true);
}

void AnimationTriggerArea::Enter(PlayerInfo& /*player*/) {
    // Each entry starts the clock anew, also when others are already here.
    activateTime_ = engine::Time::Now();
    if (areaAnim) areaAnim->PlayAreaAnimation();
}

void AnimationTriggerArea::Leave(PlayerInfo& /*player*/) {
    activateTime_.reset();
    if (areaAnim) areaAnim->StopAreaAnimation();
}

float AnimationTriggerArea::Elapsed() const {
    // Subtracted as double and only then narrowed, so that a long running time doesn't cost the
    // small difference its precision.
    return activateTime_ ? float(engine::Time::Now() - *activateTime_) : 0;
}

// --- Other ways to move ----------------------------------------------------------------------------

namespace {

/// Outside of rooms, and for a curve without a length, it is its beginning.
float At(const engine::Curve& curve, double seconds) {
    // A curve without keys is a factor of 1 and leaves its value as it is.
    if (curve.keys.empty()) return 1;
    float length = curve.keys.back().time;
    bool isUsable = std::isfinite(seconds) && length > 0;
    // Wraps the time into the curve: with a length of 4, second 10 is read at 2.
    return curve.At(isUsable ? float(std::fmod(seconds, length)) : 0);
}

}  // namespace

MovementParameters CharacterMovementParamOverrideSetting::At(double /*elapsed*/) const {
    MovementParameters now;
    // Value and factor are overridden apart: 20 with a factor of 0.5 gives 10, and a factor alone
    // scales the usual acceleration.
    now.acceleration = acceleration.Or(now.acceleration) * accelerationAreaFactor.Or(1);
    now.minimumMoveSpeed = minimumMoveSpeed.Or(now.minimumMoveSpeed);
    now.jumpForce = jumpForce.Or(now.jumpForce);
    now.dragInFall = dragInFall.Or(now.dragInFall);
    now.delayAfterLanding = delayAfterLanding.Or(now.delayAfterLanding);
    now.minimumDistanceForFall = minimumDistanceForFall.Or(now.minimumDistanceForFall);
    now.durationRequiredToFall = durationRequiredToFall.Or(now.durationRequiredToFall);
    now.environmentForce = environmentForce.Or(now.environmentForce);
    now.pace = {walkAniSpeed.Or(1),     runAniSpeed.Or(1),  jumpIdleAniSpeed.Or(1),
                jumpMoveAniSpeed.Or(1), fallAniSpeed.Or(1), landAniSpeed.Or(1)};
    return now;
}

MovementParameters DynamicCharacterMovementParamOverrideSetting::At(double elapsed) const {
    // The fixed overrides come first, so the curves scale what the map has set, or else the usual
    // values.
    MovementParameters now = CharacterMovementParamOverrideSetting::At(elapsed);
    double room = VezeZurozu::Net::RoomElapsed();
    // The qualified name is needed: inside this class a plain At would find the member function,
    // not the helper for curves.
    auto wave = [room](const engine::Curve& curve) { return QuveloWorld::At(curve, room); };
    // Only the jump goes by the elapsed time handed in, which the area may count from the last
    // entry.
    now.jumpForce *= QuveloWorld::At(dynamicJumpForce, elapsed);
    now.acceleration *= wave(dynamicAcceleration) * wave(dynamicAccelerationAreaFactor);
    now.dragInFall *= wave(dynamicDragInFall);
    now.minimumDistanceForFall *= wave(dynamicMinimumDistanceForFall);
    now.durationRequiredToFall *= wave(dynamicDurationRequiredToFall);
    now.delayAfterLanding *= wave(dynamicDelayAfterLanding);
    now.environmentForce *= wave(dynamicEnvironmentForce);
    return now;
}

void CharacterMovementParamOverrideArea::OnCreate() {
    AnimationTriggerArea::OnCreate();
    if (!timer) timer = Object().GetBelow<WorldAreaTimer>(true);
}

MovementParameters CharacterMovementParamOverrideArea::Parameters() const {
    if (!setting) return {};
    // With a timer the jump curve runs alike for everybody in the room; without one it begins when
    // somebody enters.
    MovementParameters now = setting->At(timer ? VezeZurozu::Net::RoomElapsed() : Elapsed());
    // The setting holds the force along the area's own axes. In an area turned by 90 degrees about
    // y, (0, 0, 5) becomes (5, 0, 0). The rotation is read on each call, so a turning area turns
    // its force too.
    now.environmentForce = Object().Rotation() * now.environmentForce;
    return now;
}

void CharacterMovementParamOverrideArea::Enter(PlayerInfo& player) {
    // Comes first, so that the clock already runs when the character learns of the place.
    AnimationTriggerArea::Enter(player);
    if (auto* character = player.Get<CharacterMovementBase>()) character->EnterPlace(*this);
}

void CharacterMovementParamOverrideArea::Leave(PlayerInfo& player) {
    AnimationTriggerArea::Leave(player);
    if (auto* character = player.Get<CharacterMovementBase>()) character->LeavePlace(*this);
}

}  // namespace QuveloWorld
