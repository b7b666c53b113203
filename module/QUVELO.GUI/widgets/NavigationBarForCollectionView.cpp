/*
 * Enlarges a bar by the safe area's lower inset when it is created, and places it to match. Later
 * changes of the safe area are not followed.
 */
#include "module/QUVELO.GUI/widgets/NavigationBarForCollectionView.h"

#include "engine/base/Record.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

using engine::UiRect;

ENGINE_ENUM(NavigationBarForCollectionView::Direction, Bottom, Top)
ENGINE_COMPONENT(NavigationBarForCollectionView, "NavigationBarForCollectionView", direction,
                 keepNormalizedHeight)

void NavigationBarForCollectionView::OnCreate() {
    UiRect& bar = UiRect::Of(Object());
    float inset = QuveloScreen::SafeArea().y;
    float display = QuveloScreen::OriginalScreenSize().y;
    float height = bar.Height() + inset;
    float place = bar.Position().y + inset;
    if (direction == Direction::Top) {
        // A top bar grows by the inset as well, but its place is set to 0.
        place = 0;
    } else if (keepNormalizedHeight > 0 && height > display) {
        // For example, a bar of 800 with inset 34 on a display of 800 would be 834; with a share
        // of 0.9 it becomes 720, placed at 754.
        height = display * keepNormalizedHeight;
        place = height + inset;
    }
    bar.SetHeight(height);
    bar.SetPosition({bar.Position().x, place});
}
