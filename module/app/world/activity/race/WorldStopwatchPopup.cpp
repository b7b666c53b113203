/*
 * Keeps a label at the stopwatch's elapsed time and closes the stopwatch once the user confirms
 * giving up. The stopwatch is looked up at each use, so no pointer to it is held.
 */
#include "module/app/world/activity/race/WorldStopwatchPopup.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/room-common/TimeText.h"
#include "module/app/world/activity/race/Stopwatch.h"
#include "module/app/world/screen/WorldSystemPopup.h"

ENGINE_COMPONENT(QuveloWorld::WorldStopwatchPopup, "QuveloWorld.WorldStopwatchPopup", stopwatchText)
ENGINE_CALLS(QuveloWorld::WorldStopwatchPopup, OnClickEndStopwatch)

namespace QuveloWorld {

void WorldStopwatchPopup::OnOpened() {
    // Cut to whole seconds, so 59.9 counts as 59.
    auto seconds = [] {
        auto* stopwatch = RoomController::Find<Stopwatch>();
        return stopwatch ? int(stopwatch->GetElapsedTime()) : 0;
    };
    engine::Watch(*this, seconds, [this](int now) {
        if (stopwatchText) stopwatchText->text = TimeText::Minutes(now);
    });
}

void WorldStopwatchPopup::OnClickEndStopwatch() {
    // Another press while the question is still open asks nothing.
    if (asking_.Done()) asking_ = Start(AskToEnd());
}

engine::Routine WorldStopwatchPopup::AskToEnd() {
    // The time runs on meanwhile.
    bool givesUp = co_await WorldSystemPopup::Ask(
        {.title = "QW_ALERT_WAIT",
         .text = "QW_Popup_Timer_End",
         .confirm = "QW_COMMON_CONFIRM_OK",
         .cancel = "QW_COMMON_CONFIRM_CANCLE",
         .isCurrent = [self = engine::Ref(this)] { return self && self->IsOpen(); }});
    // Looked up only after the wait, as the stopwatch may have gone while the question was open.
    auto* stopwatch = RoomController::Find<Stopwatch>();
    if (givesUp && stopwatch) stopwatch->Close();
}

}  // namespace QuveloWorld
