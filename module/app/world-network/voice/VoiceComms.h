#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/audio/SoundSource.h"
#include "engine/base/Event.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Template.h"
#include "module/app/world-protocol/VoicePacket.h"

namespace VezeZurozu::Net {

/// Plays what one member says, on an object of its own that follows the member.
class VoicePlayback : public engine::Component {
public:
    /// The account.
    std::string playerName;
    engine::Ref<engine::SoundSource> audioSource;
};

/// The voice chat of a scene: it hears the user and plays the others. It knows members by the ids that a server
/// gives out, and leaves it to a network how packets travel.
class VoiceComms : public engine::Component {
public:
    struct Client {
        /// The account.
        std::string name;
        uint16_t id = 0;
    };
    class Network {
    public:
        virtual ~Network() = default;
        /// To the server, which passes on what is wrapped for others.
        virtual void SendReliable(const std::string& packet) = 0;
        virtual void SendUnreliable(const std::string& packet) = 0;
        virtual void SendReliableP2P(const std::vector<std::string>& accounts,
                                     const std::string& packet) = 0;
        virtual void OnAddedClient(const Client& client) = 0;
    };

    /// Of each member's playback, which tells whether the voice comes from the member's place; without one it does.
    engine::Shared<engine::Template> playbackTemplate;

    /// A member begins and ends to speak, the user too.
    engine::Event<const std::string&> playerStartedSpeaking;
    engine::Event<const std::string&> playerStoppedSpeaking;

    /// The user's account, and the network until `Disconnect`.
    void Connect(Network& network, std::string localPlayerName);
    void Disconnect();
    /// A server has accepted the user.
    bool IsConnected() const { return localId_.has_value(); }
    /// `sender` is the account that the packet came from; "" is the server, and only it introduces others.
    void Receive(std::string_view packet, const std::string& sender);
    /// That account has left. Its number says nothing: anybody may claim one.
    void Forget(const std::string& name);
    /// Introduces the user to that account.
    void SendClientState(const std::string& account);
    std::optional<uint16_t> FindClient(const std::string& name) const;

    /// The voice comes from where that member's object is. Its name is the account.
    void StartTracking(engine::SceneObject& player) { tracked_[player.name] = player; }
    void StopTracking(engine::SceneObject& player) { tracked_.erase(player.name); }

    /// What the user says, at the codec's rate.
    void Speak(std::span<const float> samples);

    void OnFrame() override;
    void OnLateFrame() override;
    void OnDestroy() override { Disconnect(); }

private:
    struct Member {
        uint16_t id = 0;
        engine::Ref<VoicePlayback> playback;
    };
    void Add(const Client& client);
    void TakeHandshake(VoiceReader& reader);
    void Play(const std::string& name, std::string_view sound);
    VoicePlayback& MakePlayback(const std::string& name);
    void NoteSpeaking(const std::string& name);
    std::string ClientState() const;

    Network* network_ = nullptr;
    std::string localName_;
    uint32_t session_ = 0;
    std::optional<uint16_t> localId_;
    std::map<std::string, Member> members_;
    std::map<std::string, engine::Ref<engine::SceneObject>> tracked_;
    /// Until when each speaker counts as speaking.
    std::map<std::string, double> speaking_;
};

/// While enabled, the user's microphone is on and what they say is sent.
class VoiceBroadcastTrigger : public engine::Component {
public:
    /// The loudest sample that still counts as silence.
    float silence = 0.02F;

    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;

private:
    size_t read_ = 0;
    double speaksUntil_ = 0;
};

}  // namespace VezeZurozu::Net
