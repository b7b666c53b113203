/*
 * Turns requests about objects into room events and also writes the outcome into stored state.
 * What a member holds, acts on or wears goes into that member's player record, while a shared
 * object goes into the info of the room the member is in.
 */
#include "module/app/world-protocol/room/Rooms.h"

#include <algorithm>

using RoomEvents::Event;

namespace {

/// What a member holds, acts on or wears; "" lets go. The field keeps it for those who come later.
const RoomFeature objects([](Rooms& rooms) {
    rooms.Relay(QWorld::AttachObject, qwpb::ET_SetAttachObject, [](auto& member, auto& q, auto& e) {
        member.player.set_attachobject(q.objectid());
        e.set_attachobjectid(q.objectid());
    });
    rooms.Relay(QWorld::ActionObject, qwpb::ET_SetActionObject, [](auto& member, auto& q, auto& e) {
        member.player.set_actionobject(q.objectid());
        e.set_actionobjectid(q.objectid());
    });
    rooms.Relay(QWorld::OccupyMannequin, qwpb::ET_Mannequin, [](auto& member, auto& q, auto& e) {
        member.player.set_mannequin(q.mannequin());
        e.set_mannequin(q.mannequin());
    });
    // Each field that a relay above stores needs its line here, or the old value would survive the
    // reset.
    rooms.OnReset([](Rooms::Member& member) {
        member.player.clear_attachobject();
        member.player.clear_actionobject();
        member.player.clear_mannequin();
    });
});

void Remember(qwcommonpb::RoomInfo& room, const qwcommonpb::SharedObject& object) {
    // The limit holds back new ids alone. With 10,000 objects listed, a known id is still
    // replaced, while a new one is left out without the caller being told.
    constexpr int mostObjects = 10'000;
    auto& list = *room.mutable_sharedobject();
    // The object id is the key, so a repeated id overwrites its entry whole, expiry included, and
    // the list doesn't grow.
    auto known = std::ranges::find(list, object.objectid(), &qwcommonpb::SharedObject::objectid);
    if (known != list.end()) {
        *known = object;
    } else if (list.size() < mostObjects) {
        *list.Add() = object;
    }
}

const RoomFeature sharedObjects([](Rooms& rooms) {
    rooms.Relay(QWorld::SetSharedObject, qwpb::ET_SharedObject,
                [&rooms](auto& member, auto& q, auto& e) {
                    qwcommonpb::SharedObject& object = *e.mutable_sharedobject();
                    object.set_userid(e.sender());
                    object.set_objectid(q.objectid());
                    object.set_objectstate(q.objectstate());
                    object.set_nextobjectstate(q.nextobjectstate());
                    object.set_type(q.type());
                    // The request gives a duration and the event a point in time: with a ts of
                    // 1000 and an expiretime of 30, the object gets 1030. Zero or less leaves the
                    // field unset.
                    if (q.expiretime() > 0) object.set_expiretime(e.ts() + q.expiretime());
                    Remember(rooms.Of(member).info, object);
                });
});

}  // namespace
