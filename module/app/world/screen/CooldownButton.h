#pragma once

#include "engine/base/Event.h"
#include "engine/scene/Component.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"

/// A button that rests after each use; a ring shows how long. In real time.
class CooldownButton : public engine::Component {
public:
    engine::Ref<RoundedRectangle> rectTimer;
    engine::Event<> onClick;

    /// So many seconds from now on; almost none changes nothing.
    void SetCooldown(float seconds);
    bool canUse() const { return Left() <= shortest; }
    /// What the button beside it calls.
    void OnClick();

    void OnFrame() override;

private:
    static constexpr float shortest = 0.01F;
    float Left() const;

    float cooldown_ = 1;
    double endTime_ = 0;
};
