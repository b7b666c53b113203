/*
 * Checks casts, overlaps and bounds in small scenes whose answers can be worked out by hand. The
 * fixture places colliders in a test world and turns hits into a string of names, so that one
 * comparison covers which were hit, how many and in what order. Several tests move or change a
 * collider between casts to pin down what counts at once and what waits for the next frame.
 */
#include <gtest/gtest.h>

#include "engine/base/Random.h"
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
        // The kind is set inside `Add`, so it counts from the first cast on.
        return object.Add<Collider>([kind](Collider& collider) { collider.kind = kind; });
    }
    static std::string Names(const std::vector<CastHit>& hits) {
        std::string names;
        for (const CastHit& hit : hits) names += hit.collider->Object().name + " ";
        return names;
    }

    TestWorld world;
    // The length of 2 is on purpose: distances must still come out in world units, 5 and not 2.5.
    const Ray ahead{{0, 0, 0}, {0, 0, 2}};
};

TEST_F(PhysicsTest, CastsHitTheNearestFirstAndSeeWhatJustMoved) {
    Add("far", {0, 0, 9}, Collider::Kind::Sphere);
    Collider& thin = Add("thin", {0, 0, 5});
    thin.size = {1, 1, 0};
    thin.trigger = true;
    Add("capsule", {0, 0, 7}, Collider::Kind::Capsule);
    // Surrounds the origin, where the casts begin, so its name must never turn up.
    Add("around", {0, 0, 0});
    EXPECT_EQ(Names(Physics::RayAll(ahead)), "thin capsule far ");
    // Within 8 lie thin at 5 and the capsule's front at 6.5; the limit of one keeps the nearer.
    EXPECT_EQ(Names(Physics::RayAll(ahead, 8, -1, 1)), "thin ");
    EXPECT_NEAR(Physics::Ray(ahead)->distance, 5, 0.01F);
    EXPECT_TRUE(AboutEqual(Physics::Ray(ahead)->normal, Vector3(0, 0, -1)));

    thin.Object().SetPosition({3, 0, 5});
    EXPECT_EQ(Names(Physics::RayAll(ahead, 8)), "capsule ");
    // Thin now begins at x = 2.5, which a ball of 2.6 just grazes at about 4.29. The capsule stops
    // it at 7 - 0.5 - 2.6 = 3.9 and so comes first; the far sphere would need 5.9.
    EXPECT_EQ(Names(Physics::Sphere(ahead, 2.6F, 5)), "capsule thin ");
    thin.size = {8, 1, 1};
    world.Step();  // fields that were seen already count from the next frame
    EXPECT_EQ(Names(Physics::RayAll(ahead, 8)), "thin capsule ");
    EXPECT_TRUE(AboutEqual(thin.Bounds().extents, Vector3(4, 0.5F, 0.5F)));
    thin.Object().SetLayer(3);
    // The mask has every bit but that of layer 3, and no step is needed for the new layer to
    // count.
    EXPECT_EQ(Names(Physics::RayAll(ahead, 8, ~(1 << 3))), "capsule ");
    thin.SetEnabled(false);
    EXPECT_EQ(Names(Physics::RayAll(ahead, 8)), "capsule ");
    EXPECT_EQ(Physics::Overlaps({0, 0, 7}, 0.1F).size(), 1U);
}

TEST_F(PhysicsTest, BackFacesOfAMeshAreNotHit) {
    Geometry triangle;
    // In this order the cross product of the edges points to -z, towards a cast along +z.
    triangle.positions = {{-1, -1, 0}, {0, 1, 0}, {1, -1, 0}};
    triangle.parts = {{0, 1, 2}};
    Collider& wall = Add("wall", {0, 0, 5}, Collider::Kind::Mesh);
    wall.mesh = Make<Mesh>(triangle);
    EXPECT_EQ(Names(Physics::RayAll(ahead)), "wall ");
    EXPECT_EQ(Names(Physics::RayAll({{0, 0, 9}, {0, 0, -1}})), "");
    wall.Object().SetPosition({0, 0, 9});
    EXPECT_NEAR(Physics::Ray(ahead)->distance, 9, 0.001F);
    triangle.positions = {{4, -1, 0}, {5, 1, 0}, {6, -1, 0}};
    // The collider's own fields stay the same; the mesh's count of changes is what gives the write
    // away after the step.
    wall.mesh->Write(triangle);
    world.Step();
    EXPECT_EQ(Names(Physics::RayAll(ahead)), "");
}

