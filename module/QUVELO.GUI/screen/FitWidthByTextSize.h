/*
 * Declares a component that fits a rectangle's width to a label once, at its start.
 */
#pragma once

#include "engine/base/Ref.h"
#include "engine/scene/Component.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiRect.h"

class FitWidthByTextSize : public engine::Component {
public:
    float margin = 71;
    engine::Ref<engine::UiRect> rect;
    engine::Ref<engine::Label> label;
    void OnStart() override;
};
