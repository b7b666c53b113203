/*
 * Asks the account service how many of an item the user owns and corrects the locally kept number
 * when it differs. The second routine syncs credit, asks again and compares with the count from
 * before a purchase.
 */
#include "module/app/home/store/AskQuantity.h"

#include <algorithm>

#include "module/QUVELO.API/QuveloRequestInfo.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"
#include "module/app/bridge/NativeProxyService.h"

engine::RoutineOf<std::optional<int32_t>> AskQuantity(std::string id) {
    auto request = Quvelo::Services::Send<QuveloAccountUser>(
        {.request = "AccountUser_v5", .parameters = {{"timeZone", QuveloNative::GetTimeZone()}}});
    co_await request;
    auto account = request.isSuccess() ? request.Value() : nullptr;
    if (!account || !account->hasItems) co_return std::nullopt;
    auto item = std::ranges::find(*account->hasItems, id, &QuveloAccountUser::InventoryItem::id);
    // An item missing from the list counts as 0, while nullopt means there was no usable answer.
    int32_t owned = item == account->hasItems->end() ? 0 : item->qty;
    if (owned != QuveloAccountUser::GetItemQuantity(id))
        QuveloAccountUser::SetItemQuantity(id, owned);
    co_return owned;
}

engine::RoutineOf<bool> HasComeAllTheSame(std::string id, int32_t before) {
    NativeProxyService::SyncCredit();
    auto owned = co_await AskQuantity(id);
    co_return owned && *owned > before;
}
