/*
 * Keeps the members of a voice chat, plays what they say and sends what the user says. A server's
 * handshake gives the user an id and lists members; after that, members' own packets introduce
 * them or carry sound. VoiceBroadcastTrigger cuts the microphone's ring buffer into pieces and
 * hands them to Speak, which wraps each for all members. Members are kept by account, while
 * packets name them by id. Both directions meet in NoteSpeaking, whose time limits OnFrame checks
 * to raise the stop event.
 */
#include "module/app/world-network/voice/VoiceComms.h"

#include <algorithm>
#include <array>

#include "engine/audio/Microphone.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/QUVELO.Common/base/Singleton.h"

using namespace VezeZurozu::Net;

ENGINE_COMPONENT(VoicePlayback, "VezeZurozu.Net.VoicePlayback", audioSource)
ENGINE_COMPONENT(VoiceComms, "VezeZurozu.Net.VoiceComms", playbackTemplate)
ENGINE_COMPONENT(VoiceBroadcastTrigger, "VezeZurozu.Net.VoiceBroadcastTrigger", silence)

namespace VezeZurozu::Net {

namespace {
/// Seconds of silence after which somebody has stopped speaking.
constexpr double pauseOfSpeech = 0.3;
}  // namespace

void VoiceComms::Connect(Network& network, std::string localPlayerName) {
    // Not owned: the network has to call Disconnect before it goes.
    network_ = &network;
    localName_ = std::move(localPlayerName);
}
void VoiceComms::Disconnect() {
    network_ = nullptr;
    localId_.reset();
    while (!members_.empty()) Forget(std::string(members_.begin()->first));
}

// --- Members ---------------------------------------------------------------------------------------

void VoiceComms::Receive(std::string_view packet, const std::string& sender) {
    VoiceReader reader(packet);
    auto type = reader.Type();
    auto session = reader.Number32();
    if (!type || !session) return;
    if (sender.empty()) {
        if (type == VoicePacketType::Handshake) {
            // Set first, because TakeHandshake answers with a packet that carries this session.
            session_ = *session;
            TakeHandshake(reader);
        }
        return;
    }
    auto id = reader.Number16();
    // Others may introduce themselves before the server has accepted the user.
    if (!id || (IsConnected() && session != session_)) return;
    // Nobody speaks for somebody else.
    if (type == VoicePacketType::ClientState && reader.Bytes() == sender) Add({sender, *id});
    // Sound counts only from a sender who was introduced under the same id: one known as 4 who
    // sends 5 is ignored. This is also why Play can rely on finding the member.
    if (type == VoicePacketType::Voice && FindClient(sender) == id) {
        if (auto sound = reader.Bytes()) Play(sender, *sound);
    }
}

void VoiceComms::TakeHandshake(VoiceReader& reader) {
    auto id = reader.Number16();
    if (!id) return;
    localId_ = id;
    // If the list breaks off, those read so far stay members and the answer is still sent.
    for (int left = reader.Number16().value_or(0); left > 0; --left) {
        auto member = reader.Number16();
        auto name = reader.Bytes();
        if (!name) break;
        Add({std::string(*name), *member});
    }
    if (network_) network_->SendReliable(ClientState());
}

std::string VoiceComms::ClientState() const {
    return VoiceWriter(VoicePacketType::ClientState, session_)
        .Number16(localId_.value_or(0))
        .Bytes(localName_)
        .Take();
}
void VoiceComms::SendClientState(const std::string& account) {
    // Before the handshake this does nothing and keeps nothing for later, so callers wait for
    // IsConnected.
    if (network_ && IsConnected()) network_->SendReliableP2P({account}, ClientState());
}

void VoiceComms::Add(const Client& client) {
    // The same account with the same id changes nothing, and the network isn't told again. With a
    // new id, say 5 instead of 3, the entry and its playback stay, and the network hears of the
    // new number.
    auto [place, isNew] = members_.try_emplace(client.name);
    if (!isNew && place->second.id == client.id) return;
    place->second.id = client.id;
    if (network_) network_->OnAddedClient(client);
}
void VoiceComms::Forget(const std::string& name) {
    auto found = members_.find(name);
    if (found == members_.end()) return;
    // The entry in `speaking_` is left alone, so OnFrame still raises the stop event when its time
    // is up.
    if (auto* playback = found->second.playback.Get()) Destroy(playback->Object());
    members_.erase(found);
}
std::optional<uint16_t> VoiceComms::FindClient(const std::string& name) const {
    auto found = members_.find(name);
    return found == members_.end() ? std::nullopt : std::optional(found->second.id);
}

// --- Sound -----------------------------------------------------------------------------------------

void VoiceComms::Speak(std::span<const float> samples) {
    if (!network_ || !IsConnected()) return;
    // Before the check for members, so that the user is seen to speak even when alone.
    NoteSpeaking(localName_);
    if (members_.empty()) return;
    VoiceWriter relay(VoicePacketType::RelayUnreliable, session_);
    // For members 3 and 5 the wrapper holds 2, 3, 5 and then the voice packet, which carries the
    // user's own id for the receivers to check.
    relay.Number16(static_cast<uint16_t>(members_.size()));
    for (const auto& [name, member] : members_) relay.Number16(member.id);
    relay.Bytes(VoiceWriter(VoicePacketType::Voice, session_)
                    .Number16(*localId_)
                    .Bytes(VoiceCodec::Encode(samples))
                    .Take());
    network_->SendUnreliable(relay.Take());
}

void VoiceComms::Play(const std::string& name, std::string_view sound) {
    auto& playback = members_.at(name).playback;
    // Made with the first sound, and again if the object has gone since.
    if (!playback) playback = MakePlayback(name);
    if (playback->audioSource && playback->audioSource->clip) {
        playback->audioSource->clip->Feed(VoiceCodec::Decode(sound));
    }
    // Whom nobody hears isn't seen to speak either.
    if (!playback->audioSource->muted) NoteSpeaking(name);
}

VoicePlayback& VoiceComms::MakePlayback(const std::string& name) {
    // VoiceMute reads the name as soon as it is enabled, so it is handed to Instantiate and not
    // only set afterwards.
    auto setup = [&](engine::SceneObject& object) {
        object.name = name;
        if (auto* made = object.Get<VoicePlayback>()) made->playerName = name;
    };
    engine::SceneObject& object =
        playbackTemplate
            ? engine::Instantiate(*playbackTemplate, &Object(), engine::Keep::Local, setup)
            : engine::SceneObject::Create(name, Object());
    auto& source = object.GetOrAdd<engine::SoundSource>();
    auto& playback = object.GetOrAdd<VoicePlayback>();
    playback.playerName = name;
    playback.audioSource = source;
    if (!playbackTemplate) source.spatial = 1;
    source.clip = engine::SoundClip::Live(VoiceCodec::Rate);
    source.Play();
    return playback;
}

void VoiceComms::NoteSpeaking(const std::string& name) {
    // A new entry starts at 0, which marks the beginning of speech. Pieces at 10.00 and 10.02
    // raise one start event and move the end to 10.32.
    double& until = speaking_[name];
    bool began = until == 0;
    until = engine::Time::Real() + pauseOfSpeech;
    if (began) playerStartedSpeaking.Raise(name);
}

void VoiceComms::OnFrame() {
    for (auto each = speaking_.begin(); each != speaking_.end();) {
        if (engine::Time::Real() < each->second) {
            ++each;
            continue;
        }
        // Copied, since the entry is erased before the event is raised.
        std::string name = each->first;
        each = speaking_.erase(each);
        playerStoppedSpeaking.Raise(name);
    }
}

void VoiceComms::OnLateFrame() {
    for (const auto& [name, member] : members_) {
        auto player = tracked_.find(name);
        if (!member.playback || player == tracked_.end() || !player->second) continue;
        member.playback->Object().SetPosition(player->second->Position());
    }
}

// --- The user's own voice --------------------------------------------------------------------------

void VoiceBroadcastTrigger::OnEnable() {
    engine::Microphone::Start(1, VoiceCodec::Rate);
    // Starts at the present position, so that older sound in the buffer isn't sent.
    read_ = engine::Microphone::Position();
}
void VoiceBroadcastTrigger::OnDisable() { engine::Microphone::Stop(); }

void VoiceBroadcastTrigger::OnFrame() {
    size_t size = engine::Microphone::Size();
    if (size == 0 || !engine::Microphone::Running()) return;
    auto* comms = FindObject<VoiceComms>::Get();
    if (!comms) return;
    std::array<float, VoiceCodec::Rate / 50> piece{};
    // The buffer is a ring. With size 16000, position 100 and read_ 15900, (100 + 16000 - 15900) %
    // 16000 gives 200 samples waiting. Less than a whole piece stays for a later frame.
    while ((engine::Microphone::Position() + size - read_) % size >= piece.size()) {
        engine::Microphone::Read(read_, piece);
        read_ = (read_ + piece.size()) % size;
        bool loud =
            std::ranges::any_of(piece, [this](float sample) { return std::abs(sample) > silence; });
        // Quiet pieces are still sent for 0.3 seconds after a loud one, so that the ends of words
        // aren't cut off. As each piece sent extends NoteSpeaking's limit too, the stop event
        // comes up to about 0.6 seconds after the last loud piece.
        if (loud) speaksUntil_ = engine::Time::Real() + pauseOfSpeech;
        if (engine::Time::Real() < speaksUntil_) comms->Speak(piece);
    }
}

}  // namespace VezeZurozu::Net
