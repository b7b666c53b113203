#pragma once

#include "engine/scene/Component.h"
#include "engine/ui/Label.h"
#include "engine/ui/Mask.h"
#include "module/app/room-common/TimeText.h"

namespace QuveloWorld::Game {

/// The clock of an activity on the screen: down to a moment of the server's time, or up from one. Then it fades away.
class Timer : public engine::Component {
public:
    engine::Ref<engine::Fade> canvas;
    engine::Ref<engine::Label> textCount;

    /// Seconds since 1970, as the server counts them. Nothing happens when that has passed already.
    void CountDown(double to);
    void CountUp(double from);
    /// The last time stays while it fades.
    void Stop();
    void SetTime(double seconds, VezeZurozu::Net::TimeText::Hundredths hundredths);
    void Show();
    void Hide();

    void OnFrame() override;

private:
    enum class Phase : uint8_t { Still, Down, Up, Fading };
    void Count(Phase phase, double moment);

    Phase phase_ = Phase::Still;
    double moment_ = 0;
    float faded_ = 0;
};

}  // namespace QuveloWorld::Game
