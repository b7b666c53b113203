#pragma once

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/world/activity/jump-practice/JumpPractice.h"

namespace QuveloWorld::Game {

/// How times of practice runs are written; "--:--.--" for none.
std::string RecordText(std::optional<double> seconds);
/// The user's best on that course.
std::string BestText(const MasterData::TowerOfTrainingRow& course);
/// Which stars the user has there, bronze first.
void ShowStars(const std::vector<engine::Ref<engine::SceneObject>>& stars,
               const MasterData::TowerOfTrainingRow& course);

/// One of a course's three stars: what it asks for, and what it brings until one has it.
class JumpGamePracticeStar : public engine::Component {
public:
    engine::Ref<engine::Graphic> bg;
    engine::Ref<engine::Graphic> imgStar;
    engine::Ref<engine::Label> textTitle;
    /// Seen when it is earned, and before.
    engine::Ref<engine::SceneObject> get;
    engine::Ref<engine::SceneObject> reward;
    engine::Ref<engine::Picture> imgReward;
    engine::Ref<engine::Label> textRewardCount;

    void Show(const MasterData::TowerOfTrainingRow& course, qwpb::JumpPracticeClearState star);
    /// All three.
    static void Show(const std::vector<engine::Ref<JumpGamePracticeStar>>& views,
                     const MasterData::TowerOfTrainingRow& course);
};

}  // namespace QuveloWorld::Game
