#pragma once

#include "module/QUVELO.GUI/motion/QuveloTweens.h"

/// Tweens of the HUD: they go on while the game's time is slowed down.
class QuveloWorldTweenAnchoredPosition : public QuveloTweenAnchoredPosition {
public:
    QuveloWorldTweenAnchoredPosition() { isRealtime = true; }
};
class QuveloWorldTweenSizeDelta : public QuveloTweenSizeDelta {
public:
    QuveloWorldTweenSizeDelta() { isRealtime = true; }
};
