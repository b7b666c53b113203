/*
 * Keeps the list of who is in the party by passing the room's events on to RoomUserList, and opens
 * or closes the popup with "RoomUsers". Init loads the badges and binds the button, and
 * ListenToRoom subscribes to the channels if there is a dispatcher.
 */
#include "module/app/party/social/GameRoomUsersController.h"

#include "engine/base/Record.h"
#include "module/app/party/hub/PartyInterfaces.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/people/BadgeRegistry.h"
#include "module/app/world/people/WorldRoomUsersPopup.h"
#include "module/app/world/screen/WorldButtonBind.h"

ENGINE_COMPONENT(QuveloParty::GameRoomUsersController, "QuveloParty.GameRoomUsersController")

namespace QuveloParty {

constexpr auto player = qwcommonpb::RoomPlayType_Enum_Player;

void GameRoomUsersController::Init() {
    QuveloWorld::BadgeRegistry::Load();
    QuveloWorld::WorldButtonBind::Pressed("RoomUsers")
        .Add(*this, QuveloWorld::WorldRoomUsersPopup::Toggle);
    // onLeft follows the registry, while Go below follows the room's exit event; the two are
    // separate signals.
    PartyGamePlayerRegistry::OnRemovePlayer().Add(
        *this, [this](PlayerInfo& left) { onLeft.Raise(left.userId); });
    if (Dispatcher()) ListenToRoom();
}

void GameRoomUsersController::ListenToRoom() {
    Channel<Party::RoomInfoEvent>()->handler.Add(*this, [this](const qwcommonpb::RoomInfo* room) {
        if (room) OnRoom(*room);
    });
    Channel<Party::ChangeOwnerEvent>()->handler.Add(
        *this, [this](const std::string& owner) { OnOwner(owner); });
    // PlayerEvent and EnterEvent are treated alike, and both bring the member in as a player,
    // never as a spectator.
    auto come = [this](const RoomMember& member, double) { Come(member, player); };
    Channel<Party::PlayerEvent>()->handler.Add(*this, come);
    Channel<Party::EnterEvent>()->handler.Add(*this, come);
    Channel<Party::ExitEvent>()->handler.Add(*this,
                                             [this](const std::string& user, int) { Go(user); });
}

engine::SceneObject* GameRoomUsersController::Figure(const std::string& user) const {
    // Null for somebody unknown, and also for a player whose avatar isn't there yet.
    const PlayerInfo* found = PartyGamePlayerRegistry::Get(user);
    return found && found->container ? &found->container->Object() : nullptr;
}

}  // namespace QuveloParty
