/*
 * A gradient that fills its mesh only while IsShow is set; OnFrame sets that from the scroll
 * view's height and position.
 */
#pragma once

#include "engine/ui/ScrollView.h"
#include "module/QUVELO.GUI/shapes/Gradient.h"

/// Seen while its list has more above.
class ScrollGradient : public Gradient {
public:
    engine::Ref<engine::ScrollView> scrollView;
    bool IsShow = false;

    void OnFrame() override;
    void OnFill(engine::UiMesh& mesh) override {
        if (IsShow) Gradient::OnFill(mesh);
    }

protected:
    bool HasChanged(float scale) override;

private:
    bool wasShown_ = false;
};
