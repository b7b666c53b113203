#pragma once

#include <functional>
#include <string>
#include <vector>

#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// Where a room's popups stand: four layers, and one shade that lies below the topmost popup that wants it.
class WorldPopupUIController : public engine::Component {
public:
    using LAYER = WorldBasePopup::LAYER;

    /// In the order of `LAYER`.
    std::vector<engine::Ref<engine::SceneObject>> layers;
    engine::Ref<QuveloUIAnimation> shade;
    /// Where the room's popups are; what isn't there is taken from the worlds'.
    std::string folder = "world/popup";

    /// Null without a room's screen.
    static WorldPopupUIController* Instance();

    /// Null for `ALL`.
    engine::SceneObject* GetLayer(LAYER layer) const;
    void SetLayerActive(LAYER layer, bool active);
    /// The topmost first, without those that are closing.
    std::vector<WorldBasePopup*> Open(LAYER layer = LAYER::ALL) const;
    /// Questions stay without an answer.
    void CloseAll();
    static void ClosePanels();

    /// Whether something open took it. The application's own dialogs hear the key by themselves.
    bool OnBackKeyDown();

    void OnCreate() override;
    void OnLateFrame() override;

private:
    /// The first that passes, from the top.
    WorldBasePopup* Find(LAYER layer, const std::function<bool(WorldBasePopup&)>& test) const;
    friend class WorldBasePopup;

    engine::Ref<WorldBasePopup> shaded_;
    bool isShaded_ = false;
};

}  // namespace QuveloWorld
