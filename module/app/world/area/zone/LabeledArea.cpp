#include "module/app/world/area/zone/LabeledArea.h"

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "module/app/world/quest/WorldQuestManager.h"

ENGINE_COMPONENT(QuveloWorld::LabeledAreaSetting, "QuveloWorld.LabeledAreaSetting", key)
ENGINE_COMPONENT(QuveloWorld::LabeledArea, "QuveloWorld.LabeledArea", setting)

namespace QuveloWorld {

std::vector<std::string> LabeledArea::KeysAround(std::string_view user) {
    std::vector<std::string> keys;
    for (const LabeledArea* area : engine::Scenes::All<LabeledArea>()) {
        if (area->setting && area->Users().contains(user)) keys.push_back(area->setting->key);
    }
    return keys;
}

void LabeledArea::OnTriggerAreaEnter(engine::Collider& /*other*/, PlayerInfo* player) {
    if (setting && player && player->IsLocal()) WorldQuestManager::Check("goto");
}

}  // namespace QuveloWorld
