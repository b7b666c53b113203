#pragma once

#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Lets the user hear the world, once there: its music, things and videos. Voices, popups and what outlives the scene are
/// no part of it.
class WorldSounds : public WorldFeature {
public:
    void OnLateFrame() override;
};

/// Silences them as long as it is there.
class Silence : public engine::Component {
public:
    /// What players do is heard all the same.
    bool isOfMap = false;
};

}  // namespace QuveloWorld
