#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/TestFigure.h"
#include "engine/testing/Pictures.h"
#include "engine/testing/TestWorld.h"

namespace engine {

/// Three kinds of light, moved figures, something transparent before them, all on a transparent ground.
TEST(Picture, FiguresStandInTheLight) {
    TestWorld world;
    auto shine = [&](LightKind kind, Color color, Vector3 position, Vector3 angles) {
        SceneObject& object = SceneObject::Create("Light");
        object.SetPosition(position);
        object.SetAngles(angles);
        auto& light = object.Add<Light>();
        light.kind = kind;
        light.color = color;
        light.range = 4;
        light.intensity = kind == LightKind::Directional ? 0.7F : 3;
    };
    shine(LightKind::Directional, {1, 0.95F, 0.9F, 1}, {}, {50, -40, 0});
    shine(LightKind::Point, {0.3F, 0.5F, 1, 1}, {-1.5F, 0.5F, -1}, {});
    shine(LightKind::Spot, {1, 0.4F, 0.2F, 1}, {2, 1.5F, -1}, {0, -65, 0});

    TestFigure left({-0.8F, 0, 0});
    TestFigure right({0.8F, 0, 0.5F});
    right.Move(1);
    TestFigure glass({0.2F, 0, -0.8F}, "LitTransparent");
    glass.Root().SetLocalScale(Vector3(0.6F));
    glass.Model().Own().SetColor("_Color", {0.6F, 1, 0.8F, 0.4F});

    SceneObject& object = SceneObject::Create("Camera");
    object.SetPosition({0, 1.1F, -4.5F});
    auto& camera = object.Add<Camera>();
    camera.angle = 32;
    camera.background = {};
    camera.target = Make<RenderTarget>(320, 320, TargetOptions{.samples = 4});
    camera.DrawNow();
    ExpectPicture(camera.target->Read(), "engine/graphics/pictures/Figures.png");
}

}  // namespace engine
