#pragma once

#include "module/QUVELO.GUI/motion/QuveloUIAnimation.h"

/// Moves such a bar in from beyond its edge.
class QuveloNavigationBarAnimation : public QuveloUIAnimation {
public:
    bool reverse = false;

protected:
    void OnUpdate(float value) override;
};
