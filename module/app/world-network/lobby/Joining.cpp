/*
 * Follows a user's wish to enter a world until the way there begins or the wish ends. SceneChange
 * counts wishes, and comparing the count with a remembered one shows whether the user has since
 * wanted something else. Agree answers an invitation within these bounds.
 */
#include "module/app/world-network/lobby/Joining.h"

#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/application/SceneChange.h"
#include "module/app/world-network/connection/CallFailure.h"
#include "module/app/world-network/connection/LobbyFeatures.h"
#include "module/app/world-network/events/SocialEvents.h"
#include "module/app/world-network/lobby/NativeProxyWorld.h"
#include "module/app/world-protocol/ServerCodes.h"

namespace VezeZurozu::Net::World {

using engine::RpcStatus;
using MasterData::WorldLocalization;

Joining::Joining() : wishes_(SceneChange::Wishes()), shellWaits_(LobbyFeatures::IsAtHome()) {}

bool Joining::IsWanted() const { return wishes_ == SceneChange::Wishes(); }
void Joining::WantAgain() { wishes_ = SceneChange::Wishes(); }

void Joining::End() {
    // Later: it may be in the middle of anything that ends.
    if (GoOn()) engine::Post(NativeProxyWorld::CancelWorldJoin);
}

WishCover::WishCover(std::string name) : cover_(std::move(name)) {
    // The cover goes at the first change of the count, even if this object lives on.
    engine::WatchOnce(
        wish_, SceneChange::Wishes,
        [before = SceneChange::Wishes()](int now) { return now != before; },
        [this](int) { cover_.Dispose(); });
}

// The agreement is taken by value, so its callbacks live as long as the routine, across every
// wait.
engine::RoutineOf<std::optional<Agreement::Role>> Agree(Agreement agreement) {
    constexpr Agreement::Role spectator = qwcommonpb::RoomPlayType_Enum_Spectator;
    constexpr Agreement::Role player = qwcommonpb::RoomPlayType_Enum_Player;
    Agreement::Role role = agreement.role;
    // The first answer names none.
    Agreement::Role named = qwcommonpb::RoomPlayType_Enum_NoneType;
    // Two rounds, one for each role, with up to two tries in each. An invited player who finds the
    // players' places full is asked to watch; on yes, the second round names Spectator.
    for (bool isSecond : {false, true}) {
        RpcStatus status;
        for (bool isRepeated : {false, true}) {
            // Checked before every try, since a newer invitation may have come during the last
            // wait.
            if (!agreement.isLatest()) {
                agreement.isOver();
                co_return std::nullopt;
            }
            auto told = co_await AcceptInviteEvent::Send(qwcommonpb::Accept, named);
            // This comes before the result is read: even an accepted answer gives no role once the
            // user wants something else.
            if (!agreement.isWanted()) co_return std::nullopt;
            if (told) co_return role;
            status = CallFailure(told.Error());
            // A repeat needs a lost answer and a line to the server; a real refusal goes straight
            // on.
            if (isRepeated || !IsLost(status) || !agreement.hasLine()) break;
        }
        const bool canWatch = status.detail == ServerCodes::fullForPlayers;
        if (!canWatch && status.detail != ServerCodes::fullForWatchers) {
            agreement.failed(status);
            co_return std::nullopt;
        }
        // Both roles have been tried, so the user isn't asked again and hears that the room is
        // full.
        if (isSecond) break;
        std::string from = WorldLocalization::Get("QW_Button_Participant");
        std::string to = WorldLocalization::Get("QW_Button_Observer");
        if (!canWatch) std::swap(from, to);
        const bool agreed = co_await agreement.ask(
            WorldLocalization::Get("QW_Popup_Requested_Invite_Another_Qualification", from, to));
        if (!agreed) co_return std::nullopt;
        role = named = canWatch ? spectator : player;
    }
    agreement.isFull();
    co_return std::nullopt;
}

}  // namespace VezeZurozu::Net::World
