/*
 * Fetches the user's items and balances from the service, stores them in the local account objects
 * and judges from those whether an order has come. `ThingsOf` and `CreditsOf` ask first and take a
 * snapshot; the matching look later gets that snapshot back, asks again and compares. `Ask` and
 * `Outdate` share a counter per user, by which an answer overtaken by a payment is thrown away.
 */
#include "module/app/orders/AccountSync.h"

#include <algorithm>
#include <memory>
#include <utility>

#include "engine/base/OfUser.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/world/World.h"
#include "module/QUVELO.API/QuveloRequestInfo.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/phone/QuveloNative.h"
#include "module/QUVELO.GUI/screen/PriceTag.h"
#include "module/app/bridge/NativeProxyService.h"

using Found = Orders::Found;
using Things = Orders::Things;
using Word = Orders::Word;

namespace {

/// What there was when something was ordered, as the book of orders keeps it.
struct OwnedBefore {
    int32_t qty = 0;
    // 0 when the user has no such item.
    int64_t until = 0;
    int64_t at = 0;
    /// So many more were ordered.
    int32_t count = 1;
};
struct CreditsBefore {
    int32_t coin = 0;
    int32_t vokk = 0;
};

/// How often something was paid or given.
engine::OfUser<int> changes;
engine::OfUser<engine::RoutineHandle> refreshing;

void TakeCredits(const engine::Json& user) {
    // Both must be numbers, or neither is stored: a new coin balance never stands beside an old
    // vokk one.
    if (!user["coin"].IsNumber() || !user["vokk"].IsNumber())
        return NativeProxyService::SyncCredit();
    QuveloUserInfo::Instance().coin = int32_t(user["coin"].AsInt());
    QuveloUserInfo::Instance().vokk = int32_t(user["vokk"].AsInt());
}

/// Those that `hasCome` says so of.
template <typename HasCome>
engine::RoutineOf<Found> Look(engine::Json before, HasCome hasCome) {
    Found found{.word = co_await AccountSync::Ask()};
    // Without a fresh answer `come` stays empty, and `word` tells the caller that this proves
    // nothing.
    if (found.word != Word::Yes) co_return found;
    for (auto [thing, then] : before.Members()) {
        if (hasCome(std::string(thing), then)) found.come.emplace_back(thing);
    }
    co_return found;
}

const engine::AtStart install([] {
    // Who reads a price sees what they have, and what that is worth.
    PriceTag::Shown().Add(engine::Always(), AccountSync::Refresh);
});

}  // namespace

// The field names are the JSON keys in the stored book: `Used` edits "qty", Orders sets "count",
// and `Orders::Resume` picks its entries by "until".
ENGINE_RECORD(OwnedBefore, qty, until, at, count)
ENGINE_RECORD(CreditsBefore, coin, vokk)

engine::RoutineOf<Word> AccountSync::Ask() {
    while (true) {
        const int asked = *changes;
        auto answer = co_await Quvelo::Services::Send<>(
            {.request = "AccountUser_v5",
             .parameters = {{"timeZone", QuveloNative::GetTimeZone()}}});
        const Word word = Orders::WordOfLook(answer);
        if (word != Word::Yes) co_return word;
        // With 3 before the request and 4 after it, the answer may show the account as it was
        // before the payment. It has to be dropped before anything is stored.
        if (asked != *changes) continue;
        QuveloAccountUser::TakeItems(answer.Json());
        TakeCredits(answer.Json()["user"]);
        co_return Word::Yes;
    }
}

void AccountSync::Refresh() {
    // Calls during a running request are dropped.
    if (!refreshing->Done()) return;
    *refreshing =
        engine::Dispatcher::Start([]() -> engine::Routine { co_await Ask(); }(), engine::TheUser());
}

void AccountSync::Outdate() { ++*changes; }

// --- Things ----------------------------------------------------------------------------------------

engine::Json AccountSync::Now(const std::string& id) {
    const auto* item = QuveloAccountUser::GetMyItem(id);
    return engine::ToJson(OwnedBefore{.qty = item ? item->qty : 0,
                                      .until = item ? item->expiringDate : 0,
                                      .at = engine::Time::UtcMs()});
}

engine::RoutineOf<std::optional<engine::Json>> AccountSync::ThingsOf(Things ids) {
    // Nothing, not an empty object: Orders takes an empty one to mean that all is there already.
    if (co_await Ask() != Word::Yes) co_return std::nullopt;
    engine::Json things = engine::Json::Object();
    for (const std::string& id : ids) things.Set(id, Now(id));
    co_return things;
}

// With 2 before and 3 ordered, 5 prove it and 4 don't. A rental that had run out before the
// snapshot must now end later than the snapshot's own time.
engine::RoutineOf<Found> AccountSync::MoreOf(engine::Json before) {
    return Look(std::move(before), [](const std::string& id, const engine::Json& then) {
        const auto now = engine::FromJson<OwnedBefore>(Now(id));
        const auto before = engine::FromJson<OwnedBefore>(then);
        // What is rented anew may have the number that it had.
        return now.qty >= before.qty + before.count ||
               now.until > std::max(before.until, before.at);
    });
}

void AccountSync::Used(const std::string& id) {
    // With 5 before and 2 ordered, using one lowers the mark from 7 to 6, which is what the user
    // will then have. Snapshots without a quantity stay as they are.
    Orders::Amend(id, [](engine::Json& before) {
        if (before.Has("qty")) before.Set("qty", before["qty"].AsInt() - 1);
    });
}

engine::RoutineOf<Found> AccountSync::UnlockedOf(engine::Json before) {
    return Look(std::move(before), [](const std::string& id, const engine::Json&) {
        // Being in the list is proof enough, so the snapshot isn't read.
        return std::ranges::count(QuveloAccountUser::Instance().unlockItems, id) > 0;
    });
}

// --- Balances --------------------------------------------------------------------------------------

engine::RoutineOf<std::optional<engine::Json>> AccountSync::CreditsOf(Things names) {
    if (co_await Ask() != Word::Yes) co_return std::nullopt;
    const QuveloUserInfo& user = QuveloUserInfo::Instance();
    engine::Json things = engine::Json::Object();
    for (const std::string& name : names)
        things.Set(name, engine::ToJson(CreditsBefore{user.coin, user.vokk}));
    co_return things;
}

std::function<engine::RoutineOf<Found>(engine::Json)> AccountSync::ChangedBy(int32_t coins,
                                                                             int32_t vokks) {
    // Shared by all copies of the returned function, so that each look finds the balances of the
    // one before.
    auto seen = std::make_shared<std::optional<CreditsBefore>>();
    return [coins, vokks, seen](engine::Json before) {
        return Look(std::move(before), [=](const std::string&, const engine::Json& then) {
            const QuveloUserInfo& user = QuveloUserInfo::Instance();
            const auto first = engine::FromJson<CreditsBefore>(then);
            const CreditsBefore now{user.coin, user.vokk};
            // For a price of 50 coins: 100 at first, 130 at one look, 80 at the next. Since the
            // first that is -20, but since the last look -50, so it has come.
            const CreditsBefore last = std::exchange(*seen, now).value_or(first);
            auto isSince = [&](const CreditsBefore& earlier) {
                return now.coin - earlier.coin == coins && now.vokk - earlier.vokk == vokks;
            };
            return isSince(first) || isSince(last);
        });
    };
}
