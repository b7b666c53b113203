#pragma once

#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace QuveloWorld {

/// Beside a room's canvas. Knows what is free of its screen: the part that HUD, panels and keyboard leave, where all
/// that hangs over things stays; and the moment at which the room may tell what the user hasn't asked for.
class FreeScreen : public engine::Component {
public:
    /// After whatever moves the HUD, before what hangs over things.
    static constexpr int Order = 150;

    /// The user neither plays nor is shown how that ended, reads no panel, and didn't until a moment ago. The chat log
    /// has the news meanwhile: `co_await engine::Until(FreeScreen::IsQuiet)`.
    static bool IsQuiet();
    /// The user plays or reads now, besides what `shown` tells.
    static bool IsTaken(const engine::SceneObject* shown = nullptr);
    /// Of the open panels, which lie over the HUD without darkening it; in pixels.
    static std::vector<engine::Rect> Panels();
    /// How high the keyboard is, or a panel below the world; others stand beside it.
    static float CoveredBelow();
    /// Of all that keeps the user's eyes: panels and dialogs.
    static std::vector<engine::Rect> Read();
    struct HudBox {
        std::string_view corner;
        engine::Rect box;
    };
    /// Of what is seen of the HUD.
    static std::vector<HudBox> Hud();

    void OnLateFrame() override;
    void OnDestroy() override;

private:
    double takenAt_ = -1e9;
};

}  // namespace QuveloWorld
