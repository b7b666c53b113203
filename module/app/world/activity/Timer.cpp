/*
 * Shows a running time on a label, worked out anew on each frame from the server's clock.
 * CountDown and CountUp only set a phase and a moment, which OnFrame then reads. A countdown that
 * reaches its moment calls Stop by itself, and Stop leads through a fade to hiding the object.
 */
#include "module/app/world/activity/Timer.h"

#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "module/app/room-common/Misc.h"

ENGINE_COMPONENT(QuveloWorld::Game::Timer, "QuveloWorld.Game.Timer", canvas, textCount)

namespace QuveloWorld::Game {

using VezeZurozu::Net::Misc;
using VezeZurozu::Net::TimeText;

void Timer::CountDown(double to) {
    if (to > Misc::ServerTime()) Count(Phase::Down, to);
}
void Timer::CountUp(double from) { Count(Phase::Up, from); }

void Timer::Count(Phase phase, double moment) {
    phase_ = phase;
    moment_ = moment;
    // Show undoes a fade that is under way, and OnFrame writes the first time at once instead of
    // leaving the old text.
    Show();
    OnFrame();
}

void Timer::Stop() {
    if (phase_ == Phase::Still) return;
    // A second Stop during the fade doesn't begin it anew.
    if (phase_ != Phase::Fading) faded_ = 0;
    phase_ = Phase::Fading;
}

void Timer::SetTime(double seconds, TimeText::Hundredths hundredths) {
    std::string text = TimeText::Clock(seconds, hundredths);
    if (textCount->text != text) textCount->text = std::move(text);
}

void Timer::Show() {
    canvas->alpha = 1;
    Object().SetActive(true);
}
void Timer::Hide() { Object().SetActive(false); }

void Timer::OnFrame() {
    if (phase_ == Phase::Down) {
        double left = moment_ - Misc::ServerTime();
        SetTime(left, TimeText::Hundredths::No);
        if (left <= 0) Stop();
    } else if (phase_ == Phase::Up) {
        SetTime(Misc::ServerTime() - moment_, TimeText::Hundredths::Yes);
    } else if (phase_ == Phase::Fading) {
        constexpr float fade = 0.5F;
        faded_ += engine::Time::Delta();
        // After 0.125 s the alpha is 1 - 0.25 = 0.75.
        canvas->alpha = 1 - faded_ / fade;
        if (faded_ < fade) return;
        phase_ = Phase::Still;
        Hide();
    }
}

}  // namespace QuveloWorld::Game
