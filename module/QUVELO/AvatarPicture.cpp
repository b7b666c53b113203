/*
 * Draws one avatar alone into an image within a single call. Take moves it to a layer of its own
 * and shows it, sets up a camera that sees just this layer, draws and reads the pixels. InStudio's
 * destructor puts layer and visibility back, also when something throws on the way.
 */
#include "module/QUVELO/AvatarPicture.h"

#include <cmath>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/scene/Scenes.h"

namespace Quvelo {

using engine::SceneObject;

namespace {

constexpr int studioLayer = 30;

/// Apart from everything else, and back afterwards.
class InStudio {
public:
    explicit InStudio(QuveloContext& avatar)
        : avatar_(avatar), layer_(avatar.Object().Layer()), wasVisible_(avatar.IsVisible()) {
        avatar.Object().SetLayers(studioLayer);
        avatar.SetVisible(true);
    }
    ~InStudio() {
        avatar_.Object().SetLayers(layer_);
        avatar_.SetVisible(wasVisible_);
    }
    InStudio(const InStudio&) = delete;

private:
    QuveloContext& avatar_;
    int layer_;
    bool wasVisible_;
};

}  // namespace

engine::Image AvatarPicture::Take(QuveloContext& avatar) const {
    InStudio studio(avatar);
    constexpr float distance = 4;
    SceneObject& eye = SceneObject::Create("Photographer", avatar.Object());
    eye.SetLocalPosition({0, middle, distance});
    // The camera stands in front of the avatar as its child and is turned around to face it.
    eye.SetLocalAngles({0, 180, 0});
    auto& camera = eye.Add<engine::Camera>();
    camera.layers = 1 << studioLayer;
    camera.background = background;
    camera.near = 0.1F;
    // Half the height over the distance is the tangent of half the angle: 1.25 metres at 4 metres
    // give about 17.8 degrees.
    camera.angle = glm::degrees(2 * std::atan(metres / 2 / distance));
    engine::TargetOptions options{.samples = 4};
    auto target = engine::RenderTarget::Borrow(width, height, options);
    camera.target = target;
    // A light is added if the scene has none. It hangs below the camera's object and goes away
    // with it.
    if (!engine::Scenes::First<engine::Light>()) {
        auto& sun = SceneObject::Create("Sun", eye);
        sun.SetLocalAngles({35, 25, 0});
        sun.Add<engine::Light>();
    }
    camera.DrawNow();
    engine::Image image = target->Read();
    DestroyNow(eye);
    return image;
}

}  // namespace Quvelo
