#pragma once

#include <functional>
#include <optional>

#include "module/app/state/LocalEvent.h"
#include "module/app/state/SharedVariable.h"
#include "module/app/world-network/connection/StreamDispatcherBase.h"
#include "module/app/world-network/voice/VoiceComms.h"

namespace VezeZurozu::Net {

/// On the playback of a speaker: whether the user hears them. The server is told, so that it sends no voice in
/// vain.
class VoiceMute : public engine::Component {
public:
    /// Whether an account is silent from the start; set by the screen that owns the room.
    static std::function<bool(const std::string& account)>& InitialMuteState();

    engine::Shared<StreamDispatcherBase> dispatcher;
    /// An account, "|", and whether the user wants to hear it.
    engine::Shared<LocalEvent> voiceEnableEvent;
    /// In a private chat all others are silent.
    engine::Shared<StringVariable> privateChatTarget;

    bool mute() const;
    void SetMute(bool muted);

    void OnEnable() override;
    void OnDisable() override;

private:
    const std::string& PlayerName() const;
    void OnVoiceEnabled(const std::string& data);
    void OnTargetChanged(const std::string& account);
    void PlaceVoice() const;

    /// From before a private chat with somebody else.
    std::optional<bool> prevState_;
    engine::Connection enabling_;
    engine::Connection target_;
};

}  // namespace VezeZurozu::Net
