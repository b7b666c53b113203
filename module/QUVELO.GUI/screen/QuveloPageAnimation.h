#pragma once

#include "module/QUVELO.GUI/motion/QuveloUIAnimation.h"

/// Moves a page by the whole canvas.
class QuveloPageAnimation : public QuveloUIAnimation {
public:
    enum class Direction : int32_t { Left, Right, Top, Bottom, None };
    Direction direction = Direction::Left;

protected:
    void OnUpdate(float value) override;
};
