#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/Humanoid.h"
#include "engine/scene/SceneObject.h"

namespace QuveloWorld {

struct PlayerInfo;

/// A player hangs at a place as long as this is there: nothing else moves the character, and nobody bumps into it. Then
/// it stands at the first free exit. A new seat ends the player's former one.
class CharacterSeat : public engine::Component {
public:
    /// After platforms and clips have moved the place.
    static constexpr int Order = 50;

    std::string user;
    engine::Ref<engine::SceneObject> place;
    /// From the place.
    engine::Vector3 offset;
    /// Degrees.
    engine::Vector3 rotation;
    /// Where nobody is nearer than 0.2 m. Without a free one the character stays where it is.
    std::vector<engine::Ref<engine::SceneObject>> exits;
    /// Down to what is below the exit.
    bool exitToGround = true;
    /// Sits with the body, not with its soles.
    bool ignoreShoesHeight = false;
    /// At the size of all.
    bool ignoreQuveloScale = false;
    /// This bone of the avatar lies at the place; none: its feet.
    std::optional<engine::HumanBone> bone;

    /// Null for one who stands or drives.
    static CharacterSeat* Of(std::string_view user);
    /// Puts the player on the first of the places that is free; false when none is.
    static bool StandAtFree(PlayerInfo& player,
                            const std::vector<engine::Ref<engine::SceneObject>>& places,
                            bool toGround = true);

    void OnEnable() override;
    void OnLateFrame() override { Place(); }
    void OnDisable() override;

private:
    void Place() const;
    void Hold(bool holds);
    void Leave() const;

    /// As the character was before.
    bool wasKinematic_ = false;
    bool wasTrigger_ = false;
};

}  // namespace QuveloWorld
