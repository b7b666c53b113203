#pragma once

#include <optional>
#include <string>

#include "engine/scene/SceneObject.h"
#include "module/app/world-protocol/Forward.h"

namespace QuveloParty {

/// What the party's screen does for its games; a component of the scene.
class IGameScreen {
public:
    virtual ~IGameScreen() = default;
    /// Covers everything, or shows it again. The seconds that it takes.
    virtual float Fade(bool show) = 0;
    /// "" hides it.
    virtual void ShowTip(const std::string& text) = 0;
    /// None hides it.
    virtual void ShowTime(std::optional<int> seconds) = 0;
    virtual void UpdateScore(int slot, const std::string& score) = 0;
    /// The players on stands, with their ranks.
    virtual void ShowGameResult(const qwpb::DEPartyGameResult& result) = 0;
    virtual void HideGameResult() = 0;
    /// Effects on the whole screen stand below it.
    virtual engine::SceneObject& Root() = 0;
};

}  // namespace QuveloParty
