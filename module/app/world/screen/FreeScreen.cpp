#include "module/app/world/screen/FreeScreen.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Keyboard.h"
#include "engine/device/Screen.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Mask.h"
#include "module/app/room-common/Hovering.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldScreen.h"
#include "module/app/world/screen/WorldToast.h"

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

std::vector<Rect> FreeScreen::Strips() {
    std::vector<Rect> strips;
    Rect safe = engine::Screen::SafeArea();
    auto* popups = WorldPopupUIController::Instance();
    if (!popups) return strips;
    for (const WorldBasePopup* popup : popups->Open()) {
        if (popup->isPanel || popup->dims) continue;
        const engine::SceneObject* strip = popup->Object().Child("Panel");
        const auto* rect = strip ? engine::UiRect::Find(*strip) : nullptr;
        if (rect && rect->Box().y > safe.y + safe.height / 2) strips.push_back(rect->Box());
    }
    return strips;
}

/// They come and go while the user looks at what hangs there: it moves slowly.
void FreeScreen::MakeWayForNews() {
    constexpr float speed = 12;
    Rect safe = engine::Screen::SafeArea();
    const auto* told = WorldBasePopup::FindActive<WorldNotice>();
    const auto* text = told ? engine::UiRect::Find(told->tweenAnimation->Object()) : nullptr;
    bool isSeen = text && text->Object().InScene();
    float wanted = isSeen ? safe.y + safe.height - text->Box().y : 0;
    news_ += (wanted - news_) * std::min(speed * float(engine::Time::Delta()), 1.0F);
    if (news_ < 1) news_ = 0;
}

Rect FreeScreen::Part() const {
    Rect part = engine::Screen::SafeArea();
    float left = part.x;
    float right = part.x + part.width;
    float top = part.y + part.height;
    float bottom = std::max(part.y, engine::Keyboard::Height());
    // The buttons at the upper edge, those in a column at the right one, and the open log at the left one. Upright that is
    // a part of the first.
    float button = part.width / 8;
    auto* screen = Object().Get<WorldScreen>();
    auto corners =
        screen && screen->hud ? screen->hud->Children() : decltype(Object().Children())();
    for (const auto& corner : corners) {
        auto* fade = corner->Get<engine::Fade>();
        // Elements that have no corner now wait beside them, hidden.
        bool isSeen = corner->InScene() && (!fade || fade->alpha > 0);
        if (!isSeen || corner->name.starts_with("Bottom")) continue;
        for (const auto& element : corner->Children()) {
            const auto* seen = element->Active() ? element->GetBelow<engine::Graphic>() : nullptr;
            if (!seen) continue;
            Rect box = seen->Rect().Box();
            if (corner->name == "CenterRight") {
                right = std::min(right, box.x);
            } else if (corner->name != "CenterLeft" ||
                       box.x + box.width > part.x + part.width / 2) {
                top = std::min(top, box.y);
            } else if (box.width > button) {
                left = std::max(left, box.x + box.width);
            }
        }
    }
    for (const Rect& strip : Strips()) top = std::min(top, strip.y);
    top = std::min(top, part.y + part.height - news_);
    for (const Rect& panel : Panels()) {
        // Below the world or beside it.
        if (panel.width >= part.width) {
            bottom = std::max(bottom, panel.y + panel.height);
        } else {
            right = std::min(right, panel.x);
        }
    }
    return {left, bottom, std::max(right - left, 0.0F), std::max(top - bottom, 0.0F)};
}

void FreeScreen::OnLateFrame() {
    if (IsTaken()) takenAt_ = engine::Time::Now();
    MakeWayForNews();
    VezeZurozu::Net::Hovering::SetFreePart(Part());
}

}  // namespace QuveloWorld
