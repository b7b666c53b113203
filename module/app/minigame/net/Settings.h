#pragma once

#include <cstdint>
#include <string>

#include "module/QUVELO.Common/base/Singleton.h"

namespace MiniGame {

/// Where the zombie game's servers are.
class Settings : public VezeZurozu::Net::SingletonAsset<Settings> {
public:
    /// Hosts of the hall, by region and mode.
    std::string GLOBAL_BETA_SERVER;
    std::string GLOBAL_REAL_SERVER;
    std::string BETA_SERVER;
    std::string REAL_SERVER;
    int32_t GLOBAL_PORT = 9977;
    int32_t CHINA_PORT = 9977;
    /// Whether both servers speak TLS.
    bool isEncrypted = false;

    /// Addresses of the game's tables by region, with "/" at their end.
    std::string GlobalConfigAPI;
    std::string ChinaConfigAPI;

    /// The code of users who have none.
    std::string defaultUserCode;

    /// "host:port" of the hall, for the region and mode that the application runs in; "" for none.
    std::string HallAddress() const;
    /// The signed-in user's, by which all servers of the game know him.
    static std::string UserCode();
};

}  // namespace MiniGame
