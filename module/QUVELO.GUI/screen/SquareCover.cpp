/*
 * Watches the parent's size and gives the object a square as large as the parent's longer side,
 * moved up or down by `hiddenBelow`. Without a parent rectangle the size counts as zero.
 */
#include "module/QUVELO.GUI/screen/SquareCover.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"

ENGINE_COMPONENT(SquareCover, "SquareCover", hiddenBelow)

void SquareCover::OnCreate() {
    auto size = [this] {
        const engine::UiRect* above =
            Object().Parent() ? engine::UiRect::Find(*Object().Parent()) : nullptr;
        return above ? above->Size() : engine::Vector2();
    };
    engine::Watch(*this, size, [this](engine::Vector2 parent) {
        constexpr engine::Vector2 middle{0.5F, 0.5F};
        float side = std::max(parent.x, parent.y);
        // A parent of 400 by 300 hides 100 of the square; with a share of 0.25 it moves up by 25,
        // so 25 lie below. In a parent higher than wide this is 0.
        float up = (0.5F - hiddenBelow) * (side - parent.y);
        engine::UiRect::Of(Object()).SetForm({middle, middle, middle, {0, up}, {side, side}});
    });
}
