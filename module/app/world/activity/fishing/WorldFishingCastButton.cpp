/*
 * Switches the parts of the cast button to match the line's position in FishingUser. It subscribes
 * once in OnCreate and redraws on each change; enabling redraws too.
 */
#include "module/app/world/activity/fishing/WorldFishingCastButton.h"

#include "engine/base/Record.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/activity/fishing/Fishing.h"
#include "module/app/world/activity/fishing/FishingUser.h"

ENGINE_COMPONENT(QuveloWorld::WorldFishingCastButton, "QuveloWorld.WorldFishingCastButton", cast,
                 takeBack, tackle, fishingReadyEffect, fishingStartEffect, fishingCountEffect)

namespace QuveloWorld {

void WorldFishingCastButton::OnCreate() {
    FishingUser::Changed().Add(*this, [this] { Refresh(); });
}

void WorldFishingCastButton::Refresh() const {
    using LINE = FishingUser::LINE;
    auto* fishing = VezeZurozu::Net::RoomController::Find<Fishing>();
    FishingUser* user = fishing ? fishing->User() : nullptr;
    // Without a fishing activity or user the line counts as in, so casting and tackle are offered.
    LINE line = user ? user->Line() : LINE::In;
    cast->SetActive(line == LINE::In);
    takeBack->SetActive(line != LINE::In);
    tackle->SetActive(line == LINE::In);
    // At most one of the three effects is on, and none while the line is in.
    fishingReadyEffect->SetActive(line == LINE::Out);
    fishingStartEffect->SetActive(line == LINE::Bites);
    fishingCountEffect->SetActive(line == LINE::Counts);
}

}  // namespace QuveloWorld
