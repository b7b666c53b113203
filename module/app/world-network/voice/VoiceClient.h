#pragma once

#include "module/app/state/SharedVariable.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-network/events/VoiceEvent.h"
#include "module/app/world-network/voice/VoiceComms.h"

namespace VezeZurozu::Net {

/// Carries the voice chat's packets over the room's channels, and tells it who the user is, as a voice server would, and
/// who has left.
class VoiceClient : public VoiceComms::Network {
public:
    struct Details {
        engine::Ref<EnterEventBase> enterEvent;
        engine::Ref<ExitEventBase> exitEvent;
        engine::Ref<VoiceEventBase> voiceEvent;
        engine::Ref<LocalPlayerEventBase> localPlayerEvent;
        engine::Ref<StringVariable> privateChatTarget;
    };
    /// In every packet.
    static constexpr uint32_t session = 100;

    /// Connected until its end.
    VoiceClient(VoiceComms& comms, const Details& details);
    ~VoiceClient() override;

    void SendReliable(const std::string& packet) override;
    /// To the partner of a private chat if there is one.
    void SendUnreliable(const std::string& packet) override;
    /// Only the first one gets it.
    void SendReliableP2P(const std::vector<std::string>& accounts,
                         const std::string& packet) override;
    void OnAddedClient(const VoiceComms::Client& client) override { clients_.push_back(client); }

private:
    void FakeHandshake(uint16_t clientId);
    void Greet(const std::string& account);

    engine::Ref<VoiceComms> comms_;
    Details details_;
    std::string speakTo_;
    /// Those who were added since the last handshake.
    std::vector<VoiceComms::Client> clients_;
    engine::Scope scope_;
};

}  // namespace VezeZurozu::Net
