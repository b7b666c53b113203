#pragma once

#include "module/app/party/hub/PartyFeature.h"

namespace QuveloParty {

/// Behind the bar "ChatInput": opens the keyboard and tells the party what the user writes.
class GameChatInputController : public PartyFeature {
public:
    void Init() override;

private:
    engine::Routine Write();
    void Send(const std::string& text);

    engine::RoutineHandle writing_;
    /// A line that didn't arrive stands there the next time.
    std::string unsent_;
};

}  // namespace QuveloParty
