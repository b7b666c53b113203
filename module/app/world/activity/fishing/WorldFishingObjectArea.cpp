/*
 * Gives a fishing spot its place in the world: it registers under its key, passes clicks to
 * Fishing with that key, and shows the effect that marks the bait. The setting asset beside it
 * turns its clips into overrides for the avatar. ShowBaitEffect has to come before PlayBaitEffect,
 * which works on the effect already shown.
 */
#include "module/app/world/activity/fishing/WorldFishingObjectArea.h"

#include "engine/animation/ClipPlayer.h"
#include "engine/base/Record.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/activity/fishing/Fishing.h"
#include "module/app/world/area/WorldObjectRegistry.h"
#include "module/app/world/avatar/AvatarMode.h"

ENGINE_COMPONENT(QuveloWorld::WorldFishingObjectSetting, "QuveloWorld.WorldFishingObjectSetting",
                 fishing_idle, fishing_set, fishing_ready, fishing_cancel, fishing_start,
                 fishing_game_idle, fishing_game_action1, fishing_game_action2, fishing_game,
                 fishing_game_end, fishing_result_idle, fishing_result_treasure,
                 fishing_result_success1, fishing_result_success2, fishing_result_success3,
                 fishing_result_fail)
ENGINE_COMPONENT(QuveloWorld::WorldFishingObjectArea, "QuveloWorld.WorldFishingObjectArea", key,
                 fishingObjectSetting, fishingPoint, exitPoints, exitToGround, ignoreShoesHeight)

namespace QuveloWorld {

// Each name is paired with the field of the same name. A new clip needs its field, its entry here
// and its place in the ENGINE_COMPONENT list above.
std::vector<engine::ClipOverride> WorldFishingObjectSetting::Clips() const {
    return AvatarMode::Clips({{"fishing_idle", fishing_idle},
                              {"fishing_set", fishing_set},
                              {"fishing_ready", fishing_ready},
                              {"fishing_cancel", fishing_cancel},
                              {"fishing_start", fishing_start},
                              {"fishing_game_idle", fishing_game_idle},
                              {"fishing_game_action1", fishing_game_action1},
                              {"fishing_game_action2", fishing_game_action2},
                              {"fishing_game", fishing_game},
                              {"fishing_game_end", fishing_game_end},
                              {"fishing_result_idle", fishing_result_idle},
                              {"fishing_result_treasure", fishing_result_treasure},
                              {"fishing_result_success1", fishing_result_success1},
                              {"fishing_result_success2", fishing_result_success2},
                              {"fishing_result_success3", fishing_result_success3},
                              {"fishing_result_fail", fishing_result_fail}});
}

void WorldFishingObjectArea::OnCreate() {
    WorldObjectArea::OnCreate();
    // Registered under the key as it is at creation; a key changed later would not be found here.
    WorldObjectRegistry<WorldFishingObjectArea>::Add(key, *this);
}

void WorldFishingObjectArea::OnClick() {
    if (auto* fishing = VezeZurozu::Net::RoomController::Find<Fishing>())
        fishing->OnClickFishingObject(key);
}

void WorldFishingObjectArea::ShowBaitEffect(bool isShown) {
    // A spot without a fishing point cannot show the effect, so a request to show it clears it
    // instead.
    if (!isShown || !fishingPoint) return bait_.Clear();
    bait_.Show("Fishing/FX_FS_Stanby", *fishingPoint);
}

void WorldFishingObjectArea::PlayBaitEffect() const {
    // The countdown in FishingUser calls this without knowing whether an effect is there, so a
    // missing effect or player is passed over.
    auto* clips = bait_.Get() ? bait_.Get()->GetBelow<engine::ClipPlayer>() : nullptr;
    if (clips) clips->Play("ACTION");
}

}  // namespace QuveloWorld
