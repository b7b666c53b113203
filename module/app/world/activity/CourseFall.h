#pragma once

#include <functional>
#include <string>

#include "engine/scene/Routine.h"
#include "module/app/world/area/WorldTriggerArea.h"
#include "module/app/world/movement/CharacterMovementController.h"

namespace QuveloWorld {

/// Somebody has fallen off a course, and lies there for a second. Then the user goes on where the course says.
class CourseFall : public engine::Component {
public:
    using Back = std::function<void(CharacterMovementController& user)>;

    /// Nothing while that player lies there already. `back` puts the user where he goes on; the others are put there by
    /// their own devices.
    static void Begin(const std::string& user, Back back);
    /// For who has no save point: one of the places that the map has for it, else where people come in.
    static void TakeBack(CharacterMovementController& user);

    void OnEnable() override { Start(Lie()); }
    void OnDestroy() override { ShowHit(false); }

private:
    engine::Routine Lie();
    void ShowHit(bool isHit) const;

    Back back_;
};

namespace Game {

/// A place of a course where nobody may be: whoever comes there has fallen.
class WorldGameRespawnedArea : public WorldTriggerArea {
public:
    static engine::Event<WorldGameRespawnedArea&, PlayerInfo&>& Entered();

protected:
    void OnTriggerAreaEnter(engine::Collider& other, PlayerInfo* player) override;
};

}  // namespace Game
}  // namespace QuveloWorld
