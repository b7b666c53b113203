#pragma once

#include <map>
#include <optional>

#include "module/app/room-common/IRoomUsers.h"
#include "module/app/room-common/People.h"

namespace VezeZurozu::Net {

struct RoomMember;

/// Keeps who is in the room, with what the room tells of them; accounts in any letter case. The rooms' features derive
/// from it.
class RoomUserList : public IRoomUsers, public IThumbnails {
public:
    const RoomUser* GetRoomUser(std::string_view user) const override;
    const std::vector<std::string>& Users(PlayType mode) const override;
    int Count(PlayType mode) const override;
    int Most(PlayType mode) const override;
    engine::Event<>& Changed() override { return changed_; }
    std::string ThumbnailOf(std::string_view user) const override;

protected:
    /// Who is told of anew takes the old place.
    void Come(const RoomMember& member, PlayType mode);
    void Go(const std::string& user);
    void OnRoom(const qwcommonpb::RoomInfo& room);
    void OnOwner(const std::string& owner);
    /// Of somebody who was seen here, if so.
    void Set(const std::string& user, std::string RoomUser::* field, const std::string& value);

private:
    /// Also who has left.
    std::map<std::string, RoomUser, std::less<>> seen_;
    std::map<PlayType, std::vector<std::string>> here_;
    std::map<PlayType, int> most_;
    /// What the user does while in the room.
    std::optional<PlayType> own_;
    std::string owner_;
    engine::Event<> changed_;
};

}  // namespace VezeZurozu::Net
