/*
 * Fills the parent less the safe area's paddings at the chosen edges. A watch applies it while the
 * component is enabled, and a new choice applies at once.
 */
#include "module/QUVELO.GUI/screen/SafeAreaFitter.h"

#include "engine/base/Record.h"
#include "engine/scene/Component.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.GUI/screen/DesignFitter.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

using engine::Rect;

ENGINE_COMPONENT(SafeAreaFitter, "SafeAreaFitter", safeAreaFit)

void SafeAreaFitter::SetFitMode(int32_t fit) {
    safeAreaFit = fit;
    ApplySafeArea();
}

engine::Vector4 SafeAreaFitter::Margins() const {
    // Each edge is one bit, so Top and Bottom together are 4097; an edge not chosen gets 0.
    auto margin = [this](int32_t edge, float padding) {
        return (safeAreaFit & edge) != 0 ? padding : 0;
    };
    return {margin(Left, QuveloScreen::SafeAreaLeftPadding()),
            margin(Bottom, QuveloScreen::SafeAreaBottomPadding()),
            margin(Right, QuveloScreen::SafeAreaRightPadding()),
            margin(Top, QuveloScreen::SafeAreaTopPadding())};
}

void SafeAreaFitter::ApplySafeArea() {
    // An object with a DesignFitter is left alone here.
    if (!Object().Get<DesignFitter>()) engine::UiRect::Of(Object()).Fill(Margins());
}

void SafeAreaFitter::OnEnable() {
    watch_ = engine::Watch(*this, QuveloScreen::SafeArea, [this](const Rect&) { ApplySafeArea(); });
}
