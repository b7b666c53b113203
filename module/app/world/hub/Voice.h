#pragma once

#include "module/app/world-network/voice/VoiceComms.h"
#include "module/app/world/hub/WorldFeature.h"
#include "module/app/world/state/SharedVariable.h"

namespace QuveloWorld {

/// Players hear each other. The user's microphone is off until its button is pressed.
class Voice : public WorldFeature {
public:
    /// The account that alone hears the user and is heard; "" outside of private talks.
    engine::Shared<VezeZurozu::Net::StringVariable> privateChatTarget;

    bool IsSpeakingEnabled() const { return bool(microphone_); }
    void EnableSpeaking(bool enable);

    void Init() override;
    void Term() override;

private:
    void OnButton();
    bool IsMuted(const std::string& account) const;
    void MuteAll();

    /// While the user can be heard.
    engine::Ref<VezeZurozu::Net::VoiceBroadcastTrigger> microphone_;
};

}  // namespace QuveloWorld
