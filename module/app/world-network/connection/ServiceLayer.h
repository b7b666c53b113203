#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/base/Answer.h"

namespace VezeZurozu::Net {

/// What the connection asks of the service's client and its session, which install their answers at
/// start-up. Until then nobody is signed in and every request fails.
struct ServiceLayer {
    using Text = std::function<std::string()>;
    template <typename T>
    using Request = engine::Answer<T>;
    static std::string NoText() { return {}; }
    template <typename T>
    static Request<T> Missing() {
        return engine::Result<T>(engine::Error{"the service isn't there", 2});
    }

    /// Of the signed-in user; "" before that.
    Text userId = NoText;
    Text authToken = NoText;
    /// False for guests, who have an id too.
    std::function<bool()> isLoggedIn = [] { return false; };
    /// The world part of the content catalogue as it was downloaded; "" before that.
    Text worldCatalogue = NoText;
    Text worldAPIHost = NoText;
    Text partyAPIHost = NoText;

    /// The address of a game server, "host:port", for "ST_World" or "ST_Party"; an empty region is the
    /// service's own.
    std::function<Request<std::string>(const std::string& region, const std::string& type)>
        getServer = [](auto&&...) { return Missing<std::string>(); };
    /// Whom the user blocks, and whom they follow.
    std::function<Request<std::vector<std::string>>()> findMyBlockingList =
        Missing<std::vector<std::string>>;
    std::function<Request<std::vector<std::string>>()> getFollowingList =
        Missing<std::vector<std::string>>;
    /// Adds to one of the user's counters at the service.
    std::function<void(const std::string& counter, int64_t count)> addToCounter = [](auto&&...) {};
    /// One event for the analytics sinks that the mask names, and time added to a duration.
    std::function<void(const std::string& event,
                       const std::vector<std::pair<std::string, std::string>>& parameters,
                       int sinks)>
        sendAnalytics = [](auto&&...) {};
    std::function<void(const std::string& name, float milliseconds, int sinks)> appendDuration =
        [](auto&&...) {};

    static ServiceLayer& Now();
};

}  // namespace VezeZurozu::Net
