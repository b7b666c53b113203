#pragma once

#include <string>
#include <vector>

#include "engine/animation/Humanoid.h"
#include "module/app/world/avatar/AvatarHands.h"
#include "module/app/world/avatar/AvatarOverrides.h"

namespace QuveloWorld {

/// Stands on an item's model and tells where a player has it.
class WorldItemObject : public engine::Component {
public:
    /// At that bone. Otherwise below the avatar, or with `useWorld` where the avatar stood then.
    bool useBoneTransform = true;
    bool useWorld = false;
    engine::HumanBone container = engine::HumanBone::Spine;
    engine::Vector3 offset;
    /// Degrees.
    engine::Vector3 rotation;
    /// Effects at the player when it comes and goes; "" for none.
    std::string fxOnAttach;
    engine::Vector3 fxOnAttachPosition;
    std::string fxOnRemove = "FX_WItem_Init";
    engine::Vector3 fxOnRemovePosition;

    /// It has its place on a player.
    virtual void OnMounted(const std::string& /*itemKey*/) {}
};

// What some items do as long as their model is on a player.

/// Changes how the avatar moves.
class WorldAnimationItemObject : public WorldItemObject {
public:
    enum class ANIMATION_MODE : int32_t { NORMAL, ZOMBIE };
    ANIMATION_MODE mode{};
    std::vector<engine::Shared<AnimationOverrideSetting>> overrideSetting;

    // Of the pool, which hands it to a player and takes it back.
    void OnGet();
    void OnReturn();

private:
    engine::Ref<AvatarOverrides> avatar_;
    /// The source of how fast it walks.
    engine::Scope walk_;
};

/// Lies in the hand.
class WorldAttachItemObject : public WorldItemObject {
public:
    engine::Shared<WorldAttachObjectSetting> attachObjectSetting;

    void OnMounted(const std::string& itemKey) override;
    /// To the pool.
    void OnReturn();

private:
    engine::Ref<AvatarHands> hands_;
};

/// Shows some of its effects only in some states of the avatar.
class WorldToggleByStateItemObject : public WorldItemObject {
public:
    std::vector<engine::Ref<engine::SceneObject>> arrFx;
    std::vector<QUVELO_STATE> arrState;

    void OnFrame() override;
};

}  // namespace QuveloWorld
