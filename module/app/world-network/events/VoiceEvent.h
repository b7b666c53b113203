#pragma once

#include "module/app/world-network/connection/SideStream.h"
#include "module/app/world-network/events/Channel.h"

namespace VezeZurozu::Net {

namespace World {
class RpcManager;
}
namespace Party {
class RpcManager;
}

/// Voice of the room's members: the account that sent it, and its packet. The user's own goes out on a stream
/// beside the room's, and never waits for the network.
class VoiceEventBase : public StreamEventHandler<const std::string&, const std::string&> {
public:
    void Open() override;
    void Close() override;

    /// To that account, or to everybody else in the room. On a slow connection the oldest voice is dropped, a
    /// control packet never. Nothing is sent while the channel is closed.
    void SendVoiceData(const std::string& voiceData, const std::string& receiver = {});
    void SendControlData(const std::string& controlData, const std::string& receiver = {});
    /// Whether the user hears that account; the server then spares them the packets.
    void SendVoiceState(const std::string& userId, bool listen);
    /// The user's stream broke, and there is a new one. What was sent last may be lost.
    engine::Event<> onReopened;

    CHANNEL;
    virtual RequestStream<qwpb::ReqVoice> OpenStream(StreamEnded ended) const = 0;
    virtual void ChangeVoiceStates(const qwpb::ReqEnableListen& request) const = 0;

private:
    SideStream<qwpb::ReqVoice> stream_;
    std::string sender_;
};

/// Over the connection of its kind.
template <typename Manager>
class VoiceEventOver : public VoiceEventBase {
    RequestStream<qwpb::ReqVoice> OpenStream(StreamEnded ended) const override;
    void ChangeVoiceStates(const qwpb::ReqEnableListen& request) const override;
};

namespace World {
class VoiceEvent : public VoiceEventOver<RpcManager> {};
}  // namespace World
namespace Party {
class VoiceEvent : public VoiceEventOver<RpcManager> {};
}  // namespace Party

}  // namespace VezeZurozu::Net
