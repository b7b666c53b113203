#include <cstdio>
#include <iostream>
#include <thread>

#include "engine/base/Text.h"
#include "engine/base/Time.h"
#include "engine/scene/Template.h"
#include "module/app/minigame/flow/MsConfigData.h"
#include "module/app/minigame/flow/MsResourceMgr.h"
#include "servers/program/Program.h"
#include "servers/troubles/Orders.h"
#include "servers/zombie/Content.h"
#include "servers/zombie/Runners.h"

namespace {

constexpr int port = 9977;
constexpr int mostDevices = 4;

enum PlaceKind : uint8_t { Thing = 1, Door = 2 };

/// Those of the game's table.
std::vector<MiniGame::ZombieRules::Place> Places(PlaceKind kind) {
    constexpr int mostPlaces = 100;
    constexpr float hundredth = 0.01F;
    std::vector<MiniGame::ZombieRules::Place> found;
    for (int id = 1; id <= mostPlaces; ++id) {
        const auto* row = MiniGame::MsConfigData::Find<MiniGame::ZombiePositionVOData>(id);
        if (row && row->posType == kind)
            found.push_back({id, engine::Vector3(row->posX, row->posY, row->posZ) * hundredth});
    }
    return found;
}

void Serve(engine::World& world, int devices) {
    MiniGame::ZombieRules rules{
        .players = mostDevices, .zombie = mostDevices - 1, .start = 4, .patience = 20};
    rules.itemPlaces = Places(Thing);
    rules.doors = Places(Door);
    MiniGame::ZombieServer server(rules, port);
    Orders orders([&server](std::string_view order) { return server.Obey(order); });
    Content content(port + 1);
    // Enough for two games: whoever comes while others play needn't wait for the end.
    Runners runners(server, {"ann", "bob", "carl", "dora", "eve", "finn"},
                    size_t(mostDevices - devices));
    // Its walls are in the runners' way.
    world.Step();
    auto map = MiniGame::MsResourceMgr::Load<engine::Template>("Prefab/MAP_1");
    if (map) Instantiate(*map);
    std::cout << "hall at " << server.Address() << ", content at " << content.Address()
              << std::endl;
    constexpr double beat = 0.06;
    for (double last = engine::Time::Real(); world.Step();) {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        double now = engine::Time::Real();
        if (now - last < beat) continue;
        runners.Advance(now - last);
        server.Advance(now - last);
        last = now;
    }
}

}  // namespace

// The zombie game's servers on this machine, where the in-house settings look for them: `zombie-server [DEVICES]`. A game
// begins when so many have come, one unless told; others run about until there are four. docs/zombies.md tells more.
int main(int count, char** arguments) {
    auto devices = count > 1 ? engine::Text::Read<int32_t>(arguments[1]) : 1;
    if (count > 2 || !devices || *devices < 1 || *devices > mostDevices) {
        std::fputs("usage: zombie-server [DEVICES]\n", stderr);
        return 2;
    }
    return RunServer("zombie-server", [devices](engine::World& world) { Serve(world, *devices); });
}
