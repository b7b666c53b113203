#pragma once

#include <string>

#include "module/app/room-common/AvatarContainer.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/room/WorldFeature.h"
#include "module/app/world/vehicle/VehicleSettings.h"

namespace QuveloWorld {

/// A thing that belongs to a gesture.
class WorldPoseAttachObjectSetting : public WorldVehicleAttachObjectSetting {
public:
    /// The gesture's content.
    std::string poseKey;
};

/// Knows which things belong to gestures.
class PoseAttachObjectRegistry : public WorldFeature {
public:
    void Init() override;
    /// Null for a gesture without one.
    static engine::Shared<WorldPoseAttachObjectSetting> Get(std::string_view poseKey);

private:
    SettingRegistry<WorldPoseAttachObjectSetting> settings_;
};

/// What a player has on or in the hands as long as a gesture lasts.
class PoseProp : public engine::Component, public VezeZurozu::Net::AvatarPart {
public:
    /// More things are known.
    void ShowAnew() { gesture_.clear(); }

    void OnAvatarBound(VezeZurozu::Net::AvatarContainer& container) override;
    void OnAvatarUnbound(VezeZurozu::Net::AvatarContainer& container) override;
    void OnFrame() override;

private:
    std::string gesture_;
    VezeZurozu::Net::PoolSlot thing_;
};

}  // namespace QuveloWorld
