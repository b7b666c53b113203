#pragma once

#include <map>
#include <string>

#include "module/app/state/WorldFlags.h"
#include "module/app/world/room/IWorldHud.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Shows the elements of `content/world/hud` as `HudRows` tell. A corner of which an open panel covers a part is gone
/// meanwhile.
class WorldHud : public WorldFeature, public IWorldHud {
public:
    /// Every feature listens to its buttons by now.
    void Begin() override;
    void OnLateFrame() override;
    bool Has(std::string_view element) const override;

private:
    void Place(bool isUpright, WorldFlagSet now);
    /// Clocks and counters stand between the room's title and the buttons, else below them.
    void PlaceMiddle() const;
    /// The chat bar ends before the buttons at the right.
    void PlaceLowerLeft() const;

    bool hadPanels_ = false;
    engine::Ref<engine::SceneObject> hud_;
    std::map<std::string, engine::Ref<engine::SceneObject>, std::less<>> elements_;
};

}  // namespace QuveloWorld
