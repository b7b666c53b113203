#pragma once

#include <map>
#include <vector>

#include "engine/ui/Picture.h"
#include "module/app/room-common/Hovering.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/area/WorldObjectArea.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// The button over a thing that can be tapped.
class WorldObjectIconView : public Hovering {
public:
    /// A disc in the colour of the thing's kind, and the kind's picture on it.
    engine::Ref<engine::Picture> disc;
    engine::Ref<engine::Picture> icon;
    /// One for each kind. Kinds behind the end have the first picture, and are white.
    std::vector<engine::Shared<engine::Texture>> sprites;
    std::vector<engine::Color> colors;

    void Show(WorldObjectArea& area);
    void UpdateIcon();
    /// What the button calls.
    void OnClick();

    void OnLateFrame() override;

protected:
    bool IsAlwaysSeen() const override { return true; }

private:
    engine::Ref<WorldObjectArea> area_;
    bool glows_ = false;
    PoolSlot glow_;
};

/// Shows an icon over each thing in the user's reach.
class ObjectIcons : public WorldFeature, public IObjectIcons {
public:
    void Refresh(WorldObjectArea& area) override;
    void OnFrame() override;

private:
    /// The user sits, other than beside a driver, watches or takes pictures.
    static bool IsElsewhere();

    std::map<engine::Ref<WorldObjectArea>, engine::Ref<WorldObjectIconView>> icons_;
    bool hidesAll_ = false;
    bool drives_ = false;
};

}  // namespace QuveloWorld
