#pragma once

#include <string>
#include <string_view>

#include "engine/rpc/Rpc.h"

namespace VezeZurozu::Net {

/// Our own codes. Those of the servers, "10001" and up, come as the detail of a status.
struct NetworkErrorCodes {
    static constexpr std::string_view CONFIGAPI = "90001";
    static constexpr std::string_view MAINTENANCE = "90002";
    static constexpr std::string_view DUPLICATED = "90003";
    static constexpr std::string_view KICK = "90004";
    static constexpr std::string_view PINGTIMEOUT = "90005";
    static constexpr std::string_view DEADLINEEXCEED = "90006";
    static constexpr std::string_view RESOURCEEXHAUSTED = "90007";
    static constexpr std::string_view UNAVAILABLE = "90008";
    static constexpr std::string_view STREAMREMOVED = "90009";
    static constexpr std::string_view EOF_ = "90010";
    /// Another status that has an entry.
    static constexpr std::string_view UNDEFINED_STATUS = "90100";
    /// Its entry serves every code of a server that has none.
    static constexpr std::string_view UNDEFINED_UNKNOWN = "90101";
    static constexpr std::string_view STREAMEXPIREDPAUSE = "90201";
    static constexpr std::string_view STREAMEXPIREDPLAY = "90202";
    static constexpr std::string_view CORE_API = "90300";

    static engine::RpcStatus StatusConfigApiFailed() { return OwnStatus(CONFIGAPI); }
    static engine::RpcStatus StatusStreamExpiredPause() { return OwnStatus(STREAMEXPIREDPAUSE); }
    static engine::RpcStatus StatusStreamExpiredPlay() { return OwnStatus(STREAMEXPIREDPLAY); }
    static engine::RpcStatus StatusCoreApiFailed() { return OwnStatus(CORE_API); }

private:
    static engine::RpcStatus OwnStatus(std::string_view code) {
        return {engine::RpcStatus::Unknown, std::string(code), {}};
    }
};

}  // namespace VezeZurozu::Net
