#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/base/Json.h"
#include "engine/scene/Routine.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"

namespace VezeZurozu::Net {

/// What the connection asks of the service. Tests answer in its place.
struct ServiceLayer {
    using Text = std::function<std::string()>;
    /// Failures have the code of an unknown status and the service's own code as text.
    template <typename T>
    using Request = engine::Answer<T>;
    using Texts = std::vector<std::string>;

    /// Of the signed-in user; "" before that.
    Text userId;
    Text authToken;
    /// False for guests, who have an id too.
    std::function<bool()> isLoggedIn;
    /// The world's document of the content catalogue; missing before it was loaded.
    std::function<engine::Json()> worldCatalogue;
    std::function<engine::Routine()> loadWorldCatalogue;
    Text worldAPIHost;

    /// The address of a game server, "host:port", for "ST_World" or "ST_Party"; an empty region is the
    /// service's own.
    std::function<Request<std::string>(const std::string& region, const std::string& type)>
        getServer;
    std::function<Request<std::vector<BlockedUser>>()> findMyBlockingList;
    /// The ids of whom the user follows.
    std::function<Request<Texts>()> getFollowingList;

    ServiceLayer();
    static ServiceLayer& Now();
};

}  // namespace VezeZurozu::Net
