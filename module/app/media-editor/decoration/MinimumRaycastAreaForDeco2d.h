#pragma once

#include "engine/ui/UiRect.h"

/// However small a thing is, fingers find it: within a tenth of its canvas' height.
class MinimumRaycastAreaForDeco2d : public engine::Component {
public:
    void OnStart() override;
};
