#include <cstdio>
#include <iostream>

#include "engine/base/Text.h"
#include "engine/net/HttpListener.h"
#include "servers/program/Program.h"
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
    return RunServer("regional-server-" + std::to_string(*port), [&](engine::World& world) {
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
        KeepServing(world);
    });
}
