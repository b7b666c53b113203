/*
 * Holds the steps from which a derived area builds its tap: checks for a held thing and a
 * password, the use or purchase of an item, and the change of a shared state. A tap starts the
 * derived Operate as a routine, which can await these steps in the order it needs. The result of a
 * step tells whether to go on. The steps read their keys from the public fields, while
 * `operation_` keeps one tap apart from the next.
 */
#include "module/app/world/area/WorldConditionObjectArea.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/master-data/Items.h"
#include "module/app/room-common/IRoomErrors.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-network/connection/CallFailure.h"
#include "module/app/world-network/events/ObjectEvents.h"
#include "module/app/world/avatar/AvatarHands.h"
#include "module/app/world/chat/AskText.h"
#include "module/app/world/item/WorldItemPopup.h"
#include "module/app/world/room/IItems.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/shop/IWorldShop.h"

ENGINE_RECORD(QuveloWorld::WorldConditionObjectArea, password, placeHolder, attachKey, detachOnUse,
              packageKey, itemUseMessage, itemBuyMessage, confirmKey)

namespace QuveloWorld {

using MasterData::WorldLocalization;
using VezeZurozu::Net::RoomController;

namespace {

void ShowError(std::string_view message) {
    if (!message.empty()) WorldToast::Show(TOAST_PRESET::ERROR, message);
}

}  // namespace

void WorldConditionObjectArea::OnClick() {
    // A tap during a running operation is dropped, not queued, so one area doesn't ask its
    // questions twice at once.
    if (operation_.Done()) operation_ = Start(Operate());
}

bool WorldConditionObjectArea::CheckAttach(std::string_view invalidMsg) const {
    auto* hands = WorldPlayerRegistry::Local<AvatarHands>();
    // Passes when nothing is required, and also when the local user has no AvatarHands to look at.
    if (attachKey.empty() || !hands) return true;
    if (hands->HasAttach(WorldLocalization::Get(attachKey))) return true;
    ShowError(invalidMsg);
    return false;
}

engine::RoutineOf<WorldConditionObjectArea::PASSWORD> WorldConditionObjectArea::CheckPassword(
    std::string invalidMsg) {
    if (password.empty()) co_return PASSWORD::VALID;
    AskText::Options field{
        .placeholder = WorldLocalization::Get(placeHolder), .limit = 100, .autoClose = 15};
    std::optional<std::string> typed = co_await AskText(field);
    // No text at all means that the field was left. That is told apart from a wrong password, so
    // no error is shown for it.
    if (!typed) co_return PASSWORD::CANCEL;
    if (*typed == WorldLocalization::Get(password)) co_return PASSWORD::VALID;
    ShowError(invalidMsg);
    co_return PASSWORD::INVALID;
}

std::string WorldConditionObjectArea::ItemName() const {
    auto package = MasterData::ItemPackage::Get(packageKey);
    auto item = package ? MasterData::Item::Get(package->item_id) : nullptr;
    return item ? item->GetName() : "";
}

engine::RoutineOf<bool> WorldConditionObjectArea::UseItem(std::function<bool()> stillServes) {
    auto package = MasterData::ItemPackage::Get(packageKey);
    auto* items = RoomController::Find<IItems>();
    if (!package || !items) co_return false;
    bool hasOne = QuveloAccountUser::GetItemQuantity(package->item_id) > 0;
    WorldItemPopup::ItemContent question{.itemKey = package->item_id,
                                         .message = itemUseMessage,
                                         .confirm = hasOne ? "QW_Popup_Use" : "QW_Gesture_Buy",
                                         .cancel = "COMMON_CONFIRM_CANCLE"};
    bool agrees = co_await WorldItemPopup::Ask(question);
    if (!agrees) co_return false;
    if (!hasOne) {
        // A purchase doesn't go on to the use: the result is false even when it succeeded.
        co_await BuyItems();
        co_return false;
    }
    // The popup may have stood open for long, so the caller's condition is asked only now, just
    // before the item is spent.
    if (!stillServes()) co_return false;
    auto used = co_await items->UseItem(package->item_id);
    co_return bool(used);
}

/// The next tap offers to use one.
engine::Routine WorldConditionObjectArea::BuyItems() {
    // UseItem calls this only after it has found the package.
    auto package = MasterData::ItemPackage::Get(packageKey);
    WorldItemPopup::CostContent question{
        {package->item_id, itemBuyMessage, "QW_Gesture_Buy", "COMMON_CONFIRM_CANCLE"},
        package->item_count,
        package->bonus_count};
    bool agrees = co_await WorldItemPopup::Ask(question);
    auto* shop = RoomController::Find<IWorldShop>();
    if (!agrees || !shop) co_return;
    engine::Promise<> bought;
    auto answer = bought.Answer();
    shop->StartPurchasePackage(packageKey, [bought](const std::string& error) {
        if (error.empty()) bought.Give(engine::Nothing());
    });
    // This routine lets go of its own copy, so that only the callback's is left to answer. On an
    // error the callback gives nothing, and the purchase ends without the toast.
    bought = {};
    if (!co_await answer) co_return;
    // A package of 10 with a bonus of 2 is told as 12.
    WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_PurchaseComplete", ItemName(),
                     package->item_count + package->bonus_count);
}

engine::RoutineOf<bool> WorldConditionObjectArea::SetShared(std::string id, std::string state,
                                                            std::string next, float seconds,
                                                            VezeZurozu::Net::OnCallFailed onError) {
    using namespace VezeZurozu::Net;
    auto agreed = co_await World::SetSharedObjectEvent::Send(id, state, next, seconds);
    // A cancelled call stays silent; other failures go to the caller's handler or, without one, to
    // the one from OnRpcException.
    if (!agreed && !agreed.Error().IsCancelled()) {
        (onError ? onError : OnRpcException())(CallFailure(agreed.Error()), "SetSharedObject");
    }
    co_return bool(agreed);
}

void WorldConditionObjectArea::DetachOnUse() {
    if (detachOnUse) VezeZurozu::Net::World::SetAttachObjectEvent::Send("");
}

}  // namespace QuveloWorld
