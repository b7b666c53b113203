#pragma once

#include "module/QUVELO.GUI/shapes/Gradient.h"

/// One that can lie in the screen's margin.
class WorldGradient : public Gradient {
public:
    bool ignoreSafeAreaPadding = false;
    /// The margin; above and below only for gradients that run that way.
    Edge safeAreaPaddingDirection = Edge::Left;

    void OnFill(engine::UiMesh& mesh) override;

protected:
    bool HasChanged(float scale) override;

private:
    engine::Vector2 Shift() const;
    engine::Vector2 shift_;
};
