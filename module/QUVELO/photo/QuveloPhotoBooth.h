#pragma once

#include "module/QUVELO/photo/QuveloBoothRenderer.h"

namespace Quvelo {

/// Takes a still picture of a `QuveloBooth` at the beginning of its motion.
class QuveloPhotoBooth : public QuveloBoothRenderer {
protected:
    engine::RoutineOf<Picture> RenderContent(engine::Shared<engine::Template> content,
                                             RenderOptions options) override;
};

}  // namespace Quvelo
