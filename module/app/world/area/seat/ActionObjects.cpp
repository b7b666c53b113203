/*
 * Keeps who sits where as the room tells it, and moves avatars in and out of places to match. Use
 * only sends a request; the room's event comes back through the handler to Set, which ends the
 * former seat and begins the new one. places_ keeps an id even while no such place is registered,
 * so that Add can seat those people through Seat once it is. Trying out what isn't bought sends no
 * request from here and hides others who would be in the way.
 */
#include "module/app/world/area/seat/ActionObjects.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/base/Debug.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/dispatch/WorldStreamDispatcher.h"
#include "module/app/world-network/events/ObjectEvents.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/area/WorldObjectRegistry.h"
#include "module/app/world/area/seat/TakenPlace.h"
#include "module/app/world/avatar/AvatarShadow.h"
#include "module/app/world/avatar/UnseenPlayer.h"
#include "module/app/world/gesture/Gestures.h"
#include "module/app/world/item/WorldActionPreviewPopup.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/people/LookAt.h"
#include "module/app/world/room/QuestCheck.h"

ENGINE_COMPONENT(QuveloWorld::ActionObjects, "QuveloWorld.ActionObjects")

namespace QuveloWorld {

using Places = WorldObjectRegistry<ActionPlace>;

void ActionObjects::Add(const std::string& id, ActionPlace& place) {
    Places::Add(id, place);
    // Without the feature the place is only registered, and Set finds it there later.
    if (auto* feature = RoomController::Find<ActionObjects>()) feature->Seat(id, place);
}
void ActionObjects::Remove(const std::string& id) { Places::Remove(id); }
ActionPlace* ActionObjects::FindPlace(std::string_view id) { return Places::Get(id); }

// Changes nothing here, so after a failed request everybody still sits where the room last said.
void ActionObjects::Use(const std::string& id) {
    World::SetActionObjectEvent::Send(id).Then(*this, {}, OnRpcException());
}

bool ActionObjects::IsBought(const QuveloContent& content) {
    return QuveloAccountUser::GetItemQuantity(content.id) > 0;
}

void ActionObjects::UseBought(const std::string& id, const QuveloContent& content) {
    if (IsBought(content)) {
        if (auto* look = Find<LookAt>()) look->LookAtSelectedUser("");
        return Use(id);
    }
    // One trial at a time: a tap while another still runs starts nothing.
    if (trial_.Done()) trial_ = Start(TryOut(id, content));
}

// Takes its arguments by value because it goes on after the caller has returned.
engine::Routine ActionObjects::TryOut(std::string id, QuveloContent content) {
    // Only here: the others see it once it is bought.
    if (!co_await Gestures::TryOut(content.id, "ACTION:" + content.id)) co_return;
    // The popup may be gone when the trial ends, hence the second check before Close.
    engine::Ref popup(WorldActionPreviewPopup::Show(content));
    if (!popup) co_return;
    VezeZurozu::Net::Hovering::HideAll(VezeZurozu::Net::HoverKind::Object, *popup);
    tried_ = id;
    HideThoseAtTried();
    co_await Gestures::WhileTriedOut(content.id);
    // Cleared before the call, which then finds no tried place and shows everybody again.
    tried_.clear();
    HideThoseAtTried();
    if (popup) popup->Close();
}

// Brings the others in line with tried_ and places_, so it has to run after either changes.
// Repeating it does no harm: the part is added only where it is missing and removed only where it
// is present.
void ActionObjects::HideThoseAtTried() const {
    ActionPlace* tried = FindPlace(tried_);
    for (const auto& [user, where] : places_) {
        PlayerInfo* player = WorldPlayerRegistry::Get(user);
        if (!player || !player->object || player->IsLocal()) continue;
        ActionPlace* place = FindPlace(where);
        bool isInTheWay = tried && place && (place == tried || place->IsJoinedWith(*tried));
        auto* unseen = player->Get<UnseenPlayer>();
        if (isInTheWay && !unseen) player->object->Add<UnseenPlayer>();
        if (!isInTheWay && unseen) DestroyNow(*unseen);
    }
}

std::string ActionObjects::PlaceOf(std::string_view user) const {
    auto found = places_.find(user);
    return found == places_.end() ? "" : found->second;
}

void ActionObjects::Init() {
    if (!Dispatcher()) return;
    Channel<World::SetActionObjectEvent>()->handler.Add(
        *this, [this](const std::string& user, const std::string& id) { Set(user, id); });
}

void ActionObjects::OnPlayer(PlayerInfo& player) {
    // Somebody who already sat when they came into view has the place in their state, and no event
    // need follow.
    if (player.member.state) Set(player.userId, player.member.state->actionobject());
}
void ActionObjects::OnPlayerReset(PlayerInfo& player) {
    // Set comes first: it needs the entry to find the place to leave, and it would make a new
    // entry if it ran after the erase.
    Set(player.userId, "");
    places_.erase(player.userId);
}

void ActionObjects::OnFrame() {
    auto mine = places_.find(Account::id());
    if (mine == places_.end() || mine->second.empty()) return;
    auto* character = WorldPlayerRegistry::Local<CharacterMovementController>();
    // Forgetting the time here lets the next wish ask at once. While one wish lasts, a request at
    // second 10 is followed by another at 15 at the earliest.
    if (!character || !character->WantsToGetUp()) return askedToGetUp_.reset();
    // Once for each time the user wants to, and again while nothing comes of it: a jump is wanted until one stands.
    constexpr double patience = 5;
    double now = engine::Time::Real();
    if (askedToGetUp_ && now < *askedToGetUp_ + patience) return;
    askedToGetUp_ = now;
    Use("");
}

void ActionObjects::Set(const std::string& user, const std::string& id) {
    PlayerInfo* player = WorldPlayerRegistry::Get(user);
    std::string& now = places_[user];
    // A repeated id ends here, so nobody is seated twice when the state and an event say the same.
    if (!player || now == id) return;
    if (ActionPlace* former = FindPlace(now)) {
        GetUp(user, *former);
    } else if (auto* seat = now.empty() ? nullptr : player->Get<TakenPlace>()) {
        DestroyNow(*seat);  // the place is gone, whoever sat there isn't
    }
    // Kept also when no place is found below, since Seat looks for those who wait by this id.
    now = id;
    ActionPlace* place = FindPlace(id);
    if (place) SitDown(*player, *place);
    if (!place && !id.empty()) Debug::LogWarning("Nobody can sit at " + id);
    HideThoseAtTried();
    if (player->IsLocal()) CheckQuests("actionobject");
}

void ActionObjects::Seat(const std::string& id, ActionPlace& place) {
    // Goes through a copy, so that a change to places_ while somebody is being seated can't upset
    // the loop.
    for (const auto& [user, where] : std::map(places_)) {
        PlayerInfo* player = where == id ? WorldPlayerRegistry::Get(user) : nullptr;
        if (player) SitDown(*player, place);
    }
}

void ActionObjects::SitDown(PlayerInfo& player, ActionPlace& place) {
    if (!player.object) return;
    if (auto* character = player.Get<CharacterMovementController>()) {
        character->CancelParachuteAction();
    }
    // Must come before GetActionState below: a place may choose the action by who is in it, as
    // combined ones do for the first and those after.
    place.OnSetAction(player.userId, true);
    const auto& taken = player.object->Add<TakenPlace>([&](TakenPlace& seat) {
        seat.user = player.userId;
        seat.area = place.Area();
        place.Furnish(seat);
    });
    if (auto* shadow = player.Get<AvatarShadow>()) shadow->Hide(taken);
    if (player.IsLocal() && place.childCameraMode) {
        view_ = player.object->Add<CameraView>([](CameraView& view) {
            view.mode = VIEW_MODE::FPS;
            view.rides = true;
        });
    }
    std::string action = place.GetActionState(player.userId);
    auto* avatar = player.Get<QuveloStateController>();
    if (avatar && !action.empty()) avatar->UpdateActionState(action);
}

void ActionObjects::GetUp(const std::string& user, ActionPlace& place) {
    place.OnSetAction(user, false);
    // Destroyed at once, because Set may add the seat of the next place in the same call.
    auto* seat = WorldPlayerRegistry::Get<TakenPlace>(user);
    if (seat) DestroyNow(*seat);
    if (view_ && Account::IsMe(user)) Destroy(*view_);
    auto* avatar = WorldPlayerRegistry::Get<QuveloStateController>(user);
    // An avatar that has meanwhile begun something else keeps doing it. The action is compared
    // without the "ACTION:" that GetActionState puts before it.
    bool acts = avatar && place.actionObjectSetting &&
                (avatar->isTrial() || avatar->currAction() == place.actionObjectSetting->action);
    if (acts) avatar->UpdateActionState(place.exitToGround ? "IDLE" : "JUMP_IDLE:JUMPING");
}

}  // namespace QuveloWorld
