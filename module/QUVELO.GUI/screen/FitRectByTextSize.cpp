/*
 * Sizes a rectangle in OnStart from the label's preferred width and height; both references must
 * be set, and later texts change nothing.
 */
#include "module/QUVELO.GUI/screen/FitRectByTextSize.h"

#include "engine/base/Record.h"
#include "engine/scene/Component.h"
#include "engine/ui/UiRect.h"

using engine::Vector2;

ENGINE_COMPONENT(FitRectByTextSize, "FitRectByTextSize", padding, rect, label)

void FitRectByTextSize::OnStart() {
    engine::RectForm form = rect->Form();
    form.size = Vector2(label->WidthWish().preferred, label->HeightWish().preferred) + padding;
    rect->SetForm(form);
}
