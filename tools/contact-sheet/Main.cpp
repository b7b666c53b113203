#include <algorithm>
#include <cstdio>

#include "engine/animation/Clip.h"
#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/scene/Template.h"
#include "engine/world/World.h"

using namespace engine;

namespace {

struct Shot {
    const char* clip;
    float share;
    Vector3 eye;
    Vector3 to;
    float angle;
    /// Shapes at their whole weight, with a space between.
    const char* shapes = "";
    bool glasses = false;
};

constexpr int side = 1024;
const Shot shots[] = {
    {"idle", 0.0F, {0, 0.62F, 3.3F}, {0, 0.54F, 0}, 20},
    {"walk", 0.1F, {-2.1F, 0.7F, 2.4F}, {0, 0.54F, 0}, 20},
    {"wave", 0.3F, {1.1F, 0.65F, 3.0F}, {0, 0.54F, 0}, 20},
    {"idle", 0.5F, {1.6F, 0.8F, -2.8F}, {0, 0.54F, 0}, 20},
    {"idle", 0.2F, {0, 0.95F, 1.25F}, {0, 0.925F, 0}, 16},
    {"idle",
     0.2F,
     {0.65F, 0.98F, 1.05F},
     {0, 0.925F, 0},
     16,
     "jawOpen mouthSmileLeft mouthSmileRight browInnerUp"},
    {"idle",
     0.2F,
     {0, 0.95F, 1.25F},
     {0, 0.925F, 0},
     16,
     "eyeBlinkLeft eyeBlinkRight mouthSmileLeft mouthSmileRight"},
    {"idle",
     0.2F,
     {0, 0.95F, 1.25F},
     {0, 0.925F, 0},
     16,
     "eyeBlinkLeft mouthPucker browOuterUpRight",
     true},
    {"idle",
     0.2F,
     {0, 0.95F, 1.25F},
     {0, 0.925F, 0},
     16,
     "jawOpen eyeWideLeft eyeWideRight browOuterUpLeft browOuterUpRight"},
    {"idle",
     0.2F,
     {0, 0.95F, 1.25F},
     {0, 0.925F, 0},
     16,
     "browDownLeft browDownRight mouthFrownLeft mouthFrownRight eyeSquintLeft eyeSquintRight"},
    {"idle", 0.2F, {0, 0.95F, 1.25F}, {0, 0.925F, 0}, 16, "jawOpen tongueOut eyeBlinkRight"},
    {"idle", 0.2F, {0.1F, 0.92F, 0.5F}, {0, 0.89F, 0.08F}, 16, "eyeBlinkLeft jawOpen"},
};

}  // namespace

/// contact-sheet FILE: the starter figure from all sides, to be looked at.
int main(int count, char** arguments) {
    if (count != 2) {
        std::puts("contact-sheet FILE.png");
        return 2;
    }
    World world;
    auto original = Resources::Load<Template>("figures/figure");
    if (!original) return 1;
    SceneObject& sun = SceneObject::Create("Sun");
    sun.SetAngles({35, 205, 0});
    sun.Add<Light>();
    SceneObject& eye = SceneObject::Create("Eye");
    auto& camera = eye.Add<Camera>([](Camera& made) {
        made.background = {0.93F, 0.94F, 0.97F, 1};
        made.near = 0.05F;
        made.target = RenderTarget::Borrow(side, side, {24, 4});
    });
    constexpr int columns = 4;
    constexpr int rows = int(std::size(shots)) / columns;
    Image sheet(columns * side, rows * side);
    for (int i = 0; i < int(std::size(shots)); ++i) {
        const Shot& view = shots[i];
        auto clip = Resources::Load<Clip>("figures/" + std::string(view.clip));
        SceneObject& figure = Instantiate(*original);
        clip->Sample(figure, clip->length * view.share);
        if (view.glasses) {
            SceneObject* head = figure.Child("body/hips/spine/chest/chestUpper/neck/head");
            Instantiate(*Resources::Load<Template>("quvelo/GLS_00"), head);
        }
        auto& model = *figure.GetBelow<SkinnedModel>();
        for (const std::string& shape : Text::Split(view.shapes, ' ')) {
            if (int found = model.mesh->FindShape("quvelo." + shape); found >= 0) {
                model.SetShapeWeight(size_t(found), 100);
            }
        }
        eye.SetPosition(view.eye);
        eye.LookAt(view.to);
        camera.angle = view.angle;
        camera.DrawNow();
        Image picture = camera.target->Read();
        DestroyNow(figure);
        int left = i % columns * side;
        int bottom = (rows - 1 - i / columns) * side;
        for (int y = 0; y < side; ++y) {
            std::copy_n(&picture.pixels[size_t(y * side) * 4], side * 4,
                        &sheet.pixels[size_t((bottom + y) * sheet.width + left) * 4]);
        }
    }
    std::vector<uint8_t> file = EncodePng(sheet);
    return Files::Write(arguments[1], {reinterpret_cast<const char*>(file.data()), file.size()})
               ? 0
               : 1;
}
