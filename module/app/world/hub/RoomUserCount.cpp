#include "module/app/world/hub/RoomUserCount.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/room-common/IRoomUsers.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-protocol/common.pb.h"
#include "module/app/world/room/IWorldRoom.h"

ENGINE_COMPONENT(QuveloWorld::RoomUserCount, "QuveloWorld.RoomUserCount", panel, label)

namespace QuveloWorld {

void RoomUserCount::OnCreate() {
    auto read = [] {
        using VezeZurozu::Net::RoomController;
        auto* users = RoomController::Find<IRoomUsers>();
        auto* entry = RoomController::Find<IWorldRoom>();
        const qwcommonpb::RoomInfo* room = entry ? entry->roomInfo() : nullptr;
        int count = users ? users->Count(qwcommonpb::RoomPlayType_Enum_Player) : 0;
        return std::pair(count, room ? room->maxusercount() : 0);
    };
    engine::Watch(*this, read, [this](const std::pair<int, int32_t>& users) {
        auto [count, most] = users;
        panel->SetActive(count > 0);
        label->text = most > 0 ? engine::Format("{0}/{1}", count, most) : std::to_string(count);
    });
}

}  // namespace QuveloWorld
