/*
 * Shows, for one area at a time, the rewards for clearing it repeatedly, and lets the user claim
 * them. Choosing a tab runs Init, which builds the way from the master data and the user's clear
 * info; a click goes to AnimalRescue::RequestMileageReward. OnRefresh keeps the view up to date
 * while it is open.
 */
#include "module/app/world/activity/rescue/AnimalRescueAchievementPopup.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/master-data/AnimalRescue.h"
#include "module/app/world/activity/rescue/AnimalRescue.h"
#include "module/app/world/screen/WorldPopupUIController.h"

ENGINE_COMPONENT(QuveloWorld::Game::AnimalRescueAchievementPopup,
                 "QuveloWorld.Game.AnimalRescueAchievementPopup", taps)

namespace QuveloWorld::Game {

using MasterData::AnimalRescueMileageReward;

namespace {
AnimalRescue* Rescue() { return RoomController::Find<AnimalRescue>(); }
}  // namespace

void AnimalRescueAchievementPopup::Show() {
    // Without rows there would be no area for OnStart to choose.
    bool hasRewards =
        AnimalRescueMileageReward::IsLoaded() && !AnimalRescueMileageReward::All().empty();
    if (!Rescue() || !hasRewards || FindActive<AnimalRescueAchievementPopup>()) return;
    WorldPopupUIController::ClosePanels();
    if (auto* popup = Create<AnimalRescueAchievementPopup>(LAYER::MENU)) popup->Open();
    Rescue()->guides.Complete(RescueGuides::FIRST_ACHIEVEMENT_GUIDE);
}

void AnimalRescueAchievementPopup::OnStart() {
    WorldEventQuestRewardPopup::OnStart();
    std::vector<std::string> names;
    for (const auto& row : AnimalRescueMileageReward::All()) {
        // Each area once, in the order of its first row: A, A, B gives A, B. Names are added in
        // step, so a tab's place is also the index into areas_.
        if (std::ranges::count(areas_, row->area) > 0) continue;
        areas_.push_back(row->area);
        names.push_back(AnimalRescueUser::GetAreaName(row->area));
    }
    taps->Show(std::move(names));
    taps->chosen.Add(*this, [this](int place) {
        if (place >= 0 && size_t(place) < areas_.size()) Init(areas_[size_t(place)]);
    });
    // Comes after the handler is added, so that the first choice reaches Init as well.
    taps->Choose(0);
    if (Rescue()) Rescue()->OnRefresh.Add(*this, [this] { Refresh(); });
}

void AnimalRescueAchievementPopup::Refresh() {
    const auto* info = Rescue()->user.GetClearInfo(currentArea_);
    if (!info) return;
    // Heard only now. Else the way stays where the user has put it.
    if (info->clearcnt() != clears_) return Init(currentArea_);
    // With the same count only the received marks can differ, so the cells are kept.
    for (int32_t step : info->mileagestep()) MakeReceived(step);
}

void AnimalRescueAchievementPopup::OnClosed() {
    if (Rescue()) Rescue()->guides.CreateGuide("RescueManage", RescueGuides::FIRST_MANAGE_GUIDE);
}

void AnimalRescueAchievementPopup::Init(const std::string& areaKey) {
    currentArea_ = areaKey;
    const auto* info = Rescue()->user.GetClearInfo(areaKey);
    auto rows = AnimalRescueMileageReward::Get(areaKey);
    std::vector<Step> steps;
    for (const auto& row : rows) {
        bool isReceived = info && std::ranges::count(info->mileagestep(), row->clear_count) > 0;
        steps.push_back({row->clear_count, isReceived});
    }
    clears_ = info ? info->clearcnt() : 0;
    const auto& cells = ShowSteps(steps, clears_);
    // Cells and rows are matched by index, which is why steps is filled in the order of the rows.
    for (size_t i = 0; i < cells.size(); ++i)
        cells[i]->ShowIcon(rows[i]->reward_icon, rows[i]->value);
}

void AnimalRescueAchievementPopup::OnClick(int32_t coin) {
    // Further clicks are ignored until one of the two callbacks lifts this.
    if (std::exchange(isAsking_, true)) return;
    // The popup may be closed before the answer comes, so the callbacks hold a Ref and test it.
    engine::Ref self(this);
    Rescue()->RequestMileageReward(
        currentArea_, coin,
        [self, area = currentArea_, coin] {
            if (!self) return;
            self->isAsking_ = false;
            // If the user has changed to another tab meanwhile, the same step there must not be
            // marked.
            if (self->currentArea_ == area) self->MakeReceived(coin);
        },
        [self] {
            if (self) self->isAsking_ = false;
        });
}

}  // namespace QuveloWorld::Game
