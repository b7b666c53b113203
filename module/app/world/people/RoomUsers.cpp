#include "module/app/world/people/RoomUsers.h"

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/events/SocialEvents.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/people/BadgeRegistry.h"
#include "module/app/world/people/WorldRoomUsersPopup.h"
#include "module/app/world/screen/WorldButtonBind.h"

ENGINE_COMPONENT(QuveloWorld::RoomUsers, "QuveloWorld.RoomUsers")

namespace QuveloWorld {

using PlayType = PlayerInfo::PlayType;
using VezeZurozu::Net::Account;

// --- Questions -------------------------------------------------------------------------------------

const WorldRoomUser* RoomUsers::GetRoomUser(std::string_view user) const {
    auto found = seen_.find(user);
    return found == seen_.end() ? nullptr : &found->second;
}

const std::vector<std::string>& RoomUsers::Users(PlayType mode) const {
    static const std::vector<std::string> nobody;
    auto found = here_.find(mode);
    return found == here_.end() ? nobody : found->second;
}

int RoomUsers::Count(PlayType mode) const {
    PlayerInfo* user = WorldPlayerRegistry::Local();
    return int(Users(mode).size()) + (user && user->mode == mode ? 1 : 0);
}

bool RoomUsers::IsMax(PlayType mode) const {
    auto found = most_.find(mode);
    return found == most_.end() || Count(mode) >= found->second;
}

std::string RoomUsers::ThumbnailOf(std::string_view user) const {
    const WorldRoomUser* found = GetRoomUser(user);
    return found ? found->thumbnail : std::string();
}

// --- What the room tells ---------------------------------------------------------------------------

void RoomUsers::Init() {
    BadgeRegistry::Load();
    WorldButtonBind::Pressed("RoomUsers").Add(*this, WorldRoomUsersPopup::Toggle);
    if (!Dispatcher()) return;
    Channel<World::RoomInfoEvent>()->handler.Add(*this, [this](const qwcommonpb::RoomInfo* room) {
        if (room) OnRoom(*room);
    });
    Channel<World::ChangeOwnerEvent>()->handler.Add(
        *this, [this](const std::string& owner) { OnOwner(owner); });
    Channel<ChangeProfileEvent>()->handler.Add(
        *this, [this](const std::string& user, const std::string& profile) {
            Set(user, &WorldRoomUser::profile, profile);
        });
    Channel<ChangeNickNameEvent>()->handler.Add(
        *this, [this](const std::string& user, const GivenNickName& given) {
            Set(user, &WorldRoomUser::nickName, given.name);
        });
    Channel<World::DeleteNickNameEvent>()->handler.Add(
        *this, [this](const std::string& user) { Set(user, &WorldRoomUser::nickName, ""); });
    Channel<World::AnswerMakeNickNameEvent>()->handler.Add(
        *this, [this](const std::string& user, auto answer, const std::string& nickName) {
            if (answer != qwpb::DEAnswerMakeNickName_EMakeNickNameAccept_EO_Accept) return;
            Set(user, &WorldRoomUser::nickName, nickName);
        });
}

void RoomUsers::OnRoom(const qwcommonpb::RoomInfo& room) {
    most_ = {{qwcommonpb::RoomPlayType_Enum_Player, room.maxusercount()},
             {qwcommonpb::RoomPlayType_Enum_Spectator, room.maxspectatorcount()}};
    OnOwner(room.owner());
}

void RoomUsers::OnOwner(const std::string& owner) {
    owner_ = owner;
    for (auto& [id, user] : seen_)
        user.isOwner = engine::Text::Equal(id, owner, engine::LetterCase::Any);
    changed_.Raise();
}

void RoomUsers::Set(const std::string& user, std::string WorldRoomUser::* field,
                    const std::string& value) {
    auto found = seen_.find(user);
    if (found == seen_.end()) return;
    found->second.*field = value;
    changed_.Raise();
}

void RoomUsers::OnPlayer(PlayerInfo& player) {
    const RoomMember& member = player.member;
    std::string name = player.IsLocal()  ? QuveloUserInfo::Instance().NameWithoutEmoji()
                       : member.metadata ? member.metadata->Name
                                         : std::string();
    if (name.empty()) name = MasterData::WorldLocalization::Get("QW_DefaultName");
    constexpr int longest = 10;
    seen_[player.userId] = {
        .userId = player.userId,
        .userName = name,
        .displayUserName = Strings::GetShortenString(name, longest),
        .nickName = member.state ? member.state->nickname() : seen_[player.userId].nickName,
        .thumbnail = member.thumbnail,
        .profile = member.profile,
        .quveloCode = member.quveloCode,
        .badge = member.badge,
        .isOwner = engine::Text::Equal(player.userId, owner_, engine::LetterCase::Any),
        .isOfficialAccount = member.isOfficialAccount,
        .mode = player.mode,
    };
    // Who is told of anew takes the old place.
    auto& here = here_[player.mode];
    if (!player.IsLocal() && std::ranges::find(here, player.userId) == here.end()) {
        here.push_back(player.userId);
    }
    changed_.Raise();
}

void RoomUsers::OnPlayerReset(PlayerInfo& player) {
    for (auto& [mode, users] : here_) std::erase(users, player.userId);
    changed_.Raise();
}

}  // namespace QuveloWorld
