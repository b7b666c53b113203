#pragma once

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// Tells for a moment that treasure chests have turned up.
class WorldTreasurePopup : public WorldBasePopup {
public:
    engine::Ref<engine::Label> text;

    static WorldTreasurePopup* Create(const std::string& treasureBoxName);
};

/// Shows what the chests of this map look like.
class TreasureBoxIconSetter : public engine::Component {
public:
    /// Before it is seen, for whoever waits for it.
    engine::Answer<> Load();
    void OnStart() override { Load(); }
};

/// In the HUD, while chests lie about.
class TreasureCounter : public engine::Component {
public:
    engine::Ref<engine::SceneObject> panel;
    engine::Ref<engine::Label> count;

    void OnCreate() override;
};

}  // namespace QuveloWorld
