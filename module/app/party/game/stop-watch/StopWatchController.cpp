/*
 * Runs a clock from StartTimer() to StopTimer() and writes it on the display once a frame, as long
 * as it runs. Afterwards timerCount() gives the kept time instead of the clock, so both the
 * display and the result read from one place.
 */
#include "module/app/party/game/stop-watch/StopWatchController.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "module/app/party/game/GameProps.h"

ENGINE_COMPONENT(QuveloParty::StopWatch::StopWatchController,
                 "QuveloParty.StopWatch.StopWatchController", lcdDisplayText, shutterAnim,
                 pushEffect)

namespace QuveloParty::StopWatch {

void StopWatchController::OnEnable() {
    // One that was borrowed before.
    time_.Reset();
    stopped_ = 0;
    // Count 0 differs from -1, so Display() surely writes 00.0 over an old text.
    shown_ = -1;
    sutterState_ = E_SUTTER_STATE::OPEN;
    if (pushEffect) pushEffect->SetActive(false);
    if (shutterAnim) shutterAnim->Play("StopWatch_ShutterOpen");
    Display();
}

void StopWatchController::OnFrame() {
    if (time_.IsRunning()) Display();
}

void StopWatchController::StopTimer(float time) {
    if (!time_.IsRunning()) return;
    stopped_ = time > 0 ? time : time_.Seconds();
    // Display() has to come after this: while the clock runs, timerCount() would ignore the time
    // that was passed in.
    time_.Stop();
    GameProps::Replay(pushEffect);
    Display();
}

float StopWatchController::GetStopwatchTime() const {
    // 6.25 becomes 62.5, then 62, the even neighbour, and so 6.2.
    return std::nearbyint(10 * timerCount()) / 10;
}

void StopWatchController::SetShutter(E_SUTTER_STATE state) {
    if (std::exchange(sutterState_, state) == state || !shutterAnim) return;
    bool closes = state == E_SUTTER_STATE::CLOSE;
    shutterAnim->Play(closes ? "StopWatch_ShutterClose" : "StopWatch_ShutterOpen");
}

void StopWatchController::Display() {
    constexpr float most = 10;
    float count = std::min(timerCount(), most);
    // Compared in tenths, so the text is written only when a digit may change. From 10 seconds on
    // it stays at 100 tenths, though timerCount() goes on.
    int tenths = int(std::round(count * 10));
    if (std::exchange(shown_, tenths) == tenths || !lcdDisplayText) return;
    lcdDisplayText->text = engine::Format("{0:00.0}", count);
}

}  // namespace QuveloParty::StopWatch
