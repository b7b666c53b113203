#pragma once

#include "engine/scene/SceneObject.h"
#include "module/QUVELO.GUI/motion/QuveloTweens.h"

/// A hint that fades in beside something and follows it.
class WorldTooltipView : public engine::Component {
public:
    engine::Ref<QuveloTweenAlpha> tweenAlpha;

    void Show();
    void Hide() { Object().SetActive(false); }
    void SetParentConstraint(engine::SceneObject& parent);
};
