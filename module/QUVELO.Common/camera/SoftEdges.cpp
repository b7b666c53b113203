/*
 * Blits the camera's picture through a smoothing material, made at first use; a camera that is
 * missing or has no target counts as wanting it.
 */
#include "module/QUVELO.Common/camera/SoftEdges.h"

#include "engine/graphics/Draw.h"
#include "engine/scene/SceneObject.h"

bool SoftEdges::WantsImage() const {
    auto* camera = Object().Get<engine::Camera>();
    return !camera || !camera->target || camera->target->Options().samples == 1;
}

void SoftEdges::OnImage(engine::RenderTarget& source, engine::RenderTarget& destination) {
    if (!smooth_) smooth_ = engine::Make<engine::Material>("Smooth");
    engine::Draw::Blit(source, destination, smooth_.Get());
}
