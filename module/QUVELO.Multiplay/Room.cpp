#include "module/QUVELO.Multiplay/Room.h"

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "module/QUVELO.Multiplay/RoomBook.h"

namespace QUVELO::Multiplay {

using engine::Json;

double Room::Time() const { return engine::Time::Real() - began_; }
void Room::SetTime(double now) { began_ = engine::Time::Real() - now; }

void Room::Tell(const char* what, const std::string& field, const Json& value) {
    if (tell) tell(Json::Object().Set(what, Json::List().Add(field).Add(value)));
}

engine::Shared<Room> Room::Alone(const Json& who) {
    auto room = engine::Make<Room>();
    auto book = std::make_shared<RoomBook>();
    room->player = book->Join(who).value_or(0);
    room->SetTime(0);
    (void)room->state.Decode(book->TakeChanges());
    // As over a line: what is said changes the state later, not in the call.
    room->tell = [book, self = engine::Ref(*room)](const Json& message) {
        book->Hear(self->player, message);
        engine::Post([book, self] {
            const auto changes = book->TakeChanges();
            if (!self || changes.empty()) return;
            const auto decoded = self->state.Decode(changes);
            if (!decoded) engine::Log::Error("a room's own changes: " + decoded.Error().text);
        });
    };
    return room;
}

}  // namespace QUVELO::Multiplay
