#pragma once

#include <cstddef>
#include <functional>
#include <optional>

#include "engine/base/Event.h"
#include "engine/scene/SceneObject.h"

namespace engine {
class Button;
}

/// On what tells a price. Its button is pressed once for each price that was read: taps do nothing for half a second when
/// that changes, or what is had for it, as it comes into view or from below a cover, and after a tap that counted. On a
/// label it also waits for the text: the price may come later.
class PriceTag : public engine::Component {
public:
    engine::Ref<engine::Button> button;
    /// What is had for the price, where neither this object nor the button says it.
    engine::Ref<engine::SceneObject> goods;
    /// Whether the call that a tap began is under way: the button is pale then, and does nothing.
    std::function<bool()> isPaying;

    /// Somebody reads a price.
    static engine::Event<>& Shown();

    void OnEnable() override;
    void OnDisable() override;
    void OnLateFrame() override;

private:
    /// Changes with all that can be read.
    size_t Said() const;
    /// Whether the button takes taps now. `isSame`: what is said is what the last frame has shown.
    bool Decide(bool isSame) const;
    void ReadAnew();
    void OnTouched();
    void SetPale(bool isPale);

    size_t said_ = 0;
    /// By `Time::Real`; nothing while the last change hasn't been on the screen.
    std::optional<double> seenAt_;
    bool isPale_ = false;
    /// And not read since.
    bool wasPressed_ = false;
    engine::Connection touches_;
    engine::Connection clicks_;
};
