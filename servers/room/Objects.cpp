/*
 * Keeps what members hold, act on or wear, and the state of objects that a room shares. Setting a
 * shared object stores it in the room's info first and then tells the room; a timed one also
 * starts a timer that moves it on to its next state. The timer isn't cancelled when the object is
 * set anew, but compares expiry times when it fires and leaves a changed object alone.
 */
#include "module/app/world-protocol/ServerCodes.h"
#include "servers/room/Rooms.h"

#include <algorithm>

using RoomEvents::Event;

namespace {

/// What a member holds, acts on or wears; "" lets go. The field keeps it for those who come later.
const ServerFeature objects([](Rooms& rooms) {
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
    rooms.OnReset([](Rooms::Member& member) {
        member.player.clear_attachobject();
        member.player.clear_actionobject();
        member.player.clear_mannequin();
    });
});

using qwcommonpb::SharedObject;

SharedObject* Find(qwcommonpb::RoomInfo& room, const std::string& id) {
    auto& list = *room.mutable_sharedobject();
    auto known = std::ranges::find(list, id, &SharedObject::objectid);
    return known == list.end() ? nullptr : &*known;
}

/// False when the room keeps as much as it can already.
bool Remember(qwcommonpb::RoomInfo& room, const SharedObject& object) {
    constexpr int mostObjects = 10'000;
    // The new object counts in full even when it replaces a known one.
    if (room.ByteSizeLong() + object.ByteSizeLong() > Rooms::mostKept) return false;
    if (SharedObject* known = Find(room, object.objectid())) {
        *known = object;
    } else if (room.sharedobject_size() < mostObjects) {
        *room.add_sharedobject() = object;
    }
    return true;
}

/// Its time has come, unless somebody has changed it since.
void TakeNextState(Rooms& rooms, const std::string& room, const SharedObject& ending) {
    // The room is known by its name here, as it may have gone since the timer was set.
    if (!rooms.All().contains(room)) return;
    SharedObject* object = Find(rooms.Named(room).info, ending.objectid());
    // An object set at 1000 for 60 seconds expires at 1060. If it gets another state for 60
    // seconds at 1030, it expires at 1090, so the first timer finds a different time and does
    // nothing.
    if (!object || object->expiretime() != ending.expiretime()) return;
    object->set_objectstate(ending.nextobjectstate());
    object->clear_nextobjectstate();
    object->clear_expiretime();
    object->set_type(qwcommonpb::WO_ChangeableObject);
    qwpb::DivisionEvent event = Event(qwpb::ET_SharedObject);
    *event.mutable_sharedobject() = *object;
    rooms.TellRoom(room, event);
}

const ServerFeature sharedObjects([](Rooms& rooms) {
    rooms.On(QWorld::SetSharedObject, [&rooms](Rooms::Member& member, const auto& q) {
        using Answer = Rooms::Result<qwpb::ResSetSharedObject>;
        constexpr double longest = 24 * 60 * 60;
        qwcommonpb::RoomInfo& room = rooms.Of(member).info;
        // A time of 0 or less, or above 86400 seconds, is no error: the object is then set without
        // an expiry.
        bool isTimed = q.type() == qwcommonpb::WO_TimeLimitObject && q.expiretime() > 0 &&
                       q.expiretime() <= longest;
        const SharedObject* known = Find(room, q.objectid());
        // While its time runs, an object refuses the same state again, but a different state
        // replaces it.
        if (isTimed && known && known->expiretime() > 0 &&
            known->objectstate() == q.objectstate()) {
            return Answer(engine::Error{ServerCodes::alreadyOn, engine::RpcStatus::Unknown});
        }
        qwpb::DivisionEvent event = Event(qwpb::ET_SharedObject, member.account);
        SharedObject& object = *event.mutable_sharedobject();
        object.set_userid(member.account);
        object.set_objectid(q.objectid());
        object.set_objectstate(q.objectstate());
        object.set_type(q.type());
        if (isTimed) {
            object.set_nextobjectstate(q.nextobjectstate());
            // The request has a duration, the object a point in time counted from the event's own.
            object.set_expiretime(event.ts() + q.expiretime());
        }
        if (!Remember(room, object))
            return Answer(engine::Error{"no space", engine::RpcStatus::ResourceExhausted});
        if (isTimed) {
            // The lambda copies object, which is part of an event that ends with this call.
            rooms.After(q.expiretime(),
                        [&rooms, id = member.room, object] { TakeNextState(rooms, id, object); });
        }
        rooms.Tell(event);
        return Answer(qwpb::ResSetSharedObject());
    });
});

}  // namespace
