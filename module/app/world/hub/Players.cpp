#include "module/app/world/hub/Players.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world/chat/IChatLog.h"
#include "module/app/world/hub/IMapLoader.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::Players, "QuveloWorld.Players", detailUpdater)

namespace QuveloWorld {

void Players::Init() {
    detailUpdater->built.Add(*this, [this](engine::SceneObject& object) { OnBuilt(object); });
    if (!Dispatcher()) return;
    Channel<World::PlayerEvent>()->handler.Add(
        *this, [this](const std::string&, const RoomMember* member, double, bool isLast) {
            if (member) OnListed(*member);
            if (isLast) OnListEnd();
        });
    Channel<World::EnterEvent>()->handler.Add(*this, [this](const RoomMember& member, double) {
        bool isNew = !WorldPlayerRegistry::Get(member.id);
        Come(member);
        if (isNew) Greet(member);
    });
    Channel<World::ExitEvent>()->handler.Add(
        *this, [this](const std::string& userId, int) { Leave(userId); });
}

void Players::OnMapLoaded() {
    hasMap_ = true;
    if (PlayerInfo* user = WorldPlayerRegistry::Local()) Spawn(*user);
    detailUpdater->Refresh([this] {
        // The others answer with what they are in the middle of.
        if (auto* moves = Dispatcher() ? Channel<World::MoveEvent>() : nullptr) {
            moves->Send("REQUEST_SYNC", 0);
        }
    });
}

// --- The user --------------------------------------------------------------------------------------

void Players::Spawn(PlayerInfo& user) {
    auto* container = user.Get<AvatarContainer>();
    Quvelo::QuveloContext* avatar = MainAvatar::MainContext();
    if (container && avatar) {
        ownAvatar_.emplace();
        container->BindQuvelo(*avatar);
    }
    // The server may have named a point.
    if (user.member.position != engine::Vector3()) {
        return Place(user, user.member.position, user.member.rotation);
    }
    auto* map = Find<IWorldMap>();
    if (!map || !map->mapLoader()) return Place(user, {}, {});
    map->mapLoader()->FindSpawnPoint().Then(*this, [this](const auto& point) {
        PlayerInfo* there = WorldPlayerRegistry::Local();
        if (there) {
            Place(*there, point ? point->position : engine::Vector3(),
                  point ? point->angles : engine::Vector3());
        }
    });
}

void Players::Place(PlayerInfo& user, const engine::Vector3& position,
                    const engine::Vector3& angles) {
    if (!user.object) return;
    user.object->SetPosition(position);
    user.object->SetAngles({0, angles.y, 0});
    // Until now there was nothing to stand on.
    if (auto* body = user.Get<engine::Body>()) body->kinematic = false;
    if (auto* character = user.Get<CharacterMovementController>()) character->SyncInstantMovement();
    CharacterMovementBase::ShowEffect("FX_Spawn_In", position, user.object->Rotation());
    auto* container = user.Get<AvatarContainer>();
    if (container && container->state() == AvatarContainer::STATE::BINDED) OnBuilt(*user.object);
}

void Players::Greet(const RoomMember& member) const {
    std::string name = member.metadata ? Strings::EscapeLinebreak(member.metadata->Name) : "";
    if (name.empty()) name = MasterData::WorldLocalization::Get("QW_DefaultName");
    constexpr int longest = 14;
    std::string text = MasterData::WorldLocalization::Get("QW_System_Enter_User",
                                                          Strings::GetShortenString(name, longest));
    if (member.mode == qwcommonpb::RoomPlayType_Enum_Player) WorldNotice::Show(text);
    if (auto* log = Find<IChatLog>()) {
        log->AddMessage({.type = WorldChatLog::Type::Join,
                         .colorType = WorldChatLog::MessageColor::Join,
                         .message = text,
                         .isLocal = Account::IsMe(member.id)});
    }
}

// --- Everybody -------------------------------------------------------------------------------------

void Players::Come(const RoomMember& member) {
    PlayerInfo* player = WorldPlayerRegistry::Get(member.id);
    if (player && player->object) {
        Reset(*player);
        player->member = member;
        Room().Tell(&PlayerFeature::OnPlayer, *player);
        return OnBuilt(*player->object);
    }
    DetailUpdaterBase::Player wanted{member.id, member.metadata.value_or(Quvelo::QuveloMetadata()),
                                     member.position, member.rotation};
    auto* object = detailUpdater->CreateContainer(wanted, Room().streamDispatcher.Get());
    if (!object) return;
    Room().Tell(&PlayerFeature::OnPlayer, WorldPlayerRegistry::Add(member, *object));
    if (!hasMap_) return;
    if (Account::IsMe(member.id)) Spawn(*WorldPlayerRegistry::Local());
    detailUpdater->Refresh();
}

void Players::OnBuilt(engine::SceneObject& object) const {
    PlayerInfo* player = WorldPlayerRegistry::Get(object.name);
    if (player) Room().Tell(&PlayerFeature::OnAvatar, *player);
}

void Players::Reset(PlayerInfo& player) const {
    Room().Tell(&PlayerFeature::OnPlayerReset, player);
}

void Players::Leave(const std::string& userId) {
    PlayerInfo* player = WorldPlayerRegistry::Get(userId);
    if (!player) return;
    Reset(*player);
    if (player->object && !isEnding_) {
        CharacterMovementBase::ShowEffect("FX_Spawn_Out", player->object->Position(),
                                          player->object->Rotation());
    }
    WorldPlayerRegistry::Remove(userId);
    detailUpdater->Unregister(userId);
}

// --- The list of a room that was entered -----------------------------------------------------------

void Players::OnListed(const RoomMember& member) {
    listed_.insert(member.id);
    Come(member);
}

void Players::OnListEnd() {
    std::set<std::string> listed = std::exchange(listed_, {});
    if (!std::exchange(hadList_, true)) return;
    for (const std::string& userId : WorldPlayerRegistry::Ids()) {
        if (!listed.contains(userId) && !Account::IsMe(userId)) Leave(userId);
    }
    Room().Tell(&WorldFeature::OnRoomReentered);
}

void Players::Term() {
    // Nobody is left to see anything.
    isEnding_ = true;
    for (const std::string& userId : WorldPlayerRegistry::Ids()) {
        if (!Account::IsMe(userId)) Leave(userId);
    }
    Leave(Account::id());
    detailUpdater->Clear();
    ownAvatar_.reset();
}

}  // namespace QuveloWorld
