#include <cstdio>
#include <iostream>
#include <optional>
#include <string>

#include "engine/base/Text.h"
#include "engine/net/Url.h"
#include "servers/program/Program.h"
#include "servers/room/Company.h"
#include "servers/room/RoomServer.h"
#include "servers/room/Rooms.h"
#include "servers/service/Service.h"
#include "servers/troubles/Orders.h"

namespace {

std::string TitleOf(const std::string& map) {
    if (map == "map/Game_Jump") return "Jump tower";
    if (map == "map/Game_JumpTraining") return "Jump practice";
    if (map == "map/AnimalRescue_001") return "Animal rescue";
    return map.substr(map.find('/') + 1);
}

/// Today and for a month.
void AddEvent(qwcommonpb::RoomInfo& room) {
    std::string_view event = room.mapcode() == "map/Playground"  ? "event_park"
                             : room.mapcode() == "map/Game_Jump" ? "event_tower"
                                                                 : "";
    if (event.empty()) return;
    double now = Rooms::Now();
    constexpr double month = 30 * Rooms::day;
    qwcommonpb::Event& planned = *room.add_eventlist();
    planned.set_eventid(std::string(event));
    planned.set_mapresid(room.mapcode());
    planned.set_startevent(now);
    planned.set_rewardgetstart(now);
    planned.set_endevent(now + month);
    planned.set_rewardgetend(now + month);
}

/// Whoever follows a link into a room comes to the playground, or to the map that the room is named after.
const ServerFeature maps([](Rooms& rooms) {
    rooms.describe = [](qwcommonpb::RoomInfo& room) {
        constexpr int places = 30;
        room.set_mapcode(room.id().starts_with("map/") ? room.id() : "map/Playground");
        room.set_title(TitleOf(room.mapcode()));
        room.set_maptype(qwcommonpb::MapType_Enum_Official);
        room.set_maxusercount(places);
        constexpr int placesToWatch = 5;
        room.set_enablespectator(true);
        room.set_maxspectatorcount(placesToWatch);
        AddEvent(room);
    };
});

/// At the service that all know who come.
std::string faces;

/// Phones show no pictures of services that they don't know, and each user's lies on their own phone's.
const ServerFeature faceOfUsers([](Rooms& rooms) {
    rooms.OnComing([](Rooms::Member& member) {
        const auto own = engine::Url::Parse(member.player.thumbnail());
        member.player.set_thumbnail(
            faces + (own ? std::to_string(own->Port()) + own->Path() : member.account));
    });
});

/// Null until the friends are there.
Company* company = nullptr;

const ServerFeature visits([](Rooms& rooms) {
    rooms.OnEntered([&rooms](const Rooms::Member& member) {
        // There is nothing to be seen in the lobby.
        if (rooms.Of(member).info.type() == qwcommonpb::Lobby) return;
        engine::Post([account = member.account, room = member.room] {
            if (company) company->Join(account, room);
        });
    });
});

}  // namespace

// A game server on this machine, in which hosts meet: `room-server [PORT]`, and the service that leads to it one port
// above. Two friends keep users company, unless "alone" follows. docs/rooms.md tells how to enter it.
int main(int count, char** arguments) {
    constexpr int usualPort = 50052;
    auto port = count > 1 ? engine::Text::Read<int32_t>(arguments[1]) : usualPort;
    bool isAlone = count > 2 && std::string_view(arguments[2]) == "alone";
    if (!port || count > (isAlone ? 3 : 2)) {
        std::fputs("usage: room-server [PORT [alone]]\n", stderr);
        return 2;
    }
    return RunServer("room-server-" + std::to_string(*port), [=](engine::World& world) {
        faces = "http://127.0.0.1:" + std::to_string(*port + 1) + "/faces/";
        RoomServer server({}, *port);
        Service service(server.Address(), *port + 1);
        // What is bought there is spent here, and the reverse.
        service.earn = [&server](const std::string& user, Service::Balance change) {
            RoomServer::Balance left = server.Earn(user, {change.coins, change.vokk});
            return Service::Balance{left.coins, left.vokk};
        };
        service.give = [&server](const auto&... bought) { server.Give(bought...); };
        service.owned = [&server](const std::string& user) { return server.Owned(user); };
        std::optional<Company> friends;
        if (!isAlone) company = &friends.emplace(server.Address());
        std::cout << "rooms at " << server.Address() << ", service at " << service.Address()
                  << std::endl;
        Orders orders([&server](std::string_view order) { return server.Obey(order); });
        KeepServing(world);
        company = nullptr;
    });
}
