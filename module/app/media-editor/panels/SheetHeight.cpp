/*
 * Caps the object's height at its parent's height, or at half of it when the parent is taller than
 * wide.
 */
#include "module/app/media-editor/panels/SheetHeight.h"

#include "engine/base/Record.h"
#include "engine/ui/UiRect.h"

ENGINE_COMPONENT(SheetHeight, "SheetHeight")

void SheetHeight::OnLateFrame() {
    const engine::Vector2 room = engine::UiRect::Of(*Object().Parent()).Size();
    // A parent of 400 x 800 gives 400, and so does one of 800 x 400.
    const float most = room.x < room.y ? room.y / 2 : room.y;
    auto& sheet = engine::UiRect::Of(Object());
    if (sheet.Height() > most) sheet.SetHeight(most);
}
