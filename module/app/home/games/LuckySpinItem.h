#pragma once

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"

/// A slice of a disc, which begins at the top and goes on clockwise.
class PieSlice : public engine::Graphic {
public:
    float angle = 90;

    void OnFill(engine::UiMesh& mesh) override;

protected:
    bool HasChanged(float scale) override;

private:
    float filledAngle_ = -1;
};

/// One of the wheel's amounts.
class LuckySpinItem : public engine::Component {
public:
    engine::Ref<PieSlice> ground;
    /// Stands in the slice's middle.
    engine::Ref<engine::SceneObject> rewardHolder;
    engine::Ref<engine::Picture> icon;
    engine::Ref<engine::Label> amountText;

    /// As the slice of that place on a wheel whose slices have this angle.
    void CalculateSize(int index, float angle);
};
