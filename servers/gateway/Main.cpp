#include <cstdio>
#include <iostream>

#include "engine/base/Text.h"
#include "servers/gateway/GatewayServer.h"
#include "servers/program/Program.h"

// Rooms of worlds with scripts on this machine: `gateway-server [PORT]`. docs/scripts.md tells how to enter one.
int main(int count, char** arguments) {
    constexpr int usualPort = 50070;
    const auto port = count > 1 ? engine::Text::Read<int32_t>(arguments[1]) : usualPort;
    if (count > 2 || !port) {
        std::fputs("usage: gateway-server [PORT]\n", stderr);
        return 2;
    }
    return RunServer("gateway-server-" + std::to_string(*port), [port](engine::World& world) {
        GatewayServer server(*port);
        std::cout << "rooms at " << server.Address() << std::endl;
        KeepServing(world);
    });
}
