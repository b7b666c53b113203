#pragma once

#include "module/QUVELO/wardrobe/QuveloWearable.h"

namespace Quvelo {

/// They rest on the nose and on both ears, and widen with the head.
class QuveloGlasses : public QuveloWearable {
public:
    QuveloGlasses(QuveloContext& context, QuveloPropertyFlag flag,
                  QuveloAssetRequest::RequestResult asset)
        : QuveloWearable(context, flag, std::move(asset)) {}

    bool NeedBakedModifier() const override { return true; }
    void ApplyBakedModifier(QuveloModifierContext& modifiers) override;

private:
    void InitializeBones() override;

    engine::Ref<engine::SceneObject> center_;
    /// From ear to ear as they were made.
    float width_ = 1;
};

}  // namespace Quvelo
