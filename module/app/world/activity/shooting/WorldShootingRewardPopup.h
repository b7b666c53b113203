#pragma once

#include <vector>

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/master-data/Rankings.h"
#include "module/app/world/item/RewardPicture.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// A step of the shooting range's points.
class WorldShootingRewardCell : public engine::Component {
public:
    engine::Ref<RewardPicture> image_Reward;
    /// Reached already.
    engine::Ref<engine::SceneObject> go_Get;
    /// Leads to the next one.
    engine::Ref<engine::SceneObject> go_Bar;
    engine::Ref<engine::Label> text_Score;
    engine::Color getColor, nextColor;

    void Init(const Reward::View& view, int32_t score, bool isReached, bool isLast) const;
};

/// All steps side by side, and how far the user has come.
class WorldShootingRewardPopup : public WorldBasePopup {
public:
    /// From one step to the next.
    int32_t width_phase = 200;
    /// The template; not seen itself.
    engine::Ref<engine::SceneObject> cell;
    engine::Ref<engine::SceneObject> parent_cells, rect_content;
    engine::Ref<engine::Picture> slider;
    engine::Ref<engine::Label> text_my_score;

    static void Show(int64_t points);

private:
    void Init(int64_t points);
    void AddCell(size_t place, const MasterData::ShootingScoreRewardRow& row, int64_t points,
                 bool isLast);
};

}  // namespace QuveloWorld
