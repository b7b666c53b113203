/*
 * Keeps a label on the HUD in step with the number of players, by watching the room's user list
 * and writing the label when the numbers change.
 */
#include "module/app/world/hub/RoomUserCount.h"

#include "engine/base/Format.h"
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
        // Without a user list both numbers are 0, which hides the panel.
        return users ? std::pair(users->Count(player), users->Most(player)) : std::pair(0, 0);
    };
    engine::Watch(*this, read, [this](const std::pair<int, int>& users) {
        auto [count, most] = users;
        panel->SetActive(count > 0);
        // 3 of 10 reads "3/10"; without a known limit it is just "3".
        label->text = most > 0 ? engine::Format("{0}/{1}", count, most) : std::to_string(count);
    });
}

}  // namespace QuveloWorld
