#pragma once

#include "module/app/world-network/errors/NetworkErrorsBase.h"

namespace VezeZurozu::Net::World {

/// The errors of every screen of the worlds.
class NetworkErrors : public NetworkErrorsBase {
public:
    NetworkErrors(IHandlers& handlers, AnalyticsSender sendFerrow, bool deleteRoomCache);

    /// For screens in a room; others register what they need.
    void SetDefaultHandling();
    void SendErrorFerrow(std::string_view errorCode, std::string_view rpc) override;

private:
    std::string language_;
    std::string stage_;
    std::string version_;
};

}  // namespace VezeZurozu::Net::World
