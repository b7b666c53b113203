#pragma once

#include "module/QUVELO/wardrobe/QuveloWearable.h"

namespace Quvelo {

/// Clothing. Where a reshaped body has bones that the cloth doesn't know, it takes them over from the skin below.
class QuveloCloth : public QuveloWearable {
public:
    QuveloCloth(QuveloContext& context, QuveloPropertyFlag flag,
                QuveloAssetRequest::RequestResult asset)
        : QuveloWearable(context, flag, std::move(asset)) {}

    void ApplyModifier(QuveloModifierContext& modifiers) override;

    /// Whether arms hang down where the bones rest.
    static bool IsAPose(const std::vector<engine::Ref<engine::SceneObject>>& bones,
                        const std::vector<engine::Matrix4>& bindPoses);

private:
    bool NeedsRigging() const;
    void AutoRigging();

    /// Once: the first time that the body is reshaped.
    bool isRigged_ = false;
};

}  // namespace Quvelo
