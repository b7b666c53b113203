#pragma once

#include <string>

#include "module/app/room-common/RoomFeature.h"
#include "module/app/world-network/voice/VoiceComms.h"

namespace VezeZurozu::Net {

/// Those in a room hear each other. The user's microphone is off at first. The rooms' features derive from it; those
/// who speak stand below it.
class RoomVoice : public RoomFeature {
public:
    bool IsSpeakingEnabled() const { return bool(microphone_); }
    void EnableSpeaking(bool enable);

    void Init() override;
    void Term() override;

protected:
    /// Whether the user wants to hear anybody.
    virtual bool IsListening() const = 0;
    /// While somebody talks to one alone.
    virtual std::string Partner() const { return {}; }
    /// The room, and the statistics.
    virtual void TellThatSpeaking(bool isEnabled) = 0;
    /// The user has allowed the microphone.
    static bool MayRecord();
    /// One of the reasons has changed.
    void MuteAll() const;

private:
    bool IsMuted(const std::string& account) const;

    /// While the user can be heard.
    engine::Ref<VoiceBroadcastTrigger> microphone_;
};

}  // namespace VezeZurozu::Net
