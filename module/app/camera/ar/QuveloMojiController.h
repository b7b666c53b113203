#pragma once

#include <array>

#include "module/QUVELO/context/QuveloContext.h"

/// An avatar's face does what the user's face does.
class QuveloMojiController : public engine::Component {
public:
    void OnLateFrame() override;

protected:
    /// From now on.
    void Begin(Quvelo::QuveloContext& avatar);
    Quvelo::QuveloContext* Avatar() const { return avatar_.Get(); }

private:
    using Coefficients = std::array<float, 54>;
    void FaceUpdated(const Coefficients& coefficients);

    engine::Ref<Quvelo::QuveloContext> avatar_;
    Quvelo::QuveloContext::Expression face_;
    /// When the user's face was last there.
    double seenAt_ = 0;
};
