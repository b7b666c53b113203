#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/DataAsset.h"
#include "module/app/world/area/WorldTriggerArea.h"

namespace QuveloWorld {

class LabeledAreaSetting : public engine::DataAsset {
public:
    std::string key;
};

/// A place that quests send somebody to.
class LabeledArea : public WorldTriggerArea {
public:
    engine::Shared<LabeledAreaSetting> setting;

    /// Where that player is, by the keys.
    static std::vector<std::string> KeysAround(std::string_view user);

protected:
    void OnTriggerAreaEnter(engine::Collider& other, PlayerInfo* player) override;
};

}  // namespace QuveloWorld
