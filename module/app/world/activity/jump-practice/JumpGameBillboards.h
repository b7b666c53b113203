#pragma once

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/master-data/TowerOfTraining.h"

namespace QuveloWorld::Game {

/// Names a course, and says how hard it is.
class JumpGameBillboardLevel : public engine::Component {
public:
    engine::Ref<engine::Label> textTitle;
    engine::Ref<engine::Graphic> imgDifficulty;
    engine::Ref<engine::Label> textDifficulty;

    void Set(const MasterData::TowerOfTrainingRow& course) const;
};

/// The season's best run of the course that stands there, and how long the season still lasts.
class JumpGamePracticeBillboardWorldRank : public engine::Component {
public:
    engine::Ref<JumpGameBillboardLevel> course;
    engine::Ref<engine::Label> textName;
    engine::Ref<engine::Label> textRecord;
    engine::Ref<engine::Graphic> thumb;
    engine::Ref<engine::SceneObject> goRecord;
    engine::Ref<engine::SceneObject> goNoRecord;
    engine::Ref<engine::Label> textRemain;

    void OnEnable() override;

private:
    void Refresh() const;
    void ShowRemainTime() const;

    engine::Connection refresh_;
    engine::Connection clock_;
};

}  // namespace QuveloWorld::Game
