/*
 * Fills the boards that name a course and show the best run of the season. The rank board takes
 * its data from the room's JumpPractice: it redraws on each OnRefresh, and a timer of one second
 * keeps the remaining time moving in between. OnEnable sets up both, after ending the connections
 * of an earlier use.
 */
#include "module/app/world/activity/jump-practice/JumpGameBillboards.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/room-common/Misc.h"
#include "module/app/room-common/TimeText.h"
#include "module/app/world/activity/jump-practice/JumpGamePracticeStar.h"
#include "module/app/world/activity/jump-practice/JumpPractice.h"

ENGINE_COMPONENT(QuveloWorld::Game::JumpGameBillboardLevel,
                 "QuveloWorld.Game.JumpGameBillboardLevel", textTitle, imgDifficulty,
                 textDifficulty)
ENGINE_COMPONENT(QuveloWorld::Game::JumpGamePracticeBillboardWorldRank,
                 "QuveloWorld.Game.JumpGamePracticeBillboardWorldRank", course, textName,
                 textRecord, thumb, goRecord, goNoRecord, textRemain)

namespace QuveloWorld::Game {

void JumpGameBillboardLevel::Set(const MasterData::TowerOfTrainingRow& course) const {
    textTitle->text = course.ColorTitleText();
    textDifficulty->text = course.DifficultyLocal();
    imgDifficulty->color = course.DifficultyColor();
}

void JumpGamePracticeBillboardWorldRank::OnEnable() {
    // Boards are lent again and again.
    refresh_.End();
    clock_.End();
    auto* practice = RoomController::Find<JumpPractice>();
    // A room without the practice leaves the board as it was, with no connection running.
    if (!practice) return;
    refresh_ = practice->OnRefresh.Add(*this, [this] { Refresh(); });
    clock_ = engine::Every(*this, 1, [this](float) { ShowRemainTime(); });
    // The event tells only of later changes, so the present state is drawn here.
    Refresh();
}

void JumpGamePracticeBillboardWorldRank::Refresh() const {
    auto* practice = RoomController::Find<JumpPractice>();
    auto row = practice ? MasterData::TowerOfTraining::Get(practice->PracticeLevel()) : nullptr;
    if (!row) return;
    course->Set(*row);
    const JumpPractice::WorldRecord& best = practice->Best();
    // An empty user name means that nobody has a record yet; exactly one of the two groups is on.
    goRecord->SetActive(!best.user.empty());
    goNoRecord->SetActive(best.user.empty());
    textName->text = best.user;
    textRecord->text = RecordText(best.seconds);
    Extensions::ShowPictureOf(*thumb, best.picture);
    ShowRemainTime();
}

void JumpGamePracticeBillboardWorldRank::ShowRemainTime() const {
    auto* practice = RoomController::Find<JumpPractice>();
    if (!textRemain || !practice) return;
    // Never below zero: a season that ended 10 before the server's time shows 0, not -10.
    textRemain->text =
        TimeText::HoursOfDay(std::max(practice->Best().seasonEnd - Misc::ServerTime(), 0.0));
}

}  // namespace QuveloWorld::Game
