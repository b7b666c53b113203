/*
 * Answers which label a user stands at, and has the "goto" quests checked when the local user
 * comes in.
 */
#include "module/app/world/area/zone/LabeledArea.h"
#include "module/app/world/room/QuestCheck.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloWorld::LabeledAreaSetting, "QuveloWorld.LabeledAreaSetting", key)
ENGINE_COMPONENT(QuveloWorld::LabeledArea, "QuveloWorld.LabeledArea", setting)

namespace QuveloWorld {

std::string LabeledArea::LabelFor(std::string_view user) const {
    // Empty both for users elsewhere and for an area without a setting.
    return setting && Users().contains(user) ? setting->key : "";
}

void LabeledArea::OnTriggerAreaEnter(engine::Collider& /*other*/, PlayerInfo* player) {
    if (setting && player && player->IsLocal()) CheckQuests("goto");
}

}  // namespace QuveloWorld
