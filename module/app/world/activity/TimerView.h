#pragma once

#include <cmath>
#include <optional>

#include "engine/base/Time.h"
#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/motion/QuveloTween.h"

namespace QuveloWorld {

/// Whole seconds, which warn when only a few are left.
class TimerView : public engine::Component {
public:
    engine::Color normalColor = {1, 1, 1, 1};
    engine::Color warningColor = {1, 0.26F, 0.36F, 1};
    engine::Ref<engine::Graphic> clockImage;
    engine::Ref<engine::Label> timeText;
    /// Plays with each second of the warning.
    engine::Ref<QuveloTween> timeAni;

    void SetTimeText(int value);
    void Show() { SetShown(true); }
    void Hide() { SetShown(false); }

private:
    void SetShown(bool isShown);

    std::optional<int> shown_;
};

/// Seconds of the game's time since a moment that is kept elsewhere.
class WorldAreaTimer {
public:
    /// 0 for a moment that isn't a number.
    static float Elapsed(double since) {
        return std::isnan(since) ? 0 : float(engine::Time::Now() - since);
    }
};

}  // namespace QuveloWorld
