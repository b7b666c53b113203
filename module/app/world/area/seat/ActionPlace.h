#pragma once

#include <string>
#include <vector>

#include "engine/animation/Humanoid.h"
#include "engine/scene/DataAsset.h"
#include "engine/scene/SceneObject.h"

namespace QuveloWorld {

class CharacterSeat;
class WorldObjectArea;

/// What players do in a place.
class WorldActionObjectSetting : public engine::DataAsset {
public:
    std::string action;
};

/// The same for places whose action is sold.
class WorldActionPaidObjectSetting : public WorldActionObjectSetting {};

/// How players sit, lie or swing somewhere. Places of the map derive from it, and actions of scripts that make places.
class ActionPlace {
public:
    engine::Shared<WorldActionObjectSetting> actionObjectSetting;
    std::vector<engine::Ref<engine::SceneObject>> exitPoints;
    bool exitToGround = true;
    bool ignoreShoesHeight = true;
    bool ignoreQuveloScale = true;
    bool childCameraMode = false;
    /// `container` lies at the place, not the feet.
    bool useBoneTransform = false;
    engine::HumanBone container = engine::HumanBone::Spine;
    /// From the place.
    engine::Vector3 offset;
    /// Degrees.
    engine::Vector3 rotation;

    virtual ~ActionPlace() = default;
    /// Null for what only tells how.
    virtual engine::SceneObject* Place() { return nullptr; }
    /// What is tapped to sit here; null for none. Nobody else can tap it while somebody sits.
    virtual WorldObjectArea* Area() { return nullptr; }
    /// Players do one thing together in both.
    virtual bool IsJoinedWith(const ActionPlace& /*other*/) const { return false; }
    /// The room says that somebody has come or gone.
    virtual void OnSetAction(const std::string& /*user*/, bool /*entered*/) {}
    /// What the avatar does there, "ACTION:sit"; "" for nothing.
    virtual std::string GetActionState(const std::string& user);

    /// A seat that isn't there yet gets all that this place says of it; who sits there is up to the caller.
    void Furnish(CharacterSeat& seat);
};

}  // namespace QuveloWorld
