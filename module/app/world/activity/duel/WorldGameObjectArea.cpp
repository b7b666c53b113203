/*
 * Describes a duel's place and how the duel there looks. An area with a gameId registers under its
 * scene path when it is created; Find returns it by that path, and OnClick hands the same path to
 * Duels. The setting supplies the motions and picks the effect that fits a number of taps.
 */
#include "module/app/world/activity/duel/WorldGameObjectArea.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "module/app/world/activity/duel/Duels.h"
#include "module/app/world/area/WorldObjectRegistry.h"
#include "module/app/world/avatar/AvatarMode.h"

ENGINE_COMPONENT(QuveloWorld::WorldGameObjectSetting, "QuveloWorld.WorldGameObjectSetting",
                 SyncInterval, GameLength, phaseCount, phaseParticleName, winImpactParticle,
                 winImpactParticleOffset, winImpactParticleRotation, warmUpAni, readyAni,
                 neutralAni, weakAni, strongAni, winAni, loseAni, tieAni, hoorayAni, depressedAni,
                 encourageAni, enterText, inviteCancelEnterText, exitText, enterFailText)
ENGINE_COMPONENT(QuveloWorld::WorldGameObjectArea, "QuveloWorld.WorldGameObjectArea", gameId,
                 positions, exitPoints_white, exitPoints_black, setting, exitToGround,
                 ignoreShoesHeight)

namespace QuveloWorld {

using Places = WorldObjectRegistry<WorldGameObjectArea>;

std::vector<engine::ClipOverride> WorldGameObjectSetting::Clips() const {
    // Only the clips paired here are handed on, so a new motion needs its pair as well as its
    // field.
    return AvatarMode::Clips({{"game_warmup", warmUpAni},
                              {"game_ready", readyAni},
                              {"game_neutral", neutralAni},
                              {"game_weak", weakAni},
                              {"game_strong", strongAni},
                              {"game_win", winAni},
                              {"game_lose", loseAni},
                              {"game_tie", tieAni},
                              {"game_hooray", hoorayAni},
                              {"game_depressed", depressedAni},
                              {"game_encourage", encourageAni}});
}

const std::string* WorldGameObjectSetting::PhaseEffect(int64_t taps) const {
    // The lists belong together by index; with unequal lengths no effect is shown rather than a
    // wrong one.
    if (phaseCount.size() != phaseParticleName.size()) return nullptr;
    // Goes from the end, so that the highest threshold reached wins: with 2, 5 and 8, 6 taps give
    // the second name and 1 tap gives null. The thresholds must rise for this.
    for (size_t i = phaseCount.size(); i > 0; --i) {
        if (phaseCount[i - 1] <= taps) return &phaseParticleName[i - 1];
    }
    return nullptr;
}

WorldGameObjectArea* WorldGameObjectArea::Find(std::string_view path) { return Places::Get(path); }

engine::SceneObject* WorldGameObjectArea::Position(bool isFirst) const {
    size_t number = isFirst ? 0 : 1;
    return number < positions.size() ? positions[number].Get() : nullptr;
}

void WorldGameObjectArea::OnCreate() {
    WorldObjectArea::OnCreate();
    // An area without a game stays out of the registry, so Find doesn't return it.
    if (!gameId.empty()) Places::Add(Object().Path(), *this);
}

void WorldGameObjectArea::OnClick() {
    if (auto* duels = RoomController::Find<Duels>())
        duels->OnClickGameObject(gameId, Object().Path());
}

}  // namespace QuveloWorld
