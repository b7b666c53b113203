/*
 * Watches the screen's size and safe area, and fits the rectangle anew when the resulting margins
 * change.
 */
#include "module/app/minigame/screen/TallScreenInset.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

ENGINE_COMPONENT(MiniGame::TallScreenInset, "MiniGame.TallScreenInset")

void MiniGame::TallScreenInset::OnCreate() {
    auto isTall = [] {
        // Width by height: 750 by 1624 gives 0.46 and is tall, 750 by 1334 gives 0.56 and isn't.
        constexpr float tall = 0.52F;
        engine::Vector2 size = QuveloScreen::Size();
        return size.x / size.y < tall;
    };
    auto margins = [isTall] {
        const float inset = isTall() ? 68 : 0;
        // Left, bottom, right, top. The larger value wins, they aren't added: on a tall screen a
        // padding of 24 becomes 68, one of 80 stays.
        return engine::Vector4(QuveloScreen::SafeAreaLeftPadding(),
                               std::max(inset, QuveloScreen::SafeAreaBottomPadding()),
                               QuveloScreen::SafeAreaRightPadding(),
                               std::max(inset, QuveloScreen::SafeAreaTopPadding()));
    };
    engine::Watch(*this, margins,
                  [this](const engine::Vector4& free) { engine::UiRect::Of(Object()).Fill(free); });
}
