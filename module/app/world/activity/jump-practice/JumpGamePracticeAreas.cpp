/*
 * Links places in the map to the practice. Clicking the kiosk opens the choice of courses, and
 * crossing a record line asks JumpPractice to start or end a run. The two board areas show a
 * pooled board while they are enabled and give it up when disabled.
 */
#include "module/app/world/activity/jump-practice/JumpGamePracticeAreas.h"

#include "engine/base/Record.h"
#include "module/app/world/activity/jump-practice/JumpGameBillboards.h"
#include "module/app/world/activity/jump-practice/JumpGamePracticeLevelPopup.h"
#include "module/app/world/activity/jump-practice/JumpPractice.h"

ENGINE_COMPONENT(QuveloWorld::Game::JumpGamePracticeKioskArea,
                 "QuveloWorld.Game.JumpGamePracticeKioskArea")
ENGINE_ENUM(QuveloWorld::Game::JumpGamePracticeRecordArea::TYPE, START, END)
ENGINE_COMPONENT(QuveloWorld::Game::JumpGamePracticeRecordArea,
                 "QuveloWorld.Game.JumpGamePracticeRecordArea", kind)
ENGINE_COMPONENT(QuveloWorld::Game::JumpGameBillboardLevelArea,
                 "QuveloWorld.Game.JumpGameBillboardLevelArea", key)
ENGINE_COMPONENT(QuveloWorld::Game::JumpGamePracticeBillboardWorldRankArea,
                 "QuveloWorld.Game.JumpGamePracticeBillboardWorldRankArea")

namespace QuveloWorld::Game {

void JumpGamePracticeKioskArea::OnClick() {
    auto* practice = RoomController::Find<JumpPractice>();
    // Opens at the course that stands there now; with an empty level, Show does nothing.
    if (practice) JumpGamePracticeLevelPopup::Show(practice->PracticeLevel());
}

void JumpGamePracticeRecordArea::OnTriggerAreaEnter(engine::Collider& /*other*/,
                                                    PlayerInfo* player) {
    auto* practice = RoomController::Find<JumpPractice>();
    // The trigger also reports other players and things that are no player. Only the local user's
    // own crossing may start or end the run.
    if (!practice || !player || !player->IsLocal()) return;
    kind == TYPE::START ? practice->ReqStartJumpGamePractice() : practice->ReqEndJumpGamePractice();
}

void JumpGameBillboardLevelArea::OnEnable() {
    auto course = MasterData::TowerOfTraining::Get(key);
    if (!course) return;
    // The course is captured by value, so the callback doesn't depend on a local of OnEnable,
    // whenever the board arrives.
    board_.Show("Jump/JUMP_GAME_BILLBOARD_LEVEL", Object(), [course](engine::SceneObject& board) {
        if (auto* view = board.Get<JumpGameBillboardLevel>()) view->Set(*course);
    });
}

void JumpGamePracticeBillboardWorldRankArea::OnEnable() {
    // It follows the practice by itself.
    board_.Show("Jump/JUMP_GAME_PRACTICE_BILLBOARD_WORLD_RANK2", Object());
}

}  // namespace QuveloWorld::Game
