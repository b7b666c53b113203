/*
 * Runs the coins of a room: which group lies out, how each coin loads its look, and what happens
 * when the local user touches one. Room events name the active group, but it is shown only once
 * the map is loaded. A coin goes from NONE through LOADING to READY, then to WAIT_REWARD while the
 * server is asked, and ends as USED or falls back to READY. PickUps sends the request and hands
 * the outcome back to the coin, which changes its status itself. Switching a coin off returns it
 * to NONE from wherever it was.
 */
#include "module/app/world/area/coin/PickUps.h"

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/QUVELO.Common/base/Singleton.h"
#include "module/QUVELO.Common/phone/Retry.h"
#include "module/QUVELO.Common/sound/MusicManager.h"
#include "module/app/room-common/AskSurely.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/MemberEvents.h"
#include "module/app/world-network/events/ObjectEvents.h"
#include "module/app/world-network/rpc/WorldRpcManager.h"
#include "module/app/world/area/WorldObjectRegistry.h"
#include "module/app/world/item/Reward.h"

ENGINE_COMPONENT(QuveloWorld::WorldPickUpObject, "QuveloWorld.WorldPickUpObject", resKey, pos, rot,
                 pickUpKey)
ENGINE_COMPONENT(QuveloWorld::WorldPickUpObjectGroup, "QuveloWorld.WorldPickUpObjectGroup", key)
ENGINE_COMPONENT(QuveloWorld::PickUps, "QuveloWorld.PickUps")
ENGINE_COMPONENT(QuveloWorld::WorldPickUpNumber, "QuveloWorld.WorldPickUpNumber", textNumber,
                 timeout)

