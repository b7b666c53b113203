/*
 * Holds what the screen shows about chests: the announcement, the icon for the current map, and
 * the counter in the HUD. The icon depends on the map's name, while the counter follows the two
 * shared variables of the room's Treasure. Each copes with a missing map, feature or label.
 */
#include "module/app/world/activity/treasure/WorldTreasurePopup.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/ui/Layout.h"
#include "module/app/master-data/Backgrounds.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/world/activity/treasure/Treasure.h"
#include "module/app/world/room/IMapLoader.h"

ENGINE_COMPONENT(QuveloWorld::WorldTreasurePopup, "QuveloWorld.WorldTreasurePopup", text)
ENGINE_COMPONENT(QuveloWorld::TreasureBoxIconSetter, "QuveloWorld.TreasureBoxIconSetter")
ENGINE_COMPONENT(QuveloWorld::TreasureCounter, "QuveloWorld.TreasureCounter", panel, count)

namespace QuveloWorld {

// The popup comes back unopened, and null if it could not be created, so the caller checks it and
// calls Open().
WorldTreasurePopup* WorldTreasurePopup::Create(const std::string& treasureBoxName) {
    auto* popup = WorldBasePopup::Create<WorldTreasurePopup>(LAYER::CONTENTS);
    if (!popup || !popup->text) return popup;
    // The name is one for the middle of a sentence.
    std::string first = engine::Text::First(treasureBoxName, 1);
    // "treasure chest" becomes "Treasure chest". The rest starts after as many bytes as the first
    // letter took, which may be more than one.
    popup->text->text = engine::Text::Upper(first) + treasureBoxName.substr(first.size());
    return popup;
}

engine::Answer<> TreasureBoxIconSetter::Load() {
    auto* image = Object().Get<engine::Picture>();
    if (!image) return engine::Result<>(engine::Error{"no picture for the chest"});
    auto* map = RoomController::Find<IWorldMap>();
    const auto* loader = map ? map->mapLoader() : nullptr;
    // Without a map the name is empty. Where no group is found, the general icon is loaded.
    std::string group = MasterData::Background::GetTreasureGroup(loader ? loader->mapName() : "");
    return Extensions::LoadItem(*image, group.empty() ? "TreasureBoxIcon" : group);
}

void TreasureCounter::OnCreate() {
    auto* treasure = RoomController::Find<Treasure>();
    auto show = [this](bool isThere) {
        // First, so that the others are placed anew when it comes or goes.
        if (auto* place = Object().Get<engine::LayoutElement>()) place->ignored = !isThere;
        if (panel) panel->SetActive(isThere);
    };
    // OnChanged tells only of later changes, so the present state is applied by hand. This comes
    // before the early return, so that the panel is hidden in a room without treasure.
    show(treasure && treasure->isTreasureSpawn && treasure->isTreasureSpawn->value());
    if (!treasure || !treasure->isTreasureSpawn || !treasure->treasureCount) return;
    treasure->isTreasureSpawn->OnChanged.Add(*this, show);
    auto tell = [this](const std::string& left) {
        if (count) count->text = left;
    };
    tell(treasure->treasureCount->value());
    treasure->treasureCount->OnChanged.Add(*this, tell);
}

}  // namespace QuveloWorld
