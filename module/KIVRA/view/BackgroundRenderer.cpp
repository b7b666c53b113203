#include "module/KIVRA/view/BackgroundRenderer.h"

#include <algorithm>
#include <utility>

#include "engine/base/Record.h"
#include "engine/graphics/Draw.h"
#include "engine/scene/SceneObject.h"
#include "module/KIVRA/ACData.h"

ENGINE_COMPONENT(KIVRA::BackgroundRenderer, "KIVRA.BackgroundRenderer")

namespace KIVRA {

engine::Vector2 BackgroundRenderer::GetTargetDimension() const {
    const auto& picture = ACData::Now().frame.picture;
    return picture ? engine::Vector2(picture->Width(), picture->Height()) : engine::Vector2(0);
}

void BackgroundRenderer::OnEnable() {
    camera_ = Object().Get<engine::Camera>();
    if (!camera_) return;
    commands_ = std::make_shared<engine::CommandList>(
        "Background", std::vector{std::function([this] { Draw(); })});
    camera_->Add(engine::CommandMoment::BeforeOpaque, commands_);
}

void BackgroundRenderer::OnDisable() {
    auto commands = std::exchange(commands_, nullptr);
    if (camera_ && commands) camera_->Remove(commands);
}

void BackgroundRenderer::OnLateFrame() {
    if (camera_) camera_->angle = ACData::Now().frame.fov;
}

void BackgroundRenderer::Draw() const {
    const auto& shown = image_ ? image_ : ACData::Now().frame.picture;
    engine::RenderTarget* target = engine::Draw::Target();
    if (!shown || !target) return;
    float own = float(shown->Width()) / float(shown->Height());
    float wished = float(target->Width()) / float(target->Height());
    float width = std::min(wished / own, 1.0F);
    float height = std::min(own / wished, 1.0F);
    engine::Draw::Blit(*shown, *target, nullptr, 0,
                       {(1 - width) / 2, (1 - height) / 2, width, height});
}

}  // namespace KIVRA
