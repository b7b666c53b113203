/*
 * Keeps the button's red dot in step with the quests of the room: it is on while
 * JumpPracticeQuests has something new, and is checked on enabling and at each refresh of the
 * quests.
 */
#include "module/app/world/activity/jump-practice/JumpGamePracticeQuestButton.h"

#include "engine/base/Record.h"
#include "module/app/world/activity/jump-practice/JumpPracticeQuests.h"

ENGINE_COMPONENT(QuveloWorld::Game::JumpGamePracticeQuestButton,
                 "QuveloWorld.Game.JumpGamePracticeQuestButton", redDot, tooltip)

namespace QuveloWorld::Game {

void JumpGamePracticeQuestButton::OnEnable() {
    refresh_.End();
    auto* quests = RoomController::Find<JumpPracticeQuests>();
    if (!quests) return;
    auto refresh = [this, quests] { redDot->SetActive(quests->HasNew()); };
    refresh_ = quests->OnRefreshPracticeQuest.Add(*this, refresh);
    // The event brings only later changes.
    refresh();
}

}  // namespace QuveloWorld::Game
