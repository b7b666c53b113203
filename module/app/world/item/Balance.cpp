/*
 * Looks amounts up by lower-cased name in two stores: coins and vokks are 32-bit fields of the
 * account, other names live in a map that belongs to the current room. Of and Set choose the store
 * through OfAccount and fall back to OfRoom, which empties the map once the room has changed.
 */
#include "module/app/world/item/Balance.h"

#include <algorithm>
#include <limits>
#include <map>
#include <string>

#include "engine/base/Text.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/orders/AccountSync.h"
#include "module/app/room-common/RoomFeature.h"

namespace QuveloWorld {

namespace {

struct Purse {
    /// Any feature of the room in which this was earned.
    engine::Ref<RoomFeature> room;
    std::map<std::string, int64_t, std::less<>> amounts;
};
engine::Global<Purse> lastPurse;

/// The account's, or null for a currency of the room.
int32_t* OfAccount(std::string_view currency) {
    QuveloUserInfo& user = QuveloUserInfo::Instance();
    if (currency == Balance::Coin) return &user.coin;
    return currency == Balance::Vokk ? &user.vokk : nullptr;
}

std::map<std::string, int64_t, std::less<>>& OfRoom() {
    auto* room = RoomController::Find<RoomFeature>();
    // Without a room, or in another one than last time, the old amounts go before anybody reads
    // them.
    if (!room || lastPurse->room.Get() != room) *lastPurse = {};
    if (room) lastPurse->room = *room;
    return lastPurse->amounts;
}

}  // namespace

int64_t Balance::Of(std::string_view currency) {
    std::string name = engine::Text::Lower(currency);
    if (const int32_t* amount = OfAccount(name)) return *amount;
    auto& amounts = OfRoom();
    auto found = amounts.find(name);
    return found == amounts.end() ? 0 : found->second;
}

void Balance::Set(std::string_view currency, int64_t amount) {
    std::string name = engine::Text::Lower(currency);
    if (int32_t* ofAccount = OfAccount(name)) {
        constexpr int64_t most = std::numeric_limits<int32_t>::max();
        // Compared before the clamp below: 3,000,000,000 coins mark the account as outdated and
        // are kept as 2,147,483,647, and -5 is kept as 0.
        if (amount != *ofAccount) AccountSync::Outdate();
        *ofAccount = int32_t(std::clamp<int64_t>(amount, 0, most));
    } else {
        OfRoom()[name] = amount;
    }
}

}  // namespace QuveloWorld
