#pragma once

#include "engine/scene/Component.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

namespace VezeZurozu::Net {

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
