#pragma once

#include "engine/scene/Component.h"

/// As wide as the screen's longer side and the margins.
class ScreenWidthFitter : public engine::Component {
public:
    void OnCreate() override;
};
