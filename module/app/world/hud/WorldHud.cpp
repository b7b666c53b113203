/*
 * Fills the screen's HUD once with copies of the templates whose buttons have a listener, then
 * sorts them into corners whenever the screen turns or a world flag changes. Late in each frame it
 * fits the middle column and the lower left row to the room their neighbours leave, and fades
 * corners that a panel covers. `elements_` links the two halves: `Begin` fills it by name, and
 * `Place` looks up each row's element there.
 */
#include "module/app/world/hud/WorldHud.h"

#include "engine/assets/Resources.h"
#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Mask.h"
#include "engine/ui/UiRect.h"
#include "module/app/world/hud/HudRows.h"
#include "module/app/world/screen/FreeScreen.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldScreen.h"

ENGINE_COMPONENT(QuveloWorld::WorldHud, "QuveloWorld.WorldHud")

namespace QuveloWorld {

namespace {

/// Buttons whose feature isn't there are left out.
bool IsOfUse(const engine::SceneObject& element) {
    // An element without buttons is of use as it is. Of several buttons, one that is heard is
    // enough.
    auto buttons = element.GetAllBelow<WorldButtonBind>(true);
    return buttons.empty() || std::ranges::any_of(buttons, &WorldButtonBind::IsHeard);
}

bool Meet(const engine::Rect& a, const engine::Rect& b) {
    // Edges that only touch don't meet: a box from 0 to 10 and one from 10 to 20 are apart.
    return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height &&
           b.y < a.y + a.height;
}

/// How many pixels it has.
float UnitOf(const engine::Component& corner) {
    const engine::UiRect& rect = engine::UiRect::Of(corner.Object());
    // A box 200 wide on the screen and 100 in local units gives 2. The lower bound of 1 keeps a
    // rect without width from dividing by zero.
    return rect.Box().width / std::max(rect.Local().width, 1.0F);
}

}  // namespace

void WorldHud::Begin() {
    auto* screen = engine::Scenes::First<WorldScreen>();
    // A second call finds the elements there and makes no second set.
    if (!screen || !screen->hud || !elements_.empty()) return;
    hud_ = screen->hud;
    for (const auto& original : engine::Resources::LoadAll<engine::Template>("world/hud")) {
        if (!IsOfUse(original->Root())) continue;
        engine::SceneObject& element = engine::Instantiate(*original, hud_.Get());
        elements_.emplace(element.name, element);
    }
    auto read = [] {
        return std::tuple(engine::Screen::Width() < engine::Screen::Height(), WorldFlags::Now());
    };
    engine::Watch(*this, read, [this](const auto& now) {
        std::apply([this](auto... values) { Place(values...); }, now);
    });
}

void WorldHud::PlaceLowerLeft() const {
    auto& row = *hud_->Child("BottomLeft")->Get<engine::LineLayout>();
    const engine::Rect whole = engine::UiRect::Of(row.Object()).Box();
    const float unit = UnitOf(row);
    // Starting at the row's own right edge leaves the padding zero when no button stands at the
    // right.
    float right = whole.x + whole.width;
    for (const auto& element : hud_->Child("BottomRight")->Children()) {
        const auto* layout = element->Get<engine::LayoutElement>();
        if (!element->Active() || !layout || layout->ignored) continue;
        right = std::min(right, engine::UiRect::Of(*element).Box().x - row.spacing * unit);
    }
    // Boxes are in screen pixels, padding in local units. With a row from 0 to 1000, a unit of 2,
    // a spacing of 10 and the leftmost button at 700, `right` is 680 and the padding 160.
    row.padding.z = (whole.x + whole.width - right) / unit;
}

void WorldHud::PlaceMiddle() const {
    auto& column = *hud_->Child("TopCenter")->Get<engine::LineLayout>();
    const engine::Rect whole = engine::UiRect::Of(column.Object()).Box();
    const float unit = UnitOf(column);
    constexpr float gap = 12;
    float left = whole.x;
    float right = whole.x + whole.width;
    float width = 0;
    for (const auto& [corner, box] : FreeScreen::Hud()) {
        if (corner == "TopLeft") left = std::max(left, box.x + box.width + gap * unit);
        if (corner == "TopRight") right = std::min(right, box.x - gap * unit);
    }
    for (const auto& element : column.Object().Children()) {
        const auto* layout = element->Get<engine::LayoutElement>();
        if (!element->Active() || (layout && layout->ignored)) continue;
        // The width that counts is that of a graphic below the element, not of the element's own
        // rect.
        const auto* seen = element->GetBelow<engine::Graphic>();
        if (seen) width = std::max(width, seen->Rect().Box().width);
    }
    constexpr float row = 104;
    // Set before the width is compared, so it stays when the gap is too narrow: the column is then
    // centred, one row lower.
    column.padding = {0, 0, 0, row};
    if (right - left < width) return;
    // The check above keeps the lower bound from passing the upper one, which `std::clamp` needs.
    // In a column from 0 to 1000 with a gap from 300 to 900 and a width of 500, the middle moves
    // from 500 to 550. Padding at one side shifts the centre by half of itself, hence the
    // doubling: 100 at the left.
    float middle = std::clamp(whole.Center().x, left + width / 2, right - width / 2);
    float aside = 2 * (middle - whole.Center().x) / unit;
    column.padding = {std::max(aside, 0.0F), 0, std::max(-aside, 0.0F), 0};
}

void WorldHud::OnLateFrame() {
    if (!hud_) return;
    PlaceMiddle();
    PlaceLowerLeft();
    // The flag takes its new value in every frame, also when the rest is skipped.
    std::vector<engine::Rect> panels = FreeScreen::Panels();
    // One frame without panels brings the corners back.
    if (!std::exchange(hadPanels_, !panels.empty()) && panels.empty()) return;
    for (size_t i = 0; i < hud_->ChildCount(); ++i) {
        engine::SceneObject& corner = hud_->Child(i);
        bool isCovered = false;
        // One covered element is enough to hide its whole corner.
        for (size_t j = 0; !isCovered && j < corner.ChildCount(); ++j) {
            const engine::SceneObject& element = corner.Child(j);
            const engine::UiRect* rect = engine::UiRect::Find(element);
            if (!element.Active() || !rect) continue;
            engine::Rect place = rect->Box();
            isCovered = std::ranges::any_of(
                panels, [&](const engine::Rect& panel) { return Meet(panel, place); });
        }
        // Its elements keep their places.
        auto& fade = corner.GetOrAdd<engine::Fade>();
        fade.alpha = isCovered ? 0 : 1;
        // A corner that can't be seen must not take touches either.
        fade.interactable = fade.touchable = !isCovered;
    }
}

void WorldHud::Place(bool isUpright, WorldFlagSet now) {
    if (!hud_) return;
    for (const HudRow& row : HudRows()) {
        auto found = elements_.find(row.element);
        if (found == elements_.end() || !found->second) continue;
        engine::SceneObject& element = *found->second;
        HudCorner corner = FindHudCorner(row.element, isUpright, now);
        // An element without a corner is only switched off and stays under its last parent until a
        // row places it again.
        element.SetActive(corner != HudCorner::None);
        if (corner == HudCorner::None) continue;
        element.SetParent(hud_->Child(engine::EnumName(corner)), engine::Keep::Local);
        // Each one goes to the end in turn, so a corner's elements stand in the order of the rows,
        // whatever it was before.
        element.SetPlace(element.Parent()->ChildCount() - 1);
    }
}

bool WorldHud::Has(std::string_view element) const {
    // The answer comes from the rows alone and doesn't look at whether `Begin` made the element.
    return FindHudCorner(element, WorldFlags::Is(isPortraitMode), WorldFlags::Now()) !=
           HudCorner::None;
}

}  // namespace QuveloWorld
