#pragma once

#include "engine/ui/Pointer.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// Lies over the whole screen while the user taps as fast as they can.
class TapScreen : public WorldBasePopup, public engine::PointerListener {
public:
    /// Once the user has stopped tapping: people stand behind it, whose cards a tap would open.
    void CloseAfterTaps();

    int PointerKinds() const override { return Presses; }
    void OnPress(const engine::PointerEvent& event) final;

protected:
    virtual void OnTap(const engine::PointerEvent& event) = 0;

private:
    double lastTap_ = -1e9;
};

}  // namespace QuveloWorld
