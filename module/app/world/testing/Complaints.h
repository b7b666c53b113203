#pragma once

#include <string>
#include <vector>

#include "module/app/room-common/IRoomErrors.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// For tests: writes down which calls would tell the user that they have failed.
class Complaints : public WorldFeature, public VezeZurozu::Net::IRoomErrors {
public:
    void OnRpcException(const engine::RpcStatus&, const std::string& rpc,
                        const std::string&) override {
        heard.push_back(rpc);
    }
    std::vector<std::string> heard;
};

}  // namespace QuveloWorld
