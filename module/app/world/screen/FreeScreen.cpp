/*
 * Works out in each late frame which rectangle of the screen is free and hands it to Hovering,
 * with a list of boxes that are taken inside it. It starts from the safe area and moves the edges
 * in for panels, the keyboard and rows of the HUD; smaller things go into the list. The same step
 * notes when the user was last busy, from which IsQuiet measures its pause. Popups and HUD are
 * read afresh at each call, so no state but that time is kept.
 */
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
#include "module/app/world/screen/UpperEdge.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldScreen.h"
#include "module/app/world/screen/WorldSimpleFeedButtonPopup.h"

ENGINE_COMPONENT(QuveloWorld::FreeScreen, "QuveloWorld.FreeScreen")

namespace QuveloWorld {

using engine::Rect;

bool FreeScreen::IsQuiet() {
    constexpr double pause = 3;
    auto* screen = engine::Scenes::First<FreeScreen>();
    // IsTaken is asked directly as well, since takenAt_ is written only in the late frame and may
    // not yet know of something that has just begun. If the user was last busy at 10 s, it is
    // quiet from 13 s on. Without a FreeScreen there is no pause to wait for.
    return !IsTaken() && (!screen || engine::Time::Now() - screen->takenAt_ >= pause);
}

bool FreeScreen::IsTaken(const engine::SceneObject* shown) {
    constexpr auto playing = isSkiJumpMode | isFishingMode | isAnimalRescue | isJumpGameRunning;
    if (WorldFlags::IsBusy() || WorldFlags::Now().HasAny(playing)) return true;
    auto* popups = WorldPopupUIController::Instance();
    if (!popups) return false;
    auto isRead = [](const WorldBasePopup* popup) { return popup->isPanel || popup->dims; };
    // Clocks, results and ribbons.
    auto contents = popups->GetLayer(WorldBasePopup::LAYER::CONTENTS)->Children();
    // Only the contents layer leaves out what the caller passes as shown; an open panel or a
    // dimming popup counts in any case.
    return std::ranges::any_of(popups->Open(), isRead) ||
           std::ranges::any_of(contents,
                               [&](const auto& each) { return each->Active() && &*each != shown; });
}

namespace {

// The filter is a plain function pointer, so only lambdas without captures fit. A popup that lacks
// the named part, or whose part has no UiRect, adds no box, so there may be fewer boxes than
// popups.
std::vector<Rect> BoxesOf(bool (*isMeant)(const WorldBasePopup&), const char* part = "Panel") {
    std::vector<Rect> boxes;
    auto* popups = WorldPopupUIController::Instance();
    if (!popups) return boxes;
    for (const WorldBasePopup* popup : popups->Open()) {
        const engine::SceneObject* panel = isMeant(*popup) ? popup->Object().Child(part) : nullptr;
        const auto* rect = panel ? engine::UiRect::Find(*panel) : nullptr;
        if (rect) boxes.push_back(rect->Box());
    }
    return boxes;
}

/// The world; others stand beside it, and leave it more than an edge.
bool IsBelow(const Rect& panel) {
    constexpr float least = 0.9F;
    // In a safe area 750 wide, a panel of 700 lies below the world and one of 600 stands beside
    // it, as the limit is 675.
    return panel.width >= least * engine::Screen::SafeArea().width;
}

/// What stands in something that is seen is a part of that.
void AddSeen(const engine::SceneObject& object, std::string_view corner,
             std::vector<FreeScreen::HudBox>& seen) {
    for (const auto& each : object.Children()) {
        const auto* graphic = each->Active() ? each->Get<engine::Graphic>() : nullptr;
        // A visible graphic ends the descent with its own box. One that is fully transparent is
        // passed through to its children, and an inactive object ends its branch.
        if (graphic && graphic->color.a > 0) {
            seen.push_back({corner, graphic->Rect().Box()});
        } else if (each->Active()) {
            AddSeen(*each, corner, seen);
        }
    }
}

}  // namespace

std::vector<Rect> FreeScreen::Panels() {
    return BoxesOf([](const WorldBasePopup& popup) { return popup.isPanel; });
}
float FreeScreen::CoveredBelow() {
    float height = engine::Keyboard::Height();
    for (const Rect& panel : Panels()) {
        // Heights count from the bottom, so this sum is the panel's upper edge. The larger value
        // wins, because keyboard and panel cover the same ground and don't add up.
        if (IsBelow(panel)) height = std::max(height, panel.y + panel.height);
    }
    return height;
}
std::vector<Rect> FreeScreen::Read() {
    return BoxesOf([](const WorldBasePopup& popup) { return popup.isPanel || popup.dims; });
}

std::vector<FreeScreen::HudBox> FreeScreen::Hud() {
    std::vector<HudBox> seen;
    auto* screen = engine::Scenes::First<WorldScreen>();
    if (!screen || !screen->hud) return seen;
    for (const auto& corner : screen->hud->Children()) {
        auto* fade = corner->Get<engine::Fade>();
        // Elements that have no corner now wait beside them, hidden.
        if (!corner->InScene() || (fade && fade->alpha == 0)) continue;
        // The box keeps only a view of the corner's name, so the result is for use at once, not
        // for keeping beyond the HUD's objects.
        AddSeen(*corner, corner->name, seen);
    }
    return seen;
}

void FreeScreen::OnLateFrame() {
    if (IsTaken()) takenAt_ = engine::Time::Now();
    Rect part = engine::Screen::SafeArea();
    float right = part.x + part.width;
    float top = part.y + part.height - UpperEdge::Depth();
    // A keyboard or panel that ends below the safe area doesn't lower the edge.
    float bottom = std::max(part.y, CoveredBelow());
    std::vector<Rect> taken = BoxesOf([](const WorldBasePopup& popup) {
        return dynamic_cast<const WorldSimpleFeedButtonPopup*>(&popup) != nullptr;
    });
    // The camera's buttons.
    std::vector<Rect> columns =
        BoxesOf([](const WorldBasePopup& popup) { return !popup.isPanel; }, "Side");
    taken.insert(taken.end(), columns.begin(), columns.end());
    for (const auto& [corner, box] : Hud()) {
        // Handled before the row check, or a wide box at the bottom would pull the upper edge of
        // the free part down to it.
        if (corner.starts_with("Bottom")) {
            taken.push_back(box);
            continue;
        }
        // What stands below the first row leaves room beside it, but for the chat log when upright.
        float below = part.y + part.height - box.y - box.height;
        // With the safe area's upper edge at 1600 and a box 100 high, one at y 1450 has 50 above
        // it and is in the first row; one at y 1350 has 150 and isn't.
        bool isFirst = corner.starts_with("Top") && below < box.height;
        bool isRow = isFirst || box.width > part.width / 2;
        // A row costs the whole width down to its lower edge; anything else takes only its own
        // box.
        if (isRow) top = std::min(top, box.y);
        if (!isRow) taken.push_back(box);
    }
    for (const Rect& panel : Panels()) {
        // A panel beside the world takes all that lies to the right of its left edge.
        if (!IsBelow(panel)) right = std::min(right, panel.x);
    }
    // Edges can cross when much is covered: with bottom at 900 and top at 800 the height becomes
    // 0, not -100.
    Rect free(part.x, bottom, std::max(right - part.x, 0.0F), std::max(top - bottom, 0.0F));
    VezeZurozu::Net::Hovering::SetFreePart(free, std::move(taken));
}

/// Parties and games have no such screen, and may hold the phone in another way.
void FreeScreen::OnDestroy() { VezeZurozu::Net::Hovering::SetFreePart({}); }

}  // namespace QuveloWorld
