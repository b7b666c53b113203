#pragma once

#include "module/QUVELO.GUI/motion/QuveloTween.h"

// Tweens that write into the interface object they stand on; what isn't there is left out.

/// The first of a Fade and a graphic.
class QuveloTweenAlpha : public TweenPlayerFloat {
protected:
    void OnUpdate(const float& value) override;
};
class QuveloTweenAnchoredPosition : public TweenPlayerVector2 {
protected:
    void OnUpdate(const engine::Vector2& value) override;
};
class QuveloTweenPivot : public TweenPlayerVector2 {
protected:
    void OnUpdate(const engine::Vector2& value) override;
};
/// Its size beyond what the anchors span.
class QuveloTweenSizeDelta : public TweenPlayerVector2 {
protected:
    void OnUpdate(const engine::Vector2& value) override;
};
/// 0 to 1 along each axis.
class QuveloTweenScrollPosition : public TweenPlayerVector2 {
protected:
    void OnUpdate(const engine::Vector2& value) override;
};
class QuveloTweenColor : public TweenPlayerColor {
protected:
    void OnUpdate(const engine::Color& value) override;
};
/// Both at once, never beyond their ends.
class QuveloTweenAnchoredPositionWithAlpha : public TweenPlayerFloat {
public:
    engine::Vector2 startPosition;
    engine::Vector2 endPosition;
    float startAlpha = 0;
    float endAlpha = 1;

protected:
    void OnUpdate(const float& value) override;
};
