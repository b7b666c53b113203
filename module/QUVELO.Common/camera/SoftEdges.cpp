#include "module/QUVELO.Common/camera/SoftEdges.h"

#include "engine/graphics/Draw.h"

void SoftEdges::OnImage(engine::RenderTarget& source, engine::RenderTarget& destination) {
    if (!smooth_) smooth_ = engine::Make<engine::Material>("Smooth");
    engine::Draw::Blit(source, destination, smooth_.Get());
}
