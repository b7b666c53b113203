/*
 * Keeps the progress display and the achievement button's red dot in step with the room's
 * AnimalRescue. Both subscribe to OnRefresh at start and then refresh once themselves, so they are
 * right before the first event comes. Without a controller they stay as they are.
 */
#include "module/app/world/activity/rescue/AnimalRescueInfoUI.h"

#include "engine/base/Record.h"
#include "module/app/master-data/AnimalRescue.h"
#include "module/app/world/activity/rescue/AnimalRescue.h"

ENGINE_COMPONENT(QuveloWorld::Game::AnimalRescueInfoUI, "QuveloWorld.Game.AnimalRescueInfoUI",
                 tween, textAreaName, textProgress, textOf)
ENGINE_COMPONENT(QuveloWorld::Game::AnimalRescueAchievementButton,
                 "QuveloWorld.Game.AnimalRescueAchievementButton", redDot)

namespace QuveloWorld::Game {

void AnimalRescueInfoUI::OnStart() {
    tween->Clear(true);
    auto* rescue = RoomController::Find<AnimalRescue>();
    if (!rescue) return;
    rescue->OnRefresh.Add(*this, [this] { Refresh(); });
    Refresh();
}

void AnimalRescueInfoUI::Refresh() {
    auto* rescue = RoomController::Find<AnimalRescue>();
    auto row = MasterData::AnimalRescueMap::Get(rescue->ProgressArea(), rescue->ProgressSection());
    if (std::exchange(isShow_, row != nullptr) != isShow_) tween->Play(!isShow_);
    if (!row) return;
    auto last = MasterData::AnimalRescueMap::GetLast(row->area);
    textAreaName->text = AnimalRescueUser::GetAreaName(row->area);
    // Both numbers are one less than the step in the table: at step 3 of an area whose last step
    // is 10, the labels read "2" and "/9".
    textProgress->text = std::to_string(row->step - 1);
    textOf->text = "/" + std::to_string(last ? last->step - 1 : 0);
}

void AnimalRescueAchievementButton::OnStart() {
    auto* rescue = RoomController::Find<AnimalRescue>();
    if (!rescue) return;
    // The captured pointer is used only from the controller's own event and from the call below.
    auto refresh = [this, rescue] { redDot->SetActive(rescue->user.HasAchievementReward()); };
    rescue->OnRefresh.Add(*this, refresh);
    refresh();
}

}  // namespace QuveloWorld::Game
