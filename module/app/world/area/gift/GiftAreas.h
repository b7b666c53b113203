#pragma once

#include <optional>
#include <string>
#include <vector>

#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/app/world/area/WorldObjectArea.h"
#include "module/app/world/area/gift/HeldObjects.h"

namespace QuveloWorld {

// Things of the map that give something by chance, by the weights of their settings. Where there is a list for one
// region, it counts there.

class WorldItemObjectSetting : public engine::DataAsset {
public:
    float rate = 0;
    /// The item's.
    std::string key;
};

/// Clothes.
class WorldDecorationObjectSetting : public engine::DataAsset {
public:
    float rate = 0;
    std::string contentId;
};
/// As older maps call it.
class LegacyWorldDecorationObjectSetting : public WorldDecorationObjectSetting {};

/// Gives something to hold.
class WorldAttachObjectArea : public WorldObjectArea {
public:
    using Settings = std::vector<HeldObjects::Setting>;
    Settings attachObjectSettings;
    Settings attachObjectSettingsChina;

    void OnClick() override;
    void OnCreate() override;

protected:
    const Settings& ActiveSettings() const;
};

/// Sells it.
class WorldAttachPaidObjectArea : public WorldAttachObjectArea {
public:
    /// What is bought, in the catalogue. The thing is there once that is found.
    std::string id;

    ICON_TYPE Icon() const override { return ICON_TYPE::ATTACH_PAID; }
    void OnClick() override;
    void OnCreate() override;

private:
    std::optional<QuveloContent> content_;
};

/// Uses an item on the user.
class WorldItemObjectArea : public WorldObjectArea {
public:
    using Settings = std::vector<engine::Shared<WorldItemObjectSetting>>;
    Settings itemObjectSettings;
    Settings itemObjectSettingsChina;
    /// Kept for maps that have it.
    bool triggerOnEnter = false;
    /// In place of the item's own motion, and for how many seconds.
    std::string animationKey;
    float animationLength = 0;

    void OnClick() override;
};

/// Dresses the user.
class WorldDecorationObjectArea : public WorldObjectArea {
public:
    using Settings = std::vector<engine::Shared<WorldDecorationObjectSetting>>;
    Settings decorationObjectSettings;
    Settings decorationObjectSettingsChina;
    QuveloPropertyFlag category = QuveloPropertyFlag::None;
    /// Players may get it when they come into the room. See `WelcomeClothes`.
    bool triggerOnEnter = false;

    void OnClick() override;
    float TotalRate() const;
};

/// Dresses the user once in each room, if its map says so: with one of its things, by the weights of what they have.
class WelcomeClothes : public PlayerFeature {
public:
    void OnAvatar(PlayerInfo& player) override;

private:
    bool isDressed_ = false;
};

}  // namespace QuveloWorld
