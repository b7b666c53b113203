#pragma once

#include "engine/scene/Component.h"
#include "module/app/state/LocalEvent.h"
#include "module/app/state/SharedVariable.h"
#include "module/app/world-network/voice/VoiceComms.h"

namespace VezeZurozu::Net {

/// On a player's object, which is named after the account: their voice comes from there, and others learn who
/// speaks.
class VoicePlayer : public engine::Component {
public:
    /// True while the user speaks.
    engine::Shared<BoolVariable> localPlayerSpeaking;
    /// An account, "|", and whether it speaks.
    engine::Shared<LocalEvent> remotePlayerSpeakingEvent;

    bool IsLocal() const;

    void OnStart() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void OnSpeaking(const std::string& player, bool speaks);

    engine::Ref<VoiceComms> comms_;
};

}  // namespace VezeZurozu::Net
