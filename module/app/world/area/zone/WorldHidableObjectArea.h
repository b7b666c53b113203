#pragma once

#include <vector>

#include "module/app/world/area/WorldTriggerArea.h"

namespace QuveloWorld {

/// Shows or hides things as long as somebody stands in it.
class WorldHidableObjectArea : public WorldTriggerArea {
public:
    std::vector<engine::Ref<engine::SceneObject>> targets;
    /// Whether they are seen while nobody is there.
    bool defaultOnOff = false;

    void OnStart() override { Refresh(); }

protected:
    void OnTriggerAreaEnter(engine::Collider&, PlayerInfo*) override { Refresh(); }
    void OnTriggerAreaExit(engine::Collider&, PlayerInfo*) override { Refresh(); }
    void OnUsersForgotten() override { Refresh(); }

private:
    void Refresh() const;
};

}  // namespace QuveloWorld
