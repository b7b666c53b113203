/*
 * Tells tests which hanging panels leave the safe area or cover each other. PixelsOf projects a
 * panel through the main camera, which must exist; HangingFaults compares each rectangle with the
 * screen and with those before it, the caller's first.
 */
#pragma once

#include <string>
#include <vector>

#include "engine/device/Screen.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include "module/app/room-common/Hovering.h"

namespace VezeZurozu::Net {

/// Where one sees what hangs over something.
inline engine::Rect PixelsOf(const Hovering& hovering) {
    // The first graphic below stands for the whole panel.
    const engine::SceneObject& panel = hovering.Object().GetBelow<engine::Graphic>()->Object();
    engine::Rect local = engine::UiRect::Find(panel)->Local();
    auto pixel = [&](float x, float y) {
        return engine::Vector2(engine::Camera::Main()->ToScreen(panel.PointToWorld({x, y, 0})));
    };
    engine::Vector2 low = pixel(local.x, local.y);
    // Two opposite corners are enough for a panel that faces the camera upright.
    engine::Vector2 size = pixel(local.x + local.width, local.y + local.height) - low;
    return {low.x, low.y, size.x, size.y};
}

/// All that lies on each other or outside of the screen; "" when nothing does.
inline std::string HangingFaults(std::vector<std::pair<std::string, engine::Rect>> others = {}) {
    std::string faults;
    constexpr float rounding = 1;
    engine::Rect screen = engine::Screen::SafeArea();
    for (const Hovering* each : engine::Scenes::All<Hovering>()) {
        auto* canvas = each->Object().Get<engine::Canvas>();
        // Panels passed over here aren't added to the others either, so nothing can be said to lie
        // on them.
        if (!canvas->Enabled() || each->kind == HoverKind::FunAction) continue;
        engine::Rect a = PixelsOf(*each);
        std::string name = each->Object().name + " over " + each->over->name;
        if (a.x < screen.x - rounding || a.y < screen.y - rounding ||
            a.x + a.width > screen.x + screen.width + rounding ||
            a.y + a.height > screen.y + screen.height + rounding)
            faults += name + " hangs outside of the screen\n";
        for (const auto& [other, b] : others) {
            // They must overlap by more than a pixel both ways: if one ends at x = 100, another
            // from 99 is fine and one from 98 is not.
            if (a.x < b.x + b.width - rounding && b.x < a.x + a.width - rounding &&
                a.y < b.y + b.height - rounding && b.y < a.y + a.height - rounding)
                faults += name + " lies on " + other + "\n";
        }
        // Added after its own comparison, so no panel meets itself and each pair is told once.
        others.emplace_back(name, a);
    }
    return faults;
}

}  // namespace VezeZurozu::Net
