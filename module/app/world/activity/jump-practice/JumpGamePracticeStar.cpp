/*
 * Turns the course table and the user's records into what the practice screens show: times as
 * text, the stars that are owned, and one view for each star's goal. The records come from the
 * JumpPractice feature and are looked up anew at each call, so views have to be shown again after
 * a change. Without that feature or a record, times become the placeholder and stars count as not
 * earned.
 */
#include "module/app/world/activity/jump-practice/JumpGamePracticeStar.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/room-common/TimeText.h"
#include "module/app/world/activity/jump-tower/JumpGameConsts.h"

ENGINE_COMPONENT(QuveloWorld::Game::JumpGamePracticeStar, "QuveloWorld.Game.JumpGamePracticeStar",
                 bg, imgStar, textTitle, get, reward, imgReward, textRewardCount)

namespace QuveloWorld::Game {

using MasterData::TowerOfTrainingRow;
using MasterData::WorldLocalization;

namespace {

struct Goal {
    TowerOfTrainingRow::CLEAR_TYPE type;
    int32_t value;
    std::string icon;
    int32_t reward;
};
// Gathers the table's separate bronze, silver and gold columns into one shape. Any state other
// than silver and gold gets the bronze goal.
Goal GoalOf(const TowerOfTrainingRow& course, qwpb::JumpPracticeClearState star) {
    switch (star) {
        case qwpb::JPClearStarSilver:
            return {course.ClearTypeSilver(), course.value_silver, course.silver_item_icon,
                    course.silver_reward};
        case qwpb::JPClearStarGold:
            return {course.ClearTypeGold(), course.value_gold, course.gold_item_icon,
                    course.gold_reward};
        default:
            return {course.ClearTypeBronze(), course.value_bronze, course.bronze_item_icon,
                    course.bronze_reward};
    }
}

// Null both when the practice feature is not there and when the user has no record of the course.
// The pointer leads into the feature's own list, so use it at once and don't keep it.
const qwpb::JumpPracticeUserInfo* RecordOf(const TowerOfTrainingRow& course) {
    auto* practice = RoomController::Find<JumpPractice>();
    return practice ? practice->RecordOf(course.key) : nullptr;
}

// Place 0 is bronze, 1 silver, 2 gold; this relies on the three states having consecutive values.
// The place is not checked.
qwpb::JumpPracticeClearState StarAt(size_t place) {
    return qwpb::JumpPracticeClearState(int(qwpb::JPClearStarBronze) + int(place));
}

}  // namespace

std::string RecordText(std::optional<double> seconds) {
    return seconds ? TimeText::Clock(*seconds, TimeText::Hundredths::Yes) : "--:--.--";
}

std::string BestText(const TowerOfTrainingRow& course) {
    const auto* record = RecordOf(course);
    // The score is in milliseconds: 61230 becomes 61.23 seconds.
    return RecordText(record ? std::optional(double(record->clearhighscore()) / 1000)
                             : std::nullopt);
}

void ShowStars(const std::vector<engine::Ref<engine::SceneObject>>& stars,
               const TowerOfTrainingRow& course) {
    const auto* record = RecordOf(course);
    for (size_t i = 0; i < stars.size(); ++i) {
        stars[i]->SetActive(JumpPractice::HasStar(record, StarAt(i)));
    }
}

// Sets colours and visibility in both cases, so a view can be used again for another course.
void JumpGamePracticeStar::Show(const TowerOfTrainingRow& course,
                                qwpb::JumpPracticeClearState star) {
    using Look = JumpGameConsts;
    Goal goal = GoalOf(course, star);
    bool isEarned = JumpPractice::HasStar(RecordOf(course), star);
    if (goal.type == TowerOfTrainingRow::CLEAR_TYPE::clear_time) {
        textTitle->text = WorldLocalization::Get("JumpPractice_clear_time", goal.value);
    } else if (goal.type == TowerOfTrainingRow::CLEAR_TYPE::clear_count) {
        // A count of 1 has a text of its own, without a number; 5 would go into the general text.
        textTitle->text = goal.value == 1
                              ? WorldLocalization::Get("JumpPractice_first_clear")
                              : WorldLocalization::Get("JumpPractice_clear_count", goal.value);
    }
    bg->color = isEarned ? Look::COLOR_REWARD_BG_GET : Look::COLOR_REWARD_BG_READY;
    imgStar->color = isEarned ? Look::COLOR_REWARD_STAR_GET : Look::COLOR_REWARD_STAR_READY;
    textTitle->color = isEarned ? Look::COLOR_REWARD_TEXT_GET : Look::COLOR_REWARD_TEXT_READY;
    get->SetActive(isEarned);
    reward->SetActive(!isEarned);
    // Icon and amount belong to the part that was just hidden, so an earned star doesn't load
    // them.
    if (isEarned) return;
    VezeZurozu::Net::Extensions::LoadTexture(*imgReward, goal.icon);
    textRewardCount->text = std::to_string(goal.reward);
}

void JumpGamePracticeStar::Show(const std::vector<engine::Ref<JumpGamePracticeStar>>& views,
                                const TowerOfTrainingRow& course) {
    // The views must be listed bronze first, since their place alone decides the star.
    for (size_t i = 0; i < views.size(); ++i) views[i]->Show(course, StarAt(i));
}

}  // namespace QuveloWorld::Game
