/*
 * Lets a member use up an item or buy a package of them for coins. Both handlers change what he
 * has through Give and Pay and answer with what these return; using an item is giving minus one of
 * it.
 */
#include "servers/room/Purse.h"

namespace {

/// What is sold together, and what it costs.
struct Package {
    const char* id;
    const char* item;
    int32_t count;
    int64_t coins;
};
constexpr Package packages[] = {{"package_bubbles", "item_bubbles", 5, 150},
                                {"package_jumps", "item_superjump", 3, 90}};

const ServerFeature items([](Rooms& rooms) {
    rooms.On(QWorld::UseItem, [](Rooms::Member& member, const qwpb::ReqUseItem& request) {
        qwpb::ResUseItem response;
        *response.mutable_item() = Give(member, request.item(), -1);
        return response;
    });
    rooms.On(QWorld::BuyPackageItem,
             [](Rooms::Member& member,
                const qwpb::ReqBuyPackageItem& request) -> Rooms::Result<qwpb::ResBuyPackageItem> {
                 const Package* package =
                     std::ranges::find(packages, request.productid(), &Package::id);
                 // The test for the end comes first, as an unknown product has no price to read.
                 // With 149 coins the bubbles at 150 are refused, with 150 they are sold.
                 bool canPay = package != std::end(packages) &&
                               member.user->Note<Purse>().coins >= package->coins;
                 if (!canPay) return engine::Error{"30000", engine::RpcStatus::Unknown};
                 qwpb::ResBuyPackageItem response;
                 *response.mutable_cash() = Pay(member, "coin", -package->coins);
                 *response.mutable_item() = Give(member, package->item, package->count);
                 return response;
             });
});

}  // namespace
