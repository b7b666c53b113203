#pragma once

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/master-data/Rankings.h"
#include "module/app/world/item/RewardPicture.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// A shooting game is over: its points join those of all games, and each step that they reach shows its reward. Agreeing
/// begins another game.
class WorldShootingResultPopup : public WorldBasePopup {
public:
    struct Data {
        int64_t score = 0;
        /// With it.
        int64_t total_score = 0;
        bool isNewRecord = false;
    };

    /// Over the rest until it is closed.
    engine::Ref<engine::SceneObject> reward;
    engine::Ref<RewardPicture> imgRewardItem;
    engine::Ref<engine::Label> textReward;

    // While there is a next step.
    engine::Ref<engine::SceneObject> groupBasic, go_new_record;
    engine::Ref<engine::Label> text_score, text_total_score, text_reward_score;
    engine::Ref<engine::Picture> slider;
    engine::Ref<RewardPicture> image_reward;

    // When all are reached.
    engine::Ref<engine::SceneObject> groupFinish, go_new_record_finish;
    engine::Ref<engine::Label> text_score_finish, text_total_score_finish;

    /// Not open yet; null without a room's screen.
    static WorldShootingResultPopup* Create(const Data& data);
    void OnClickCloseRewardPopup() { reward->SetActive(false); }

private:
    using Row = MasterData::ShootingScoreRewardRow;

    void SetData(const Data& data);
    engine::Routine PlayScore(int64_t begin, int64_t end);
    void SetGroup(bool isBasic) const;
    void SetSlider(int64_t score, int64_t base, int64_t end) const;
    void SetReward(const Row& row);
    engine::Routine ShowReward(Row row);
};

}  // namespace QuveloWorld
