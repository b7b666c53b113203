#pragma once

#include "engine/net/HttpListener.h"

/// Stands in for what the game asks besides its own servers: there are no assets but the application's, the tables are
/// those of the content, and everybody has a name and an avatar. Main thread.
class Content {
public:
    explicit Content(int port);

    std::string Address() const { return listener_.Address(); }

private:
    engine::HttpListener listener_;
};
