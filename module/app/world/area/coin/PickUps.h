#pragma once

#include <string>

#include "engine/animation/ClipPlayer.h"
#include "engine/ui/Label.h"
#include "module/app/room-common/Hovering.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/area/WorldTriggerArea.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Something to collect by running through it, such as a coin.
class WorldPickUpObject : public WorldTriggerArea {
public:
    enum class STATUS : int32_t { NONE, LOADING, READY, WAIT_REWARD, USED };

    /// How it looks: a key of the common pool. May have the clips "idle" and "die".
    std::string resKey;
    engine::Vector3 pos;
    /// Degrees.
    engine::Vector3 rot;
    /// What the server knows it by.
    std::string pickUpKey;

    STATUS Status() const { return status_; }
    /// It lies there, unless it does already.
    void Load();
    /// It was worth something, and vanishes.
    void PickUp();
    /// It can be tried again.
    void Refuse();

    void OnEnable() override;
    void OnDisable() override;

protected:
    void OnTriggerAreaEnter(engine::Collider& other, PlayerInfo* player) override;

private:
    engine::Routine LoadUntilThere();
    void Arrive(engine::SceneObject& look);
    void Try();
    void Play(std::string_view clip) const;

    STATUS status_ = STATUS::NONE;
    PoolSlot look_;
    engine::RoutineHandle coming_;
};

/// All below it lies out at the same time.
class WorldPickUpObjectGroup : public engine::Component {
public:
    std::string key;

    void OnCreate() override;
};

/// What lies about in the map to be collected. The room tells which group it is.
class PickUps : public WorldFeature {
public:
    /// What was worth something, and how much.
    engine::Event<const WorldPickUpObject&, int64_t> OnPickedUp;

    void OnPickUpObject(WorldPickUpObject& object);
    /// The map is there.
    bool IsReady() const { return isReady_; }
    /// Once more after other parts of the map have come.
    void ShowGroup() const;

    void Init() override;
    void OnMapLoaded() override;

private:
    void Load(const std::string& group);
    void OnReward(WorldPickUpObject& object, const qwpb::CashItem& cash);

    std::string activeGroup_;
    bool isReady_ = false;
};

/// How much it was, over the user's head for a moment.
class WorldPickUpNumber : public VezeZurozu::Net::Hovering {
public:
    engine::Ref<engine::Label> textNumber;
    /// Seconds; at least as long as its clip.
    float timeout = 1;

    void Set(int64_t number);
    void OnEnable() override;
};

}  // namespace QuveloWorld
