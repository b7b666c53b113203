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

/// Makes its layout element higher by the screen's margins.
class LayoutElementWithPadding : public engine::Component {
public:
    bool top = false;
    bool bottom = false;
    /// Without margins.
    int32_t minHeight = 0;

    int TopPadding() const { return top ? int(QuveloScreen::SafeAreaTopPadding()) : 0; }
    int BottomPadding() const { return bottom ? int(QuveloScreen::SafeAreaBottomPadding()) : 0; }
    void ApplySafeArea();
    void OnCreate() override;
};

}  // namespace VezeZurozu::Net
