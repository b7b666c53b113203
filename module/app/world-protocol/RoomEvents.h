#pragma once

#include <string>

#include "module/app/world-protocol/ServiceServer.h"
#include "module/app/world-protocol/qw.pb.h"

/// What servers of rooms send. Any thread.
namespace RoomEvents {

/// Of this moment.
qwpb::DivisionEvent Event(qwpb::EventType kind, const std::string& sender = "");
/// What a movement request becomes for the others.
qwpb::DivisionEvent Moved(const std::string& sender, const qwpb::ReqMove& request);

/// Entries, arrivals and listed players describe a visitor alike.
template <typename From, typename To>
void Describe(const From& from, To& to) {
    to.set_quvelometa(from.quvelometa());
    to.set_quvelocode(from.quvelocode());
    to.set_thumbnail(from.thumbnail());
    to.set_badge(from.badge());
    to.set_isofficial(from.isofficial());
}

/// The one answer to a stream of requests.
template <typename Response>
void Close(const ResponseStream<Response>& stream) {
    stream.Send({});
    stream.Finish();
}

}  // namespace RoomEvents
