#pragma once

#include "module/app/world/area/WorldObjectArea.h"

namespace QuveloWorld {

/// The feature that knows what the user has won at the shooting range.
class IShootingReward {
public:
    virtual ~IShootingReward() = default;
    virtual void OnClickShootingReward() = 0;
};

/// Shows that to who taps it.
class WorldRewardObjectArea : public WorldObjectArea {
public:
    ICON_TYPE Icon() const override { return ICON_TYPE::REWARD; }
    void OnClick() override;
};

}  // namespace QuveloWorld
