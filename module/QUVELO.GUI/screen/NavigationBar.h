#pragma once

#include "engine/ui/Graphic.h"
#include "module/QUVELO.GUI/motion/QuveloUIAnimation.h"

/// A bar at the edge of the safe area whose colour goes on to the edge of the screen.
class NavigationBar : public engine::Graphic {
public:
    bool top = true;
    /// As high as the safe area.
    bool fill = false;
    bool fillWithPadding = false;

    void UpdateSafeArea();
    void OnFill(engine::UiMesh& mesh) override;
    void OnCreate() override;
    void OnEnable() override;

protected:
    bool HasChanged(float scale) override;

private:
    float Beyond() const;
    float beyond_ = -1;
};