namespace QuveloWorld {

using engine::SceneObject;
using Groups = WorldObjectRegistry<WorldPickUpObjectGroup>;

// --- One of them -----------------------------------------------------------------------------------

void WorldPickUpObject::OnEnable() {
    // Those that stand there from the beginning wait until the room has chosen among them.
    auto* feature = RoomController::Find<PickUps>();
    if (feature && feature->IsReady()) Load();
}

void WorldPickUpObject::OnDisable() {
    // The base forgets who was in the zone, so a coin that is shown again doesn't count a user who
    // has left meanwhile.
    WorldTriggerArea::OnDisable();
    coming_.Stop();
    look_.Clear();
    status_ = STATUS::NONE;
}

void WorldPickUpObject::Load() {
    // Makes repeated calls harmless: a coin that is loading, lies ready or is used up stays as it
    // is.
    if (status_ != STATUS::NONE) return;
    status_ = STATUS::LOADING;
    coming_ = Start(LoadUntilThere());
}

engine::Routine WorldPickUpObject::LoadUntilThere() {
    Retry later;
    while (true) {
        // Reads `resKey` on each round, so a changed key counts from the next try.
        look_.Show(resKey, Object(), [this](SceneObject& look) { Arrive(look); });
        co_await engine::While([this] { return look_.IsComing(); });
        // Arrive has set READY if the look came. Still LOADING means that it failed, and the loop
        // waits before it tries again.
        if (status_ != STATUS::LOADING) co_return;
        co_await later;
    }
}

void WorldPickUpObject::Arrive(SceneObject& look) {
    look.SetLocalPosition(pos);
    look.SetLocalAngles(rot);
    status_ = STATUS::READY;
    Play("idle");
    const PlayerInfo* user = WorldPlayerRegistry::Local();
    // A user who entered during LOADING was turned away by Try and causes no second entry, so the
    // coin asks for them here.
    if (user && Users().contains(user->userId)) Try();
}

void WorldPickUpObject::OnTriggerAreaEnter(engine::Collider& /*other*/, PlayerInfo* player) {
    if (player && player->IsLocal()) Try();
}

void WorldPickUpObject::Try() {
    auto* feature = RoomController::Find<PickUps>();
    if (!feature || status_ != STATUS::READY) return;
    // Set before the request, because OnPickUpObject may refuse at once when there is no server,
    // and Refuse acts only on WAIT_REWARD.
    status_ = STATUS::WAIT_REWARD;
    feature->OnPickUpObject(*this);
}

void WorldPickUpObject::PickUp() {
    // An answer that arrives while the coin is switched off finds NONE and changes nothing.
    if (status_ != STATUS::WAIT_REWARD) return;
    status_ = STATUS::USED;
    Play("die");
}

void WorldPickUpObject::Refuse() {
    if (status_ == STATUS::WAIT_REWARD) status_ = STATUS::READY;
}

void WorldPickUpObject::Play(std::string_view clip) const {
    SceneObject* look = look_.Get();
    auto* player = look ? look->GetBelow<engine::ClipPlayer>() : nullptr;
    if (player) player->Play(clip);
}

void WorldPickUpObjectGroup::OnCreate() {
    // Registered under an id of its own instead of `key`, because the registry replaces equal keys
    // and two groups with the same `key` would push each other out.
    Groups::Add(std::to_string(engine::Ref(*this).Id()), *this);
}

// --- All of the room -------------------------------------------------------------------------------

void PickUps::Init() {
    if (!Dispatcher()) return;
    Channel<World::RoomInfoEvent>()->handler.Add(*this, [this](const qwcommonpb::RoomInfo* room) {
        // A room that names no group leaves the present choice as it is.
        if (room && !room->coinspawngroup().empty()) Load(room->coinspawngroup());
    });
    Channel<World::RefreshCoinSpawnEvent>()->handler.Add(
        *this, [this](const std::string& group) { Load(group); });
}

void PickUps::OnMapLoaded() {
    // Set before ShowGroup, as objects that it switches on ask in OnEnable whether the feature is
    // ready.
    isReady_ = true;
    ShowGroup();
}

void PickUps::Load(const std::string& group) {
    activeGroup_ = group;
    if (isReady_) ShowGroup();
}

void PickUps::ShowGroup() const {
    for (WorldPickUpObjectGroup* group : Groups::All()) {
        group->Object().SetActive(group->key == activeGroup_);
    }
    // Objects that were on from the beginning skipped loading in OnEnable and get no second call
    // of it, so they are started here. For the others Load does nothing if they have begun
    // already.
    for (WorldPickUpObject* object : engine::Scenes::All<WorldPickUpObject>()) object->Load();
}

void PickUps::OnPickUpObject(WorldPickUpObject& object) {
    auto* server = Static<World::RpcManager>::Instance();
    if (!server) return object.Refuse();
    server->GetPickUpObject(object.pickUpKey)
        .Then(
            *this,
            [this, asked = engine::Ref(object)](const qwpb::ResPickUpCoin& told) {
                // What was won counts, also when the thing is gone meanwhile.
                if (Reward reward = Reward::Of(told.cash())) reward.Take();
                if (!asked) return;
                told.has_cash() ? OnReward(*asked, told.cash()) : asked->Refuse();
            },
            [asked = engine::Ref(object), key = object.pickUpKey](const engine::RpcStatus& status,
                                                                  const std::string&) {
                Debug::LogErrorFormat("[JumpGame.GetPickUpObject] error: {0}, key:{1}",
                                      status.detail, key);
                if (!asked) return;
                // It may be the user's already: nobody gets it twice.
                IsLost(status) ? asked->PickUp() : asked->Refuse();
            });
}

void PickUps::OnReward(WorldPickUpObject& object, const qwpb::CashItem& cash) {
    VezeZurozu::Audio::SoundManager::instance().Play("Jump/game_jumpmaster_coinget");
    // The status is USED before the event is raised, so listeners see the coin as taken.
    object.PickUp();
    OnPickedUp.Raise(object, cash.changedcash());
    const PlayerInfo* user = WorldPlayerRegistry::Local();
    if (!user || !user->object) return;
    auto* number = VezeZurozu::Net::Hovering::Add<WorldPickUpNumber>(
        "UIFX_PickUp_Num", *user->object, VezeZurozu::Net::HoverKind::FunAction, {0, 0.3F, 0});
    // Shows the gain, not the balance: with 101 coins after winning 1, the number is 1.
    if (number) number->Set(cash.changedcash());
}

void WorldPickUpNumber::Set(int64_t number) {
    if (textNumber) textNumber->text = std::to_string(number);
}

void WorldPickUpNumber::OnEnable() {
    auto* player = Object().GetBelow<engine::ClipPlayer>();
    bool moves = player && !player->clips.empty();
    // Lives at least as long as its first clip: a timeout of 1 with a clip of 1.5 gives 1.5, and
    // without clips the timeout alone counts.
    engine::Destroy(Object(), std::max(timeout, moves ? player->clips.front()->length : 0));
}

}  // namespace QuveloWorld
