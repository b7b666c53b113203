#pragma once

#include "engine/scene/Component.h"

/// Reaches past the safe area to the screen's upper and lower edge.
class ScreenHeightFitter : public engine::Component {
public:
    void OnCreate() override;
};
