#pragma once

#include <map>

#include "module/app/room-common/People.h"
#include "module/app/world/hub/WorldFeature.h"
#include "module/app/world/people/IRoomUsers.h"

namespace QuveloWorld {

/// Keeps who is in the room, with what the room tells of them, and opens their list.
class RoomUsers : public PlayerFeature, public IRoomUsers, public VezeZurozu::Net::IThumbnails {
public:
    const WorldRoomUser* GetRoomUser(std::string_view user) const override;
    const std::vector<std::string>& Users(PlayerInfo::PlayType mode) const override;
    int Count(PlayerInfo::PlayType mode) const override;
    bool IsMax(PlayerInfo::PlayType mode) const override;
    engine::Event<>& Changed() override { return changed_; }
    std::string ThumbnailOf(std::string_view user) const override;

    void Init() override;
    void OnPlayer(PlayerInfo& player) override;
    void OnPlayerReset(PlayerInfo& player) override;

private:
    void OnRoom(const qwcommonpb::RoomInfo& room);
    void OnOwner(const std::string& owner);
    /// Of somebody who was seen here, if so.
    void Set(const std::string& user, std::string WorldRoomUser::* field, const std::string& value);

    /// Also who has left.
    std::map<std::string, WorldRoomUser, std::less<>> seen_;
    std::map<PlayerInfo::PlayType, std::vector<std::string>> here_;
    std::map<PlayerInfo::PlayType, int> most_;
    std::string owner_;
    engine::Event<> changed_;
};

}  // namespace QuveloWorld
