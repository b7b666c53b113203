#pragma once

#include "engine/base/Ref.h"
#include "engine/scene/Component.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiRect.h"

/// Gives a rectangle the size of a label and a padding, once.
class FitRectByTextSize : public engine::Component {
public:
    engine::Vector2 padding{0, 0};
    engine::Ref<engine::UiRect> rect;
    engine::Ref<engine::Label> label;
    void OnStart() override;
};
