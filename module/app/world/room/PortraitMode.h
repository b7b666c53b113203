#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/device/Screen.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/world/room/IPortraitMode.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// On a button: a few words that show for a while.
class ButtonHint : public engine::Component {
public:
    engine::Ref<engine::SceneObject> tooltip;

    void Show();
    void OnDisable() override {
        if (tooltip) tooltip->SetActive(false);
    }
};

/// On one of the two buttons: tells what the other way to hold the phone is good for.
class TurnHint : public ButtonHint {
public:
    /// Where the user's device counts how often it was shown.
    std::string counter;
};

/// Turns the world by the HUD's two buttons, and lets features, maps and the room know how it is held.
class PortraitMode : public PlayerFeature, public IPortraitMode {
public:
    void Init() override;
    /// The room forgets how somebody holds the phone who comes anew.
    void OnPlayer(PlayerInfo& player) override;
    void OnMapLoaded() override;
    using IPortraitMode::CheckPortrait;
    bool CheckPortrait(std::function<void()> onTurned, std::function<bool()> isCurrent) override;

private:
    /// Now, and when worlds are entered from now on.
    void Turn(engine::Orientation orientation);
    void OnTurned(bool isPortrait);
    static void Hint();
    static void TellRoom();
    engine::Routine AskToTurn();

    bool isAsking_ = false;
    /// What the user was about to do.
    std::function<void()> onTurned_;
    std::function<bool()> isCurrent_;
    std::optional<Loading::LoadingScope> turning_;
    /// Until a phone that doesn't turn is given up.
    engine::Connection waiting_;
};

}  // namespace QuveloWorld
