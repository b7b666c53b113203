/*
 * Answers the calls for using an item and for buying a package. Both work on the `Bag` noted for
 * the member: use raises an item's `used` count, while a purchase lowers it and takes coins. What
 * is left isn't stored but worked out as `full` minus `used`, so an untouched item needs no entry.
 */
#include "module/app/world-protocol/room/Rooms.h"

#include <algorithm>

namespace {

/// So many of each item everybody has at first.
struct Bag {
    static constexpr int32_t full = 10;
    // Item names come from requests, so without a bound the map would grow with each new name.
    static constexpr size_t mostKinds = 1000;
    // Goes below zero when more is bought than used: after 5 bought and none used it is -5, and 10
    // + 5 = 15 are left.
    std::map<std::string, int32_t> used;
    int64_t coins = 500;
};

/// What is sold together, and what it costs.
struct Package {
    const char* id;
    const char* item;
    int32_t count;
    int64_t coins;
};
// The 500 coins pay for three packages of bubbles, and the 50 left then buy neither package.
constexpr Package packages[] = {{"package_bubbles", "item_bubbles", 5, 150},
                                {"package_jumps", "item_superjump", 3, 90}};

int32_t CountOf(Bag& bag, const std::string& item) {
    return std::max(0, Bag::full - bag.used[item]);
}

const RoomFeature items([](Rooms& rooms) {
    rooms.On(QWorld::UseItem, [](Rooms::Member& member, const qwpb::ReqUseItem& request) {
        auto& used = member.Note<Bag>().used;
        qwpb::ResUseItem response;
        qwpb::InventoryItem& item = *response.mutable_item();
        item.mutable_changed()->set_item(request.item());
        item.mutable_changed()->set_count(-1);
        bool isKept = used.size() < Bag::mostKinds || used.contains(request.item());
        // Counts the use first, so the first one leaves 10 - 1 = 9. Once the map is full, a new
        // name isn't noted and its count is 0.
        item.set_count(isKept ? std::max(0, Bag::full - ++used[request.item()]) : 0);
        return response;
    });
    rooms.On(QWorld::BuyPackageItem,
             [](Rooms::Member& member,
                const qwpb::ReqBuyPackageItem& request) -> Rooms::Result<qwpb::ResBuyPackageItem> {
                 const Package* package =
                     std::ranges::find(packages, request.productid(), &Package::id);
                 Bag& bag = member.Note<Bag>();
                 // The end must be tested first, since it has no price to read. Nothing has been
                 // changed yet, so a refused purchase costs nothing, and the coins can't fall
                 // below zero.
                 if (package == std::end(packages) || bag.coins < package->coins) {
                     return engine::Error{"30000", engine::RpcStatus::Unknown};
                 }
                 bag.coins -= package->coins;
                 bag.used[package->item] -= package->count;
                 qwpb::ResBuyPackageItem response;
                 response.mutable_cash()->set_cashid("coin");
                 response.mutable_cash()->set_changedcash(-package->coins);
                 response.mutable_cash()->set_cash(bag.coins);
                 response.mutable_item()->mutable_changed()->set_item(package->item);
                 response.mutable_item()->mutable_changed()->set_count(package->count);
                 response.mutable_item()->set_count(CountOf(bag, package->item));
                 return response;
             });
});

}  // namespace
