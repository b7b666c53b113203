/*
 * Keeps a record of everybody the room has told of, by lower-case account, and beside it lists of
 * who is present for each play type. Come fills both, while Go takes names from the lists alone,
 * so GetRoomUser and ThumbnailOf still answer for those who have left. The user himself has a
 * record but stands in no list: own_ holds his play type, and Count adds him. Changes raise
 * changed_ last, so that listeners read the new state.
 */
#include "module/app/room-common/RoomUserList.h"

#include <algorithm>

#include "engine/base/Text.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-protocol/qw.pb.h"

namespace VezeZurozu::Net {

using engine::Text;

namespace {

bool IsSame(std::string_view one, std::string_view other) {
    return Text::Equal(one, other, engine::LetterCase::Any);
}

}  // namespace

// --- Questions -------------------------------------------------------------------------------------

const RoomUser* RoomUserList::GetRoomUser(std::string_view user) const {
    auto found = seen_.find(Text::Lower(user));
    return found == seen_.end() ? nullptr : &found->second;
}

// Gives the live list, which Come and Go alter later, so copy it to keep it. A mode nobody has
// come to gets the shared empty list, and no entry is made for it.
const std::vector<std::string>& RoomUserList::Users(PlayType mode) const {
    static const std::vector<std::string> nobody;
    auto found = here_.find(mode);
    return found == here_.end() ? nobody : found->second;
}

int RoomUserList::Count(PlayType mode) const {
    // With two others playing, this is 3 while the user plays too and 2 while he watches. An empty
    // own_ equals no mode.
    return int(Users(mode).size()) + (own_ == mode ? 1 : 0);
}

int RoomUserList::Most(PlayType mode) const {
    auto found = most_.find(mode);
    return found == most_.end() ? 0 : found->second;
}

std::string RoomUserList::ThumbnailOf(std::string_view user) const {
    const RoomUser* found = GetRoomUser(user);
    return found ? found->thumbnail : std::string();
}

// --- What the room tells ---------------------------------------------------------------------------

void RoomUserList::OnRoom(const qwcommonpb::RoomInfo& room) {
    // The limits are replaced before OnOwner raises the event, so listeners find limits and owner
    // both new. For play types not named here Most gives 0.
    most_ = {{qwcommonpb::RoomPlayType_Enum_Player, room.maxusercount()},
             {qwcommonpb::RoomPlayType_Enum_Spectator, room.maxspectatorcount()}};
    OnOwner(room.owner());
}

void RoomUserList::OnOwner(const std::string& owner) {
    // Kept besides the flags, as Come compares it with those who arrive later.
    owner_ = owner;
    for (auto& [id, user] : seen_) user.isOwner = IsSame(id, owner);
    changed_.Raise();
}

void RoomUserList::Set(const std::string& user, std::string RoomUser::* field,
                       const std::string& value) {
    auto found = seen_.find(Text::Lower(user));
    // An unknown account is passed over without an event, and no half-empty record is made.
    if (found == seen_.end()) return;
    found->second.*field = value;
    changed_.Raise();
}

void RoomUserList::Come(const RoomMember& member, PlayType mode) {
    bool isMe = Account::IsMe(member.id);
    std::string name = isMe              ? QuveloUserInfo::Instance().NameWithoutEmoji()
                       : member.metadata ? member.metadata->Name
                                         : std::string();
    // Reached also when the metadata is there but its name is empty.
    if (name.empty()) name = MasterData::WorldLocalization::Get("QW_DefaultName");
    constexpr int longest = 10;
    RoomUser& user = seen_[Text::Lower(member.id)];
    // The whole record is replaced, so what Set wrote earlier gives way to what the member brings
    // now.
    user = {
        .userId = member.id,
        .userName = name,
        .displayUserName = Strings::GetShortenString(name, longest),
        .nickName = member.state ? member.state->nickname() : "",
        .thumbnail = member.thumbnail,
        .profile = member.profile,
        .quveloCode = member.quveloCode,
        .badge = member.badge,
        .isOwner = IsSame(member.id, owner_),
        .isOfficialAccount = member.isOfficialAccount,
        .mode = mode,
    };
    if (isMe) own_ = mode;
    auto& here = here_[mode];
    // Who is told of twice gets a fresh record but no second entry, or Count would be one too
    // high. The list keeps accounts as they were written, hence the comparison in any letter case.
    bool isListed = std::ranges::any_of(
        here, [&member](const std::string& other) { return IsSame(other, member.id); });
    if (!isMe && !isListed) here.push_back(member.id);
    changed_.Raise();
}

void RoomUserList::Go(const std::string& user) {
    if (Account::IsMe(user)) own_.reset();
    // The caller doesn't say what the account was doing here, so the lists of all modes are
    // searched.
    for (auto& [mode, users] : here_)
        std::erase_if(users, [&user](const std::string& other) { return IsSame(other, user); });
    changed_.Raise();
}

}  // namespace VezeZurozu::Net
