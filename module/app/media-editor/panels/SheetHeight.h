#pragma once

#include "engine/scene/Component.h"

/// On a sheet at the lower edge of a popup: upright it leaves half of the height to what the user changes there.
class SheetHeight : public engine::Component {
public:
    void OnEnable() override { OnLateFrame(); }
    /// Its own height comes back with each turn of the phone.
    void OnLateFrame() override;
};
