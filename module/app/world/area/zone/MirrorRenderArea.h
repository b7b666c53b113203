#pragma once

#include "module/app/world/area/WorldTriggerArea.h"

namespace QuveloWorld {

/// Where the user, or whom the user watches, can see a mirror.
class MirrorRenderArea : public WorldTriggerArea {
public:
    engine::Event<> OnEnter;
    engine::Event<> OnExit;

protected:
    void OnTriggerAreaEnter(engine::Collider&, PlayerInfo*) override { Update(); }
    void OnTriggerAreaExit(engine::Collider&, PlayerInfo*) override { Update(); }
    void OnUsersForgotten() override { Update(); }

private:
    void Update();

    bool isSeen_ = false;
};

}  // namespace QuveloWorld
