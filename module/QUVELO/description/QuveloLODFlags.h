#pragma once

#include <cstdint>

namespace Quvelo {

/// What an avatar leaves out that nobody sees well.
enum class QuveloLODFlags : uint8_t {
    None = 0,
    DisableSwingBone = 1,
    DisableBlendShapes = 2,
    LightweightSkinning = 4,
    All = 7
};
constexpr bool Has(QuveloLODFlags flags, QuveloLODFlags flag) {
    return (uint8_t(flags) & uint8_t(flag)) != 0;
}

}  // namespace Quvelo
