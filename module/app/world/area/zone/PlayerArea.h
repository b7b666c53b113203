#pragma once

#include <set>
#include <string>

#include "module/app/world/area/WorldTriggerArea.h"

namespace QuveloWorld {

/// A zone that gives something to each player in it, and takes it back however the stay ends.
class PlayerArea : public WorldTriggerArea {
protected:
    virtual void Enter(PlayerInfo& player) = 0;
    virtual void Leave(PlayerInfo& player) = 0;

    void OnTriggerAreaEnter(engine::Collider& other, PlayerInfo* player) override;
    void OnTriggerAreaExit(engine::Collider& other, PlayerInfo* player) override;
    void OnUsersForgotten() override;

private:
    std::set<std::string> served_;
};

}  // namespace QuveloWorld
