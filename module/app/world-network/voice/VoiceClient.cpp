/*
 * Stands between a VoiceComms and the room's events. Voice on its way out is first taken from its
 * relay wrapper, as no voice server is there to open it; control packets go out unchanged.
 * Incoming packets reach Receive with their account, while a voice id for the user becomes a
 * handshake with an empty sender, which makes the comms count as connected. Greetings wait for
 * that. VoiceCommsNetwork owns the client from start to destroy.
 */
#include "module/app/world-network/voice/VoiceClient.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/voice/VoiceCommsNetwork.h"

ENGINE_COMPONENT(VezeZurozu::Net::VoiceCommsNetwork, "VezeZurozu.Net.VoiceCommsNetwork", dispatcher,
                 privateChatTarget)

namespace VezeZurozu::Net {

namespace {

/// The packet inside of one that a voice server would pass on.
std::optional<std::string> Unwrap(std::string_view packet) {
    VoiceReader reader(packet);
    auto type = reader.Type();
    if (type != VoicePacketType::RelayReliable && type != VoicePacketType::RelayUnreliable) {
        return std::nullopt;
    }
    // The session and the receivers' ids are only read past, to reach the inner packet: for two
    // receivers that is the count 2 and two numbers. A missing count is taken as 0.
    reader.Number32();
    for (int ids = reader.Number16().value_or(0); ids > 0; --ids) reader.Number16();
    auto inner = reader.Bytes();
    if (!inner) return std::nullopt;
    auto innerType = VoiceReader(*inner).Type();
    if (!innerType || innerType == VoicePacketType::PeerHandshake) return std::nullopt;
    return std::string(*inner);
}

}  // namespace

VoiceClient::VoiceClient(VoiceComms& comms, const Details& details)
    : comms_(comms), details_(details) {
    // Before the handlers, so that the first handshake already finds a network to answer through.
    comms.Connect(*this, Account::id());
    if (details.localPlayerEvent) {
        details.localPlayerEvent->handler.Add(scope_, [this](uint16_t voiceId) {
            if (voiceId != LocalPlayerEventBase::NoVoice) FakeHandshake(voiceId);
        });
    }
    if (details.enterEvent) {
        details.enterEvent->handler.Add(scope_, [this](const RoomMember& player, double) {
            if (!Account::IsMe(player.id)) Greet(player.id);
        });
    }
    if (details.exitEvent) {
        details.exitEvent->handler.Add(scope_, [this](const std::string& account, int) {
            if (comms_) comms_->Forget(account);
        });
    }
    if (details.voiceEvent) {
        details.voiceEvent->handler.Add(
            scope_, [this](const std::string& account, const std::string& packet) {
                // Receive takes an empty sender for the server, so a packet without an account
                // must not get there; only FakeHandshake passes "".
                if (comms_ && !account.empty()) comms_->Receive(packet, account);
            });
        // Whoever came meanwhile hasn't heard of the user.
        details.voiceEvent->onReopened.Add(scope_, [this] { Greet(""); });
    }
    if (details.privateChatTarget) {
        details.privateChatTarget->OnChanged.Add(
            scope_, [this](const std::string& account) { speakTo_ = account; });
    }
}

VoiceClient::~VoiceClient() {
    // The comms holds a plain pointer to this client, which would dangle without this.
    if (comms_) comms_->Disconnect();
}

// --- Sending ---------------------------------------------------------------------------------------

void VoiceClient::SendReliable(const std::string& packet) {
    if (details_.voiceEvent) details_.voiceEvent->SendControlData(packet);
}
void VoiceClient::SendUnreliable(const std::string& packet) {
    auto inner = Unwrap(packet);
    if (inner && details_.voiceEvent) details_.voiceEvent->SendVoiceData(*inner, speakTo_);
}
void VoiceClient::SendReliableP2P(const std::vector<std::string>& accounts,
                                  const std::string& packet) {
    if (accounts.empty() || !details_.voiceEvent) return;
    details_.voiceEvent->SendControlData(packet, accounts.front());
}

// --- In place of a voice server --------------------------------------------------------------------

void VoiceClient::FakeHandshake(uint16_t clientId) {
    VoiceWriter writer(VoicePacketType::Handshake, session);
    // Emptied before Receive, which may call OnAddedClient and so fill the list again. With id 7
    // and one known client "a" of id 3, the packet holds 7, 1, 3, "a".
    auto known = std::exchange(clients_, {});
    writer.Number16(clientId).Number16(static_cast<uint16_t>(known.size()));
    for (const auto& client : known) writer.Number16(client.id).Bytes(client.name);
    if (comms_) comms_->Receive(writer.Take(), "");
}

/// As soon as the server has accepted the user.
void VoiceClient::Greet(const std::string& account) {
    // The account is captured by value, as the greeting may go out long after this method has
    // returned. An empty account becomes a list of one empty name, which SendReliableP2P still
    // sends.
    engine::WatchOnce(
        scope_, [this] { return comms_ && comms_->IsConnected(); }, std::identity(),
        [this, account](bool) { comms_->SendClientState(account); });
}

// --- In the scene ----------------------------------------------------------------------------------

VoiceCommsNetwork::VoiceCommsNetwork() = default;
// Defined here because the header only declares VoiceClient, and unique_ptr needs the whole type
// to delete it.
VoiceCommsNetwork::~VoiceCommsNetwork() = default;

void VoiceCommsNetwork::OnStart() {
    auto* comms = FindObject<VoiceComms>::Get();
    if (!comms || !dispatcher) return;
    client_ = std::make_unique<VoiceClient>(
        *comms,
        VoiceClient::Details{.enterEvent = dispatcher->QueryEvent<EnterEventBase>(),
                             .exitEvent = dispatcher->QueryEvent<ExitEventBase>(),
                             .voiceEvent = dispatcher->QueryEvent<VoiceEventBase>(),
                             .localPlayerEvent = dispatcher->QueryEvent<LocalPlayerEventBase>(),
                             .privateChatTarget = privateChatTarget.Get()});
}
void VoiceCommsNetwork::OnDestroy() { client_ = nullptr; }

}  // namespace VezeZurozu::Net
