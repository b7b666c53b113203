/*
 * Keeps a registry entry and an avatar container for a room member from the first report of them
 * until they leave. Player and enter events both run through Come, which creates the container out
 * of sight and, once the map is there, lets Appear give it a slot and a greeting. Members who come
 * before the map wait in the registry for OnMapLoaded. The set newcomers_ marks those reported by
 * an enter event, and only they get the sound and the wave.
 */
#include "module/app/party/hub/Players.h"

#include "engine/base/Format.h"
#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/party/hub/Lobby.h"
#include "module/app/party/hub/Rounds.h"
#include "module/app/party/screen/GameStateController.h"
#include "module/app/room-common/Misc.h"
#include "module/app/room-common/SeenPlayers.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/events/Nowhere.h"
#include "module/app/world/screen/WorldToast.h"

ENGINE_COMPONENT(QuveloParty::Players, "QuveloParty.Players", detailUpdater)

namespace QuveloParty {

using VezeZurozu::Audio::SoundManager;
using VezeZurozu::Net::Debug;

namespace {

// The effect gets an object of its own at the player's position, so it can play on after Leave has
// removed the player. The callback destroys that object, unless it is gone by then.
void ShowEffect(const char* key, const QuveloLoadingContainer& player) {
    auto& place = engine::SceneObject::Create(key);
    place.SetPosition(player.Object().Position());
    engine::Ref<engine::SceneObject> passing(place);
    engine::Dispatcher::Start(Misc::PlayEffect(key, passing, 0, true, {}, [passing] {
        if (passing) Destroy(*passing);
    }));
}

}  // namespace

void Players::Init() {
    detailUpdater->built.Add(*this, OnBuilt);
    if (auto* states = Find<GameStateController>()) {
        states->onChangeState.Add(*this, [](auto, GameStateController::State next) {
            if (next != GameStateController::State::SEARCHING) return;
            for (const PlayerInfo* player : PartyGamePlayerRegistry::All()) {
                if (player->container) player->container->PlayAnimation("IDLE");
            }
        });
    }
    // Without a dispatcher there are no channels to listen to; the two subscriptions above hold
    // all the same.
    if (!Dispatcher()) return;
    Channel<Party::PlayerEvent>()->handler.Add(
        *this, [this](const RoomMember& member, double) { Come(member, false); });
    Channel<Party::EnterEvent>()->handler.Add(
        *this, [this](const RoomMember& member, double) { Come(member, true); });
    Channel<Party::ExitEvent>()->handler.Add(*this, [this](const std::string& userId, int) {
        // The user's own exit is left to RoomEntry, which listens to the same event and empties
        // the whole room through Clear.
        if (!Account::IsMe(userId)) Leave(userId);
    });
}

void Players::Come(const RoomMember& member, bool isNew) {
    PlayerInfo* known = PartyGamePlayerRegistry::Get(member.id);
    // A member can be reported more than once. With a container in place only the registry data is
    // renewed, and the early return prevents a second object, notice or greeting.
    if (known && known->container) {
        PartyGamePlayerRegistry::Add(member, *known->container);
        return;
    }
    auto* object = detailUpdater->CreateContainer(
        {.account = member.id,
         .metadata = member.metadata.value_or(Quvelo::QuveloMetadata()),
         .position = nowhere},
        Room().streamDispatcher.Get());
    auto* container = object ? object->Get<QuveloLoadingContainer>() : nullptr;
    // Nobody is registered without a container here, so a later event for the same member tries
    // again from the start.
    if (!container) return;
    PlayerInfo& player = PartyGamePlayerRegistry::Add(member, *container);
    if (isNew) newcomers_.insert(player.userId);
    if (isNew && !player.IsLocal()) {
        QuveloWorld::WorldNotice::Show(MasterData::WorldLocalization::Get(
            "QG_ChattingLog_Enter_User", GetUserName(player.userId)));
    }
    // Before the map is loaded there is no slot to stand on; OnMapLoaded calls Appear for everyone
    // registered by then.
    if (hasMap_) Appear(player);
}

void Players::OnMapLoaded() {
    hasMap_ = true;
    for (PlayerInfo* player : PartyGamePlayerRegistry::All()) Appear(*player);
}

void Players::Appear(PlayerInfo& player) {
    Place(player);
    // Those who were there before the user are silent.
    if (newcomers_.contains(player.userId)) SoundManager::instance().Play("PartyGame/lobby_1");
    // The local player shows the main avatar's context if there is one. OnBuilt is then called by
    // hand, so that listeners of OnBindQuvelo hear of this player too.
    Quvelo::QuveloContext* avatar = player.IsLocal() ? MainAvatar::MainContext() : nullptr;
    if (avatar) {
        player.container->BindQuvelo(*avatar);
        OnBuilt(player.container->Object());
    }
    Start(Greet(player.container->Object()));
    detailUpdater->Refresh();
}

void Players::OnBuilt(const engine::SceneObject& object) {
    // The object's name serves as the user id here and in Greet, so containers must keep the
    // account as their name.
    PlayerInfo* player = PartyGamePlayerRegistry::Get(object.name);
    if (!player || !player->quvelo()) return;
    Debug::Log("PartyGamePlayerRegistry.BindQuvelo UserID " + player->userId);
    PartyGamePlayerRegistry::OnBindQuvelo().Raise(*player);
}

bool Players::IsGameShown() const {
    auto* rounds = Find<Rounds>();
    return rounds && rounds->loadedGameBase();
}

engine::Routine Players::Greet(engine::Ref<engine::SceneObject> player) {
    // The wait ends when the player is seen or destroyed, hence the second test of the reference
    // after it.
    co_await engine::While([player] { return player && !SeenPlayers::Has(*player); });
    if (!player || IsGameShown()) co_return;
    const auto& container = *player->Get<QuveloLoadingContainer>();
    container.ShowShadow(true);
    ShowEffect("FX_Spawn_In", container);
    // Erasing also answers whether this is a newcomer: 0 means they were there before, and they
    // get shadow and effect but no wave. A drawn 3 plays "HELLO3".
    if (newcomers_.erase(player->name) == 0) co_return;
    container.PlayAnimation(engine::Format("HELLO{0}", engine::Random::Range(1, 5)));
}

void Players::Place(const PlayerInfo& player) const {
    auto* lobby = player.slotNo == PlayerInfo::NoPlace ? nullptr : Find<Lobby>();
    engine::SceneObject* slot = lobby ? lobby->GetSlotTransform(player.slotNo) : nullptr;
    if (!player.container || !slot) return;
    player.container->PutOn(*slot);
    // For a player not yet seen the shadow stays off until Greet turns it on along with the
    // effect.
    player.container->ShowShadow(SeenPlayers::Has(player.container->Object()));
}

void Players::OnGameRemoved() {
    // Place and not Appear: players return to their slots without being greeted again.
    for (const PlayerInfo* player : PartyGamePlayerRegistry::All()) Place(*player);
}

void Players::Leave(const std::string& userId) {
    PlayerInfo* player = PartyGamePlayerRegistry::Get(userId);
    if (!player) return;
    // A copy, because the id is still needed for Unregister after Remove has taken the player out
    // of the registry.
    std::string account = player->userId;
    const bool isSeen =
        player->container && hasMap_ && SeenPlayers::Has(player->container->Object());
    // Has to come before the removal below, as it reads the position from the container.
    if (isSeen && !IsGameShown()) ShowEffect("FX_Spawn_Out", *player->container);
    newcomers_.erase(account);
    PartyGamePlayerRegistry::Remove(account);
    detailUpdater->Unregister(account);
}

void Players::Clear() {
    // Whoever comes after this waits for the next OnMapLoaded again.
    hasMap_ = false;
    newcomers_.clear();
    PartyGamePlayerRegistry::Clear();
    detailUpdater->Clear();
}

}  // namespace QuveloParty
