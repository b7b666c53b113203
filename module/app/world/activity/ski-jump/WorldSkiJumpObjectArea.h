#pragma once

#include <string>
#include <vector>

#include "engine/animation/MotionPlayer.h"
#include "engine/scene/DataAsset.h"
#include "module/app/world/area/WorldObjectArea.h"

namespace QuveloWorld {

/// How a hill is jumped from: when to tap, what that is worth, and how the avatar moves.
class WorldSkiJumpObjectSetting : public engine::DataAsset {
public:
    /// Over the time of a phase, 0 to 1: by what the score is multiplied. Between two keys lies a window with a result of
    /// its own.
    engine::Curve jump;
    engine::Curve land;
    /// By score: how far the flight goes, 0 to 1, and which figure is flown.
    engine::Curve path;
    engine::Curve anim;
    /// By number: after how many taps each of the wind effects is seen.
    engine::Curve fever;
    // Seconds.
    float downHillDuration = 5;
    float jumpingDuration = 2;
    float landingDuration = 2.5F;
    // In place of the usual clips of those names.
    engine::Shared<engine::Clip> ski_jump_ready, ski_jump_start, ski_jump_downhill,
        ski_jump_jump_start, ski_jump_jumping_shake1, ski_jump_jumping_shake2,
        ski_jump_jumping_steadying, ski_jump_jumping_circus1, ski_jump_jumping_circus2,
        ski_jump_jumping_gag1, ski_jump_jumping_gag2, ski_jump_jump_end, ski_jump_jump_fail_start,
        ski_jump_jump_fail, ski_jump_landing_miss, ski_jump_landing_not_good, ski_jump_landing_good,
        ski_jump_landing_beautiful, ski_jump_landing_excellent, ski_jump_land_fail, ski_jump_end;

    std::vector<engine::ClipOverride> Clips() const;
};

/// Where one gets onto a ski jump.
class WorldSkiJumpObjectArea : public WorldObjectArea {
public:
    engine::Shared<WorldSkiJumpObjectSetting> skiJumpObjectSetting;
    /// Moves `container`: in the states "WAIT", "DOWNHILL", "JUMP", "FAIL" and "LAND". The number "BlendScore" tells how
    /// far it goes.
    engine::Ref<engine::MotionPlayer> animator;
    /// Here the skier stands.
    engine::Ref<engine::SceneObject> container;
    std::vector<engine::Ref<engine::SceneObject>> exitPoints;
    bool exitToGround = true;
    /// The more somebody taps, the more of them blow.
    std::vector<engine::Ref<engine::SceneObject>> windEffects;
    /// Seen in the air.
    engine::Ref<engine::SceneObject> jumpEffect;
    /// Under a skier who stands on the hill, whose own isn't seen there.
    engine::Ref<engine::SceneObject> shadowObject;

    /// Null for an unknown one.
    static WorldSkiJumpObjectArea* Find(std::string_view key);

    /// As a skier finds it, at once.
    void GetReady() const;
    /// From there on, as a share of its length.
    void PlayState(std::string_view state, float time = 0) const;
    void ShowWinds(int touchCount) const;
    void HideWinds() const;

    ICON_TYPE Icon() const override { return ICON_TYPE::SKIJUMP; }
    void OnClick() override;
    void OnCreate() override;
};

}  // namespace QuveloWorld
