/*
 * Declares a trigger area whose label lies in a data asset of its own, so that several areas can
 * share one key.
 */
#pragma once

#include <string>
#include <string_view>

#include "engine/scene/DataAsset.h"
#include "module/app/world/area/WorldTriggerArea.h"
#include "module/app/world/quest/QuestChecks.h"

namespace QuveloWorld {

class LabeledAreaSetting : public engine::DataAsset {
public:
    std::string key;
};

/// A place that quests send somebody to.
class LabeledArea : public WorldTriggerArea, public ILabeledPlace {
public:
    // Without it the place gives no label and starts no quest check.
    engine::Shared<LabeledAreaSetting> setting;

    std::string LabelFor(std::string_view user) const override;

protected:
    void OnTriggerAreaEnter(engine::Collider& other, PlayerInfo* player) override;
};

}  // namespace QuveloWorld
