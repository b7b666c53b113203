/*
 * Converts between position and size with a pivot and the distances of four edges.
 */
#include "module/QUVELO.GUI/screen/RectTransformExtensions.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Canvas.h"

using engine::UiRect;
using engine::Vector2;
using engine::Vector4;

// Right and top are negated to count inwards. A size of 100 by 40 around a middle pivot at 0 gives
// -50, -20, -50, -20.
Vector4 RectTransformExtensions::Margins(const UiRect& rect) {
    const engine::RectForm& form = rect.Form();
    Vector2 least = form.position - form.size * form.pivot;
    Vector2 most = least + form.size;
    return {least.x, least.y, -most.x, -most.y};
}

// Undoes Margins; anchors and pivot stay. Left 10 and right 5 make a width of -15 relative to the
// anchors.
void RectTransformExtensions::SetMargins(UiRect& rect, Vector4 margins) {
    engine::RectForm form = rect.Form();
    Vector2 least(margins.x, margins.y);
    form.size = -Vector2(margins.z, margins.w) - least;
    form.position = least + form.size * form.pivot;
    rect.SetForm(form);
}

void RectTransformExtensions::Set(UiRect& rect, int edge, float value) {
    Vector4 margins = Margins(rect);
    margins[edge] = value;
    SetMargins(rect, margins);
}
