#include <cstdio>
#include <filesystem>

#include "engine/base/Files.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Model.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/World.h"
#include "tools/make-content/Body.h"
#include "tools/make-content/Skeleton.h"

using namespace engine;

int main(int count, char** arguments) {
    World world;
    Surface body = MakeBodySurface();
    std::printf("%zu corners, %zu triangles\n", body.points.size(), body.triangles.size() / 3);
    Geometry geometry;
    geometry.positions = body.points;
    geometry.normals = body.Normals();
    geometry.parts = {body.triangles};
    auto& figure = SceneObject::Create("Figure");
    auto skin = Make<Material>("Lit");
    skin->SetColor("_Color", {1.0F, 0.84F, 0.76F, 1});
    figure.Add<Model>([&](Model& model) {
        model.mesh = Make<Mesh>(geometry);
        model.materials = {skin};
    });
    auto& light = SceneObject::Create("Light");
    light.SetAngles({40, 150, 0});
    light.Add<Light>();
    auto& eye = SceneObject::Create("Camera");
    auto& camera = eye.Add<Camera>();
    camera.background = {0.93F, 0.93F, 0.96F, 1};
    camera.angle = 20;
    camera.near = 0.05F;
    RenderTarget target(1024, 1024, {24, 4});
    struct Shot {
        const char* name;
        Vector3 at;
        Vector3 to;
    };
    for (const Shot& shot : {Shot{"front", {0, 0.55F, 3.4F}, {0, 0.55F, 0}},
                             Shot{"side", {2.4F, 0.6F, 2.4F}, {0, 0.55F, 0}},
                             Shot{"face", {0.18F, 0.94F, 0.95F}, {0, 0.935F, 0}}}) {
        eye.SetPosition(shot.at);
        eye.LookAt(shot.to);
        camera.target = Shared<RenderTarget>(new RenderTarget(1024, 1024, {24, 4}));
        camera.DrawNow();
        std::string path =
            std::string(count > 1 ? arguments[1] : "/tmp") + "/" + shot.name + ".png";
        (void)Files::Write(path, EncodePng(camera.target->Read()));
    }
}
