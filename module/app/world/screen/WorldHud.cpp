/*
 * Makes the HUD's elements once from their templates, then sorts them into the corners of the
 * screen as its orientation, a cover or the world's flags change. Begin fills elements_ and starts
 * a watch that runs Place over all HudRows. Features have to subscribe to their buttons before
 * Begin, as an element left out then isn't made later.
 */
#include "module/app/world/screen/WorldHud.h"

#include "engine/assets/Resources.h"
#include "engine/base/Enum.h"
#include "engine/base/Record.h"
#include "engine/device/Screen.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "module/app/world/screen/HudRows.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldScreen.h"

ENGINE_COMPONENT(QuveloWorld::HudCover, "QuveloWorld.HudCover")
ENGINE_COMPONENT(QuveloWorld::WorldHud, "QuveloWorld.WorldHud")

namespace QuveloWorld {

namespace {

/// Buttons whose feature isn't there are left out.
bool IsOfUse(const engine::SceneObject& element) {
    auto buttons = element.GetAllBelow<WorldButtonBind>(true);
    // An element without buttons passes; of several buttons, one that is heard is enough.
    return buttons.empty() || std::ranges::any_of(buttons, &WorldButtonBind::IsHeard);
}

}  // namespace

void WorldHud::Begin() {
    auto* screen = engine::Scenes::First<WorldScreen>();
    // Filled elements_ mean that the HUD stands already, so another call doesn't build it twice.
    if (!screen || !screen->hud || !elements_.empty()) return;
    hud_ = screen->hud;
    for (const auto& original : engine::Resources::LoadAll<engine::Template>("world/hud")) {
        if (!IsOfUse(original->Root())) continue;
        engine::SceneObject& element = engine::Instantiate(*original, hud_.Get());
        elements_.emplace(element.name, element);
    }
    auto read = [] {
        // One tuple, so that the three are compared together; std::apply hands them to Place in
        // this order.
        return std::tuple(engine::Screen::Width() < engine::Screen::Height(),
                          engine::Scenes::First<HudCover>() != nullptr, WorldFlags::Now());
    };
    engine::Watch(*this, read, [this](const auto& now) {
        std::apply([this](auto... values) { Place(values...); }, now);
    });
}

void WorldHud::Place(bool isUpright, bool isCovered, WorldFlagSet now) {
    if (!hud_) return;
    for (const HudRow& row : HudRows()) {
        auto found = elements_.find(row.element);
        if (found == elements_.end() || !found->second) continue;
        engine::SceneObject& element = *found->second;
        HudCorner corner = FindHudCorner(row.element, isUpright, now);
        if (isCovered && corner == HudCorner::CenterRight) corner = HudCorner::None;
        element.SetActive(corner != HudCorner::None);
        if (corner == HudCorner::None) continue;
        element.SetParent(hud_->Child(engine::EnumName(corner)), engine::Keep::Local);
        // Each shown element goes to the end of its corner in turn, so those in one corner end up
        // in the order of HudRows. The count includes the element itself, hence the minus one.
        element.SetPlace(element.Parent()->ChildCount() - 1);
    }
}

}  // namespace QuveloWorld
