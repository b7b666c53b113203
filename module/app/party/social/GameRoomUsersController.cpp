#include "module/app/party/social/GameRoomUsersController.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/ui/Label.h"
#include "module/app/party/hub/PartyInterfaces.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/people/BadgeRegistry.h"
#include "module/app/world/people/WorldRoomUsersPopup.h"
#include "module/app/world/screen/WorldButtonBind.h"

ENGINE_COMPONENT(QuveloParty::GameRoomUsersController, "QuveloParty.GameRoomUsersController")

namespace QuveloParty {

constexpr auto player = qwcommonpb::RoomPlayType_Enum_Player;

/// On the button of the list: how many there are, and how many there can be.
class UserCount : public engine::Component {
public:
    engine::Ref<engine::Label> text;

    void OnStart() override {
        auto* users = RoomController::Find<IRoomUsers>();
        if (!users) return;
        users->Changed().Add(*this, [this, users] { Show(*users); });
        Show(*users);
    }

private:
    void Show(const IRoomUsers& users) const {
        auto* entry = RoomController::Find<IPartyRoom>();
        const qwcommonpb::RoomInfo* room = entry ? entry->roomInfo() : nullptr;
        int most = room ? room->maxusercount() : 0;
        text->text = engine::Format(most > 0 ? "{0}/{1}" : "{0}", users.Count(player), most);
    }
};

void GameRoomUsersController::Init() {
    QuveloWorld::BadgeRegistry::Load();
    QuveloWorld::WorldButtonBind::Pressed("RoomUsers")
        .Add(*this, QuveloWorld::WorldRoomUsersPopup::Toggle);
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
    auto come = [this](const RoomMember& member, double) { Come(member, player); };
    Channel<Party::PlayerEvent>()->handler.Add(*this, come);
    Channel<Party::EnterEvent>()->handler.Add(*this, come);
    Channel<Party::ExitEvent>()->handler.Add(*this,
                                             [this](const std::string& user, int) { Go(user); });
}

engine::SceneObject* GameRoomUsersController::Figure(const std::string& user) const {
    const PlayerInfo* found = PartyGamePlayerRegistry::Get(user);
    return found && found->container ? &found->container->Object() : nullptr;
}

}  // namespace QuveloParty

ENGINE_COMPONENT(QuveloParty::UserCount, "QuveloParty.UserCount", text)
