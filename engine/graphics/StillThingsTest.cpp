/*
 * Ten small models that share a mesh and a material stand below a map, and the test counts how
 * many things are drawn before and after they are joined. The picture of the ten drawn apart is
 * kept and compared with later ones, so joining must not change a pixel. Hiding one of the joined
 * models must bring the rest back as separate drawables.
 */
#include "engine/graphics/StillThings.h"

#include <gtest/gtest.h>

#include "engine/graphics/Camera.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

/// How many things cameras are asked for.
size_t Drawn() { return Drawable::Shown().size(); }

TEST(StillThings, AreDrawnTogetherUntilOneMoves) {
    TestWorld world;
    auto& map = world.Create("Map");
    map.SetPosition({5, 0, 0});
    Geometry triangle{.positions = {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}}, .parts = {{0, 1, 2}}};
    auto mesh = Make<Mesh>(triangle);
    auto stone = Make<Material>("Unlit");
    std::vector<Model*> models;
    for (int i = 0; i < 10; ++i) {
        auto& thing = SceneObject::Create("Thing", map);
        thing.SetLocalPosition({float(i) * 0.5F, 0, 0});
        models.push_back(&thing.Add<Model>([&](Model& model) {
            model.mesh = mesh;
            model.materials = {stone};
        }));
    }
    auto target = Make<RenderTarget>(64, 64);
    auto& camera = world.Create("Camera").Add<Camera>([&](Camera& made) {
        made.target = target;
        made.Object().SetPosition({7, 0, -8});
    });
    auto picture = [&] {
        camera.DrawNow();
        return target->Read().pixels;
    };
    map.Add<StillThings>();
    world.Run(1);
    models[0]->Object().SetLocalPosition({0, 0.5F, 0});  // it moves anyway
    auto apart = picture();
    EXPECT_EQ(Drawn(), 10U);
    world.Run(3);
    // Nine joined models make one drawable; the one that moved within the two seconds of patience
    // stays its own.
    EXPECT_EQ(Drawn(), 2U);
    EXPECT_EQ(picture(), apart);

    models[5]->Object().SetActive(false);
    world.Step();
    // Ten without the hidden one: a rest still joined would give fewer.
    EXPECT_EQ(Drawn(), 9U);
    EXPECT_NE(picture(), apart);
    models[5]->Object().SetActive(true);
    world.Step();
    EXPECT_EQ(picture(), apart);
}

}  // namespace
}  // namespace engine
