#include "servers/gateway/GatewayServer.h"

#include <algorithm>

#include "engine/base/Random.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/net/Url.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Multiplay/Gateway.h"
#include "module/QUVELO.Multiplay/GatewayFrame.h"

using engine::Json;
using QUVELO::Multiplay::RoomBook;
namespace Frame = QUVELO::Multiplay::GatewayFrame;

namespace {

/// Of a room, in 16-bit units, as its players' clients count.
constexpr size_t longestName = 100;
/// Beyond these in a second, what somebody says is left out. Who goes on like that for so many seconds is cut.
constexpr int mostMessages = 60;
constexpr int mostLoudSeconds = 5;
/// What players have to say is shorter. A longer message ends its line.
constexpr size_t longestMessage = 4 << 10;
/// Who they are is told before they have a seat: their login and their picture's address may be long.
constexpr size_t longestEntry = 32 << 10;

}  // namespace

struct GatewayServer::Client {
    uint32_t id = 0;
    std::unique_ptr<engine::WebSocket> socket;
    /// The room's name and the seat in it, once it was kept for them or taken.
    std::string room;
    std::string session;
    double second = 0;
    int messages = 0;
    /// One after the other.
    int loudSeconds = 0;

    void Tell(const Json& message) const { socket->Send(Frame::Write(message)); }
    /// Counts a message.
    bool IsTooLoud() {
        const double now = std::floor(engine::Time::Real());
        if (std::exchange(second, now) != now) {
            loudSeconds = messages > mostMessages ? loudSeconds + 1 : 0;
            messages = 0;
        }
        return ++messages > mostMessages;
    }
};

struct GatewayServer::Room {
    struct Seat {
        int32_t player = 0;
        /// Who sits there. Nobody does when this one is gone, or never took it.
        uint32_t client = 0;
        double lost = 0;
    };
    RoomBook book;
    std::map<std::string, Seat> seats;
    double began = engine::Time::Real();
};

GatewayServer::GatewayServer(int port, size_t mostRooms)
    : mostRooms_(mostRooms),
      listener_(std::make_unique<engine::WebSocketListener>(
          [this](std::unique_ptr<engine::WebSocket> socket) { Welcome(std::move(socket)); },
          port)) {}

GatewayServer::~GatewayServer() = default;

std::string GatewayServer::Address() const {
    return "ws://127.0.0.1:" + std::to_string(listener_->Port());
}

void GatewayServer::CutLines() {
    std::vector<uint32_t> all;
    for (const auto& [id, client] : clients_) all.push_back(id);
    for (const uint32_t id : all) Lose(*clients_.at(id));
}

void GatewayServer::Welcome(std::unique_ptr<engine::WebSocket> socket) {
    auto client = std::make_unique<Client>();
    client->id = ++lastClient_;
    client->socket = std::move(socket);
    Client& made = *client;
    clients_[made.id] = std::move(client);
    // Counted before it is read: reading costs more.
    made.socket->received = [this, &made](const std::string& frame) {
        const bool isTooLoud = made.IsTooLoud();
        const size_t longest = made.session.empty() ? longestEntry : longestMessage;
        if (frame.size() > longest || made.loudSeconds >= mostLoudSeconds) return Lose(made);
        if (isTooLoud) return;
        if (const auto message = Frame::Read(frame)) Hear(made, *message);
    };
    made.socket->ended = [this, &made](const std::string&) { Lose(made); };
}

void GatewayServer::Hear(Client& client, const Json& message) {
    if (message.Has("path")) return Reserve(client, message);
    if (message.Has("take")) return Enter(client, message["take"].AsText());
    const auto room = rooms_.find(client.room);
    if (room == rooms_.end()) return;
    const auto seat = room->second->seats.find(client.session);
    if (seat == room->second->seats.end() || seat->second.client != client.id) return;
    room->second->book.Hear(seat->second.player, message);
    TellAll(*room->second);
}

void GatewayServer::Reserve(Client& client, const Json& message) {
    constexpr std::string_view method = "/matchmake/joinById/";
    const auto fail = [&](std::string_view why) { client.Tell(Json::Object().Set("error", why)); };
    const std::string path = message["path"].AsText();
    if (!path.starts_with(method)) return fail("there is no such method");
    const std::string name = engine::Url::Unescape(path.substr(method.size()));
    if (name.empty() || engine::Text::Units(name) > longestName)
        return fail("there is no such room");

    const std::string known = message["body"]["sessionId"].AsText();
    auto room = rooms_.find(name);
    if (room != rooms_.end() && room->second->seats.contains(known)) {
        // It is kept as long as a new one.
        room->second->seats[known].lost = engine::Time::Real();
        LeaveLater(known);
        return client.Tell(
            Json::Object().Set("seat", Json::Object().Set("sessionId", known).Set("roomId", name)));
    }
    // Somebody new, but for those who only want to go on.
    if (!known.empty() && !message["body"].Has("name")) return fail("the seat is gone");
    GiveBack(client);
    room = rooms_.find(name);
    if (room == rooms_.end()) {
        if (rooms_.size() >= mostRooms_ && !ForgetEmptyRoom())
            return fail("there are too many rooms");
        room = rooms_.emplace(name, std::make_unique<Room>()).first;
    }
    const auto player = room->second->book.Join(message["body"]);
    if (!player) return fail(QUVELO::Multiplay::Gateway::roomIsFull);
    const std::string session = engine::Random::Id();
    room->second->seats[session] = {.player = *player, .lost = engine::Time::Real()};
    client.room = name;
    client.session = session;
    LeaveLater(session);
    client.Tell(
        Json::Object().Set("seat", Json::Object().Set("sessionId", session).Set("roomId", name)));
}

