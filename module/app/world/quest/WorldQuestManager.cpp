#include "module/app/world/quest/WorldQuestManager.h"

#include "engine/base/Record.h"
#include "module/app/room-common/RoomController.h"

ENGINE_COMPONENT(QuveloWorld::WorldQuestManager, "QuveloWorld.WorldQuestManager")

namespace QuveloWorld {

void WorldQuestManager::Check(std::string_view questType, std::string_view param) {
    auto* quests = VezeZurozu::Net::RoomController::Find<WorldQuestManager>();
    if (quests) quests->checkList_.emplace_back(questType, param);
}

void WorldQuestManager::OnLateFrame() {
    for (const auto& [questType, param] : std::exchange(checkList_, {})) {
        checked.Raise(questType, param);
    }
}

}  // namespace QuveloWorld
