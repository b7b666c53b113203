/*
 * Lays children out from left to right and starts a new row where the width ends. One pass in
 * Arrange serves both measuring and placing, so the wished size and the real positions can't drift
 * apart.
 */
#include "module/QUVELO.GUI/screen/AutoSizeFlowLayout.h"

#include <algorithm>
#include "engine/base/Record.h"
#include "engine/scene/Component.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UiRect.h"

using engine::UiRect;
using engine::Vector2;

ENGINE_COMPONENT(AutoSizeFlowLayout, "AutoSizeFlowLayout", padding, align, spacing)

void AutoSizeFlowLayout::Sign(engine::Signature& signature) const {
    LayoutGroup::Sign(signature);
    // Makes a changed spacing change the signature too.
    signature.AddAll(spacing.x, spacing.y);
}

Vector2 AutoSizeFlowLayout::Arrange(bool places) const {
    std::vector<UiRect*> children = Placed();
    float room = UiRect::Of(Object()).Width() - padding.x - padding.z;
    Vector2 at;
    Vector2 most;
    float row = 0;
    for (size_t i = 0; i < children.size(); ++i) {
        UiRect& child = *children[i];
        Vector2 size = child.Size();
        // The spacing after the child counts as well. A child wider than the room still gets a
        // row, since the first is never moved down.
        if (i > 0 && at.x + size.x + spacing.x > room) {
            at = {0, at.y + row + spacing.y};
            row = 0;
        }
        if (places) {
            engine::RectForm form = child.Form();
            form.anchorMin = form.anchorMax = {0, 1};
            form.size = size;
            // Measured from the top left corner with y upwards: a left padding of 10, a width of
            // 100 and a pivot of 0.5 give x = 60.
            form.position = {padding.x + at.x + size.x * form.pivot.x,
                             -padding.w - at.y - size.y * (1 - form.pivot.y)};
            child.SetForm(form);
        }
        row = std::max(row, size.y);
        // Leaves out the spacing after the last child; without children only the padding remains.
        most = glm::max(most, Vector2(at.x + size.x, at.y + row));
        at.x += size.x + spacing.x;
    }
    return most + Vector2(padding.x + padding.z, padding.y + padding.w);
}
