/*
 * Brings pictures from a camera, a photo or a video into the session's frame. Begin picks the
 * provider by what the media holds, and GetFrame is then asked again and again. Fill stamps the
 * frame with its time and the number of the engine's frame, so a provider that has nothing new
 * leaves the frame alone and the old stamp stays. Photos and videos also offer a clock that others
 * can hold.
 */
#include "module/KIVRA/session/SessionProvider.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Draw.h"
#include "engine/video/DeviceCamera.h"
#include "module/KIVRA/ACConst.h"
#include "module/KIVRA/session/Replays.h"
#include "module/KIVRA/tracking/TurnPicture.h"

namespace KIVRA {

using engine::DeviceCamera;
using engine::RenderTarget;
using engine::Shared;
using engine::Vector2;

namespace {

void Fill(ACData::CameraFrame& frame, Shared<engine::Texture> picture, double begunAt) {
    frame.picture = std::move(picture);
    frame.fov = 22.5F;
    frame.time = engine::Time::Real() - begunAt;
    frame.changedIn = engine::Time::Frame();
}

// --- The phone's camera ----------------------------------------------------------------------------

class WebCamProvider : public SessionProvider {
public:
    explicit WebCamProvider(bool useFront) {
        auto devices = DeviceCamera::All();
        if (devices.empty()) {
            engine::Log::Warning("This phone has no camera");
            return;
        }
        auto wished = std::ranges::find(devices, useFront, &DeviceCamera::Info::front);
        // If no camera looks to the wished side, the first one serves. `isFront_` therefore
        // follows the camera that was taken, not the wish.
        const DeviceCamera::Info& device = wished == devices.end() ? devices.front() : *wished;

        isFront_ = device.front;
        // Nobody waits for the driver to make a borrowed one.
        const Vector2 size = Size();
        upright_ = RenderTarget::Borrow(int(size.x), int(size.y), {.depth = 0});
        camera_ = std::make_unique<DeviceCamera>(device.name, int(size.x), int(size.y),
                                                 ACConst::APP_TARGET_CAMERA_FPS());
        camera_->Start();
    }

    bool GetFrame(ACData::CameraFrame& frame) override {
        // Without any camera the constructor returns early, and `upright_` is null as well.
        if (!camera_) return false;
        bool isNew = camera_->HasNewPicture();
        const Vector2 size = Size();
        // A turned screen needs a redraw even when the camera has brought nothing: the last
        // picture is drawn anew in the other shape.
        bool hasTurned = Vector2(upright_->Width(), upright_->Height()) != size;
        // A frame that is still without a picture is filled in any case.
        if (!isNew && !hasTurned && frame.picture) return true;
        upright_->Resize(int(size.x), int(size.y));
        DrawTurned(*camera_->Picture(), camera_->Turn(), isFront_, *upright_);
        frame.isFrontCamera = isFront_;
        Fill(frame, upright_, begunAt_);
        return true;
    }

private:
    /// In the screen's present shape, as sharp as what is saved of it.
    static Vector2 Size() {
        const Vector2 screen(engine::Screen::Width(), engine::Screen::Height());
        const auto shorterSide = float(ACConst::APP_SAVE_RESOLUTION_WIDTH());
        // If the shorter side were to be 720, a screen of 1440 x 3200 would give 720 x 1600, and
        // 1600 x 720 once it is turned.
        return glm::round(screen * (shorterSide / std::min(screen.x, screen.y)));
    }

    std::unique_ptr<DeviceCamera> camera_;
    Shared<RenderTarget> upright_;
    double begunAt_ = engine::Time::Real();
    bool isFront_ = false;
};

// --- Media -----------------------------------------------------------------------------------------

/// A photo gets time, so that editors can film it.
class PhotoProvider : public SessionProvider {
public:
    PhotoProvider(engine::Texture& photo, engine::SceneObject& place)
        : replay_(place.Add<StillReplay>()) {
        // The list form of minmax returns copies; given two temporaries as separate arguments, it
        // would return references to values that are gone.
        const auto [less, more] = std::minmax({float(photo.Width()), float(photo.Height())});
        // Long conversations are photographed in one piece.
        const float scale = std::min(float(ACConst::APP_MAX_SCREEN_WIDTH_FOR_IMAGE()) / less,
                                     float(ACConst::APP_MAX_PHOTO_SIDE()) / more);
        // Rounds to the nearest pixel; a very thin photo still keeps a side of 1.
        auto side = [scale](int pixels) { return std::max(int(float(pixels) * scale + 0.5F), 1); };
        picture_ = engine::Make<RenderTarget>(side(photo.Width()), side(photo.Height()),
                                              engine::TargetOptions{.depth = 0});
        engine::Draw::Blit(photo, *picture_);
    }

    bool GetFrame(ACData::CameraFrame& frame) override {
        // The picture never changes, so a frame that has it keeps its first stamp, with a time of
        // about 0.
        if (frame.picture != picture_) Fill(frame, picture_, engine::Time::Real());
        return true;
    }
    IReplay* Replay() const override { return replay_.Get(); }

private:
    engine::Ref<StillReplay> replay_;
    Shared<RenderTarget> picture_;
};

class VideoProvider : public SessionProvider {
public:
    VideoProvider(const std::filesystem::path& file, engine::SceneObject& place)
        : replay_(place.Add<VideoReplay>()), opened_(replay_->Open(file)) {}

    bool GetFrame(ACData::CameraFrame& frame) override {
        // Ready() comes first, as there is no result to look at before. After a failed opening
        // this stays false, and the frame is never touched.
        bool isReady = opened_.Ready() && opened_.Get() && replay_ && replay_->Picture();
        if (isReady) Fill(frame, replay_->Picture(), begunAt_);
        return isReady;
    }
    engine::Answer<> Prepared() const override { return opened_; }
    IReplay* Replay() const override { return replay_.Get(); }

private:
    engine::Ref<VideoReplay> replay_;
    engine::Answer<> opened_;
    double begunAt_ = engine::Time::Real();
};

}  // namespace

std::unique_ptr<SessionProvider> SessionProvider::Begin(const Media& media,
                                                        engine::SceneObject& place) {
    if (const auto* file = std::get_if<std::filesystem::path>(&media)) {
        return std::make_unique<VideoProvider>(*file, place);
    }
    // A null texture doesn't count as a photo and leads to the camera, just like media that hold
    // neither.
    if (const auto* photo = std::get_if<Shared<engine::Texture>>(&media); photo && *photo) {
        return std::make_unique<PhotoProvider>(**photo, place);
    }
    return std::make_unique<WebCamProvider>(ACConfig::Now().Has(ACConfig::CameraFront));
}

}  // namespace KIVRA
