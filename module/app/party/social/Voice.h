#pragma once

#include "module/app/party/hub/PartyInterfaces.h"
#include "module/app/room-common/RoomVoice.h"

namespace QuveloParty {

/// Players hear each other, also while they play. The user's microphone is off until its button is pressed.
class Voice : public RoomVoice, public IPartyVoice {
public:
    void Init() override;
    void Term() override;

private:
    void OnButton();
    bool IsListening() const override;
    void TellThatSpeaking(bool isEnabled) override;
};

}  // namespace QuveloParty
