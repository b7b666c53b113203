#include "module/QUVELO.GUI/screen/DesignFitter.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"

ENGINE_COMPONENT(DesignFitter, "DesignFitter")

void DesignFitter::OnCreate() {
    auto size = [this] {
        const auto* above = Object().Parent() ? engine::UiRect::Find(*Object().Parent()) : nullptr;
        return above ? above->Size() : engine::Vector2();
    };
    engine::Watch(*this, size, [this](engine::Vector2 parent) {
        constexpr float longer = 1334;
        float scale = std::min(std::max(parent.x, parent.y) / longer, 1.0F);
        if (scale <= 0) return;
        constexpr engine::Vector2 middle{0.5F, 0.5F};
        engine::UiRect::Of(Object()).SetForm({middle, middle, middle, {0, 0}, parent / scale});
        Object().SetLocalScale(engine::Vector3(scale));
    });
}
