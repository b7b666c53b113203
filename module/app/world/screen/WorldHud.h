#pragma once

#include <map>
#include <string>

#include "module/app/world/hub/WorldFeature.h"
#include "module/app/world/state/WorldFlags.h"

namespace QuveloWorld {

/// Part of an upright panel, which covers half of the buttons at the right: they are gone meanwhile.
class HudCover : public engine::Component {};

/// Shows the elements of `content/world/hud` as `HudRows` tell.
class WorldHud : public WorldFeature {
public:
    /// Every feature listens to its buttons by now.
    void Begin() override;

private:
    void Place(bool isUpright, bool isCovered, WorldFlagSet now);

    engine::Ref<engine::SceneObject> hud_;
    std::map<std::string, engine::Ref<engine::SceneObject>, std::less<>> elements_;
};

}  // namespace QuveloWorld
