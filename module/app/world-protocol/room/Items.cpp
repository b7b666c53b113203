#include "module/app/world-protocol/room/Rooms.h"

#include <algorithm>

namespace {

/// So many of each item everybody has at first.
struct Bag {
    static constexpr int32_t full = 10;
    static constexpr size_t mostKinds = 1000;
    std::map<std::string, int32_t> used;
};

const RoomFeature items([](Rooms& rooms) {
    rooms.On(QWorld::UseItem, [](Rooms::Member& member, const qwpb::ReqUseItem& request) {
        auto& used = member.Note<Bag>().used;
        qwpb::ResUseItem response;
        qwpb::InventoryItem& item = *response.mutable_item();
        item.mutable_changed()->set_item(request.item());
        item.mutable_changed()->set_count(-1);
        bool isKept = used.size() < Bag::mostKinds || used.contains(request.item());
        item.set_count(isKept ? std::max(0, Bag::full - ++used[request.item()]) : 0);
        return response;
    });
});

}  // namespace
