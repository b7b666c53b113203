#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/animation/Humanoid.h"
#include "engine/scene/DataAsset.h"

namespace QuveloWorld {

/// Whose avatar stands somewhere in a map, when, and what it does there.
class WorldAnimatedNPCObjectSetting : public engine::DataAsset {
public:
    // Accounts and characters differ between the service's regions, and while maps are being made

    std::string characterId_global_dev, characterId_dovdov_dev;
    std::string characterId_global_real, characterId_dovdov_real;
    std::string ownerUserId_global_dev, ownerUserId_dovdov_dev;
    std::string ownerUserId_global_real, ownerUserId_dovdov_real;
    std::string profileUserId_global_dev, profileUserId_global_real;
    std::string profileUserId_dovdov_dev, profileUserId_dovdov_real;

    /// Contents of the catalogue.
    std::string idleAnimationKey;
    std::string actionAnimationKey;
    /// Keys of what it says.
    std::vector<std::string> messages;
    /// Something talks though nobody stands there.
    bool isOnlyMessage = false;

    /// "yyyy-MM-dd HH:mm:ss" as clocks in Korea show it. Empty: open.
    std::string startDate;
    std::string endDate;

    /// Lists show a picture of the figure in place of its owner's.
    bool useCapture = false;
    /// What that picture shows, from how far off, and in which pose.
    engine::HumanBone bone = engine::HumanBone::Jaw;
    engine::Vector3 cameraPosition{0, -0.07F, 0.95F};
    std::string poseName;

    const std::string& characterId() const;
    const std::string& ownerUserId() const;
    /// For whom it stands; the owner unless it is somebody else.
    const std::string& profileUserId() const;
    /// By the device's clock.
    bool IsOpen() const;
};

}  // namespace QuveloWorld
