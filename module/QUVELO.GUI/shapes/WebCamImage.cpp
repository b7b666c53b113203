/*
 * Shows the picture of a phone camera on a quad, and copies the same view into a texture for
 * snapshots. `OnEnable` asks for the permission, and only a granted one leads through `Begin` to
 * the list of devices and a camera. While it runs, `OnFrame` asks for pictures, `HasChanged`
 * notices new ones and `OnFill` lays them into the rectangle. `Fill` does the turning, mirroring
 * and cropping for both the screen and `CaptureNow`, so a snapshot has the same crop as the view.
 */
#include "module/QUVELO.GUI/shapes/WebCamImage.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/phone/NativePermission.h"

ENGINE_COMPONENT(WebCamImage, "WebCamImage", color, touchable, Resolution, CaptureResolution,
                 CapturePreview, AutoPlay, startWithFrontFacing)
ENGINE_CALLS(WebCamImage, Play, Stop, SwitchCamera, Capture)

using engine::DeviceCamera;
using engine::Vector2;

// --- The camera ------------------------------------------------------------------------------------

void WebCamImage::OnEnable() {
    NativePermission::RequestPermission(NativePermission::Type::CAMERA)
        .Then(*this, [this](const engine::Result<NativePermission::Result>& answer) {
            bool isAllowed = answer && *answer == NativePermission::Result::ALLOWED;
            // The answer may come after the object has left the scene, and then no camera may
            // start.
            if (isAllowed && Object().InScene()) Begin();
        });
}

void WebCamImage::Begin() {
    devices_.clear();
    for (const DeviceCamera::Info& device : DeviceCamera::All()) {
        // Keeps the first device of each facing, so the list has two entries at most and
        // `SwitchCamera` goes back and forth between front and back.
        bool isKnown = std::ranges::any_of(
            devices_, [&device](const auto& known) { return known.front == device.front; });
        if (!isKnown) devices_.push_back(device);
    }
    if (devices_.empty()) return engine::Log::Info("No devices cameras found");
    auto wished = std::ranges::find(devices_, startWithFrontFacing, &DeviceCamera::Info::front);
    // Without a camera of the wished facing the first one is taken.
    SetActiveCamera(wished == devices_.end() ? 0 : int(wished - devices_.begin()));
    if (AutoPlay) Play();
}

void WebCamImage::SetActiveCamera(int index) {
    if (devices_.empty()) return;
    // Wraps past the end: with two devices index 2 becomes 0. A negative remainder is raised to 0.
    active_ = std::max(index % int(devices_.size()), 0);
    // Has to be read before the old camera is replaced, or the new one would not go on playing.
    bool wasPlaying = IsPlaying();
    camera_ = std::make_unique<DeviceCamera>(devices_[size_t(active_)].name, int(Resolution.x),
                                             int(Resolution.y));
    if (wasPlaying) camera_->Start();
}

void WebCamImage::Play() {
    // `Stop` drops the camera but keeps the devices and the index, so playing again makes the same
    // one anew. Without devices there is still none, hence the second check.
    if (!camera_) SetActiveCamera(active_);
    if (camera_) camera_->Start();
}
void WebCamImage::Stop() { camera_.reset(); }

// --- Its picture -----------------------------------------------------------------------------------

void WebCamImage::OnFrame() {
    // The camera takes its next picture only when it is asked.
    if (camera_) camera_->HasNewPicture();
}

// Tells whether the mesh is out of date. The size and the turn count as well as the picture's id,
// because the texture coordinates are worked out from them. No picture counts as id 0.
bool WebCamImage::HasChanged(float) {
    auto picture = camera_ ? camera_->Picture() : nullptr;
    uint32_t id = picture ? picture->Id() : 0;
    Vector2 size = picture ? Vector2(float(picture->Width()), float(picture->Height())) : Vector2();
    // The screen turns below it.
    int turn = camera_ ? camera_->Turn() : 0;
    if (id == shown_ && size == shownSize_ && turn == shownTurn_) return false;
    shown_ = id;
    shownSize_ = size;
    shownTurn_ = turn;
    return true;
}

