#pragma once

#include <algorithm>
#include <string>

#include "servers/room/Rooms.h"

/// What a user owns: every feature that gives or takes something changes this.
struct Purse {
    int64_t coins = 500;
    int64_t vokk = 20;

    static constexpr size_t mostKinds = 1000;
    /// At first what the shells of `ann.jsonl`, `bob.jsonl` and the host's menu say.
    std::map<std::string, int32_t> items{{"QW_ITEM_PASTEBAIT", 20}, {"QW_ITEM_WORMBAIT", 20},
                                         {"item_bubbles", 10},      {"item_superjump", 10},
                                         {"item_giant", 10},        {"item_rocket", 10},
                                         {"item_parachute", 10},    {"item_balloon", 10}};

    int32_t CountOf(const std::string& item) const {
        auto owned = items.find(item);
        return owned == items.end() ? 0 : owned->second;
    }
    int32_t Give(const std::string& item, int32_t count) {
        if (items.size() < mostKinds || items.contains(item))
            items[item] = std::max(0, CountOf(item) + count);
        return CountOf(item);
    }
};

/// Below 0: it is paid. The caller has looked whether there is enough.
inline qwpb::CashItem Pay(const Rooms::Member& member, const std::string& currency,
                          int64_t amount) {
    Purse& purse = member.user->Note<Purse>();
    int64_t& balance = currency == "vokk" ? purse.vokk : purse.coins;
    balance += amount;
    qwpb::CashItem cash;
    cash.set_cashid(currency);
    cash.set_cash(balance);
    cash.set_changedcash(amount);
    return cash;
}

inline qwpb::InventoryItem Give(const Rooms::Member& member, const std::string& item,
                                int32_t count) {
    qwpb::InventoryItem given;
    given.mutable_changed()->set_item(item);
    given.mutable_changed()->set_count(count);
    given.set_count(member.user->Note<Purse>().Give(item, count));
    return given;
}
