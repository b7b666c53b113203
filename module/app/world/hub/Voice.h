#pragma once

#include "module/app/room-common/RoomVoice.h"
#include "module/app/state/SharedVariable.h"

namespace QuveloWorld {

/// Players hear each other. The user's microphone is off until its button is pressed.
class Voice : public RoomVoice {
public:
    /// The account that alone hears the user and is heard; "" outside of private talks.
    engine::Shared<VezeZurozu::Net::StringVariable> privateChatTarget;

    void Init() override;
    void Term() override;

private:
    void OnButton();
    bool IsListening() const override;
    std::string Partner() const override;
    void TellThatSpeaking(bool isEnabled) override;
    void TellRoom(bool isSpeakingEnabled) const;
};

}  // namespace QuveloWorld
