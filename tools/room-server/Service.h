#pragma once

#include <map>
#include <string>

#include "engine/net/HttpListener.h"

/// What the module asks the product's service on its way into a room: which game server there is, and which content,
/// which is none besides the application's own. Main thread.
class Service {
public:
    Service(std::string gameServer, int port);

    std::string Address() const { return listener_.Address(); }

private:
    void Answer(const engine::HttpListener::Request& request,
                const engine::HttpListener::Respond& respond) const;

    std::string gameServer_;
    /// Of the content, by the ends of their addresses.
    std::map<std::string, std::string> files_;
    engine::HttpListener listener_;
};
