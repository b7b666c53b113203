/*
 * Keeps a room's clock and lets out what the player says. Say queues a field, one entry for each
 * field and kind, and TellWaiting passes the queue to tell at a limited pace; sent_ holds the last
 * values for SendAgain when a new line is there. Alone puts a RoomBook behind tell, so a room
 * without a gateway takes the same path.
 */
#include "module/QUVELO.Multiplay/Room.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Multiplay/RoomBook.h"

namespace QUVELO::Multiplay {

using engine::Json;

// began_ is the real time at which the room's clock stood at 0: SetTime(30) at 100 makes it 70,
// and at 105 this gives 35.
double Room::Time() const { return engine::Time::Real() - began_; }
void Room::SetTime(double now) { began_ = engine::Time::Real() - now; }

void Room::Send(const std::string& field, const Json& value) {
    // Once there are mostFields, a new field is still said but not kept for SendAgain.
    if (sent_.contains(field) || sent_.size() < RoomBook::mostFields) sent_[field] = value;
    Say("send", field, value);
}
void Room::SendAgain() {
    for (const auto& [field, value] : sent_) Say("send", field, value);
}

void Room::Say(const char* what, const std::string& field, const Json& value) {
    // The server would take it for noise, and end the line.
    if (field.size() > RoomBook::longestName || value.Text().size() > RoomBook::longestText) return;
    constexpr size_t mostWaiting = 1000;
    const bool isSent = std::string_view(what) == "send";
    const bool isTaken = !isSent && !IsEmpty(state.Root().Get(field));
    if (isTaken) return;
    const auto known = std::ranges::find_if(waiting_, [&](const Saying& each) {
        return each.field == field && std::string_view(each.what) == what;
    });
    if (known != waiting_.end()) {
        // The first claim counts.
        if (isSent) known->value = value;
        return;
    }
    if (waiting_.size() >= mostWaiting) return;
    waiting_.push_back({what, field, value});
    TellWaiting();
}

void Room::TellWaiting() {
    // Servers hear sixty in a second.
    constexpr double inASecond = 40;
    constexpr double most = 10;
    constexpr double pause = 0.05;
    const double now = engine::Time::Real();
    const double passed = now - std::exchange(counted_, now);
    // A pause of 0.05 seconds earns about two more, up to ten: with a full allowance and 14
    // waiting, ten go at once and the rest in about two more rounds.
    allowance_ = std::min(most, allowance_ + passed * inASecond);
    while (tell && !waiting_.empty() && allowance_ >= 1) {
        const Saying next = std::move(waiting_.front());
        waiting_.pop_front();
        allowance_--;
        tell(Json::Object().Set(next.what, Json::List().Add(next.field).Add(next.value)));
    }
    // Say calls this too, so an earlier timer ends before a new one starts.
    telling_.End();
    if (!waiting_.empty()) telling_ = engine::After(*this, pause, [this] { TellWaiting(); });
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
