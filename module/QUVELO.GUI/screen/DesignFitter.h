#pragma once

#include "engine/scene/Component.h"

/// On a screen of the application's canvas, whose shorter side has 750 units on every phone: on tablets this screen has
/// more of them, and nothing is larger, as `FitDesign` has it for whole canvases. Beside a `SafeAreaFitter` it places the
/// rectangle for both.
class DesignFitter : public engine::Component {
public:
    /// For screens whose upright look fills a tablet as it is.
    bool onlyWide = false;

    void OnCreate() override;
};
