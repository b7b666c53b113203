#pragma once

#include "engine/graphics/Camera.h"
#include "module/KIVRA/view/PreprocImageProcess.h"

namespace KIVRA {

/// Shows the session's picture, or another one, behind what the camera on its object sees. It fills the camera's
/// picture, cut around its middle.
class BackgroundRenderer : public engine::Component {
public:
    /// What is seen where the picture is transparent: nothing, so that saved photos stay so; squares that say it, also
    /// pale ones; white, as films have no transparency.
    enum class Pass : int32_t { Opaque, Checker, FaintChecker, Recording };
    Pass IsCheckerDisplay = Pass::Opaque;

    /// None: the session's own again.
    void SetBackgroundImage(engine::Shared<engine::Texture> image) { image_ = std::move(image); }
    bool UseBackgroundImage() const { return bool(image_); }
    /// The size of the session's picture.
    engine::Vector2 GetTargetDimension() const;

    void OnEnable() override;
    void OnDisable() override;
    void OnLateFrame() override;

private:
    engine::Shared<engine::Texture> Picture();
    void Draw();

    engine::Ref<engine::Camera> camera_;
    std::shared_ptr<const engine::CommandList> commands_;
    engine::Shared<engine::Texture> image_;
    engine::Shared<engine::Material> material_;

    PreprocImageProcess preprocess_;
    engine::Shared<engine::RenderTarget> processed_;
    /// Of the picture that was processed last.
    uint64_t processedIn_ = 0;
    PreprocImageProcess::Config processedBy_;
};

}  // namespace KIVRA
