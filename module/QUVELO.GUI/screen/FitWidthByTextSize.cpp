/*
 * Sets a rectangle's width in OnStart to the label's preferred width plus the margin, and keeps
 * its height.
 */
#include "module/QUVELO.GUI/screen/FitWidthByTextSize.h"

#include "engine/base/Record.h"
#include "engine/scene/Component.h"
#include "engine/ui/UiRect.h"

ENGINE_COMPONENT(FitWidthByTextSize, "FitWidthByTextSize", margin, rect, label)

void FitWidthByTextSize::OnStart() {
    engine::RectForm form = rect->Form();
    form.size.x = label->WidthWish().preferred + margin;
    rect->SetForm(form);
}
