/*
 * Passes what the user did on to the room's IQuests feature, looked up anew at each call.
 */
#include "module/app/world/room/QuestCheck.h"

#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

void CheckQuests(std::string_view questType, std::string_view param) {
    if (auto* quests = RoomController::Find<IQuests>()) quests->OnDone(questType, param);
}

}  // namespace QuveloWorld
