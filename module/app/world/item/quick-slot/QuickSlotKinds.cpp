/*
 * Tells for each category of quick slot whether its thing can be used now, what using it does and
 * where its picture is. `QuickSlotKind::Of` finds the category's row in a constant table, and
 * callers go through the functions in that row. Items and vehicles that have run out open the shop
 * from within `use`, so `use` has a purpose even when `isUsable` says no.
 */
#include "module/app/world/item/quick-slot/QuickSlotKinds.h"

#include <algorithm>

#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/master-data/Items.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/area/zone/UIBlockArea.h"
#include "module/app/world/camera/SelfView.h"
#include "module/app/world/gesture/GestureLists.h"
#include "module/app/world/gesture/Gestures.h"
#include "module/app/world/gesture/fun-action/FunActions.h"
#include "module/app/world/item/WorldInventoryPopup.h"
#include "module/app/world/room/IItems.h"
#include "module/app/world/room/IVehicles.h"
#include "module/app/world/shop/IWorldShop.h"

namespace QuveloWorld {

using VezeZurozu::Net::RoomController;

namespace {

/// A rented one may have run out, so it is asked each time.
bool MayPlay(const std::string& key) {
    // Only looked up, not waited for: a key that isn't found counts as not usable.
    auto content = QuveloContents::FindContent(key);
    bool isBlocked = UIBlockArea::Message(UIBlockSetting::UIType::Gesture).has_value();
    return content && !content->isLock && GestureLists::CheckHasItem(*content) && !isBlocked &&
           !WorldFlags::Now().HasAny(isFishingMode | isSkiJumpMode | isShooting | isGameMode);
}
// This and `MayPoseForSelfie` split on the self view, so a key can't be usable as both at once.
bool MayPose(const std::string& key) { return !IsSelfView() && MayPlay(key); }
bool MayPoseForSelfie(const std::string& key) { return IsSelfView() && MayPlay(key); }
void Play(const std::string& key) { Gestures::Play(key); }

std::string PictureOfItem(const std::string& key) {
    auto row = MasterData::Item::Get(key);
    return row ? "Item/" + row->thumb : "";
}

bool HasSome(const std::string& key) { return QuveloAccountUser::GetItemQuantity(key) > 0; }
void OpenShop(const std::string& key) {
    if (auto* shop = RoomController::Find<IWorldShop>()) shop->EnterShopPopup(key);
}
void UseItem(const std::string& key) {
    if (!HasSome(key)) return OpenShop(key);
    auto* items = RoomController::Find<IItems>();
    // The receiver is asked for at the moment of use, not when the slot was filled.
    if (items) items->UseItem(key, WorldInventoryPopup::Receiver());
}
void Ride(const std::string& key) {
    if (!HasSome(key)) return OpenShop(key);
    if (auto* vehicles = RoomController::Find<IVehicles>()) vehicles->TryVehicle(key);
}

// By position, in the order of the fields: the three flags are `isPose`, `isCounted` and `isSold`.
// The poses give no `picture`, which stays null, so it must be checked before it is called.
const QuickSlotKind kinds[] = {
    {Shortcut::Gesture, "gesture", true, false, false, MayPose, Play},
    {Shortcut::Pose, "pose", true, false, false, MayPose, Play},
    {Shortcut::SelfiePose, "selfie", true, false, false, MayPoseForSelfie, Play},
    {Shortcut::Item, "item", false, true, true, HasSome, UseItem, PictureOfItem},
    {Shortcut::FunAction, "play", false, false, false, FunActions::IsKnown, FunActions::Play,
     FunActions::Picture},
    {Shortcut::Vehicle, "vehicle", false, false, true, HasSome, Ride, PictureOfItem},
};

}  // namespace

const QuickSlotKind* QuickSlotKind::Of(const Shortcut& shortcut) {
    const QuickSlotKind* found =
        std::ranges::find(kinds, shortcut.category, &QuickSlotKind::category);
    // The pointer leads into the constant table; nobody has to free it.
    return found == std::end(kinds) ? nullptr : found;
}

}  // namespace QuveloWorld
