/*
 * Fills a camera's target with a picture before anything opaque is drawn. While enabled, a command
 * list on the camera calls Draw, which asks Picture for the image that was set, the session's
 * frame, or a processed copy of that frame. The camera's angle follows the session's each frame,
 * so that what is drawn in front fits the picture.
 */
#include "module/KIVRA/view/BackgroundRenderer.h"

#include <array>
#include <utility>

#include "engine/base/Record.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Resize.h"
#include "engine/scene/SceneObject.h"
#include "module/KIVRA/ACConfig.h"
#include "module/KIVRA/ACConst.h"
#include "module/KIVRA/ACData.h"

ENGINE_COMPONENT(KIVRA::BackgroundRenderer, "KIVRA.BackgroundRenderer")

namespace KIVRA {

namespace {

struct Squares {
    engine::Color light;
    engine::Color dark;
};
/// By pass.
constexpr std::array<Squares, 4> squares{{
    {{0, 0, 0, 0}, {0, 0, 0, 0}},
    {{1, 1, 1, 1}, {0.82F, 0.82F, 0.84F, 1}},
    {{1, 1, 1, 1}, {0.94F, 0.94F, 0.95F, 1}},
    {{1, 1, 1, 1}, {1, 1, 1, 1}},
}};

/// Only cameras on good phones get a look, and not while the floor is looked for.
PreprocImageProcess::Config WishedLook() {
    const ACConfig& config = ACConfig::Now();
    const ACData& data = ACData::Now();
    bool isLive = config.Has(ACConfig::CameraFront | ACConfig::CameraRear) &&
                  !config.Has(ACConfig::Slam) && ACConst::RecordingGrade() > ARSystemGrade::B;
    // The front camera counts as showing a face even before one has been found.
    return {.UseSkinsmoothing = isLive && !config.IsArMojiEnabled,
            .UseLUT = !config.UsePostLut,
            .hasFace = data.frame.isFrontCamera || !data.faces.empty()};
}

}  // namespace

engine::Vector2 BackgroundRenderer::GetTargetDimension() const {
    const auto& picture = ACData::Now().frame.picture;
    return picture ? engine::Vector2(picture->Width(), picture->Height()) : engine::Vector2(0);
}

void BackgroundRenderer::OnEnable() {
    camera_ = Object().Get<engine::Camera>();
    if (!camera_) return;
    // The command holds a bare pointer to this component, so OnDisable has to take the list off
    // the camera again.
    commands_ = std::make_shared<engine::CommandList>(
        "Background", std::vector{std::function([this] { Draw(); })});
    camera_->Add(engine::CommandMoment::BeforeOpaque, commands_);
}

void BackgroundRenderer::OnDisable() {
    processed_ = nullptr;
    auto commands = std::exchange(commands_, nullptr);
    if (camera_ && commands) camera_->Remove(commands);
}

void BackgroundRenderer::OnLateFrame() {
    if (camera_) camera_->angle = ACData::Now().frame.fov;
}

engine::Shared<engine::Texture> BackgroundRenderer::Picture() {
    const ACData::CameraFrame& frame = ACData::Now().frame;
    // An image that was set goes before the session's picture and is never processed.
    if (image_) return image_;
    PreprocImageProcess::Config config = WishedLook();
    if (!frame.picture || !PreprocImageProcess::Changes(config)) return frame.picture;
    // The camera may draw several times on one frame. The copy is made anew only when the frame or
    // the wished look has changed, or after OnDisable dropped it.
    if (!processed_ || processedIn_ != frame.changedIn || processedBy_ != config) {
        processed_ = preprocess_.Process(*frame.picture, config);
        processedIn_ = frame.changedIn;
        processedBy_ = config;
    }
    return processed_;
}

void BackgroundRenderer::Draw() {
    engine::Shared<engine::Texture> shown = Picture();
    engine::RenderTarget* target = engine::Draw::Target();
    if (!shown || !target) return;
    if (!material_) material_ = engine::Make<engine::Material>("KIVRA/Background");
    // The rows of squares follow the order of Pass: a new pass needs a row of its own there, or
    // at() throws.
    const Squares& behind = squares.at(size_t(IsCheckerDisplay));
    material_->SetColor("_Light", behind.light);
    material_->SetColor("_Dark", behind.dark);
    material_->SetTexture("_MainTex", shown);

    float shape = float(target->Width()) / float(target->Height());
    engine::Rect part = engine::MiddlePart({shown->Width(), shown->Height()}, shape);
    std::array<engine::FlatVertex, 4> corners;
    for (size_t i = 0; i < corners.size(); ++i) {
        // The corners go round the square: (0, 0), (0, 1), (1, 1), (1, 0). Doubled and less one
        // they span the whole target from -1 to 1, and the two triangles below share the diagonal
        // from the first to the third.
        engine::Vector2 at(i / 2, i == 1 || i == 2);
        engine::Vector2 uv(part.x + at.x * part.width, part.y + at.y * part.height);
        corners[i] = {{at * 2.0F - 1.0F, 0}, {255, 255, 255, 255}, {uv, 0, 0}};
    }
    constexpr std::array<uint32_t, 6> indices{0, 1, 2, 0, 2, 3};
    engine::Draw::Into into(*target);
    engine::Draw::Triangles(corners, indices, *material_);
}

}  // namespace KIVRA
