#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "engine/scene/DataAsset.h"

namespace VezeZurozu::Net {

/// Where a game server listens: "host:port".
struct ServerAddress {
    std::string host;
    int32_t port = 0;

    /// None for anything else than a host and a decimal port.
    static std::optional<ServerAddress> Parse(std::string_view text);
    std::string Text() const { return host + ":" + std::to_string(port); }
};

/// The game server that a dispatcher begins with.
class ServerSetting : public engine::DataAsset {
public:
    std::string Host;
    int32_t Port = 0;
    bool IsGlobal = false;
    std::string region;

    std::string Region() const { return IsGlobal ? "global" : region; }
    /// Reads "host:port,region"; false for anything else, which changes nothing.
    bool Parse(std::string_view text);
    std::string Text() const;
};

}  // namespace VezeZurozu::Net
