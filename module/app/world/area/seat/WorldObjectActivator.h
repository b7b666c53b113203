#pragma once

#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"

namespace QuveloWorld {

/// On a player's object: does what shapes of the map ask for by their tags when the player touches them. "SoundOneShot"
/// and "ParticlePlay" are for everybody, "ActionObjectExit" and "ActionObjectChangeAnimation" for the user who sits.
class WorldObjectActivator : public engine::Component, public engine::OverlapListener {
public:
    void OnOverlapBegin(engine::Collider& other) override;
    void OnOverlapEnd(engine::Collider& other) override;
};

}  // namespace QuveloWorld
