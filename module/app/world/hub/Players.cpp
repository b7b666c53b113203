/*
 * Keeps the registered players in step with what the room tells. Init listens to the channels;
 * lists and arrivals lead to Come, which refreshes a known player or creates a new one, and
 * departures lead to Leave. Newcomers are queued until the map is there, then they appear and are
 * greeted. The user goes their own way through Spawn, Place and Uncover, which ends with the
 * loading popup closed. Other features learn of it through Room().Tell, in the order reset,
 * player, avatar, and Term takes everybody out again.
 */
#include "module/app/world/hub/Players.h"

#include "engine/assets/Resources.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/content/Velnar.h"
#include "module/QUVELO.Common/text/Strings.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/QUVELO/context/QuveloContextLODManager.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/room-common/IChatLog.h"
#include "module/app/room-common/IRoomUsers.h"
#include "module/app/room-common/Misc.h"
#include "module/app/room-common/SeenPlayers.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/WorldProperties.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-network/events/Nowhere.h"
#include "module/app/world-network/events/SocialEvents.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/movement/PlayerListeners.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/room/IMapLoader.h"
#include "module/app/world/screen/FreeScreen.h"
#include "module/app/world/screen/WorldLoadingPopup.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloWorld::Players, "QuveloWorld.Players", detailUpdater)

