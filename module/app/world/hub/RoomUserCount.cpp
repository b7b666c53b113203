#include "module/app/world/hub/RoomUserCount.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/room-common/IRoomUsers.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world-protocol/common.pb.h"

ENGINE_COMPONENT(QuveloWorld::RoomUserCount, "QuveloWorld.RoomUserCount", panel, label)

namespace QuveloWorld {

void RoomUserCount::OnCreate() {
    auto read = [] {
        constexpr auto player = qwcommonpb::RoomPlayType_Enum_Player;
        auto* users = VezeZurozu::Net::RoomController::Find<IRoomUsers>();
        return users && users->Count(player) > 0 ? users->CountText(player) : "";
    };
    engine::Watch(*this, read, [this](const std::string& count) {
        panel->SetActive(!count.empty());
        label->text = count;
    });
}

}  // namespace QuveloWorld
