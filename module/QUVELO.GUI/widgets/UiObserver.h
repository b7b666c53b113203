#pragma once

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

/// Takes another look when the screen turns dark or light.
class UiObserver : public engine::Component {
public:
    static constexpr engine::Color white{1, 1, 1, 1};
    static constexpr engine::Color dark{0.196F, 0.196F, 0.196F, 1};

    /// All of them, in the order made.
    static void Notify(bool isDark);

    /// A ground is dark where what stands on it is light.
    bool isBackground = false;

    void OnCreate() override;

protected:
    /// With the colour of what stands on the ground.
    virtual void OnChangedUi(bool isDark, engine::Color color) = 0;
};
