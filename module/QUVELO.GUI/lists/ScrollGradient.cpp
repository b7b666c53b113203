/*
 * Decides in each frame whether the gradient shows, and reports a flip of that choice as a change,
 * along with those the base class finds.
 */
#include "module/QUVELO.GUI/lists/ScrollGradient.h"

#include <utility>

#include "engine/base/Record.h"
#include "engine/ui/UiRect.h"

ENGINE_COMPONENT(ScrollGradient, "ScrollGradient", scrollView)

void ScrollGradient::OnFrame() {
    if (!scrollView || !scrollView->content) return;
    bool fits =
        engine::UiRect::Find(scrollView->Object())->Height() > scrollView->content->Height();
    IsShow = !fits && scrollView->Object().InScene() && scrollView->Position().y <= 0.999F;
}

bool ScrollGradient::HasChanged(float scale) {
    bool changed = Gradient::HasChanged(scale);
    // Stores the new state while comparing the old one, so a flip is reported once.
    return std::exchange(wasShown_, IsShow) != IsShow || changed;
}
