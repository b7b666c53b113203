/*
 * Turns finger gestures into shift, zoom and tilt of a booth's camera. Begin stores how the camera
 * stood and each Move counts from there, since its arguments hold the whole gesture so far; so
 * Begin must come first. For picks the handler: photos move freely, videos within bounds, other
 * types not at all.
 */
#include "module/app/camera/booth/BoothHandler.h"

#include <algorithm>
#include <cmath>

namespace {

class PhotoBoothTransformHandler : public BoothTransformHandler {
public:
    void Begin(const engine::Camera& camera) override {
        shift_ = camera.shift;
        slope_ = std::tan(glm::radians(camera.angle) / 2);
        turn_ = camera.Object().LocalAngles();
    }
    void Move(engine::Camera& camera, engine::Vector2 by, float scale, float degrees) override {
        camera.shift = shift_ - by;
        constexpr float widest = 170;
        constexpr float smallest = 0.01F;
        // Scale divides the slope of half the angle: 60 degrees at scale 2 turn tan 30 = 0.577
        // into 0.289, so about 32 degrees. The lower bound keeps a scale of zero from dividing.
        float angle = 2 * glm::degrees(std::atan(slope_ / std::max(scale, smallest)));
        camera.angle = std::clamp(angle, 0.1F, widest);
        camera.Object().SetLocalAngles({turn_.x, turn_.y, turn_.z - degrees});
    }

private:
    engine::Vector2 shift_;
    float slope_ = 1;
    engine::Vector3 turn_;
};

/// What moves never leaves the picture.
class VideoBoothTransformHandler : public PhotoBoothTransformHandler {
public:
    void Move(engine::Camera& camera, engine::Vector2 by, float scale, float degrees) override {
        PhotoBoothTransformHandler::Move(camera, by, scale, degrees);
        constexpr engine::Vector2 edge(0.5F);
        // A shift of 0.7 ends at 0.5.
        camera.shift = glm::clamp(camera.shift, -edge, edge);
    }
};

}  // namespace

std::unique_ptr<BoothTransformHandler> BoothTransformHandler::For(
    QuveloBoothConstants::BoothType type) {
    using enum QuveloBoothConstants::BoothType;
    if (type == PHOTO) return std::make_unique<PhotoBoothTransformHandler>();
    if (type == VIDEO) return std::make_unique<VideoBoothTransformHandler>();
    return std::make_unique<BoothTransformHandler>();
}
