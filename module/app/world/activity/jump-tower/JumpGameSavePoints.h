#pragma once

#include <vector>

#include "engine/physics/Body.h"
#include "module/app/world/area/WorldTriggerArea.h"

namespace QuveloWorld::Game {

/// Whoever touches it has fallen off the tower. It is only there while the user has come to the save point of the same
/// priority last.
class JumpGameDeadZoneArea : public engine::Component, public engine::ContactListener {
public:
    int32_t priority = 0;

    void SetActive(bool active);

    void OnCreate() override;
    void OnStart() override;
    void OnContactBegin(engine::Collider& other) override;

private:
    /// Those of levels that come later may be needed before they begin.
    bool isDecided_ = false;
};

/// All of the room.
class JumpGameDeadZoneAreaRegistry {
public:
    /// That one, and no other.
    static void SetActive(int32_t priority);
    /// None is there.
    static void Init();
};

/// Who falls after having been here goes on here.
class JumpGameSaveObjectArea : public WorldTriggerArea {
public:
    /// Where one appears.
    engine::Ref<engine::SceneObject> point;
    /// Seen while it is the one that counts.
    engine::Ref<engine::SceneObject> activeEffect;
    /// A higher one takes the place of a lower one.
    int32_t priority = 0;

    bool IsActivated() const { return isActivated_; }
    void SetActive(bool active);
    /// Rounds may be without save points; then they aren't there.
    void SetEnabled(bool enabled);

    void OnCreate() override;
    void OnStart() override;

protected:
    void OnTriggerAreaEnter(engine::Collider& other, PlayerInfo* player) override;

private:
    bool isActivated_ = false;
};

/// All of the room.
class JumpGameSaveObjectAreaRegistry {
public:
    static void SetEnable(bool enabled);
    /// The one that counts, or null.
    static JumpGameSaveObjectArea* GetActivated();
    /// None counts any more.
    static void Init();
};

}  // namespace QuveloWorld::Game
