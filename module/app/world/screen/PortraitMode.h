#pragma once

#include "engine/device/Screen.h"
#include "module/app/world/hub/IPortraitMode.h"
#include "module/app/world/hub/WorldFeature.h"

namespace QuveloWorld {

/// Turns the world by the HUD's two buttons, and lets features, maps and the room know how it is held.
class PortraitMode : public PlayerFeature, public IPortraitMode {
public:
    void Init() override;
    /// The room forgets how somebody holds the phone who comes anew.
    void OnPlayer(PlayerInfo& player) override;
    bool CheckPortrait() override;

private:
    /// Now, and when worlds are entered from now on.
    static void Turn(engine::Orientation orientation);
    static void TellRoom();
    engine::Routine AskToTurn();

    bool isAsking_ = false;
};

}  // namespace QuveloWorld
