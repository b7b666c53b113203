#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.GUI/motion/QuveloTweens.h"

/// A hint that fades in above or below something, as near to it as the room that it has in its parent allows.
class WorldTooltipView : public engine::Component {
public:
    engine::Ref<QuveloTweenAlpha> tweenAlpha;
    /// What points at the thing.
    engine::Ref<engine::UiRect> tip;

    void Show();
    void Hide() { Object().SetActive(false); }
    void SetParentConstraint(engine::SceneObject& parent) { aim_ = parent; }
    /// Lists move what it is about.
    void OnLateFrame() override;

private:
    engine::Ref<engine::SceneObject> aim_;
};
