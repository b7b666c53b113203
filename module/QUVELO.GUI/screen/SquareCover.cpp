#include "module/QUVELO.GUI/screen/SquareCover.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"

ENGINE_COMPONENT(SquareCover, "SquareCover")

void SquareCover::OnCreate() {
    auto side = [this] {
        const engine::UiRect* above =
            Object().Parent() ? engine::UiRect::Find(*Object().Parent()) : nullptr;
        return above ? std::max(above->Width(), above->Height()) : 0;
    };
    engine::Watch(*this, side, [this](float length) {
        constexpr engine::Vector2 middle{0.5F, 0.5F};
        engine::UiRect::Of(Object()).SetForm({middle, middle, middle, {0, 0}, {length, length}});
    });
}
