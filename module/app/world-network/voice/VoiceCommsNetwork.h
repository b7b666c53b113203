#pragma once

#include <memory>

#include "engine/scene/Component.h"
#include "module/app/state/SharedVariable.h"
#include "module/app/world-network/connection/StreamDispatcherBase.h"

namespace VezeZurozu::Net {

class VoiceClient;

/// Connects the scene's voice chat to the room. There is no voice server: the room's server passes packets on
/// between accounts.
class VoiceCommsNetwork : public engine::Component {
public:
    engine::Shared<StreamDispatcherBase> dispatcher;
    /// The account that the user talks to in private, or "".
    engine::Shared<StringVariable> privateChatTarget;

    VoiceCommsNetwork();
    ~VoiceCommsNetwork() override;
    void OnStart() override;
    void OnDestroy() override;

private:
    std::unique_ptr<VoiceClient> client_;
};

}  // namespace VezeZurozu::Net
