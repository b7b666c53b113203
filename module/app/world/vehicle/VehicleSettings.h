#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/Humanoid.h"
#include "engine/animation/MotionPlayer.h"
#include "engine/assets/Resources.h"
#include "engine/base/Text.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/DataAsset.h"
#include "module/QUVELO.Common/content/AssetAddressing.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/room-common/PoolSlot.h"

namespace QuveloWorld {

/// Where a vehicle goes.
enum class CATEGORY : int32_t { Ground, Fly, Water };

/// A kind of vehicle. The room knows it by its name.
class WorldVehicleObjectSetting : public engine::DataAsset {
public:
    std::string icon;
    /// The vehicle's model is "Vehicle_" and this, in the common pool.
    std::string assetKey;
    std::string hornAssetKey;
    CATEGORY category = CATEGORY::Ground;
    /// Names of things that the driver has on.
    std::vector<std::string> attaches;
    /// Steered like a car. Otherwise it goes where one would walk.
    bool isInputRotate = true;
    /// What it is worn on; none: it carries the whole avatar.
    engine::HumanBone targetBone = engine::HumanBone::None;

    /// What the driver does. A missing one is `idle_quvelo`; without that it is the usual one.
    engine::Shared<engine::Clip> idle_left_quvelo, idle_right_quvelo, idle_quvelo, run_left_quvelo,
        run_right_quvelo, run_quvelo, horn_quvelo, jump_quvelo, passenger_quvelo, land_quvelo,
        fall_quvelo, action_quvelo, hit_quvelo;
    std::vector<engine::ClipOverride> Clips() const;

    /// The joystick's picture.
    engine::Shared<engine::Texture> handle;
    /// Of its name.
    std::string localKey;
    std::string LocalName() const;

    /// Degrees in a frame.
    float rotateAnglePerFrame = 2;
    // Shares of its full speed, in a frame.
    float accSpeedPerFrame = 0.07F;
    float decreaseSpeedPerFrame = 0.01F;
    /// How much faster than somebody on foot.
    float magnification = 1.5F;
    /// Of its full speed; below 0.
    float backMagnification = -0.5F;
    float boostMagnification = 1.5F;
    /// Seconds.
    float boostDuration = 1;
    /// Tilts with the ground.
    bool isSlope = false;
    bool isHorn = false, isHeadlight = false, isJump = false, isBoost = false, isAction = false;
};

/// A thing that an avatar has on; this one, as the driver of a vehicle.
class WorldVehicleAttachObjectSetting : public engine::DataAsset {
public:
    /// Its key in the common pool.
    std::string templateKey;
    /// On the bone `container`; otherwise on the player.
    bool useBoneTransform = true;
    engine::HumanBone container = engine::HumanBone::Spine;
    engine::Vector3 offset;
    /// Degrees.
    engine::Vector3 rotation;

    void Show(VezeZurozu::Net::PoolSlot& slot, VezeZurozu::Net::AvatarContainer& container) const;
};

/// All settings of one type by their names, in any letter case: the application's own, and those that the worlds' content
/// has under a label.
template <std::derived_from<engine::DataAsset> T>
class SettingRegistry {
public:
    /// `changed` is called whenever some have come later.
    void Load(const engine::Tracked& owner, std::string_view folder, std::string_view label,
              std::function<void()> changed) {
        for (auto& setting : engine::Resources::LoadAll<T>(folder)) {
            // Others may lie there, too.
            if (setting) Add(std::move(setting));
        }
        for (const auto& [key, info] : AssetAddressing::GetAllInfoByLabel(label)) {
            AssetAddressing::LoadAsset<T>(key).answer.Then(
                owner, [this, changed](const engine::Result<engine::Shared<T>>& setting) {
                    if (!setting) return;
                    Add(*setting);
                    changed();
                });
        }
    }
    void Add(engine::Shared<T> setting) {
        std::string name = engine::Text::Lower(setting->name);
        settings_.insert_or_assign(std::move(name), std::move(setting));
    }
    /// Null for an unknown one.
    engine::Shared<T> Get(std::string_view name) const {
        auto found = settings_.find(engine::Text::Lower(name));
        return found == settings_.end() ? nullptr : found->second;
    }
    /// The first that matches, or null.
    template <typename Matches>
    engine::Shared<T> Find(Matches matches) const {
        for (const auto& [name, setting] : settings_) {
            if (matches(*setting)) return setting;
        }
        return nullptr;
    }

private:
    std::map<std::string, engine::Shared<T>, std::less<>> settings_;
};

}  // namespace QuveloWorld
