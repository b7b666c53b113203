/*
 * Makes films and photos of what the session's camera sees. A film either takes the preview's own
 * target, resized for the time being, or draws the camera once more into a target of its own; a
 * photo is drawn once at the end of a frame. Filming runs in a routine of its own that can outlive
 * the one who asked, and weak pointers tell it whether someone still waits. Both ways turn the
 * result by how the phone is held.
 */
#include "module/app/camera/ar/RecordController.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "engine/base/Time.h"
#include "engine/device/Motion.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Resize.h"
#include "engine/scene/Ask.h"
#include "engine/scene/Waits.h"
#include "module/KIVRA/ACConfig.h"
#include "module/KIVRA/ACConst.h"
#include "module/KIVRA/recorder/Film.h"
#include "module/QUVELO.Common/phone/HapticUtils.h"
#include "module/app/camera/save/QuveloShareController.h"
#include "module/app/camera/save/UnkeptFilms.h"

ENGINE_TYPE(RecordController, "RecordController")

using engine::Image;
using engine::RenderTarget;
using engine::Shared;
using KIVRA::ACConfig;
using KIVRA::ACConst;
using Pass = KIVRA::BackgroundRenderer::Pass;

namespace {

/// Quarters clockwise by which a picture must be turned to stand upright. What isn't the camera's own does already, and
/// so does what a lying screen shows.
int HeldTurn() {
    // Only a real camera on an upright screen needs turning. A phone held LandscapeLeft gives 3,
    // which is 270 degrees clockwise.
    const bool isUpright = engine::Screen::Orientation() == engine::Orientation::Portrait;
    if (!ACConfig::Now().IsRealCamera() || !isUpright) return 0;
    switch (engine::Motion::Held()) {
        case engine::Orientation::PortraitUpsideDown: return 2;
        case engine::Orientation::LandscapeLeft: return 3;
        case engine::Orientation::LandscapeRight: return 1;
        default: return 0;
    }
}

/// Of a picture with the shape of the camera's, or of the screen. Its shorter side has so many pixels, also when it lies.
engine::Vector2 SizeOf(int shorterSide, const RenderTarget* seen = nullptr) {
    // For a shorter side of 720, a screen of 1080x1920 gives 720x1280 and one of 1920x1080 gives
    // 1280x720.
    engine::Vector2 shape(engine::Screen::Width(), engine::Screen::Height());
    if (seen) shape = {seen->Width(), seen->Height()};
    return glm::round(shape * (float(shorterSide) / std::min(shape.x, shape.y)));
}

/// Films are white where photos are transparent.
class FilmLook {
public:
    explicit FilmLook(KIVRA::BackgroundRenderer& background)
        : background_(background),
          former_(std::exchange(background.IsCheckerDisplay, Pass::Recording)) {}
    ~FilmLook() {
        // The background may be destroyed before the film ends.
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
    // SizeNow() reads preview_, so preview_ has to stay declared before former_: members are
    // initialised in the order of their declaration.
    FilmedPreview(Shared<RenderTarget> preview, int width, int height)
        : preview_(std::move(preview)), former_(SizeNow()), filmed_(width, height) {
        preview_->Resize(width, height);
    }
    ~FilmedPreview() {
        // Whoever has turned the screen meanwhile sees it in that one's size already.
        if (SizeNow() == filmed_) preview_->Resize(int(former_.x), int(former_.y));
    }
    FilmedPreview(const FilmedPreview&) = delete;

private:
    engine::Vector2 SizeNow() const { return {preview_->Width(), preview_->Height()}; }

    Shared<RenderTarget> preview_;
    engine::Vector2 former_;
    engine::Vector2 filmed_;
};

/// Its screen may close at any moment, and all that was filmed is kept.
engine::RoutineOf<engine::Result<std::filesystem::path>> ShootToTheEnd(
    KIVRA::Film film, std::weak_ptr<void> asker, std::shared_ptr<const double> seconds) {
    auto file = co_await KIVRA::Shoot(std::move(film));
    // Read after the shooting, when the count of seconds is final. A short film is dropped only if
    // its asker has gone; otherwise the asker gets it and decides.
    const bool isShort = *seconds < UnkeptFilms::shortest;
    if (file && isShort && asker.expired()) UnkeptFilms::Drop(*file);
    co_return file;
}

void MakeOpaque(Image& image) {
    // Four bytes a pixel with alpha last: bytes 3, 7, 11 and so on.
    for (size_t i = 3; i < image.pixels.size(); i += 4) image.pixels[i] = 255;
}

}  // namespace

engine::RoutineOf<engine::Result<std::filesystem::path>> RecordController::Record(double seconds,
                                                                                  bool useMic) {
    // film_ points weakly to the asker below, which lives as long as this routine. A film
    // therefore counts as being made until Record ends or is destroyed, with no flag to reset on
    // the way out.
    if (!film_.expired()) co_return engine::Error{"a film is being made"};
    auto asker = std::make_shared<bool>();
    film_ = asker;
    progress_ = 0;
    // A new counter for each film, so a former one that is still finishing can't write into it.
    seconds_ = std::make_shared<double>();
    engine::Ref<RecordController> self(*this);
    HapticUtils::Execute(false);
    ACConfig::Now().SetViewMode(ACConfig::CameraViewMode::Full);
    auto* render = Object().Get<IRenderController>();
    // Lives across the wait below, so the background gets its former look back however this
    // routine ends.
    FilmLook look(render->ArCameraBg());
    isStopped_ = false;

    turn_ = HeldTurn();
    const engine::Vector2 size = SizeOf(ACConst::APP_SAVE_RESOLUTION_WIDTH());
    // Rounded down to a multiple of 4: 1350 becomes 1348.
    const int width = int(size.x) / 4 * 4;
    const int height = int(size.y) / 4 * 4;
    engine::Ref<engine::Camera> camera(render->ArCamera());
    std::optional<FilmedPreview> filmed;
    if (camera->target) filmed.emplace(camera->target, width, height);
    auto own = camera->target ? nullptr : engine::Make<RenderTarget>(width, height);
    // Called for the film's pictures. It holds film_ weakly, since a strong copy would keep the
    // asker alive and the film would never seem abandoned.
    auto draw = [self, camera, own, film = film_, filmed = seconds_,
                 began = engine::Time::Real()]() -> RenderTarget* {
        *filmed = engine::Time::Real() - began;
        // Gives no picture once recording was stopped, the controller or camera is gone, or nobody
        // waits for the film.
        if (!self || self->isStopped_ || !camera || film.expired()) return nullptr;
        // The preview is drawn anyway, already at the film's size, so it is handed over as it is.
        if (!own) return camera->target.Get();
        engine::Draw::Lease lease(*camera);
        camera->target = own;
        camera->DrawNow();
        return own.Get();
    };
    KIVRA::Film wish{.picture = draw,
                     .file = UnkeptFilms::NewFile(),
                     .width = width,
                     .height = height,
                     .bitRate = ACConst::APP_SAVE_VIDEO_BITRATE(),
                     .frameRate = float(ACConst::APP_TARGET_CAMERA_FPS()),
                     .turn = turn_ * 90,
                     .seconds = seconds,
                     .sound = useMic ? KIVRA::Film::Sound::Microphone : KIVRA::Film::Sound::Mix,
                     .progress =
                         [self](float progress) {
                             if (self) self->progress_ = progress;
                         },
                     .onFull = [] { QuveloShareController::TellFailure(); }};
    // Kept in shot_ as well, so that DropFilm can reach the same result this routine waits for.
    auto shot = engine::Ask(ShootToTheEnd(std::move(wish), film_, seconds_));
    shot_ = shot;
    auto file = co_await shot;
    // The controller may have gone during the film; the file is still returned.
    if (self) self->shot_.reset();
    co_return file;
}

void RecordController::OnPause(bool paused) {
    if (paused) KIVRA::EndFilms();
}

void RecordController::DropFilm() {
    StopRecording();
    // Without a film under way there is no file to drop.
    if (!shot_) return;
    // It may be whole in this moment.
    shot_->Then(engine::Always(), [](const engine::Result<std::filesystem::path>& film) {
        if (film) UnkeptFilms::Drop(*film);
    });
}

engine::RoutineOf<Shared<engine::Texture>> RecordController::Capture() {
    engine::Ref<IRenderController> render(Object().Get<IRenderController>());
    HapticUtils::Execute(false);
    // It stays so afterwards.
    Pass former = std::exchange(render->ArCameraBg().IsCheckerDisplay, Pass::Opaque);
    co_await engine::EndOfFrame();
    // The controller may have closed while waiting for the frame to end.
    if (!render) co_return nullptr;

    engine::Camera& camera = render->ArCamera();
    // Takes the shape of the camera's target, or of the screen if it draws straight there.
    const engine::Vector2 size =
        SizeOf(ACConst::APP_MAX_SCREEN_WIDTH_FOR_IMAGE(), camera.target.Get());
    auto target = RenderTarget::Borrow(int(size.x), int(size.y));
    {
        engine::Draw::Lease lease(camera);
        camera.target = target;
        camera.DrawNow();
    }
    turn_ = HeldTurn();
    Image picture = engine::Turned(target->Read(), turn_);
    // Where the background was opaque before the capture, leftover alpha is filled; otherwise the
    // photo keeps its transparent parts.
    if (former == Pass::Opaque) MakeOpaque(picture);
    auto photo = engine::Make<engine::Texture>(std::move(picture));
    // Named by the size after turning: 1080x1920 turned by one quarter is called
    // Capture_1920x1080.
    photo->name = engine::Format("Capture_{0}x{1}", photo->Width(), photo->Height());
    co_return photo;
}
