/*
 * Takes the user back to the activated save point, either after a question or at once when
 * TeleportToSavePoint is called directly. Both ways end a running clock, so a run can't be
 * continued from a save point.
 */
#include "module/app/world/activity/race/SavePoints.h"

#include "engine/base/Record.h"
#include "module/app/world/activity/race/CourseAreas.h"
#include "module/app/world/activity/race/Stopwatch.h"
#include "module/app/world/area/travel/TravelAreas.h"
#include "module/app/world/screen/WorldSystemPopup.h"

ENGINE_COMPONENT(QuveloWorld::SavePoints, "QuveloWorld.SavePoints")

namespace QuveloWorld {

void SavePoints::OnTeleportToSavePoint(const std::string& question) {
    // While a question is still open, a further request is dropped rather than opening a second
    // one.
    if (asking_.Done()) asking_ = Start(AskAndTeleport(question));
}

// The text is taken by value because the routine goes on after the caller's string may be gone.
engine::Routine SavePoints::AskAndTeleport(std::string question) {
    bool agrees = co_await WorldSystemPopup::Ask(
        {.title = "QW_ALERT_WAIT",
         .text = question.empty() ? "QW_Popup_JumpMap_Portal" : question,
         .confirm = "QW_COMMON_CONFIRM_OK",
         .cancel = "QW_COMMON_CONFIRM_CANCLE"});
    if (agrees) TeleportToSavePoint("FX_Spawn_Ride_Out", "FX_Spawn_Ride_In");
}

void SavePoints::TeleportToSavePoint(const std::string& effectOut, const std::string& effectIn) {
    // Comes before the checks, so the clock ends even when there is no place to go to.
    if (auto* stopwatch = Find<Stopwatch>()) stopwatch->Close();
    auto* saved = WorldSaveObjectArea::GetActivated();
    if (!saved || !WorldPlayerRegistry::Local()) return;
    TakeUserTo(&saved->Place(), effectOut, effectIn);
    Stopwatch::Tell("jumpportal");
}

}  // namespace QuveloWorld
