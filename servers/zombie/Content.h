#pragma once

#include "servers/service/Service.h"

/// Stands in for what the game asks besides its own servers: there are no assets but the application's, and the tables are
/// those of the content. Who plays, the service knows. Main thread.
class Content {
public:
    explicit Content(int port);

    std::string Address() const { return service_.Address(); }

private:
    Service service_;
};
