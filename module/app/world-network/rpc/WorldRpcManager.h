#pragma once

#include <limits>
#include <string>
#include <vector>

#include "module/app/world-network/connection/RpcManagerBase.h"

namespace VezeZurozu::Net::World {

/// Calls the world's server. The one in use is `Static<RpcManager>::Instance()`; null outside of worlds.
/// A feature hands its answer on: `rpc->Chat("hi").Then(*this, onResponse, onError)`.
class RpcManager : public RpcManagerBase {
public:
    RpcManager();
    /// Begins the statistics anew.
    void Initialize(const ServerSetting& server) override;

    /// Ends with the connection.
    RequestStream<qwpb::ReqMove> Move(StreamEnded ended = {});
    RequestStream<qwpb::ReqVoice> Voice(StreamEnded ended = {});

    using Text = const std::string&;
    using Texts = const std::vector<std::string>&;
    using PlayType = qwcommonpb::RoomPlayType_Enum;
#define CALL(name, service, call, arguments, ...) \
    UnaryResult<decltype(::service::call)::Response> name arguments;
#define NAMED(label, ...) CALL(__VA_ARGS__)
#define PLAIN(...) CALL(__VA_ARGS__)
#include "module/app/world-network/rpc/WorldCalls.inc"
#undef CALL
#undef NAMED
#undef PLAIN
    // What these name are servers to go to.
    UnaryResult<qwpb::ResSearchRoom> GetRoomList(Text subject, Text map);
    UnaryResult<qwpb::ResQuickEnterRoom> QuickEnterRoom(const qwcommonpb::RoomOption& option);
    UnaryResult<qwpb::ResPortal> EnterPortal(const qwcommonpb::RoomOption& option, Text portalId,
                                             qwcommonpb::ScreenMode orientation);
    /// May take a minute.
    UnaryResult<qwpb::ResSharePicture> SharePicture(Text imageBytes);

    /// Sent when a room is to be found.
    qwcommonpb::DeviceGrade_Enum deviceGrade{};

    // Seconds that labelled calls took which went well.
    float minResponseTime = std::numeric_limits<float>::max();
    float maxResponseTime = std::numeric_limits<float>::lowest();
    std::string maxResponseTimeRpc;
    float avgResponseTime() const { return count_ == 0 ? 0 : total_ / static_cast<float>(count_); }

protected:
    void OnReplied(const std::string& label, float seconds) override;

private:
    float total_ = 0;
    int count_ = 0;
};

}  // namespace VezeZurozu::Net::World
