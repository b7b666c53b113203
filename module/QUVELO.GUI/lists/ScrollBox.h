#pragma once

#include "engine/ui/Layout.h"

/// Beside a scroll view in a dialog: as high as its content, as long as the whole dialog stays on the screen.
class ScrollBox : public engine::Component, public engine::LayoutSource {
public:
    engine::Ref<engine::UiRect> content;
    engine::Ref<engine::SceneObject> dialog;
    /// Around the dialog, besides what the screen's own margins take.
    float keepsFree = 80;

    engine::LayoutSize WidthWish() const override;
    engine::LayoutSize HeightWish() const override;

private:
    /// What the dialog's other parts take, which asks this one too.
    mutable bool isMeasuringOthers_ = false;
};
