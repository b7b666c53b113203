#include "module/app/orders/AccountSync.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/QUVELO.API/QuveloRequestInfo.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"
#include "module/app/bridge/NativeProxyService.h"

namespace {

/// What there was when something was ordered, as the book of orders keeps it.
struct OwnedBefore {
    int32_t qty = 0;
    int64_t until = 0;
    int64_t at = 0;
};
struct CreditsBefore {
    int32_t coin = 0;
    int32_t vokk = 0;
};

QuveloServiceRequest<QuveloAccountUser> Ask() {
    return Quvelo::Services::Send<QuveloAccountUser>(
        {.request = "AccountUser_v5", .parameters = {{"timeZone", QuveloNative::GetTimeZone()}}});
}

bool TakeCredits(const engine::Json& account) {
    const engine::Json& user = account["user"];
    if (!user["coin"].IsNumber() || !user["vokk"].IsNumber()) return false;
    QuveloUserInfo::Instance().coin = int32_t(user["coin"].AsInt());
    QuveloUserInfo::Instance().vokk = int32_t(user["vokk"].AsInt());
    return true;
}

}  // namespace

ENGINE_RECORD(OwnedBefore, qty, until, at)
ENGINE_RECORD(CreditsBefore, coin, vokk)

engine::RoutineOf<bool> AccountSync::Items(std::vector<std::string> ids) {
    auto answer = co_await Ask();
    auto account = answer.isSuccess() ? answer.Value() : nullptr;
    if (!account || !account->hasItems) co_return false;
    for (const std::string& id : ids) {
        auto item =
            std::ranges::find(*account->hasItems, id, &QuveloAccountUser::InventoryItem::id);
        bool isOwned = item != account->hasItems->end();
        if (isOwned) QuveloAccountUser::UpdateMyItemWithExpiringDate(id, item->expiringDate);
        if (isOwned || QuveloAccountUser::HasItem(id))
            QuveloAccountUser::SetItemQuantity(id, isOwned ? item->qty : 0);
    }
    if (!TakeCredits(answer.Json())) NativeProxyService::SyncCredit();
    co_return true;
}

engine::RoutineOf<bool> AccountSync::Credits() {
    auto answer = co_await Ask();
    co_return answer.isSuccess() && TakeCredits(answer.Json());
}

engine::Json AccountSync::Now(const std::string& id) {
    const auto* item = QuveloAccountUser::GetMyItem(id);
    return engine::ToJson(OwnedBefore{.qty = item ? item->qty : 0,
                                      .until = item ? item->expiringDate : 0,
                                      .at = engine::Time::UtcMs()});
}

engine::RoutineOf<std::optional<std::vector<std::string>>> AccountSync::MoreOf(
    engine::Json before) {
    std::vector<std::string> ids;
    for (auto [id, value] : before.Members()) ids.emplace_back(id);
    if (!co_await Items(ids)) co_return std::nullopt;
    std::erase_if(ids, [&before](const std::string& id) {
        const auto now = engine::FromJson<OwnedBefore>(Now(id));
        const auto then = engine::FromJson<OwnedBefore>(before[id]);
        // What is rented anew may have the number that it had.
        return now.qty <= then.qty && now.until <= std::max(then.until, then.at);
    });
    co_return ids;
}

engine::RoutineOf<std::optional<std::vector<std::string>>> AccountSync::UnlockedOf(
    engine::Json before) {
    auto answer = co_await Ask();
    auto account = answer.isSuccess() ? answer.Value() : nullptr;
    if (!account) co_return std::nullopt;
    std::vector<std::string> unlocked;
    for (auto [id, value] : before.Members()) {
        if (std::ranges::count(account->unlockItems, id) > 0) unlocked.emplace_back(id);
    }
    co_return unlocked;
}

engine::Json AccountSync::CreditsNow() {
    const QuveloUserInfo& user = QuveloUserInfo::Instance();
    return engine::ToJson(CreditsBefore{user.coin, user.vokk});
}

engine::RoutineOf<std::optional<std::vector<std::string>>> AccountSync::ChangeOf(
    engine::Json before) {
    if (!co_await Credits()) co_return std::nullopt;
    std::vector<std::string> changed;
    for (auto [name, then] : before.Members()) {
        if (!(then == CreditsNow())) changed.emplace_back(name);
    }
    co_return changed;
}
