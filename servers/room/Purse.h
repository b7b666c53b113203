#pragma once

#include <algorithm>
#include <string>

#include "servers/room/Rooms.h"

/// What a user owns: every feature that gives or takes something changes this.
struct Purse {
    int64_t coins = 500;
    int64_t vokk = 20;

    /// So many of an item everybody has at first, as the shells of `ann.jsonl` and `bob.jsonl` say.
    static int32_t AtFirst(const std::string& item) {
        if (item == "QW_ITEM_PASTEBAIT" || item == "QW_ITEM_WORMBAIT") return 20;
        return item == "QW_ITEM_LUREBAIT" ? 0 : 10;
    }
    static constexpr size_t mostKinds = 1000;
    /// More or less than at first.
    std::map<std::string, int32_t> items;

    int32_t CountOf(const std::string& item) const {
        auto changed = items.find(item);
        return std::max(0, AtFirst(item) + (changed == items.end() ? 0 : changed->second));
    }
    int32_t Give(const std::string& item, int32_t count) {
        if (items.size() < mostKinds || items.contains(item)) {
            items[item] = CountOf(item) + count - AtFirst(item);
        }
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
