#pragma once

#include <string>
#include <vector>

#include "engine/scene/DataAsset.h"
#include "module/QUVELO.GUI/motion/EasingFunctions.h"
#include "module/app/world/area/WorldConditionObjectArea.h"
#include "module/app/world/shared/SharedObjectRegistry.h"

namespace QuveloWorld {

/// How doors of a kind move, and what they say. Texts are keys, "" for none.
class WorldDoorObjectAreaSetting : public engine::DataAsset {
public:
    enum class DoorMotion : int32_t { Sliding, HingedPush, HingedPull };
    enum class Axis : int32_t { Horizontal, Vertical };

    std::string clickMsg;
    /// Kept for maps that have it; nobody shows it.
    std::string validPasswordMsg;
    std::string invalidPasswordMsg;
    std::string invalidAttachMsg;
    std::string invalidUserCountMsg;
    /// Without: an open door isn't there.
    bool useMotion = true;
    DoorMotion motionType = DoorMotion::Sliding;
    EaseType easeType = EaseType::easeInOutQuad;
    Axis direction = Axis::Horizontal;
    float duration = 1;
    /// Metres for those that slide, else degrees.
    float amount = 1;
};

/// The part of a door that moves.
class WorldDoorObject : public engine::Component {
public:
    std::vector<engine::Ref<engine::Collider>> doorCollider;

    void SetCollision(bool value);
};

/// Opens and closes for the whole room. As placed, it is closed.
class WorldDoorObjectArea : public WorldConditionObjectArea {
public:
    /// So many must stand here before it opens.
    int32_t userCountOnArea = 0;
    /// Added to the icon's offset on the side to which the door looks, taken from it on the other.
    engine::Vector3 iconOffsetDepth;
    engine::Shared<WorldDoorObjectAreaSetting> setting;
    engine::Ref<WorldDoorObject> doorObject;
    bool initialDoorOpen = false;
    /// Seconds after which the room puts it back; 0: it stays.
    float timeout = 0;

    bool IsOpen() const { return isOpen_; }

    ICON_TYPE Icon() const override { return ICON_TYPE::ACTION; }
    void OnClick() override;
    void OnShowIcon() override;
    void OnCreate() override;
    void OnStart() override;

protected:
    engine::Routine Operate() override;

private:
    bool IsAway() const { return timeout > 0 && isOpen_ != initialDoorOpen; }
    void Take(const SharedState& now);
    void Put(bool isOpen);
    engine::Routine Move(bool isOpen, bool byUser);
    /// 0: closed, 1: open.
    void SetWay(float share);

    std::string id_;
    engine::Vector3 iconOffset_;
    bool isOpen_ = false;

    // As placed, and how far it moves from there; below the door's parent.
    engine::Vector3 position_;
    engine::Vector3 slide_;
    engine::Vector3 angles_;
    engine::Vector3 swing_;
    engine::Quaternion parentTurn_;
    float share_ = 0;
    /// One way at a time.
    engine::RoutineHandle way_;
};

}  // namespace QuveloWorld
