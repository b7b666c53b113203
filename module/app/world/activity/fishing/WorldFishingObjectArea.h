#pragma once

#include <string>
#include <vector>

#include "engine/animation/Clip.h"
#include "engine/animation/MotionPlayer.h"
#include "engine/scene/DataAsset.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/area/WorldObjectArea.h"

namespace QuveloWorld {

/// How one moves who fishes at a spot. Clips that are missing stay as they are everywhere.
class WorldFishingObjectSetting : public engine::DataAsset {
public:
    using Clip = engine::Shared<engine::Clip>;
    Clip fishing_idle, fishing_set, fishing_ready, fishing_cancel, fishing_start, fishing_game_idle,
        fishing_game_action1, fishing_game_action2, fishing_game, fishing_game_end,
        fishing_result_idle, fishing_result_treasure, fishing_result_success1,
        fishing_result_success2, fishing_result_success3, fishing_result_fail;

    std::vector<engine::ClipOverride> Clips() const;
};

/// A place at the water for one who fishes.
class WorldFishingObjectArea : public WorldObjectArea {
public:
    /// The server knows it by this.
    std::string key;
    engine::Shared<WorldFishingObjectSetting> fishingObjectSetting;
    /// Where the float lies.
    engine::Ref<engine::SceneObject> fishingPoint;
    std::vector<engine::Ref<engine::SceneObject>> exitPoints;
    bool exitToGround = true;
    bool ignoreShoesHeight = false;

    void ShowBaitEffect(bool isShown);
    /// Something pulls at it.
    void PlayBaitEffect() const;
    /// Null while there is none.
    engine::SceneObject* BaitEffect() const { return bait_.Get(); }

    void OnClick() override;
    ICON_TYPE Icon() const override { return ICON_TYPE::FISHING; }
    void OnCreate() override;

private:
    VezeZurozu::Net::PoolSlot bait_;
};

}  // namespace QuveloWorld
