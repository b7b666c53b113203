/*
 * Turns steps of the player on a timed course into calls on the room's Stopwatch and keeps track
 * of the one place to come back to. A tapped sign or a map script starts the clock; the finish
 * checks the course, ends the run and clears the active save point. Effects at the finish are
 * shown for whoever arrives, while clock, score and save points follow the local player alone. The
 * activated save point also decides whether the ways back are visible.
 */
#include "module/app/world/activity/race/CourseAreas.h"

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/activity/race/Stopwatch.h"
#include "module/app/world/area/WorldObjectRegistry.h"
#include "module/app/world/area/travel/TravelAreas.h"
#include "module/app/world/movement/CharacterMovementBase.h"

ENGINE_COMPONENT(QuveloWorld::WorldStartStopwatchArea, "QuveloWorld.WorldStartStopwatchArea",
                 uiEffect, targetLayer, offset, blockVirtualPad)
ENGINE_COMPONENT(QuveloWorld::ActionStopwatchStart, "QuveloWorld.ActionStopwatchStart")
ENGINE_COMPONENT(QuveloWorld::WorldSendAnalyticsObjectArea,
                 "QuveloWorld.WorldSendAnalyticsObjectArea")
ENGINE_ENUM(QuveloWorld::WorldFinishStopwatchArea::RAKING, STADUIM, MERMAID)
ENGINE_COMPONENT(QuveloWorld::WorldFinishStopwatchArea, "QuveloWorld.WorldFinishStopwatchArea",
                 ranking, course)
ENGINE_COMPONENT(QuveloWorld::WorldSaveObjectArea, "QuveloWorld.WorldSaveObjectArea", point,
                 activeEffect)

namespace QuveloWorld {

// --- The start -------------------------------------------------------------------------------------

void WorldStartStopwatchArea::OnClick() {
    auto* stopwatch = VezeZurozu::Net::RoomController::Find<Stopwatch>();
    if (stopwatch) stopwatch->Start({uiEffect, targetLayer, offset, blockVirtualPad});
}

void ActionStopwatchStart::Do(const ActionRun& /*run*/) {
    // Default settings carry an empty uiEffect, so a start by script opens the clock without a
    // start effect.
    if (auto* stopwatch = VezeZurozu::Net::RoomController::Find<Stopwatch>()) stopwatch->Start({});
    ActionSystemCommon::Log("StartStopwatch({0}): OK", name);
}

void WorldSendAnalyticsObjectArea::OnTriggerAreaEnter(engine::Collider& /*other*/,
                                                      PlayerInfo* player) {
    if (player && player->IsLocal()) Stopwatch::Tell("start");
}

// --- The finish ------------------------------------------------------------------------------------

void WorldFinishStopwatchArea::OnTriggerAreaEnter(engine::Collider& /*other*/, PlayerInfo* player) {
    if (!player || !player->object) return;
    CharacterMovementBase::ShowEffect("FX_Jump_Finish", player->object->Position(),
                                      player->object->Rotation());
    auto* stopwatch = VezeZurozu::Net::RoomController::Find<Stopwatch>();
    auto* boards = VezeZurozu::Net::RoomController::Find<IRankingBoards>();
    // Someone else's arrival may have changed the room's times, so the ranking is refreshed and
    // nothing of the user's own run is touched.
    if (!player->IsLocal()) {
        if (boards && stopwatch) boards->RefreshRoomRanking(*stopwatch);
        return;
    }
    // Has to come before OnFinish, which closes the clock; after that the report would say "off"
    // for the stopwatch.
    Stopwatch::Tell("arrive");
    // With a part of the course missing, both the clock and the save point stay, so the user can
    // go back for it. Without an open clock the course isn't checked, and the save point is
    // cleared all the same.
    if (stopwatch && stopwatch->isStopwatchOpened() && !stopwatch->HasRun(*this)) return;
    if (stopwatch) stopwatch->OnFinish(*this);
    if (!WorldFlags::Is(isSingleMode)) WorldSaveObjectArea::Deactivate();
}

// --- Places to come back to ------------------------------------------------------------------------

WorldSaveObjectArea* WorldSaveObjectArea::GetActivated() {
    auto all = engine::Scenes::All<WorldSaveObjectArea>();
    auto found = std::ranges::find_if(all, &WorldSaveObjectArea::IsActivated);
    return found == all.end() ? nullptr : *found;
}

void WorldSaveObjectArea::Deactivate() {
    if (auto* activated = GetActivated()) activated->SetActive(false);
}

void WorldSaveObjectArea::SetActive(bool active) {
    // Set before GetActivated is asked below, because that search reads this flag.
    isActivated_ = active;
    if (activeEffect) activeEffect->SetActive(active);
    // The ways back are there as long as there is a place to come back to.
    bool hasPlace = GetActivated() != nullptr;
    for (auto* way : WorldObjectRegistry<WorldTeleportObjectArea>::All()) {
        if (way->IsSavePoint()) way->Object().SetActive(hasPlace);
    }
}

void WorldSaveObjectArea::OnTriggerAreaEnter(engine::Collider& /*other*/, PlayerInfo* player) {
    if (!player || !player->IsLocal() || isActivated_) return;
    // SetActive changes this area's flag alone, so the previous one is cleared first; with two
    // set, GetActivated would return whichever it finds first.
    Deactivate();
    SetActive(true);
    Stopwatch::Tell("savepoint");
}

}  // namespace QuveloWorld
