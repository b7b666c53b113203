#pragma once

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
    /// Of the open panels, which lie over the HUD without darkening it; in pixels.
    static std::vector<engine::Rect> Panels();
    /// Of what hangs below the buttons at the upper edge: what one is at, and the way out of it.
    static std::vector<engine::Rect> Strips();

    void OnLateFrame() override;

private:
    static bool IsTaken();
    engine::Rect Part() const;
    void MakeWayForNews();

    double takenAt_ = -1e9;
    /// How far down the news reach that are told now, in pixels.
    float news_ = 0;
};

}  // namespace QuveloWorld
