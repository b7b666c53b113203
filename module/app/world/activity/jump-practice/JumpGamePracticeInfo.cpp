/*
 * Shows the present course and the user's best on the HUD, and opens a popup with the details on a
 * click. Both take the course from the room's JumpPractice and its table row. The HUD part redraws
 * on OnRefresh, and a guide effect draws attention to it until a stored preference says that the
 * details were opened.
 */
#include "module/app/world/activity/jump-practice/JumpGamePracticeInfo.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/settings/NativePreference.h"

ENGINE_COMPONENT(QuveloWorld::Game::JumpGamePracticeInfoUI,
                 "QuveloWorld.Game.JumpGamePracticeInfoUI", stars, textTitle, textScore)
ENGINE_CALLS(QuveloWorld::Game::JumpGamePracticeInfoUI, OnClick)
ENGINE_COMPONENT(QuveloWorld::Game::JumpGamePracticeInfoPopup,
                 "QuveloWorld.Game.JumpGamePracticeInfoPopup", textTitle, imgDifficulty,
                 textDifficulty, textBestRecord, textClearCount, rewards)

namespace QuveloWorld::Game {

using MasterData::TowerOfTraining;

namespace {

/// The details were opened once.
const engine::HeldKey guideKey("world.game.jumpgame.practice.info.guide");

// Null in two cases: the room has no practice, or its level has no row in the table. Callers check
// for both at once.
TowerOfTraining::Found PresentCourse() {
    auto* practice = RoomController::Find<JumpPractice>();
    return practice ? TowerOfTraining::Get(practice->PracticeLevel()) : nullptr;
}

}  // namespace

void JumpGamePracticeInfoUI::OnEnable() {
    refresh_.End();
    auto* practice = RoomController::Find<JumpPractice>();
    if (!practice) return;
    refresh_ = practice->OnRefresh.Add(*this, [this] { Refresh(); });
    Refresh();
    // The preference stays 0 until the first successful click. The second test keeps a guide that
    // is still there from being shown again.
    if (NativePreference::GetInt(guideKey) == 0 && !guide_.Get()) {
        guide_.Show("Jump/UIFX_Jump_Guide_Menu", Object());
    }
}

void JumpGamePracticeInfoUI::Refresh() const {
    auto course = PresentCourse();
    if (!course) return;
    textTitle->text = course->ColorTitleText();
    textScore->text = BestText(*course);
    ShowStars(stars, *course);
}

void JumpGamePracticeInfoUI::OnClick() {
    auto course = PresentCourse();
    if (!course) return;
    // Set only once a course is found, so a click that can't open anything leaves the guide in
    // place.
    NativePreference::SetInt(guideKey, 1);
    guide_.Clear();
    JumpGamePracticeInfoPopup::Show(*course);
}

void JumpGamePracticeInfoPopup::Show(const MasterData::TowerOfTrainingRow& course) {
    auto* popup = Create<JumpGamePracticeInfoPopup>();
    auto* practice = RoomController::Find<JumpPractice>();
    if (!popup || !practice) return;
    const auto* record = practice->RecordOf(course.key);
    popup->textTitle->text = course.ColorTitleText();
    popup->textDifficulty->text = course.DifficultyLocal();
    popup->imgDifficulty->color = course.DifficultyColor();
    popup->textBestRecord->text = BestText(course);
    // A course without a record counts as cleared 0 times.
    popup->textClearCount->text = std::to_string(record ? record->clearcnt() : 0);
    JumpGamePracticeStar::Show(popup->rewards, course);
    popup->Open();
}

}  // namespace QuveloWorld::Game
