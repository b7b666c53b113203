/*
 * Keeps the data on the room's users in step with the world, from two sources: the player registry
 * and the event channels. Init connects the listeners, which turn each event into a call to
 * OnRoom, OnOwner or Set, while the player hooks feed Come and Go.
 */
#include "module/app/world/people/RoomUsers.h"

#include "engine/base/Record.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/SocialEvents.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/people/BadgeRegistry.h"
#include "module/app/world/people/WorldRoomUsersPopup.h"
#include "module/app/world/screen/WorldButtonBind.h"

ENGINE_COMPONENT(QuveloWorld::RoomUsers, "QuveloWorld.RoomUsers")

namespace QuveloWorld {

void RoomUsers::Init() {
    BadgeRegistry::Load();
    WorldButtonBind::Pressed("RoomUsers").Add(*this, WorldRoomUsersPopup::Toggle);
    WorldPlayerRegistry::OnRemovePlayer().Add(
        *this, [this](PlayerInfo& player) { onLeft.Raise(player.userId); });
    // Without a dispatcher the channels are skipped, but the button and the onLeft notice above
    // are already connected and keep working.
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
    // Deletion is stored as an empty nickname; the user's other fields are not touched here.
    Channel<World::DeleteNickNameEvent>()->handler.Add(
        *this, [this](const std::string& user) { Set(user, &WorldRoomUser::nickName, ""); });
    Channel<World::AnswerMakeNickNameEvent>()->handler.Add(
        *this, [this](const std::string& user, auto answer, const std::string& nickName) {
            // Only an accepted answer changes the nickname; any other leaves the current one in
            // place.
            if (answer != qwpb::DEAnswerMakeNickName_EMakeNickNameAccept_EO_Accept) return;
            Set(user, &WorldRoomUser::nickName, nickName);
        });
}

void RoomUsers::OnPlayer(PlayerInfo& player) { Come(player.member, player.mode); }
void RoomUsers::OnPlayerReset(PlayerInfo& player) { Go(player.userId); }

// Looks the player up afresh on each call and gives null for a user the registry does not hold, so
// callers must check the result.
engine::SceneObject* RoomUsers::Figure(const std::string& user) const {
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    return player ? player->object.Get() : nullptr;
}

}  // namespace QuveloWorld
