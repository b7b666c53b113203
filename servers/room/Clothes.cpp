/*
 * Keeps what members try on and freeze as one entry for each category in their player record, and
 * tells the room of each change. Worn finds or adds the entry, the handlers change it in place,
 * and the event carries a copy of the whole entry.
 */
#include <algorithm>

#include "servers/room/Rooms.h"

namespace {

/// What a member tries on, by category; the list in `player` keeps it for those who come later.
qwpb::Decoration& Worn(Rooms::Member& member, const std::string& category) {
    auto& worn = *member.player.mutable_decorations();
    auto known = std::ranges::find(worn, category, &qwpb::Decoration::category);
    if (known != worn.end()) return *known;
    constexpr int most = 100;
    // Bounds how far requests with ever new categories can make the record grow. Known categories
    // have returned above and still work at the limit.
    if (worn.size() >= most) throw std::runtime_error("nobody wears so much");
    qwpb::Decoration& added = *worn.Add();
    added.set_category(category);
    return added;
}

const ServerFeature clothes([](Rooms& rooms) {
    rooms.On(QWorld::Decorate, [&rooms](Rooms::Member& member, const auto& request) {
        qwpb::DivisionEvent event = RoomEvents::Event(
            request.equip() ? qwpb::ET_Decorate : qwpb::ET_RemoveDecoration, member.account);
        qwpb::Decoration& worn = Worn(member, request.category());
        // Taking something off empties the entry but doesn't remove it, so what is frozen in that
        // category stays.
        worn.set_item(request.equip() ? request.item() : "");
        worn.set_itemtime(request.equip() ? event.ts() : 0);
        *event.mutable_decoration() = worn;
        rooms.Tell(event);
        return qwpb::ResDecorate();
    });
    auto freeze = [&rooms](Rooms::Member& member, qwpb::Decoration& worn) {
        qwpb::DivisionEvent event = RoomEvents::Event(qwpb::ET_FreezeDeco, member.account);
        // Freezes whatever the entry holds at this moment; a later change of the item leaves it
        // alone.
        worn.set_freeze(worn.item());
        worn.set_freezetime(event.ts());
        *event.mutable_decoration() = worn;
        rooms.Tell(event);
    };
    rooms.On(QWorld::FreezeDeco, [freeze](Rooms::Member& member, const auto& request) {
        freeze(member, Worn(member, request.category()));
        return qwpb::ResFreezeDeco();
    });
    rooms.On(QWorld::DecorateAndFreeze, [freeze](Rooms::Member& member, const auto& request) {
        qwpb::Decoration& worn = Worn(member, request.category());
        // Has to come before freezing, which copies the item from the entry.
        worn.set_item(request.item());
        freeze(member, worn);
        return qwpb::ResDecorateAndFreeze();
    });
    rooms.OnReset([](Rooms::Member& member) {
        // Only the tried items go; the frozen ones remain.
        for (qwpb::Decoration& worn : *member.player.mutable_decorations()) {
            worn.clear_item();
            worn.clear_itemtime();
        }
    });
});

}  // namespace
