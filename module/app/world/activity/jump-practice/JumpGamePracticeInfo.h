#pragma once

#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/activity/jump-practice/JumpGamePracticeStar.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld::Game {

/// On the HUD: the course that stands there, and the user's best on it.
class JumpGamePracticeInfoUI : public engine::Component {
public:
    std::vector<engine::Ref<engine::SceneObject>> stars;
    engine::Ref<engine::Label> textTitle;
    engine::Ref<engine::Label> textScore;

    void OnEnable() override;
    void OnClick();

private:
    void Refresh() const;

    engine::Connection refresh_;
    VezeZurozu::Net::PoolSlot guide_;
};

/// More about it: what its stars ask for.
class JumpGamePracticeInfoPopup : public WorldBasePopup {
public:
    engine::Ref<engine::Label> textTitle;
    engine::Ref<engine::Graphic> imgDifficulty;
    engine::Ref<engine::Label> textDifficulty;
    engine::Ref<engine::Label> textBestRecord;
    engine::Ref<engine::Label> textClearCount;
    std::vector<engine::Ref<JumpGamePracticeStar>> rewards;

    static void Show(const MasterData::TowerOfTrainingRow& course);
};

}  // namespace QuveloWorld::Game
