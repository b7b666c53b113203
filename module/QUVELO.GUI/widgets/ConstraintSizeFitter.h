#pragma once

#include "engine/ui/Layout.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

namespace VezeZurozu::Net {

/// Gives its rectangle the size that is wished for, along a switched axis within limits.
class ConstraintSizeFitter : public engine::Fitter {
public:
    float widthMin = 0;
    float widthMax = 0;
    float heightMin = 0;
    float heightMax = 0;

    bool Fits(int) const override { return true; }
    float Length(int axis, float preferred) const override;
};

}  // namespace VezeZurozu::Net
