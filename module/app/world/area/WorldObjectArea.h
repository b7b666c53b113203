#pragma once

#include <string>

#include "module/app/world/area/WorldTriggerArea.h"

namespace QuveloWorld {

enum class ICON_TYPE : int32_t {
    ATTACH,
    ACTION,
    TREASURE,
    FISHING,
    VIVERAVE,
    ATTACH_PAID,
    ACTION_PAID,
    SKIJUMP,
    RANKING,
    MANNEQUIN,
    SHOOTING,
    REWARD,
    SHOOTINGRANKING,
    STOPWATCH,
    TELEPORT,
    DICE
};

class WorldObjectArea;

/// The feature that shows an icon over each thing in the user's reach.
class IObjectIcons {
public:
    virtual ~IObjectIcons() = default;
    /// Something that its icon depends on has changed.
    virtual void Refresh(WorldObjectArea& area) = 0;
};

/// A thing to tap: within its shape the user sees its icon, and the icon's tap is `OnClick`.
class WorldObjectArea : public WorldTriggerArea {
public:
    /// Without: coming near is the tap.
    bool showIcon = true;
    /// The shape, a sphere, stays where it was placed while the object moves. See `FixedArea`.
    bool fixArea = false;
    /// From the object, turned with its heading.
    engine::Vector3 iconOffset;

    virtual void OnClick() {}
    /// The user has come near or gone.
    virtual void OnActive(bool active);
    virtual ICON_TYPE Icon() const { return ICON_TYPE::ATTACH; }
    virtual bool IconGlows() const { return false; }
    /// The last moment to move it.
    virtual void OnShowIcon() {}
    /// Who drives sees no other icons.
    virtual bool IsSeenByDrivers() const { return false; }

    /// In the user's reach, and free.
    bool IsNear() const { return isNear_; }
    /// Taken: out of everybody's reach until it is free.
    void SetFree(bool free);
    bool IsFree() const { return isFree_; }
    /// Only the icon, while a tap would do nothing.
    void SetIconEnabled(bool enabled);
    bool IsIconEnabled() const { return isIconEnabled_; }
    /// Somebody who rides along reaches what the driver reaches; "" at the end.
    static void FollowDriver(std::string driver);
    static bool IsFollowing();

    /// Too far from its place: out of reach until it is back.
    void SetStrayed(bool hasStrayed);

    void OnCreate() override;

protected:
    /// Whether one who rides along may tap it.
    virtual bool TakesPassengers() const { return false; }
    /// 1 where the user stands on the side to which it looks, -1 on the other.
    float SideOfUser() const;
    void OnTriggerAreaEnter(engine::Collider&, PlayerInfo*) override { Update(); }
    void OnTriggerAreaExit(engine::Collider&, PlayerInfo*) override { Update(); }
    void OnUsersForgotten() override { Update(); }

private:
    void Update();
    void RefreshIcon();

    bool isNear_ = false;
    bool isFree_ = true;
    bool hasStrayed_ = false;
    bool isIconEnabled_ = true;
};

}  // namespace QuveloWorld
