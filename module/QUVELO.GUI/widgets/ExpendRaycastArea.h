#pragma once

#include "engine/scene/Component.h"
/// Lets a small control take touches around it.
class ExpendRaycastArea : public engine::Component {
public:
    float expend = 20;
    void OnStart() override;
};
