#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/scene/DataAsset.h"
#include "module/app/world/area/WorldTriggerArea.h"

namespace QuveloWorld {

/// Which buttons of the HUD do nothing, and what they say instead.
class UIBlockSetting : public engine::DataAsset {
public:
    enum class Id : int32_t { None, WaterPark };
    enum class UIType : int32_t { None, Jump, Gesture };
    struct Setting {
        UIType type = UIType::None;
        /// A key of the world's texts.
        std::string blockMsg;
        bool operator==(const Setting&) const = default;
    };

    Id id = Id::None;
    std::vector<Setting> settings;
};

/// As long as it is there, that button does nothing for the user, wherever he is.
class BlockedButton : public engine::Component {
public:
    UIBlockSetting::UIType button = UIBlockSetting::UIType::None;

    void OnEnable() override;
    void OnDisable() override;
};

/// Here some buttons do nothing for the user. Of several areas the one that was entered last counts.
class UIBlockArea : public WorldTriggerArea {
public:
    engine::Shared<UIBlockSetting> setting;

    /// What the button says where the user is; none while it works.
    static std::optional<std::string> Message(UIBlockSetting::UIType button);
    /// Another area counts.
    static engine::Event<>& Changed();

protected:
    void OnTriggerAreaEnter(engine::Collider& other, PlayerInfo* player) override;
    void OnTriggerAreaExit(engine::Collider& other, PlayerInfo* player) override;
    void OnUsersForgotten() override;
};

}  // namespace QuveloWorld
