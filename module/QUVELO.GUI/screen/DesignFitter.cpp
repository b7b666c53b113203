/*
 * Watches the parent's size and the safe margins, and on a change scales its object down while
 * enlarging its rectangle by the same factor, so that it still covers the area within the margins.
 */
#include "module/QUVELO.GUI/screen/DesignFitter.h"

#include <algorithm>
#include <utility>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.GUI/screen/SafeAreaFitter.h"

ENGINE_COMPONENT(DesignFitter, "DesignFitter", onlyWide)

void DesignFitter::OnCreate() {
    auto room = [this] {
        const auto* above = Object().Parent() ? engine::UiRect::Find(*Object().Parent()) : nullptr;
        const auto* safe = Object().Get<SafeAreaFitter>();
        return std::pair(above ? above->Size() : engine::Vector2(),
                         safe ? safe->Margins() : engine::Vector4());
    };
    engine::Watch(*this, room, [this](const auto& now) {
        constexpr float longer = 1334;
        const auto& [parent, margins] = now;
        const bool staysLarge = onlyWide && parent.y > parent.x;
        // A longer side of 1000 gives about 0.75, so a parent of 750 by 1000 becomes about 1000 by
        // 1334 units.
        const float scale = staysLarge ? 1 : std::min(std::max(parent.x, parent.y) / longer, 1.0F);
        // Without a parent rectangle the size is zero, and the division below must not happen.
        if (scale <= 0) return;
        constexpr engine::Vector2 middle{0.5F, 0.5F};
        const engine::Vector2 from(margins.x, margins.y);
        const engine::Vector2 to(margins.z, margins.w);
        // Unequal margins move the centre by half their difference: 40 against 20 by 10.
        engine::UiRect::Of(Object()).SetForm(
            {middle, middle, middle, (from - to) / 2.0F, (parent - from - to) / scale});
        Object().SetLocalScale(engine::Vector3(scale));
    });
}
