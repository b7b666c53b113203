#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"
#include "module/app/master-data/MapInfo.h"

namespace VezeZurozu::Net::World {

/// How many of a map's votes are likes, in percent.
class WorldMapLikeRatioUI : public engine::Component {
public:
    engine::Ref<engine::Label> textRataio;

    /// None shows 0.
    void SetData(Map map) { map_ = std::move(map); }
    void OnStart() override;

private:
    Map map_;
};

/// How many have been on a map lately.
class WorldMapPlayInfoUI : public engine::Component {
public:
    engine::Ref<engine::SceneObject> iconVisitor;
    engine::Ref<engine::SceneObject> iconPlay;
    engine::Ref<RoundedRectangle> iconPlayer;
    engine::Ref<engine::Label> text;

    void SetData(Map map) { map_ = std::move(map); }
    void OnStart() override;

private:
    Map map_;
};

}  // namespace VezeZurozu::Net::World
