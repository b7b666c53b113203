/*
 * Lists the animals of the table and opens the detail popup for the one that is clicked. Each tile
 * compares its row with the user's data and with the animal being ridden, and the list is
 * refreshed when either source changes. During the rescue guide, Show picks one owned animal as
 * guideTarget. The tile with that id puts a ring round itself until it is clicked.
 */
#include "module/app/world/activity/rescue/AnimalRescueManagePopup.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/QUVELO.GUI/widgets/ObservableUIExtension.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world/activity/rescue/AnimalRescue.h"
#include "module/app/world/activity/rescue/AnimalRescueManageConfirmPopup.h"
#include "module/app/world/activity/rescue/RiddenAnimal.h"
#include "module/app/world/screen/WorldPopupUIController.h"

ENGINE_COMPONENT(QuveloWorld::Game::AnimalRescueManagePopup,
                 "QuveloWorld.Game.AnimalRescueManagePopup", textCoin, list)
ENGINE_COMPONENT(QuveloWorld::Game::AnimalRescueManagePopupItem,
                 "QuveloWorld.Game.AnimalRescueManagePopupItem", thumb, bg, textName, textLevel,
                 equip, lock)

namespace QuveloWorld::Game {

using MasterData::AnimalRescueAnimal;
using MasterData::AnimalRescueAnimalRow;

namespace {
AnimalRescue* Rescue() { return RoomController::Find<AnimalRescue>(); }
std::string RiddenByUser() { return RiddenAnimal::Of(VezeZurozu::Net::Account::id()); }
}  // namespace

void AnimalRescueManagePopup::Show() {
    // Nothing happens outside a rescue room or while the popup is already active.
    if (!Rescue() || FindActive<AnimalRescueManagePopup>()) return;
    auto* popup = Create<AnimalRescueManagePopup>();
    if (!popup) return;
    WorldPopupUIController::ClosePanels();
    // Asked before the guides are completed below, or the guide would no longer count as playing.
    // The target is the first owned animal in table order; if none is owned it stays unset.
    if (Rescue()->guides.IsPlayingGuide(RescueGuides::RESCUE_GUIDE)) {
        auto all = AnimalRescueAnimal::All();
        auto first = std::ranges::find_if(
            all, [](const auto& row) { return Rescue()->user.GetAnimalInfo(row->item_id); });
        if (first != all.end()) popup->guideTarget = (*first)->item_id;
    }
    popup->Open();
    Rescue()->guides.Complete(RescueGuides::RESCUE_GUIDE);
    Rescue()->guides.Complete(RescueGuides::FIRST_MANAGE_GUIDE);
}

void AnimalRescueManagePopup::OnStart() {
    WorldBasePopup::OnStart();
    ObservableUIExtension::ObserveText(*textCoin, &AnimalRescueUser::Coins, "{0:n0}");
    list->Show(AnimalRescueAnimal::All());
    if (Rescue()) Rescue()->OnRefresh.Add(*this, [this] { list->Refresh(); });
    // The ridden animal is watched separately, so the equip mark moves even when no OnRefresh
    // comes with the change.
    engine::Watch(*this, RiddenByUser, [this](const std::string&) { list->Refresh(); });
}

void AnimalRescueManagePopupItem::RefreshCellView() {
    const auto& row = Data();
    if (!row || !Rescue()) return;
    const auto* owned = Rescue()->user.GetAnimalInfo(row->item_id);
    bg->color = owned ? row->BgColor() : AnimalRescueAnimalRow::NOT_HAVE_BG_COLOR;
    textName->text = row->Name();
    textLevel->text =
        owned ? MasterData::WorldLocalization::Get("JumpGame_ITEM_Level", owned->level()) : "";
    textLevel->Object().Parent()->SetActive(owned);
    lock->SetActive(!owned);
    equip->SetActive(owned && RiddenByUser() == row->item_id);
    // The picture of an animal not owned has its own name: "x" becomes "xdim".
    VezeZurozu::Net::Extensions::LoadItem(*thumb, row->thumb + (owned ? "" : "dim"));
    auto* popup = Object().GetAbove<AnimalRescueManagePopup>();
    // A refreshed tile may no longer be the target, so a ring left from before is taken away here.
    if (!popup || popup->guideTarget != row->item_id) return guide_.Clear();
    // A ring already there is kept, rather than shown anew at each refresh.
    if (guide_.Get()) return;
    // Round the whole tile, whatever its pivot.
    guide_.Show("Jump/UIFX_Jump_Guide_Large", Object(),
                [](engine::SceneObject& ring) { engine::UiRect::Of(ring).SetPosition({}); });
}

void AnimalRescueManagePopupItem::OnClick(const engine::PointerEvent& event) {
    CollectionViewCellOf::OnClick(event);
    if (!Data()) return;
    AnimalRescueManageConfirmPopup::Show(Data());
    auto* popup = Object().GetAbove<AnimalRescueManagePopup>();
    if (!popup || popup->guideTarget != Data()->item_id) return;
    // Both steps are needed: clearing the target keeps later refreshes from showing the ring
    // again, and clearing the slot removes the one on screen now.
    popup->guideTarget.clear();
    guide_.Clear();
}

}  // namespace QuveloWorld::Game
