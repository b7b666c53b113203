#include "module/app/room-common/GroundShade.h"

#include <algorithm>

namespace VezeZurozu::Net {

void ShadeGround(const Quvelo::QuveloContext& avatar, float height) {
    // After skin, eyes and lashes.
    constexpr size_t shade = 3;
    // Steps and slopes don't take it away.
    constexpr float low = 0.1F;
    constexpr float high = 0.3F;
    const float strength = std::clamp((high - height) / (high - low), 0.0F, 1.0F);
    for (engine::SkinnedModel* model : {avatar.Renderer(), avatar.CombinedRenderer()}) {
        if (!model || model->materials.size() <= shade || !model->materials[shade]) continue;
        if (model->materials[shade]->Number("_Strength") != strength)
            model->Own(shade).SetNumber("_Strength", strength);
    }
}

}  // namespace VezeZurozu::Net
