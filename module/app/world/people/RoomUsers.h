#pragma once

#include "module/app/room-common/RoomUserList.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Who is in the room, as people; opens their list.
class RoomUsers : public PlayerFeature, public VezeZurozu::Net::RoomUserList {
public:
    engine::SceneObject* Figure(const std::string& user) const override;

    void Init() override;
    void OnPlayer(PlayerInfo& player) override;
    void OnPlayerReset(PlayerInfo& player) override;
};

}  // namespace QuveloWorld