void WebCamImage::OnFill(engine::UiMesh& mesh) {
    engine::Rect box = Rect().Local();
    // Cameras begin with a tiny picture.
    bool isReady = camera_ && camera_->Picture() && camera_->Width() >= 300;
    if (isReady) Fill(mesh, box, box.width / box.height);
}

// Needs a camera with a picture; both callers check that first. `aspect` is width by height of the
// place to fill, given apart from `bounds` because a snapshot draws into a square of clip space.
void WebCamImage::Fill(engine::UiMesh& mesh, const engine::Rect& bounds, float aspect) const {
    auto picture = camera_->Picture();
    int turns = camera_->Turn() / 90;
    bool isTurned = turns % 2 == 1;
    float width = float(picture->Width());
    float height = float(picture->Height());
    // The shape of the picture once it is upright: 1280 by 720 with a quarter turn gives 0.5625.
    float own = isTurned ? height / width : width / height;
    // What doesn't fit is cut off at both sides.
    Vector2 zoom = own >= aspect ? Vector2(aspect / own, 1) : Vector2(1, own / aspect);
    // The zoom was found for the upright picture, but is applied along the texture's own axes. For
    // 0.5625 in a box of 0.75 it is (1, 0.75), and with a quarter turn (0.75, 1).
    if (isTurned) std::swap(zoom.x, zoom.y);
    mesh.AddQuad(picture.Get(), bounds,
                 engine::Color32(IsPlaying() ? color : engine::Color(0, 0, 0, 1)));
    float angle = float(turns) * glm::half_pi<float>();
    for (auto& corner : mesh.parts.back().vertices) {
        // Turning and zooming go around the middle of the texture, so the coordinates are moved
        // there first and back at the end.
        Vector2 from(corner.uv.x - 0.5F, corner.uv.y - 0.5F);
        // People look at themselves as in a mirror.
        if (devices_[size_t(active_)].front) from.x = -from.x;
        // Mirrored before it is turned, so that left and right are those of the viewer. For a back
        // camera with a quarter turn, corner (0, 0) goes from (-0.5, -0.5) to (0.5, -0.5), and
        // with a zoom of (0.75, 1) ends at (0.875, 0).
        Vector2 turned(from.x * std::cos(angle) - from.y * std::sin(angle),
                       from.x * std::sin(angle) + from.y * std::cos(angle));
        corner.uv = {turned * zoom + 0.5F, 0, 0};
    }
}

namespace {

engine::Routine TakePicture(engine::Ref<WebCamImage> image,
                            std::function<void(const engine::Shared<engine::Texture>&)> callback) {
    co_await engine::EndOfFrame{};
    // The component may have been destroyed during the wait.
    if (!image) co_return;
    auto picture = image->CaptureNow();
    if (image->CapturePreview) image->CapturePreview->texture = picture;
    if (callback) callback(picture);
}

}  // namespace

void WebCamImage::CaptureFor(std::function<void(const engine::Shared<engine::Texture>&)> callback) {
    Start(TakePicture(*this, std::move(callback)));
}

engine::Shared<engine::Texture> WebCamImage::CaptureNow() {
    // Callers get a texture of one pixel rather than null when there is nothing to take.
    if (!camera_ || !camera_->Picture()) return engine::Make<engine::Texture>(1, 1);
    Vector2 size = Rect().Size();
    int width = int(CaptureResolution);
    // Keeps the shape of the rectangle: 300 by 400 with a width of 60 gives a height of 80.
    int height = int(CaptureResolution / (size.x / size.y));
    engine::UiMesh mesh;
    // These bounds span clip space from -1 to 1, so the quad covers the whole target.
    Fill(mesh, {-1, -1, 2, 2}, size.x / size.y);
    auto target = engine::RenderTarget::Borrow(width, height, {.depth = 0});
    auto plain = engine::Make<engine::Material>("Copy");
    plain->SetTexture("_MainTex", camera_->Picture());
    {
        // Lives only in this block, so drawing into the target has ended before it is read.
        engine::Draw::Into into(*target);
        engine::Draw::Triangles(mesh.parts[0].vertices, mesh.parts[0].indices, *plain);
    }
    return engine::Make<engine::Texture>(target->Read());
}
