#pragma once

#include "module/QUVELO/photo/QuveloBoothRenderer.h"

namespace Quvelo {

/// Takes a still picture of a booth at the beginning of its motion. In each of its places, an object whose name begins
/// with `SLOT_PREFIX`, stands a figure whose bones have the avatars' names, "_" and the rest of the place's name. An
/// avatar stands there as the figure does; figures without an avatar stay.
class QuveloPhotoBooth : public QuveloBoothRenderer {
protected:
    engine::RoutineOf<Picture> RenderContent(engine::Shared<engine::Template> content,
                                             RenderOptions options) override;
};

}  // namespace Quvelo
