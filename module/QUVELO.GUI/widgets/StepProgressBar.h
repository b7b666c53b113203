#pragma once

#include "engine/ui/Graphic.h"

/// Equal segments side by side. Those up to the value have the graphic's colour.
class StepProgressBar : public engine::Graphic {
public:
    int Step = 1;
    /// So many segments are drawn at most; below 1 there is no limit.
    int MaxStep = -1;
    /// The last filled step, from 0.
    int Value = 0;
    float Spacing = 5;
    engine::Color BackgroundColor{0, 0, 0, 0};

    void OnFill(engine::UiMesh& mesh) override;

protected:
    bool HasChanged(float scale) override;

private:
    struct Look {
        int step = 0;
        int maxStep = 0;
        int value = 0;
        float spacing = 0;
        engine::Color background;
        bool operator==(const Look&) const = default;
    };
    Look look_;
};
