#include "module/app/camera/ar/RecordController.h"

#include <cmath>
#include <optional>
#include <utility>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/device/Motion.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Resize.h"
#include "engine/scene/Waits.h"
#include "module/KIVRA/ACConfig.h"
#include "module/KIVRA/ACConst.h"
#include "module/KIVRA/recorder/Film.h"
#include "module/QUVELO.Common/phone/HapticUtils.h"

ENGINE_TYPE(RecordController, "RecordController")

using engine::Image;
using engine::RenderTarget;
using engine::Shared;
using KIVRA::ACConfig;
using KIVRA::ACConst;
using Pass = KIVRA::BackgroundRenderer::Pass;

namespace {

/// Degrees clockwise by which a picture must be turned to stand upright. What isn't the camera's own does already, and
/// so does what a lying screen shows.
int HeldTurn() {
    const bool isUpright = engine::Screen::Orientation() == engine::Orientation::Portrait;
    if (!ACConfig::Now().IsRealCamera() || !isUpright) return 0;
    switch (engine::Motion::Held()) {
        case engine::Orientation::PortraitUpsideDown: return 180;
        case engine::Orientation::LandscapeLeft: return 270;
        case engine::Orientation::LandscapeRight: return 90;
        default: return 0;
    }
}

/// So high is a picture of that width with the shape of the camera's, or of the screen.
int HeightOf(int width, const RenderTarget* seen = nullptr) {
    float shape = seen ? float(seen->Height()) / float(seen->Width())
                       : float(engine::Screen::Height()) / float(engine::Screen::Width());
    return int(shape * float(width) + 0.5F);
}

/// Films are white where photos are transparent.
class FilmLook {
public:
    explicit FilmLook(KIVRA::BackgroundRenderer& background)
        : background_(background),
          former_(std::exchange(background.IsCheckerDisplay, Pass::Recording)) {}
    ~FilmLook() {
        if (background_) background_->IsCheckerDisplay = former_;
    }
    FilmLook(const FilmLook&) = delete;

private:
    engine::Ref<KIVRA::BackgroundRenderer> background_;
    Pass former_;
};

/// What the screen shows has the film's size meanwhile, and goes into the film as it is: nothing is drawn twice.
class FilmedPreview {
public:
    FilmedPreview(Shared<RenderTarget> preview, int width, int height)
        : preview_(std::move(preview)), size_(preview_->Width(), preview_->Height()) {
        preview_->Resize(width, height);
    }
    ~FilmedPreview() { preview_->Resize(int(size_.x), int(size_.y)); }
    FilmedPreview(const FilmedPreview&) = delete;

private:
    Shared<RenderTarget> preview_;
    engine::Vector2 size_;
};

void MakeOpaque(Image& image) {
    for (size_t i = 3; i < image.pixels.size(); i += 4) image.pixels[i] = 255;
}

}  // namespace

engine::RoutineOf<engine::Result<std::filesystem::path>> RecordController::Record(double seconds,
                                                                                  bool useMic) {
    if (!film_.expired()) co_return engine::Error{"a film is being made"};
    auto film = std::make_shared<bool>();
    film_ = film;
    progress_ = 0;
    engine::Ref<RecordController> self(*this);
    HapticUtils::Execute(false);
    ACConfig::Now().SetViewMode(ACConfig::CameraViewMode::Full);
    auto* render = Object().Get<IRenderController>();
    FilmLook look(render->ArCameraBg());
    isStopped_ = false;

    int width = ACConst::APP_SAVE_RESOLUTION_WIDTH();
    int height = HeightOf(width) / 4 * 4;
    engine::Ref<engine::Camera> camera(render->ArCamera());
    std::optional<FilmedPreview> filmed;
    if (camera->target) filmed.emplace(camera->target, width, height);
    auto own = camera->target ? nullptr : engine::Make<RenderTarget>(width, height);
    auto draw = [self, camera, own]() -> RenderTarget* {
        if (!self || self->isStopped_ || !camera) return nullptr;
        if (!own) return camera->target.Get();
        engine::Draw::Lease lease(*camera);
        camera->target = own;
        camera->DrawNow();
        return own.Get();
    };
    co_return co_await KIVRA::Shoot(
        {.picture = draw,
         .file = KIVRA::CreateTempFilePath(KIVRA::FileKind::Video),
         .width = width,
         .height = height,
         .bitRate = ACConst::APP_SAVE_VIDEO_BITRATE(),
         .frameRate = float(ACConst::APP_TARGET_CAMERA_FPS()),
         .turn = HeldTurn(),
         .seconds = seconds,
         .sound = useMic ? KIVRA::Film::Sound::Microphone : KIVRA::Film::Sound::Mix,
         .progress = [self](float progress) {
             if (self) self->progress_ = progress;
         }});
}

engine::RoutineOf<Shared<engine::Texture>> RecordController::Capture() {
    engine::Ref<IRenderController> render(Object().Get<IRenderController>());
    HapticUtils::Execute(false);
    // It stays so afterwards.
    Pass former = std::exchange(render->ArCameraBg().IsCheckerDisplay, Pass::Opaque);
    co_await engine::EndOfFrame();
    if (!render) co_return nullptr;

    engine::Camera& camera = render->ArCamera();
    int width = ACConst::APP_MAX_SCREEN_WIDTH_FOR_IMAGE();
    auto target = RenderTarget::Borrow(width, HeightOf(width, camera.target.Get()));
    {
        engine::Draw::Lease lease(camera);
        camera.target = target;
        camera.DrawNow();
    }
    Image picture = engine::Turned(target->Read(), HeldTurn() / 90);
    if (former == Pass::Opaque) MakeOpaque(picture);
    auto photo = engine::Make<engine::Texture>(std::move(picture));
    photo->name = engine::Format("Capture_{0}x{1}", photo->Width(), photo->Height());
    co_return photo;
}
