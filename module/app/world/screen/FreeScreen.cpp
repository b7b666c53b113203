#include "module/app/world/screen/FreeScreen.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Keyboard.h"
#include "engine/device/Screen.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Mask.h"
#include "engine/ui/UiRect.h"
#include "module/app/room-common/Hovering.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldScreen.h"

ENGINE_COMPONENT(QuveloWorld::FreeScreen, "QuveloWorld.FreeScreen")

namespace QuveloWorld {

using engine::Rect;

bool FreeScreen::IsQuiet() {
    constexpr double pause = 3;
    auto* screen = engine::Scenes::First<FreeScreen>();
    return !IsTaken() && (!screen || engine::Time::Now() - screen->takenAt_ >= pause);
}

bool FreeScreen::IsTaken() {
    constexpr auto playing = isSkiJumpMode | isFishingMode | isAnimalRescue | isJumpGameRunning;
    if (WorldFlags::IsBusy() || WorldFlags::Now().HasAny(playing)) return true;
    auto* popups = WorldPopupUIController::Instance();
    if (!popups) return false;
    auto isRead = [](const WorldBasePopup* popup) { return popup->isPanel || popup->dims; };
    // Clocks, results and ribbons.
    auto contents = popups->GetLayer(WorldBasePopup::LAYER::CONTENTS)->Children();
    return std::ranges::any_of(popups->Open(), isRead) ||
           std::ranges::any_of(contents, [](const auto& shown) { return shown->Active(); });
}

std::vector<Rect> FreeScreen::Panels() {
    std::vector<Rect> panels;
    auto* popups = WorldPopupUIController::Instance();
    if (!popups) return panels;
    for (const WorldBasePopup* popup : popups->Open()) {
        const engine::SceneObject* panel =
            popup->isPanel ? popup->Object().Child("Panel") : nullptr;
        const auto* rect = panel ? engine::UiRect::Find(*panel) : nullptr;
        if (rect) panels.push_back(rect->Box());
    }
    return panels;
}

Rect FreeScreen::Part() const {
    Rect part = engine::Screen::SafeArea();
    float right = part.x + part.width;
    float top = part.y + part.height;
    float bottom = std::max(part.y, engine::Keyboard::Height());
    // The buttons at the upper edge, and those in a column at the right one.
    auto* screen = Object().Get<WorldScreen>();
    auto corners =
        screen && screen->hud ? screen->hud->Children() : decltype(Object().Children())();
    for (const auto& corner : corners) {
        auto* fade = corner->Get<engine::Fade>();
        bool isTop = corner->name.starts_with("Top");
        if ((!isTop && corner->name != "CenterRight") || (fade && fade->alpha == 0)) continue;
        for (const auto& element : corner->Children()) {
            const auto* rect = element->Active() ? engine::UiRect::Find(*element) : nullptr;
            if (!rect) continue;
            Rect box = rect->Box();
            float& edge = isTop ? top : right;
            edge = std::min(edge, isTop ? box.y : box.x);
        }
    }
    for (const Rect& panel : Panels()) {
        // Below the world or beside it.
        if (panel.width >= part.width) {
            bottom = std::max(bottom, panel.y + panel.height);
        } else {
            right = std::min(right, panel.x);
        }
    }
    return {part.x, bottom, std::max(right - part.x, 0.0F), std::max(top - bottom, 0.0F)};
}

void FreeScreen::OnLateFrame() {
    if (IsTaken()) takenAt_ = engine::Time::Now();
    VezeZurozu::Net::Hovering::SetFreePart(Part());
}

}  // namespace QuveloWorld
