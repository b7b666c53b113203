#include "module/app/media-editor/panels/SheetHeight.h"

#include <utility>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"

ENGINE_COMPONENT(SheetHeight, "SheetHeight")

void SheetHeight::OnCreate() {
    // Its own height comes back with each turn of the phone.
    auto heights = [this] {
        const engine::Vector2 room = engine::UiRect::Of(*Object().Parent()).Size();
        return std::pair(room.x < room.y ? room.y / 2 : room.y,
                         engine::UiRect::Of(Object()).Height());
    };
    engine::Watch(*this, heights, [this](const auto& now) {
        const auto& [most, own] = now;
        if (own > most && most > 0) engine::UiRect::Of(Object()).SetHeight(most);
    });
}