TEST_F(PhysicsTest, NothingIsHitThatTheCastBeginsIn) {
    Geometry cube;
    for (int i = 0; i < 8; ++i) {
        // Bits 0, 1 and 2 of the index choose the side in x, y and z: corner 5 is (0.5, -0.5,
        // 0.5). The triples below run so that the fronts point outwards.
        auto side = [i](int bit) { return (i >> bit & 1) != 0 ? 0.5F : -0.5F; };
        cube.positions.emplace_back(side(0), side(1), side(2));
    }
    cube.parts = {{0, 2, 1, 1, 2, 3, 4, 5, 6, 5, 7, 6, 0, 1, 4, 1, 5, 4,
                   2, 6, 3, 3, 6, 7, 0, 4, 2, 2, 4, 6, 1, 3, 5, 3, 7, 5}};
    auto mesh = Make<Mesh>(cube);
    // Where a ball of 0.1 stops that comes from 0 along z.
    const std::pair<Collider::Kind, float> stops[] = {{Collider::Kind::Box, 3.4F},
                                                      {Collider::Kind::Sphere, 3.4169F},
                                                      {Collider::Kind::Capsule, 3.4084F},
                                                      {Collider::Kind::Mesh, 3.4F}};
    // The stops follow from the offset of 0.1 in x and y. For the sphere the radii add up to 0.6,
    // so the ball stops at 4 - sqrt(0.36 - 0.02) = 3.4169; the upright capsule is offset in x
    // alone, which gives 4 - sqrt(0.36 - 0.01) = 3.4084.
    for (auto [kind, stop] : stops) {
        SCOPED_TRACE(int(kind));
        Collider& shape = Add("shape", {0.1F, 0.1F, 0.2F}, kind);
        // In time for the first cast, which is what builds the shape; the other kinds ignore the
        // mesh.
        shape.mesh = mesh;
        EXPECT_EQ(Names(Physics::RayAll(ahead)), "");
        EXPECT_EQ(Names(Physics::Sphere(ahead, 0.1F, 10)), "");
        shape.Object().SetPosition({0.1F, 0.1F, 4});
        EXPECT_EQ(Names(Physics::RayAll(ahead)), "shape ");
        auto hits = Physics::Sphere(ahead, 0.1F, 10);
        ASSERT_EQ(Names(hits), "shape ");
        EXPECT_NEAR(hits[0].distance, stop, 0.003F);
        // Seen in a mirror it is still hit from outside.
        shape.Object().SetLocalScale({-1, 1, 1});
        // The near side is at 3.5. If the mirror turned the mesh inside out, the ray would meet
        // the far side at 4.5.
        EXPECT_LT(Physics::Ray(ahead)->distance, 4);
        DestroyNow(shape.Object());
    }
}

TEST_F(PhysicsTest, HitsAreExactHoweverFarTheCastReaches) {
    Collider& ball = Add("ball", {}, Collider::Kind::Sphere);
    Collider& box = Add("box", {0, 0, 50});
    box.size = {40, 40, 1};
    SeededRandom random(3);
    float worst = 0;
    for (int i = 0; i < 1000; ++i) {
        Vector3 from(random.Range(-3, 3), random.Range(-3, 3), -20);
        // At most 0.43 from the centre of a ball of radius 0.5, so each ray hits it.
        Vector3 at(random.Range(-0.3F, 0.3F), random.Range(-0.3F, 0.3F), 0);
        Ray ray{from, glm::normalize(at - from)};
        // `along` leads to the point of the ray nearest to the ball's centre, and `aside` is the
        // squared distance left there. Straight from (0, 0, -20) they are 20 and 0, so the hit is
        // at 19.5.
        float along = glm::dot(-from, ray.direction);
        float aside = glm::dot(from, from) - along * along;
        float exact = along - std::sqrt(0.25F - aside);
        for (float distance : {30.0F, 10000.0F, std::numeric_limits<float>::infinity()}) {
            auto hit = Physics::Ray(ray, distance);
            ASSERT_TRUE(hit);
            EXPECT_EQ(hit->collider.Get(), &ball);
            worst = std::max(worst, std::abs(hit->distance - exact));
        }
    }
    EXPECT_LT(worst, 0.005F);
    EXPECT_FALSE(Physics::Ray({{0, 0, -9}, {}}));
    EXPECT_EQ(Physics::Sphere({{0, 0, -9}, {}}, 1, 5).size(), 0U);
}

}  // namespace
}  // namespace engine
