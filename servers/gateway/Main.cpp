#include <cstdio>
#include <iostream>
#include <thread>

#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "engine/world/World.h"
#include "servers/gateway/GatewayServer.h"

// Rooms of worlds with scripts on this machine: `gateway-server [PORT]`. docs/scripts.md tells how to enter one.
int main(int count, char** arguments) {
    constexpr int usualPort = 50070;
    const auto port = count > 1 ? engine::Text::Read<int32_t>(arguments[1]) : usualPort;
    if (count > 2 || !port) {
        std::fputs("usage: gateway-server [PORT]\n", stderr);
        return 2;
    }
    // It keeps nothing there, but a killed one can't clean up.
    const auto folder =
        std::filesystem::temp_directory_path() / ("gateway-server-" + std::to_string(*port));
    engine::Files::SetRoot(folder);
    int status = 0;
    try {
        engine::World world({.draws = false});
        GatewayServer server(*port);
        std::cout << "rooms at " << server.Address() << std::endl;
        while (world.Step()) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        status = 1;
    }
    engine::Files::Delete(folder);
    return status;
}
