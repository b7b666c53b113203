#pragma once

#include "module/app/party/hub/PartyFeature.h"
#include "module/app/room-common/RoomUserList.h"

namespace QuveloParty {

/// Who is in the party, as people; opens their list.
class GameRoomUsersController : public PartyFeature, public RoomUserList {
public:
    engine::SceneObject* Figure(const std::string& user) const override;

    void Init() override;

private:
    void ListenToRoom();
};

}  // namespace QuveloParty
