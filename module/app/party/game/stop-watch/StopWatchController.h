#pragma once

#include "engine/animation/ClipPlayer.h"
#include "engine/ui/Label.h"
#include "module/app/room-common/ElapsedTime.h"

namespace QuveloParty::StopWatch {

/// A stopwatch with a shutter over its display. Runs on while the application is away.
class StopWatchController : public engine::Component {
public:
    enum class E_SUTTER_STATE : int32_t { OPEN, CLOSE };

    engine::Ref<engine::Label> lcdDisplayText;
    engine::Ref<engine::ClipPlayer> shutterAnim;
    /// Seen once it has been stopped.
    engine::Ref<engine::SceneObject> pushEffect;

    void StartTimer() { time_.Start(); }
    /// At that time, or where it is. Does nothing while it doesn't run.
    void StopTimer(float time = -1);
    bool IsRunning() const { return time_.IsRunning(); }
    /// Seconds, as it was stopped.
    float timerCount() const { return time_.IsRunning() ? time_.Seconds() : stopped_; }
    /// To tenths; halves to even.
    float GetStopwatchTime() const;
    void CloseShutter() { SetShutter(E_SUTTER_STATE::CLOSE); }
    void OpenShutter() { SetShutter(E_SUTTER_STATE::OPEN); }

    void OnEnable() override;
    void OnFrame() override;

private:
    void SetShutter(E_SUTTER_STATE state);
    void Display();

    VezeZurozu::Net::ElapsedTime time_;
    float stopped_ = 0;
    E_SUTTER_STATE sutterState_ = E_SUTTER_STATE::OPEN;
    /// Tenths of a second; -1 for nothing.
    int shown_ = -1;
};

}  // namespace QuveloParty::StopWatch