namespace QuveloWorld {

namespace {

using VezeZurozu::Net::VELNAR;

/// Avatars that are far from the camera, or look away from it, are shown in less detail. Between worlds that rests.
void ChooseDetails(const ThirdPersonCamera* camera) {
    using Manager = Quvelo::QuveloContextLODManager;
    if (!VezeZurozu::Net::WorldProperties::Instance().useQuveloLOD) return;
    // Made at the first call that needs it and used again by later worlds, which just hand over
    // their camera.
    if (!Manager::Instance()) {
        auto& object = engine::SceneObject::Create("QuveloContextLODManager");
        object.Survive();
        object.Add<Manager>();
    }
    Manager::Instance()->mainCamera = camera ? &camera->Camera() : nullptr;
    Manager::Instance()->SetEnabled(camera != nullptr);
}

/// Who watches has a place, but no avatar.
engine::Shared<engine::Template> ObserverContainer(const std::string& userId) {
    return engine::Resources::Load<engine::Template>(
        Account::IsMe(userId) ? "world/LocalObserver" : "world/RemoteObserver");
}

/// Somebody else has left, changed clothes and come back while the line was broken.
bool HasOtherLook(const PlayerInfo& player) {
    // The user's own look isn't compared, and without a told look there is nothing to change.
    // Looks are compared as JSON.
    auto* container = player.IsLocal() ? nullptr : player.Get<AvatarContainer>();
    const auto& told = player.member.metadata;
    return container && told && container->Metadata().ToJSON() != told->ToJSON();
}

}  // namespace

// --- What the room tells ---------------------------------------------------------------------------

void Players::Init() {
    ChooseDetails(ThirdPersonCamera::instance());
    detailUpdater->built.Add(*this, [this](engine::SceneObject& object) { OnBuilt(object); });
    // Without a dispatcher there are no channels to listen to. Avatars that get built are still
    // announced through the handler above.
    if (!Dispatcher()) return;
    Channel<World::PlayerEvent>()->handler.Add(
        *this, [this](const std::string&, const RoomMember* member, double, bool isLast) {
            // An entry may come without a member, and may be the last one at the same time. So the
            // end of the list is handled apart from its content.
            if (member) OnListed(*member);
            if (isLast) OnListEnd();
        });
    Channel<World::EnterEvent>()->handler.Add(
        *this, [this](const RoomMember& member, double) { OnEntered(member); });
    Channel<World::ExitEvent>()->handler.Add(*this, [this](const std::string& userId, int) {
        // The user may come back. If not, the room ends.
        if (!Account::IsMe(userId)) Leave(userId);
    });
    Channel<World::ChangePlayTypeEvent>()->handler.Add(
        *this, [this](const std::string& userId, const World::PlayTypeChange& change) {
            OnPlayTypeChanged(userId, change);
        });
}

void Players::OnEntered(const RoomMember& member) {
    PlayerInfo* known = WorldPlayerRegistry::Get(member.id);
    // Has to be asked before Come, which puts this member into the registry. Someone who returns
    // in another mode counts as new.
    bool isBack = known && known->mode == member.mode;
    if (Account::IsMe(member.id)) {
        VELNAR::Breadcrumb("[EnterSelfPlayer] (" +
                           qwcommonpb::RoomPlayType::Enum_Name(member.mode) + ")");
    }
    Come(member);
    if (!isBack) {
        // Before the map is loaded the newcomer stays in the queue, and OnMapLoaded welcomes them.
        newcomers_.push_back(member.id);
        if (hasMap_) Welcome();
    } else if (Account::IsMe(member.id)) {
        // The room believes that the user begins anew.
        auto* character = WorldPlayerRegistry::Local<CharacterMovementController>();
        if (character) {
            character->SyncInstantMovement();
            character->AnswerSync();
        }
        AskForGestures();
    }
}

void Players::OnListed(const RoomMember& member) {
    if (Account::IsMe(member.id)) return;
    listed_.insert(member.id);
    // Its gesture may have ended while the line was broken. Who is still at it tells so.
    auto* states = WorldPlayerRegistry::Get<QuveloStateController>(member.id);
    // Comes before Come, so that a gesture told by the new entry isn't ended right after it has
    // begun.
    if (states) states->UpdateActionState("IDLE");
    Come(member);
}

void Players::OnListEnd() {
    // Empties the set for the next list while keeping this one for the comparison.
    std::set<std::string> listed = std::exchange(listed_, {});
    // The first list removes nobody. From the second on, who is missing has left unnoticed: with
    // "ann", "bob" and the user registered and just "ann" listed, "bob" leaves, and the user
    // stays.
    if (!std::exchange(hadList_, true)) return;
    for (const std::string& userId : WorldPlayerRegistry::Ids()) {
        if (!listed.contains(userId) && !Account::IsMe(userId)) Leave(userId);
    }
    Room().Tell(&WorldFeature::OnRoomReentered);
}

void Players::OnPlayTypeChanged(const std::string& userId, const World::PlayTypeChange& change) {
    PlayerInfo* player = WorldPlayerRegistry::Get(userId);
    if (!player || player->mode == change.type) return;
    if (player->IsLocal()) {
        VELNAR::Breadcrumb("[ChangePlayMode] (" + qwcommonpb::RoomPlayType::Enum_Name(change.type) +
                           ")");
    }
    // Features let go of the player, and the farewell is shown, while the old object is still
    // there.
    Reset(*player);
    ShowFarewell(*player);
    // A copy, since Create registers the player anew. For the same reason the pointer is fetched
    // again afterwards.
    RoomMember member = player->member;
    member.mode = change.type;
    member.position = change.position;
    member.rotation = change.angles;
    // Whatever it was in the middle of is over.
    member.attachObjectId.clear();
    member.itemActivated.clear();
    member.status = {};
    // How the others call it, and what it says of itself, isn't.
    auto state = std::make_shared<qwpb::RoomPlayer>();
    // Name and profile are taken from the list of users in the room. Someone who isn't found there
    // goes on with an empty state.
    auto* users = Find<IRoomUsers>();
    if (const WorldRoomUser* known = users ? users->GetRoomUser(userId) : nullptr) {
        state->set_nickname(known->nickName);
        member.profile = known->profile;
    }
    member.state = state;
    Create(member);
    player = WorldPlayerRegistry::Get(userId);
    // Appears again, but isn't greeted: they were in the room before.
    if (player && hasMap_) Appear(*player);
}

// --- Everybody -------------------------------------------------------------------------------------

void Players::Come(const RoomMember& member) {
    PlayerInfo* player = WorldPlayerRegistry::Get(member.id);
    // Another mode needs another container, so the old player leaves completely. The next line
    // then finds nothing, and Create takes over.
    if (player && player->mode != member.mode) Leave(member.id);
    player = WorldPlayerRegistry::Get(member.id);
    if (!player || !player->object) return Create(member);
    // The features drop what they hold before the member is overwritten and OnPlayer tells them
    // the new state.
    Reset(*player);
    player->member = member;
    if (auto* status = player->Get<ChangeStatusListener>()) status->ShowAsListed();
    // The user isn't moved by what the room lists. Others without a known place stay where they
    // are.
    if (!player->IsLocal() && !IsNowhere(member.position)) {
        player->object->SetPosition(member.position);
        player->object->SetAngles(member.rotation);
        if (hasMap_) StepOnGround(*player);
    }
    Room().Tell(&PlayerFeature::OnPlayer, *player);
    // DressAnew announces the avatar itself once it is built. If the look is the same and an
    // avatar is there, it is announced here, since the reset above applied to it as well.
    if (HasOtherLook(*player)) return DressAnew(*player);
    if (detailUpdater->DetailOf(member.id) != DETAIL::NONE) OnBuilt(*player->object);
}

void Players::DressAnew(const PlayerInfo& player) {
    auto& container = *player.Get<AvatarContainer>();
    container.Inject(*player.member.metadata);
    // Building may end after this feature or the player is gone, so both are held as Refs and
    // checked then.
    auto built = [self = engine::Ref(this), object = player.object](engine::SceneObject* avatar) {
        if (self && object && avatar) self->OnBuilt(*object);
    };
    // Without a chosen detail no avatar has been built yet, and the new look just waits in the
    // container.
    if (const auto detail = container.detail()) container.Create(built, *detail);
}

void Players::Create(const RoomMember& member) {
    const bool watches = member.mode == qwcommonpb::RoomPlayType_Enum_Spectator;
    const bool awaitsPlace = IsNowhere(member.position);
    // When no place is told, the user starts at the origin, while others stay out of sight until
    // AwaitPlace or a message gives them one.
    auto* object = detailUpdater->CreateContainer(
        {.account = member.id,
         .metadata = member.metadata.value_or(Quvelo::QuveloMetadata()),
         .position = awaitsPlace && Account::IsMe(member.id) ? engine::Vector3() : member.position,
         .rotation = member.rotation,
         .container = watches ? ObserverContainer(member.id) : nullptr},
        Room().streamDispatcher.Get());
    if (!object) return;
    PlayerInfo& player = WorldPlayerRegistry::Add(member, *object);
    if (hasMap_) StepOnGround(player);
    if (awaitsPlace && !player.IsLocal()) Start(AwaitPlace(*object));
    // After the registration, so that features can look the player up while they are told.
    Room().Tell(&PlayerFeature::OnPlayer, player);
    // The user is left out here: Spawn refreshes after binding their avatar. Without a map,
    // OnMapLoaded does it for everybody.
    if (hasMap_ && !player.IsLocal()) detailUpdater->Refresh();
}

// Gives a player without a place two seconds to be moved by some message, then puts them at the
// origin. The Ref becomes null if they leave meanwhile.
engine::Routine Players::AwaitPlace(engine::Ref<engine::SceneObject> player) {
    constexpr double patience = 2;
    auto waits = [player, until = engine::Time::Now() + patience] {
        return player && IsNowhere(player->Position()) && engine::Time::Now() < until;
    };
    co_await engine::While(waits);
    if (player && IsNowhere(player->Position())) player->SetPosition({});
    // Only now it is known who is near.
    if (hasMap_) detailUpdater->Refresh();
}

void Players::OnBuilt(engine::SceneObject& object) const {
    // The container carries the account as its name, which leads back to the player.
    PlayerInfo* player = WorldPlayerRegistry::Get(object.name);
    if (player) Room().Tell(&PlayerFeature::OnAvatar, *player);
}

void Players::Reset(PlayerInfo& player) const {
    Room().Tell(&PlayerFeature::OnPlayerReset, player);
}

// Reset and farewell need the entry and its object, so the removal comes after them. An unknown
// user is ignored, which lets Come, the list and Term call this without asking first.
void Players::Leave(const std::string& userId) {
    PlayerInfo* player = WorldPlayerRegistry::Get(userId);
    if (!player) return;
    Reset(*player);
    ShowFarewell(*player);
    WorldPlayerRegistry::Remove(userId);
    detailUpdater->Unregister(userId);
}

void Players::StepOnGround(const PlayerInfo& player) {
    auto* character = player.Get<CharacterMovementBase>();
    const auto& told = player.member.state;
    // Who has moved since has said so itself.
    bool stands = character && told && player.object->Position() == player.member.position;
    // Come and Create have just set the object to the told position, so exact equality holds until
    // somebody moves.
    if (stands && !player.IsLocal()) character->SetGround(FindMapGround(told->ground()));
}

void Players::ShowFarewell(const PlayerInfo& player) const {
    // At the end of the room nobody is left to see it.
    if (isEnding_ || !player.Plays() || !player.object) return;
    // An effect for a figure that isn't seen would be lost.
    if (!SeenPlayers::Has(*player.object)) return;
    CharacterMovementBase::ShowEffect("FX_Spawn_Out", *player.object);
}

// --- Coming in -------------------------------------------------------------------------------------

void Players::OnMapLoaded() {
    hasMap_ = true;
    // Who was registered before the map had nothing to be matched with as ground. That is made up
    // for here, before anybody appears.
    for (const std::string& userId : WorldPlayerRegistry::Ids()) {
        StepOnGround(*WorldPlayerRegistry::Get(userId));
    }
    Welcome();
    detailUpdater->Refresh();
}

void Players::Welcome() {
    // Takes the queue away first, so that nobody is welcomed twice. Who has left before the map
    // was ready is skipped.
    for (const std::string& userId : std::exchange(newcomers_, {})) {
        PlayerInfo* player = WorldPlayerRegistry::Get(userId);
        if (!player) continue;
        Appear(*player);
        Greet(*player);
    }
}

void Players::Appear(PlayerInfo& player) {
    if (player.IsLocal()) return Spawn(player);
    // Who comes with a vehicle appears with it.
    if (player.Plays() && player.object->InScene()) Start(Sparkle(*player.object));
}

// Holds the effect back until the player is seen and has a place, for five seconds at most. After
// that it plays if there is a place, seen or not.
engine::Routine Players::Sparkle(engine::Ref<engine::SceneObject> player) {
    constexpr double patience = 5;
    auto waits = [player, until = engine::Time::Now() + patience] {
        const bool isSeen = player && SeenPlayers::Has(*player) && !IsNowhere(player->Position());
        return player && !isSeen && engine::Time::Now() < until;
    };
    co_await engine::While(waits);
    if (player && !IsNowhere(player->Position()))
        CharacterMovementBase::ShowEffect("FX_Spawn_In", *player);
}

void Players::Greet(const PlayerInfo& player) const {
    const auto& avatar = player.member.metadata;
    std::string name = avatar ? Strings::EscapeLinebreak(avatar->Name) : "";
    // A missing look and an empty name both lead to the default name.
    if (name.empty()) name = MasterData::WorldLocalization::Get("QW_DefaultName");
    constexpr int longest = 14;
    std::string text = MasterData::WorldLocalization::Get("QW_System_Enter_User",
                                                          Strings::GetShortenString(name, longest));
    // The notice is for those who play and for a quiet screen. The chat log also takes those who
    // watch.
    if (player.Plays() && FreeScreen::IsQuiet()) WorldNotice::Show(text);
    if (auto* log = Find<IChatLog>()) {
        log->AddMessage({.type = WorldChatLog::Type::Join,
                         .colorType = WorldChatLog::MessageColor::Join,
                         .message = text,
                         .isLocal = player.IsLocal()});
    }
}

// --- The user --------------------------------------------------------------------------------------

void Players::Spawn(PlayerInfo& user) {
    auto* container = user.Get<AvatarContainer>();
    Quvelo::QuveloContext* avatar = MainAvatar::MainContext();
    // The user's avatar exists already in the application and is bound to the container instead of
    // being built again.
    if (container && avatar) container->BindQuvelo(*avatar);
    detailUpdater->Refresh([this] { AskForGestures(); });
    // Who watches isn't placed, so the loading popup is closed right here instead of in Uncover.
    if (!user.Plays()) return WorldBasePopup::CloseActive<WorldLoadingPopup>();
    // The server may have named a point.
    if (user.member.position != engine::Vector3() && !IsNowhere(user.member.position)) {
        return Place(user, user.member.position, user.member.rotation);
    }
    auto* map = Find<IWorldMap>();
    if (!map || !map->mapLoader()) return Place(user, {}, {});
    // The point may be found later, so the user is looked up again. They may have left or begun to
    // watch by then. If no point is found, the origin serves.
    map->mapLoader()->FindSpawnPoint().Then(*this, [this](const auto& point) {
        PlayerInfo* there = WorldPlayerRegistry::Local();
        if (!there || !there->Plays()) return;
        Place(*there, point ? point->position : engine::Vector3(),
              point ? point->angles : engine::Vector3());
    });
}

void Players::AskForGestures() const {
    auto* moves = isEnding_ ? nullptr : Channel<World::MoveEvent>();
    if (moves) moves->Send("REQUEST_SYNC", 0);
}

void Players::Place(PlayerInfo& user, const engine::Vector3& position,
                    const engine::Vector3& angles) {
    if (!user.object) return;
    user.object->SetPosition(position);
    // Keeps the turn around the vertical axis and drops any tilt, so the user stands upright.
    user.object->SetAngles({0, angles.y, 0});
    // Until now there was nothing to stand on.
    if (auto* body = user.Get<engine::Body>()) body->kinematic = false;
    if (auto* character = user.Get<CharacterMovementController>()) character->SyncInstantMovement();
    // It goes along with the user.
    engine::Dispatcher::Start(Misc::PlayEffect("FX_Spawn_In", user.object, 0, true));
    auto* container = user.Get<AvatarContainer>();
    // Spawn may have bound the avatar before there was a place. Features hear of it now that the
    // user stands where they belong.
    if (container && container->state() == AvatarContainer::STATE::BINDED) OnBuilt(*user.object);
    Start(Uncover());
}

engine::Routine Players::Uncover() {
    constexpr double patience = 10;
    // Counts in real time, so the popup goes after ten seconds at the latest even if the time of
    // the game runs differently. Until then it hides that the vehicle isn't there yet.
    auto waits = [this, until = engine::Time::Real() + patience] {
        return awaitsVehicle_ && engine::Time::Real() < until;
    };
    co_await engine::While(waits);
    WorldBasePopup::CloseActive<WorldLoadingPopup>();
}

void Players::Term() {
    // Set first: Leave then shows no farewells, and AskForGestures sends nothing more.
    isEnding_ = true;
    for (const std::string& userId : WorldPlayerRegistry::Ids()) {
        if (!Account::IsMe(userId)) Leave(userId);
    }
    // The user goes last, so that features can still find them while the others leave.
    Leave(Account::id());
    detailUpdater->Clear();
    ChooseDetails(nullptr);
}

}  // namespace QuveloWorld
