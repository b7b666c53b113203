#include <chrono>
#include <cstdio>
#include <exception>
#include <iostream>
#include <thread>

#include "engine/base/Checkout.h"
#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "engine/net/HttpListener.h"
#include "engine/world/World.h"
#include "servers/regional/RegionalServer.h"

// The regional edition's services on this machine, where the settings of the inhouse mode look for them:
// `regional-server [PORT [ROUTE...]]`. What it is sent is gone when it ends. The first answer to each of the routes, like
// "save", is lost on its way.
int main(int count, char** arguments) {
    constexpr int usualPort = 50060;
    auto port = count > 1 ? engine::Text::Read<int32_t>(arguments[1]) : usualPort;
    if (!port) {
        std::fputs("usage: regional-server [PORT [ROUTE...]]\n", stderr);
        return 2;
    }
    auto folder =
        std::filesystem::temp_directory_path() / ("regional-server-" + std::to_string(*port));
    engine::Files::SetRoot(folder);
    int status = 0;
    try {
        engine::EnterCheckout();
        engine::World world({.draws = false});
        QuveloHesparo::RegionalServer service;
        for (int i = 2; i < count; ++i) service.Cut(arguments[i]);
        auto answer = [&](const engine::HttpListener::Request& request,
                          const engine::HttpListener::Respond& respond) {
            respond(service.Answer({.url = "http://localhost" + request.target,
                                    .method = request.method,
                                    .headers = request.headers,
                                    .body = request.body}));
            std::string path = request.target.substr(0, request.target.find('?'));
            service.Allow(path.substr(path.rfind('/') + 1));
        };
        engine::HttpListener listener(answer, *port);
        std::cout << "regional services at " << listener.Address() << std::endl;
        while (world.Step()) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        status = 1;
    }
    engine::Files::Delete(folder);
    return status;
}
