#pragma once

#include "engine/base/Ref.h"
#include "engine/scene/Component.h"
#include "engine/ui/UiRect.h"

/// Keeps its rectangle around another one.
class RectTransformExtender : public engine::Component {
public:
    engine::Ref<engine::UiRect> target;
    /// Left, top, right, bottom.
    engine::Vector4 margin{0, 0, 0, 0};
    void OnCreate() override;

private:
    void UpdateRectTransform();
};
