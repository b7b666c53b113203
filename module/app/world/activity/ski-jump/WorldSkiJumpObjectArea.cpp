/*
 * Ties a ski jump in the world to its setting and to what moves on it. Each area enters itself in
 * a registry under its object's path when it is created, and a click hands that same path to the
 * SkiJump feature, so Find can lead from the path back to the area. The other methods drive the
 * hill itself: GetReady and PlayState set the animator, ShowWinds and HideWinds the wind effects.
 * They keep no state of their own, so the caller decides on their order.
 */
#include "module/app/world/activity/ski-jump/WorldSkiJumpObjectArea.h"

#include "engine/base/Record.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/activity/ski-jump/SkiJump.h"
#include "module/app/world/area/WorldObjectRegistry.h"
#include "module/app/world/avatar/AvatarMode.h"

ENGINE_COMPONENT(QuveloWorld::WorldSkiJumpObjectSetting, "QuveloWorld.WorldSkiJumpObjectSetting",
                 jump, land, path, anim, fever, downHillDuration, jumpingDuration, landingDuration,
                 ski_jump_ready, ski_jump_start, ski_jump_downhill, ski_jump_jump_start,
                 ski_jump_jumping_shake1, ski_jump_jumping_shake2, ski_jump_jumping_steadying,
                 ski_jump_jumping_circus1, ski_jump_jumping_circus2, ski_jump_jumping_gag1,
                 ski_jump_jumping_gag2, ski_jump_jump_end, ski_jump_jump_fail_start,
                 ski_jump_jump_fail, ski_jump_landing_miss, ski_jump_landing_not_good,
                 ski_jump_landing_good, ski_jump_landing_beautiful, ski_jump_landing_excellent,
                 ski_jump_land_fail, ski_jump_end)
ENGINE_COMPONENT(QuveloWorld::WorldSkiJumpObjectArea, "QuveloWorld.WorldSkiJumpObjectArea",
                 skiJumpObjectSetting, animator, container, exitPoints, exitToGround, windEffects,
                 jumpEffect, shadowObject)

namespace QuveloWorld {

using Areas = WorldObjectRegistry<WorldSkiJumpObjectArea>;

// Pairs the name of each clip with the one that takes its place. A new clip needs a field in the
// header, an entry in the component's list above and a pair here.
std::vector<engine::ClipOverride> WorldSkiJumpObjectSetting::Clips() const {
    return AvatarMode::Clips({{"ski_jump_ready", ski_jump_ready},
                              {"ski_jump_start", ski_jump_start},
                              {"ski_jump_downhill", ski_jump_downhill},
                              {"ski_jump_jump_start", ski_jump_jump_start},
                              {"ski_jump_jumping_shake1", ski_jump_jumping_shake1},
                              {"ski_jump_jumping_shake2", ski_jump_jumping_shake2},
                              {"ski_jump_jumping_steadying", ski_jump_jumping_steadying},
                              {"ski_jump_jumping_circus1", ski_jump_jumping_circus1},
                              {"ski_jump_jumping_circus2", ski_jump_jumping_circus2},
                              {"ski_jump_jumping_gag1", ski_jump_jumping_gag1},
                              {"ski_jump_jumping_gag2", ski_jump_jumping_gag2},
                              {"ski_jump_jump_end", ski_jump_jump_end},
                              {"ski_jump_jump_fail_start", ski_jump_jump_fail_start},
                              {"ski_jump_jump_fail", ski_jump_jump_fail},
                              {"ski_jump_landing_miss", ski_jump_landing_miss},
                              {"ski_jump_landing_not_good", ski_jump_landing_not_good},
                              {"ski_jump_landing_good", ski_jump_landing_good},
                              {"ski_jump_landing_beautiful", ski_jump_landing_beautiful},
                              {"ski_jump_landing_excellent", ski_jump_landing_excellent},
                              {"ski_jump_land_fail", ski_jump_land_fail},
                              {"ski_jump_end", ski_jump_end}});
}

// The key is the path under which OnCreate has added the area.
WorldSkiJumpObjectArea* WorldSkiJumpObjectArea::Find(std::string_view key) {
    return Areas::Get(key);
}

void WorldSkiJumpObjectArea::OnCreate() {
    WorldObjectArea::OnCreate();
    Areas::Add(Object().Path(), *this);
}

void WorldSkiJumpObjectArea::OnClick() {
    // In a room without this feature a click does nothing.
    auto* feature = VezeZurozu::Net::RoomController::Find<SkiJump>();
    if (feature) feature->OnClickSkiJumpObject(Object().Path());
}

void WorldSkiJumpObjectArea::GetReady() const {
    if (!animator) return;
    animator->Play("WAIT");
    // Applies the first pose now, with no time passing, instead of leaving the old one to be seen
    // until the next update.
    animator->Evaluate(0);
}

void WorldSkiJumpObjectArea::PlayState(std::string_view state, float time) const {
    if (!animator) return;
    constexpr float soft = 0.25F;
    // What somebody sees who comes later is there at once.
    time > 0 ? animator->Play(state, 0, time) : animator->Fade(state, soft);
}

void WorldSkiJumpObjectArea::ShowWinds(int touchCount) const {
    // Without a setting or without keys there are no limits to compare with, so no wind is turned
    // on.
    if (!skiJumpObjectSetting || skiJumpObjectSetting->fever.keys.empty()) return;
    for (size_t i = 0; i < windEffects.size(); ++i) {
        // The curve is read at the number of the effect, and the taps must exceed its value. With
        // 10, 25 and 40 at 0, 1 and 2, 30 taps start the first two effects, while exactly 25 start
        // only the first.
        bool blows = float(touchCount) > skiJumpObjectSetting->fever.At(float(i));
        // Effects are only turned on here, so one that blows goes on until HideWinds, even if a
        // smaller count follows.
        if (blows && windEffects[i]) windEffects[i]->SetActive(true);
    }
}

void WorldSkiJumpObjectArea::HideWinds() const {
    // Goes through the whole list whatever the setting says, so nothing is left blowing from an
    // earlier jump.
    for (const auto& wind : windEffects) {
        if (wind) wind->SetActive(false);
    }
}

}  // namespace QuveloWorld
