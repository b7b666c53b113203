/*
 * Lists one side of the room, players or watchers, and lets the user change to the side shown.
 * After OnStart has subscribed, changes of the room, the page or the user's occupation run through
 * Refresh, which rebuilds rows, counts and button; changes of follows, blocks or the watched
 * person only redraw the cells. The page isn't stored: Page() reads it from the observers toggle
 * whenever it's needed. The room's services are looked up at each use and may be absent, in which
 * case that step is skipped or its button hidden.
 */
#include "module/app/world/people/WorldRoomUsersPopup.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/session/UserModels.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/room-common/IRoomErrors.h"
#include "module/app/room-common/People.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world-network/connection/BlockUserRegistry.h"
#include "module/app/world-network/events/SocialEvents.h"
#include "module/app/world-protocol/Records.h"
#include "module/app/world/people/BadgeRegistry.h"
#include "module/app/world/people/Spectators.h"
#include "module/app/world/room/IWorldRoom.h"

ENGINE_COMPONENT(QuveloWorld::WorldRoomUsersPopup, "QuveloWorld.WorldRoomUsersPopup", list, players,
                 observers, playerCount, observerCount, changePlayType, textChangePlayType)
ENGINE_CALLS(QuveloWorld::WorldRoomUsersPopup, ChangePlayType)
ENGINE_COMPONENT(QuveloWorld::WorldRoomUserCellView, "QuveloWorld.WorldRoomUserCellView", person,
                 badge, ownerMark, block, observe, follow)
ENGINE_CALLS(QuveloWorld::WorldRoomUserCellView, OnClickInfo, OnClickObserve)