void GatewayServer::Enter(Client& client, const std::string& session) {
    const auto found = RoomOf(session);
    if (found == rooms_.end()) return client.Tell(Json::Object().Set("error", "the seat is gone"));
    if (client.session != session) GiveBack(client);
    auto& [name, room] = *found;
    Room::Seat& seat = room->seats.at(session);
    // The line that broke may not know it yet.
    const auto former = clients_.find(seat.client);
    if (former != clients_.end() && seat.client != client.id) Lose(*former->second);
    room->book.SetHere(seat.player, true);
    TellAll(*room);
    seat.client = client.id;
    client.room = name;
    client.session = session;
    client.Tell(Json::Object()
                    .Set("room", Json::Object()
                                     .Set("id", name)
                                     .Set("name", name)
                                     .Set("sessionId", session)
                                     .Set("player", seat.player)
                                     .Set("time", engine::Time::Real() - room->began))
                    .Set("whole", ToJson(room->book.Whole())));
}

/// One in which nobody has sat down yet: the first who asked for it has had the most time.
bool GatewayServer::ForgetEmptyRoom() {
    const auto isEmpty = [](const auto& room) {
        return std::ranges::all_of(room.second->seats,
                                   [](const auto& seat) { return seat.second.client == 0; });
    };
    auto first = rooms_.end();
    for (auto room = rooms_.begin(); room != rooms_.end(); ++room) {
        const bool isEarlier = first == rooms_.end() || room->second->began < first->second->began;
        if (isEarlier && isEmpty(*room)) first = room;
    }
    if (first == rooms_.end()) return false;
    rooms_.erase(first);
    return true;
}

void GatewayServer::GiveBack(Client& client) {
    const std::string session = std::exchange(client.session, {});
    const auto room = RoomOf(session);
    if (room == rooms_.end()) return;
    const uint32_t sitting = room->second->seats.at(session).client;
    if (sitting == client.id || !clients_.contains(sitting)) Leave(session);
}

void GatewayServer::Lose(Client& client) {
    const auto found = clients_.find(client.id);
    if (found == clients_.end()) return;
    // Its socket may be calling just now, and what it has heard may wait in this frame.
    const std::shared_ptr<Client> gone = std::move(found->second);
    clients_.erase(found);
    gone->socket->received = nullptr;
    gone->socket->ended = nullptr;
    engine::Post([gone] {});
    const auto room = rooms_.find(gone->room);
    if (room == rooms_.end() || !room->second->seats.contains(gone->session)) return;
    Room::Seat& seat = room->second->seats[gone->session];
    if (seat.client != gone->id) return;
    seat.lost = engine::Time::Real();
    room->second->book.SetHere(seat.player, false);
    TellAll(*room->second);
    LeaveLater(gone->session);
}

void GatewayServer::LeaveLater(const std::string& session) {
    engine::After(scope_, patience, [this, session] {
        const auto room = RoomOf(session);
        if (room == rooms_.end()) return;
        // They may have come back, or were lost again since.
        constexpr double almost = patience - 1;
        const Room::Seat& seat = room->second->seats.at(session);
        const bool isLost = !clients_.contains(seat.client);
        if (isLost && engine::Time::Real() - seat.lost >= almost) Leave(session);
    });
}

void GatewayServer::Leave(const std::string& session) {
    const auto room = RoomOf(session);
    if (room == rooms_.end()) return;
    const auto seat = room->second->seats.find(session);
    room->second->book.Leave(seat->second.player);
    room->second->seats.erase(seat);
    TellAll(*room->second);
    if (room->second->seats.empty()) rooms_.erase(room);
}

GatewayServer::Rooms::iterator GatewayServer::RoomOf(const std::string& session) {
    return std::ranges::find_if(
        rooms_, [&](const auto& room) { return room.second->seats.contains(session); });
}

void GatewayServer::TellAll(Room& room) {
    const auto changes = room.book.TakeChanges();
    if (changes.empty()) return;
    const Json message = Json::Object().Set("changes", ToJson(changes));
    for (const auto& [session, seat] : room.seats) {
        const auto client = clients_.find(seat.client);
        if (client != clients_.end()) client->second->Tell(message);
    }
}
