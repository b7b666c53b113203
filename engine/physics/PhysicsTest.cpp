#include <gtest/gtest.h>

#include "engine/graphics/Mesh.h"
#include "engine/physics/Collider.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

class PhysicsTest : public testing::Test {
protected:
    Collider& Add(const std::string& name, Vector3 at, Collider::Kind kind = Collider::Kind::Box) {
        auto& object = world.Create(name);
        object.SetPosition(at);
        return object.Add<Collider>([kind](Collider& collider) { collider.kind = kind; });
    }
    static std::string Names(const std::vector<CastHit>& hits) {
        std::string names;
        for (const CastHit& hit : hits) names += hit.collider->Object().name + " ";
        return names;
    }

    TestWorld world;
    const Ray ahead{{0, 0, 0}, {0, 0, 2}};
};

TEST_F(PhysicsTest, CastsHitTheNearestFirstAndSeeWhatJustMoved) {
    Add("far", {0, 0, 9}, Collider::Kind::Sphere);
    Collider& thin = Add("thin", {0, 0, 5});
    thin.size = {1, 1, 0};
    thin.trigger = true;
    Add("capsule", {0, 0, 7}, Collider::Kind::Capsule);
    Add("around", {0, 0, 0});
    EXPECT_EQ(Names(Physics::RayAll(ahead)), "thin capsule far ");
    EXPECT_EQ(Names(Physics::RayAll(ahead, 8, -1, 1)), "thin ");
    EXPECT_NEAR(Physics::Ray(ahead)->distance, 5, 0.01F);
    EXPECT_TRUE(AboutEqual(Physics::Ray(ahead)->normal, Vector3(0, 0, -1)));

    thin.Object().SetPosition({3, 0, 5});
    EXPECT_EQ(Names(Physics::RayAll(ahead, 8)), "capsule ");
    EXPECT_EQ(Names(Physics::Sphere(ahead, 2.6F, 5)), "capsule thin ");
    thin.size = {8, 1, 1};
    EXPECT_EQ(Names(Physics::RayAll(ahead, 8)), "thin capsule ");
    EXPECT_TRUE(AboutEqual(thin.Bounds().extents, Vector3(4, 0.5F, 0.5F)));
    thin.Object().SetLayer(3);
    EXPECT_EQ(Names(Physics::RayAll(ahead, 8, ~(1 << 3))), "capsule ");
    thin.SetEnabled(false);
    EXPECT_EQ(Names(Physics::RayAll(ahead, 8)), "capsule ");
    EXPECT_EQ(Physics::Overlaps({0, 0, 7}, 0.1F).size(), 1U);
}

TEST_F(PhysicsTest, BackFacesOfAMeshAreNotHit) {
    Geometry triangle;
    triangle.positions = {{-1, -1, 0}, {0, 1, 0}, {1, -1, 0}};
    triangle.parts = {{0, 1, 2}};
    Collider& wall = Add("wall", {0, 0, 5}, Collider::Kind::Mesh);
    wall.mesh = Make<Mesh>(triangle);
    EXPECT_EQ(Names(Physics::RayAll(ahead)), "wall ");
    EXPECT_EQ(Names(Physics::RayAll({{0, 0, 9}, {0, 0, -1}})), "");
}

}  // namespace
}  // namespace engine
