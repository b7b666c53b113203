#pragma once

#include "module/QUVELO/context/QuveloContext.h"

namespace VezeZurozu::Net {

/// A figure keeps a soft shade below its own feet. In the air it has none; `height` is that of the feet over the ground.
void ShadeGround(const Quvelo::QuveloContext& avatar, float height);

}  // namespace VezeZurozu::Net
