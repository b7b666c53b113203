/*
 * Puts somebody at a booth into the scene: the seat, the pose, the busy icon and the points so
 * far. Appear may come before the booth exists and then changes nothing, so it can be called
 * again; once it has succeeded, isThere_ stops further calls. OnDestroy sets the icon to idle and
 * the board back to the high score.
 */
#include "module/app/world/activity/shooting/ShootingStay.h"

#include "engine/base/Record.h"
#include "module/app/room-common/IRoomErrors.h"
#include "module/app/world/area/seat/TakenPlace.h"
#include "module/app/world/avatar/AvatarMode.h"
#include "module/app/world/chat/StateIcons.h"

ENGINE_COMPONENT(QuveloWorld::ShootingStay, "QuveloWorld.ShootingStay")

namespace QuveloWorld {

void ShootingStay::Appear() {
    auto* booth = WorldShootingObjectArea::Find(place);
    if (isThere_ || !booth) return;
    isThere_ = true;
    ShowBusy(qwpb::RoomPlayer_Busy_B_Shooting);
    // Points told before the booth was there have been kept in the stay and are shown now.
    if (points) booth->ShowScore(VezeZurozu::Net::GetUserName(user), *points);
    Object().Add<TakenPlace>([&](TakenPlace& seat) {
        seat.user = user;
        seat.area = booth;
        seat.place = booth->transShootingSpot;
        seat.exits = booth->exitPoints;
        seat.exitToGround = booth->exitToGround;
    });
    Object().Add<AvatarMode>([&](AvatarMode& mode) {
        mode.user = user;
        mode.mode.layer = "Shooting";
        if (booth->setting)
            mode.mode.clips = AvatarMode::Clips({{"shooting_idle", booth->setting->aniIdle}});
    });
}

void ShootingStay::OnDestroy() {
    ShowBusy(qwpb::RoomPlayer_Busy_B_Idle);
    // The booth may go before the stay does, so it is looked up anew.
    if (auto* booth = WorldShootingObjectArea::Find(place)) booth->DisplayHighScore();
}

void ShootingStay::ShowBusy(qwpb::RoomPlayer_Busy busy) const {
    auto* icons = RoomController::Find<StateIcons>();
    if (icons && !isMe) icons->OnStateChange(user, busy);
}

}  // namespace QuveloWorld
