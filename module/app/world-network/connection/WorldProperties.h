#pragma once

#include <cstdint>
#include <string>

namespace VezeZurozu::Net {

/// Tuning values that come with the world's content catalogue, one for each stage of the servers. Until it
/// is here all switches are off.
struct WorldProperties {
    std::string shareBaseURL;
    bool periodicOnlineCheck = false;
    bool useShortLink = false;
    std::string shortLinkApi;
    std::string shortLinkDomain;
    int64_t shortLinkExpire = 0;
    int64_t shortLinkRetryCount = 0;
    float shortLinkRetryInterval = 0;
    bool useQuveloBakedContext = false;
    bool useQuveloLOD = false;
    bool useReconnectIOS = false;
    bool useReconnectAndroid = false;
    bool useReconnectLobbyIOS = false;
    bool useReconnectLobbyAndroid = false;
    /// Milliseconds.
    int32_t grpcInitialReconnectBackoff = 0;
    int32_t grpcMinReconnectBackoff = 0;
    int32_t grpcMaxReconnectBackoff = 0;
    int32_t maxBreadcrumbs = 0;

    /// Those of the stage in use. Main thread.
    static const WorldProperties& Instance();

    /// Whether a broken stream may be entered again: in rooms, and in the lobby.
    bool UseReconnect() const { return useReconnectAndroid; }
    bool UseReconnectLobby() const { return useReconnectLobbyAndroid; }
};

}  // namespace VezeZurozu::Net
