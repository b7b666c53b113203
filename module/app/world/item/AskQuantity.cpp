/*
 * Asks the service for the user's account and brings the locally kept quantity of one item into
 * line with it.
 */
#include "module/app/world/item/AskQuantity.h"

#include <algorithm>

#include "module/QUVELO.API/QuveloRequestInfo.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"

namespace QuveloWorld {

// The id is taken by value, since the routine still needs it after the wait.
engine::RoutineOf<std::optional<int32_t>> AskQuantity(std::string id) {
    auto request = Quvelo::Services::Send<QuveloAccountUser>(
        {.request = "AccountUser_v5", .parameters = {{"timeZone", QuveloNative::GetTimeZone()}}});
    co_await request;
    auto account = request.isSuccess() ? request.Value() : nullptr;
    if (!account || !account->hasItems) co_return std::nullopt;
    auto item = std::ranges::find(*account->hasItems, id, &QuveloAccountUser::InventoryItem::id);
    // An item missing from the list means none owned, while an account without a list gives no
    // number at all.
    int32_t owned = item == account->hasItems->end() ? 0 : item->qty;
    if (owned != QuveloAccountUser::GetItemQuantity(id))
        QuveloAccountUser::SetItemQuantity(id, owned);
    co_return owned;
}

}  // namespace QuveloWorld
