#pragma once

#include <string>
#include <vector>

#include "engine/scene/DataAsset.h"
#include "engine/ui/Label.h"
#include "module/app/world/activity/shooting/ShootingTargetController.h"
#include "module/app/world/area/WorldObjectArea.h"

namespace QuveloWorld {

/// How one shoots at a booth.
class WorldShootingObjectSetting : public engine::DataAsset {
public:
    /// How long a finger rests before it aims, and how long it may aim. Milliseconds.
    float zoomDelay_ms = 200;
    int64_t timeout_ms = 5000;
    int32_t shot_cnt = 10;
    /// Share of the way to the finger that the aim goes in a frame.
    float smoothStep = 0.3F;
    /// The aim sways up and down by so many design units, once in so many seconds.
    float amplitude = 20;
    float breath_time = 1;
    /// From a target's middle: where the aim may appear.
    std::vector<engine::Vector3> listInitAimPosition;
    /// Of a hit in the middle.
    int32_t perfectShot_point = 100;
    int32_t perfect_judgemnet_point = 90;
    int32_t nice_judgement_point = 50;
    /// Times the squared number of hits: how likely a target moves, in percent.
    float event_coefficient = 1;
    engine::Shared<engine::Clip> aniIdle;
    /// Seconds until the next shot.
    float time_shot_result = 1.5F;
    int32_t max_chain_cnt = 5;
};

/// A booth of a shooting range.
class WorldShootingObjectArea : public WorldObjectArea {
public:
    std::vector<engine::Ref<engine::SceneObject>> exitPoints;
    bool exitToGround = true;
    engine::Ref<engine::SceneObject> transShootingSpot;
    /// What the camera looks at, from behind it.
    engine::Ref<engine::SceneObject> transCameraTarget;
    /// Darkens the rest while the user plays here.
    engine::Ref<engine::SceneObject> goDimed;
    std::vector<engine::Ref<ShootingTargetController>> listTarget;
    /// More of them than targets.
    std::vector<engine::Ref<engine::SceneObject>> listSpawnParent;
    // The board: who, how many points, and whether that is the record.
    engine::Ref<engine::Label> displayName, displayScore, displaySub;
    /// Seen while the record is being beaten, and otherwise.
    engine::Ref<engine::SceneObject> fxRainbow, fxNormal;
    engine::Shared<WorldShootingObjectSetting> setting;

    /// By its path, which the server knows it by; null for an unknown one.
    static WorldShootingObjectArea* Find(std::string_view path);
    static bool IsExist();

    /// Of a game that is under way.
    void ShowScore(const std::string& nickName, int64_t score);
    /// False when it isn't higher.
    bool UpdateHighScore(const std::string& nickName, int64_t score);
    void DisplayHighScore();
    int64_t highScore() const { return highScore_; }

    ICON_TYPE Icon() const override { return ICON_TYPE::SHOOTING; }
    void OnClick() override;
    void OnCreate() override;

private:
    void Display(const std::string& name, int64_t score, std::string_view caption);
    void SetActiveFx(bool isRainbow);

    int64_t highScore_ = 0;
    std::string nickName_;
};

}  // namespace QuveloWorld
