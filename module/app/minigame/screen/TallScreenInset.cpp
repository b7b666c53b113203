#include "module/app/minigame/screen/TallScreenInset.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"

ENGINE_COMPONENT(MiniGame::TallScreenInset, "MiniGame.TallScreenInset")

void MiniGame::TallScreenInset::OnCreate() {
    auto isTall = [] {
        constexpr float tall = 0.52F;
        engine::Vector2 size = QuveloScreen::Size();
        return size.x / size.y < tall;
    };
    engine::Watch(*this, isTall, [this](bool tall) {
        const float inset = tall ? 68 : 0;
        engine::UiRect::Of(Object()).Fill({0, inset, 0, inset});
    });
}
