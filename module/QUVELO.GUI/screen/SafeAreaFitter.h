#pragma once

#include "engine/base/Event.h"
#include "engine/base/Math.h"
#include "engine/scene/Component.h"

/// Keeps its rectangle inside of the safe area, at the chosen edges.
class SafeAreaFitter : public engine::Component {
public:
    enum SafeAreaFit : int32_t {
        Nothing = 0,
        Top = 1,
        Left = 16,
        Right = 256,
        Bottom = 4096,
        Everything = 2147483647
    };
    int32_t safeAreaFit = Everything;

    void SetFitMode(int32_t fit);
    /// Left, bottom, right, top.
    engine::Vector4 Margins() const;
    void ApplySafeArea();
    void OnEnable() override;
    void OnDisable() override { watch_.End(); }

private:
    engine::Connection watch_;
};