namespace QuveloWorld {

using MasterData::WorldLocalization;
using VezeZurozu::Net::Account;
using VezeZurozu::Net::IFollowings;
using VezeZurozu::Net::RoomController;
constexpr auto player = qwcommonpb::RoomPlayType_Enum_Player;
constexpr auto spectator = qwcommonpb::RoomPlayType_Enum_Spectator;

namespace {
/// In something that only players do.
bool IsOccupied() { return WorldFlags::Now().HasAny(isSkiJumpMode | isFishingMode | isVehicle); }
/// Rooms of jump games have places for it, too, but nothing to show.
bool MayWatch() {
    // As long as no room or no room info is there, watching counts as allowed; only a known room
    // can rule it out.
    auto* room = RoomController::Find<IWorldRoom>();
    return !room || !room->roomInfo() || IsEnableObservation(*room->roomInfo());
}
}  // namespace

void WorldRoomUsersPopup::Toggle() {
    if (auto* open = FindActive<WorldRoomUsersPopup>()) return open->Close();
    if (auto* popup = Create<WorldRoomUsersPopup>(LAYER::MENU)) popup->Open();
}

void WorldRoomUsersPopup::OnStart() {
    observers->changed.Add(*this, [this](bool) { Refresh(); });
    auto* users = RoomController::Find<IRoomUsers>();
    if (users) users->Changed().Add(*this, [this] { Refresh(); });
    auto* followings = RoomController::Find<IFollowings>();
    if (followings) {
        // The cells look up follow and block state themselves, so redrawing them is enough and the
        // rows can stay as they are.
        followings->onFollowingChanged.Add(*this,
                                           [this](const std::string&, bool) { list->Refresh(); });
    }
    VezeZurozu::Net::BlockUserRegistry::Changed().Add(
        *this, [this](const std::string&, bool) { list->Refresh(); });
    // CanChange() depends on these modes, so entering or leaving one has to bring the button up to
    // date.
    engine::Watch(*this, IsOccupied, [this](bool) { Refresh(); });
    engine::Watch(
        *this, Spectators::Target, [this](const std::string&) { list->Refresh(); },
        engine::First::Skip);
}

IRoomUsers::PlayType WorldRoomUsersPopup::Page() const {
    return observers->isOn ? spectator : player;
}

bool WorldRoomUsersPopup::CanChange(const IRoomUsers& users) const {
    const WorldRoomUser* me = users.GetRoomUser(Account::id());
    // Only the way to the watchers depends on the room's rule; the way back to the players
    // doesn't. A spectator who opens the players' page while a place is free and no such mode is
    // on gets the button, and loses it once IsMax(player) holds.
    bool isOffered = Page() == player || MayWatch();
    return me && me->mode != Page() && isOffered && !users.IsMax(Page()) && !IsOccupied();
}

void WorldRoomUsersPopup::Refresh() {
    auto* users = RoomController::Find<IRoomUsers>();
    if (!users) return;
    std::vector<WorldRoomUser> rows;
    auto add = [&](std::string_view id) {
        // An id for which the room has no user gives no row.
        if (const WorldRoomUser* user = users->GetRoomUser(id)) rows.push_back(*user);
    };
    const WorldRoomUser* me = users->GetRoomUser(Account::id());
    if (me && me->mode == Page()) rows.push_back(*me);
    for (const std::string& id : users->Users(Page())) add(id);
    list->Show(std::move(rows), true);
    // Nobody can watch a party.
    bool isWatched = users->Count(spectator) > 0 || (MayWatch() && !users->IsMax(spectator));
    // Somebody who already watches keeps the page reachable: with 3 spectators it shows even if
    // that side is full. With 0 it needs both a room that allows watching and a free place.
    observers->Object().Parent()->SetActive(isWatched);

    playerCount->text = WorldLocalization::Get("QW_RoomUsers_Players", users->Count(player));
    observerCount->text = WorldLocalization::Get("QW_RoomUsers_Observers", users->Count(spectator));
    changePlayType->SetActive(CanChange(*users));
    textChangePlayType->text = WorldLocalization::Get(
        Page() == player ? "QW_Button_Switch_Participant" : "QW_Button_Switch_Observer");
}

void WorldRoomUsersPopup::ChangePlayType() {
    // Sends the side that is shown when the call is made. The answer itself changes nothing here;
    // the popup follows through the events and the watch from OnStart.
    call_.Ask([this] { return VezeZurozu::Net::World::ChangePlayTypeEvent::Send(Page()); },
              [](const auto&) {}, VezeZurozu::Net::OnRpcException());
}

void WorldRoomUserCellView::OnClickInfo() {
    if (auto* profiles = RoomController::Find<IProfiles>()) profiles->OpenUser(Data().userId);
}

void WorldRoomUserCellView::OnClickObserve() {
    auto* spectators = RoomController::Find<Spectators>();
    if (spectators) spectators->TryObservePlayer(Data().userId);
}

void WorldRoomUserCellView::OnCreate() {
    // Subscribed once at creation, because RefreshCellView can run many times for one cell. The id
    // comes with the event, so the handler doesn't depend on the row the cell shows.
    follow->OnFollowListener.Add(*this, [](const std::string& user, bool follows) {
        auto* followings = RoomController::Find<IFollowings>();
        if (followings) followings->SetFollowing(user, follows);
    });
}

void WorldRoomUserCellView::RefreshCellView() {
    static const engine::Color usual = *engine::Color::Parse("#2A2D3E");
    static const engine::Color pale = *engine::Color::Parse("#686C81");
    static const engine::Color followed = *engine::Color::Parse("#C92A51");
    const WorldRoomUser& user = Data();
    bool isMe = Account::IsMe(user.userId);
    bool isBlocked = VezeZurozu::Net::BlockUserRegistry::IsBlocked(user.userId);
    // Beside the user's own there is no button.
    person->Show(isMe ? user.userName : user.displayUserName, user.nickName, user.thumbnail);
    auto* followings = RoomController::Find<IFollowings>();
    bool isFollowed = followings && !isMe && followings->IsFollowing(user.userId);
    // A block outweighs a follow: somebody both followed and blocked is pale. The user's own name
    // keeps the usual colour, as isFollowed is false for it.
    person->name->color = isBlocked ? pale : isFollowed ? followed : usual;
    BadgeRegistry::Show(*badge, user.isOfficialAccount ? user.badge : "");
    ownerMark->SetActive(user.isOwner);
    block->SetActive(isBlocked);
    PlayerInfo* me = WorldPlayerRegistry::Local();
    // Offered only to a user who doesn't play, on the row of another person who does, and not on
    // the one already being watched.
    observe->SetActive(me && !me->Plays() && !isMe && user.mode == player &&
                       !me->IsObservingTarget(user.userId));
    follow->Object().SetActive(followings && !isMe && !isBlocked);
    if (followings && !isMe) follow->SetUser(user.userId, isFollowed);
}

}  // namespace QuveloWorld
