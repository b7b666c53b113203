#pragma once

#include "module/app/world/quest/WorldEventQuestRewardPopup.h"

namespace QuveloWorld::Game {

/// What the tower's event gives. The tower counts its coins.
class JumpGameEventRewardPopup : public WorldEventQuestRewardPopup {
protected:
    int32_t GetEventCoin() const override;
    bool IsRecievedEventStep(int32_t coin) const override;
    void Request(int32_t coin, Received received, VezeZurozu::Net::OnCallFailed failed) override;
};

}  // namespace QuveloWorld::Game
