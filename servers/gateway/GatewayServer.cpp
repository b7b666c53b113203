#include "servers/gateway/GatewayServer.h"

#include "engine/base/Random.h"
#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/net/Url.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Multiplay/GatewayFrame.h"

using engine::Json;
using QUVELO::Multiplay::RoomBook;
namespace Frame = QUVELO::Multiplay::GatewayFrame;

namespace {

constexpr size_t longestName = 100;
constexpr size_t mostRooms = 1000;
/// Beyond these in a second, what somebody says is left out.
constexpr int mostMessages = 60;

}  // namespace

struct GatewayServer::Client {
    uint32_t id = 0;
    std::unique_ptr<engine::WebSocket> socket;
    /// The room's name and the seat in it, once it was taken.
    std::string room;
    std::string session;
    double second = 0;
    int messages = 0;

    void Tell(const Json& message) const { socket->Send(Frame::Write(message)); }
    bool IsTooLoud() {
        const double now = std::floor(engine::Time::Real());
        if (std::exchange(second, now) != now) messages = 0;
        return ++messages > mostMessages;
    }
};

struct GatewayServer::Room {
    struct Seat {
        int32_t player = 0;
        /// 0: their line has broken.
        uint32_t client = 0;
        double lost = 0;
    };
    RoomBook book;
    std::map<std::string, Seat> seats;
    double began = engine::Time::Real();
};

GatewayServer::GatewayServer(int port)
    : listener_(std::make_unique<engine::WebSocketListener>(
          [this](std::unique_ptr<engine::WebSocket> socket) { Welcome(std::move(socket)); },
          port)) {}

GatewayServer::~GatewayServer() = default;

std::string GatewayServer::Address() const {
    return "ws://127.0.0.1:" + std::to_string(listener_->Port());
}

void GatewayServer::CutLines() {
    std::vector<uint32_t> all;
    for (const auto& [id, client] : clients_) all.push_back(id);
    for (const uint32_t id : all) Lose(*clients_[id]);
}

void GatewayServer::Welcome(std::unique_ptr<engine::WebSocket> socket) {
    auto client = std::make_unique<Client>();
    client->id = ++lastClient_;
    client->socket = std::move(socket);
    Client& made = *client;
    clients_[made.id] = std::move(client);
    made.socket->received = [this, &made](const std::string& frame) {
        const auto message = Frame::Read(frame);
        if (message && !made.IsTooLoud()) Hear(made, *message);
    };
    made.socket->ended = [this, &made](const std::string&) { Lose(made); };
}

void GatewayServer::Hear(Client& client, const Json& message) {
    if (message.Has("path")) return Reserve(client, message);
    if (message.Has("take")) return Enter(client, message["take"].AsText());
    const auto room = rooms_.find(client.room);
    if (room == rooms_.end()) return;
    room->second->book.Hear(room->second->seats[client.session].player, message);
    TellAll(*room->second);
}

void GatewayServer::Reserve(Client& client, const Json& message) {
    constexpr std::string_view method = "/matchmake/joinById/";
    const auto fail = [&](const char* why) { client.Tell(Json::Object().Set("error", why)); };
    const std::string path = message["path"].AsText();
    if (!path.starts_with(method)) return fail("there is no such method");
    const std::string name = engine::Url::Unescape(path.substr(method.size()));
    if (name.empty() || name.size() > longestName) return fail("there is no such room");

    const std::string known = message["body"]["sessionId"].AsText();
    auto room = rooms_.find(name);
    if (!known.empty()) {
        if (room == rooms_.end() || !room->second->seats.contains(known))
            return fail("the seat is gone");
        return client.Tell(
            Json::Object().Set("seat", Json::Object().Set("sessionId", known).Set("roomId", name)));
    }
    if (room == rooms_.end()) {
        if (rooms_.size() >= mostRooms) return fail("there are too many rooms");
        room = rooms_.emplace(name, std::make_unique<Room>()).first;
    }
    const auto player = room->second->book.Join(message["body"]);
    if (!player) return fail("the room is full");
    const std::string session = engine::Random::Id();
    room->second->seats[session] = {.player = *player, .lost = engine::Time::Real()};
    engine::After(scope_, patience, [this, session] { Leave(session); });
    client.Tell(
        Json::Object().Set("seat", Json::Object().Set("sessionId", session).Set("roomId", name)));
}

void GatewayServer::Enter(Client& client, const std::string& session) {
    for (auto& [name, room] : rooms_) {
        const auto found = room->seats.find(session);
        if (found == room->seats.end()) continue;
        Room::Seat& seat = found->second;
        // The line that broke may not know it yet.
        if (const auto former = clients_.find(seat.client); former != clients_.end())
            Lose(*former->second);
        room->book.SetHere(seat.player, true);
        TellAll(*room);
        seat.client = client.id;
        client.room = name;
        client.session = session;
        return client.Tell(Json::Object()
                               .Set("room", Json::Object()
                                                .Set("id", name)
                                                .Set("name", name)
                                                .Set("sessionId", session)
                                                .Set("player", seat.player)
                                                .Set("time", engine::Time::Real() - room->began))
                               .Set("whole", ToJson(room->book.Whole())));
    }
    client.Tell(Json::Object().Set("error", "the seat is gone"));
}

void GatewayServer::Lose(Client& client) {
    const auto room = rooms_.find(client.room);
    const std::string session = client.session;
    // Its socket may be calling just now.
    engine::Post([gone = std::shared_ptr<Client>(std::move(clients_[client.id]))] {});
    clients_.erase(client.id);
    if (room == rooms_.end()) return;
    Room::Seat& seat = room->second->seats[session];
    seat.client = 0;
    seat.lost = engine::Time::Real();
    room->second->book.SetHere(seat.player, false);
    TellAll(*room->second);
    engine::After(scope_, patience, [this, session] { Leave(session); });
}

/// Unless they have come back, or were lost again since.
void GatewayServer::Leave(const std::string& session) {
    for (auto& [name, room] : rooms_) {
        const auto seat = room->seats.find(session);
        if (seat == room->seats.end()) continue;
        constexpr double almost = patience - 1;
        if (seat->second.client != 0 || engine::Time::Real() - seat->second.lost < almost) return;
        room->book.Leave(seat->second.player);
        room->seats.erase(seat);
        TellAll(*room);
        if (room->seats.empty()) rooms_.erase(std::string(name));
        return;
    }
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
