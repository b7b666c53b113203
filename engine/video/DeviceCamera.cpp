/*
 * Imitates a phone's cameras by drawing one shared scene into a texture, turned as a sensor would
 * see it. `Show` replaces the scene for all cameras at once. `Start` makes the texture and its
 * first picture; later ones are drawn only when `HasNewPicture` is asked, so a caller has to keep
 * asking to get them.
 */
#include "engine/video/DeviceCamera.h"

#include <algorithm>
#include <utility>

#include "engine/base/Time.h"
#include "engine/device/Screen.h"

namespace engine {

namespace {

/// What stands before the cameras: grey, until the host puts something there.
struct Scene {
    Image picture;
    int changes = 0;
};
Global<Scene> scene;

}  // namespace

std::vector<DeviceCamera::Info> DeviceCamera::All() {
    return {{"Camera 0", false}, {"Camera 1", true}};
}

// A rate of at least 1 keeps the step of 1 / rate in `Take` finite. Any name but "Camera 1" gives
// the back camera.
DeviceCamera::DeviceCamera(std::string name, int width, int height, int rate)
    : width_(std::clamp(width, 16, 4096)),
      height_(std::clamp(height, 16, 4096)),
      rate_(std::max(rate, 1)),
      front_(name == "Camera 1") {}

DeviceCamera::~DeviceCamera() = default;

int DeviceCamera::Turn() const {
    const int upright = front_ ? 270 : 90;
    switch (Screen::Orientation()) {
        case Orientation::LandscapeLeft: return 0;
        case Orientation::LandscapeRight: return 180;
        case Orientation::PortraitUpsideDown: return 360 - upright;
        default: return upright;
    }
}

void DeviceCamera::Show(const Image& picture) {
    scene->picture = picture;
    ++scene->changes;
}

void DeviceCamera::Start() {
    running_ = true;
    picture_ = Make<Texture>(std::max(width_, height_), std::min(width_, height_));
    nextAt_ = Time::Real();
    // `changes` counts up from 0, so -1 matches no state and the first `Take` has to fill the new
    // texture.
    seen_.first = -1;
    Take();
}

void DeviceCamera::Stop() { running_ = false; }

bool DeviceCamera::HasNewPicture() {
    // At most one picture is taken here per frame, however many callers ask.
    if (running_ && askedIn_ != Time::Frame() && Time::Real() >= nextAt_) Take();
    askedIn_ = Time::Frame();
    return running_ && newIn_ == Time::Frame();
}

void DeviceCamera::Take() {
    // Keeps the beat but never catches up: at 30 a second, a picture due at 1.000 and taken at
    // 1.010 puts the next at 1.033, while one taken at 5.0 puts it at 5.0.
    nextAt_ = std::max(nextAt_ + 1.0 / rate_, Time::Real());
    newIn_ = Time::Frame();
    // Nothing has moved.
    const int turn = Turn();
    if (std::pair now(scene->changes, turn); std::exchange(seen_, now) == now) return;
    auto pixels = picture_->Pixels();
    int width = picture_->Width();
    int height = picture_->Height();
    const Image& seen = scene->picture;
    const int bytes = BytesPerPixel(seen.format);
    bool color = bytes >= 3 && seen.width > 0 && seen.height > 0;
    // The scene fills the view; the sensor sees it turned to the other side.
    Vector2 view(width, height);
    if (turn % 180 != 0) std::swap(view.x, view.y);
    // The smaller ratio keeps the view inside the scene, cropped about its middle. At turn 90 a
    // picture of 1280x720 has a view of 720x1280; a scene of 1440x2560 then gives scale 2, and
    // pixel (0, 0) reads scene pixel (1, 2559).
    float scale = color ? std::min(float(seen.width) / view.x, float(seen.height) / view.y) : 1;
    const int right = turn == 0 ? 1 : turn == 180 ? -1 : 0;
    const int down = turn == 90 ? 1 : turn == 270 ? -1 : 0;
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            Vector2 at(float(x) + 0.5F - float(width) / 2, float(y) + 0.5F - float(height) / 2);
            float across = (at.x * float(right) + at.y * float(down)) * scale;
            float up = (at.y * float(right) - at.x * float(down)) * scale;
            uint8_t* to = &pixels[(size_t(y) * size_t(width) + size_t(x)) * 4];
            if (!color) {
                std::fill(to, to + 3, uint8_t(128));
            } else {
                int sx = std::clamp(int(float(seen.width) / 2 + across), 0, seen.width - 1);
                int sy = std::clamp(int(float(seen.height) / 2 + up), 0, seen.height - 1);
                const uint8_t* from =
                    &seen.pixels[(size_t(sy) * size_t(seen.width) + size_t(sx)) * size_t(bytes)];
                std::copy(from, from + 3, to);
            }
            to[3] = 255;
        }
    }
    picture_->Upload();
}

}  // namespace engine
