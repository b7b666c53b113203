/*
 * Tries the ground of the playground map with plain capsules instead of avatars. Below each spawn
 * point there has to be ground at height 0; then bodies with a fixed velocity are let loose and
 * their heights are compared with a table.
 */
#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/physics/Body.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Template.h"
#include "engine/testing/TestWorld.h"
#include "module/app/world/movement/CharacterMovementBase.h"
#include "module/app/world/testing/Catalogue.h"

namespace QuveloWorld {
namespace {

using engine::Vector3;

/// A body that wants to go somewhere, as characters do.
class Walker : public engine::Component {
public:
    Vector3 way;
    void OnFrame() override {
        auto* body = Object().Get<engine::Body>();
        // The fall stays with the physics: writing way.y here would hold the body in the air or
        // stop it on a slope.
        body->SetVelocity({way.x, body->Velocity().y, way.z});
    }
};

TEST(Playground, TakesWalkersUpAndOutOfTheWater) {
    engine::TestWorld world;
    // What is sold there.
    ShowCatalogue(world, R"({"contents":[{"id":"toy_blaster"},{"id":"ANI_FLAP"}]})");
    auto map = engine::Resources::Load<engine::Template>("maps/playground");
    ASSERT_TRUE(map);
    engine::SceneObject& playground = Instantiate(*map);
    for (const auto& point : playground.Child("Spawn Area (0)")->Children()) {
        auto ground = CharacterMovementBase::GroundBelow(point->Position());
        ASSERT_TRUE(ground);
        EXPECT_NEAR(ground->y, 0, 0.01F);
    }

    struct Row {
        const char* what;
        Vector3 from;
        Vector3 way;
        float height;
    };
    // The last entry is also picked by its index below, so new rows belong after it.
    const Row rows[] = {{"up the stairs", {10.7F, 0.1F, 6}, {0, 0, 2}, 1.44F},
                        {"up the slope", {16.8F, 0.1F, 4.5F}, {0, 0, 2}, 1.44F},
                        {"out of the basin", {-12, -0.3F, -13}, {0, 0, 2}, 0},
                        {"into the basin", {-15, 0.3F, -8}, {0, 0, -1.5F}, -0.45F},
                        {"through the door", {-15, 0.1F, 7}, {0, 0, 1.5F}, 0},
                        {"not over the hedge", {0, 0.1F, 22}, {0, 0, 4}, 0}};
    std::vector<engine::SceneObject*> walkers;
    // All walk at once in one world, and walkers keeps the order of rows.
    for (const Row& row : rows) {
        auto& walker = world.Create(row.what);
        walker.SetPosition(row.from);
        walker.Add<engine::Collider>([](engine::Collider& shape) {
            shape.kind = engine::Collider::Kind::Capsule;
            // Half the height, so the object's position is at the soles and can be compared with
            // the ground.
            shape.center = {0, 0.9F, 0};
            shape.height = 1.8F;
            shape.radius = 0.3F;
        });
        // Otherwise the capsule would topple.
        walker.Add<engine::Body>([](engine::Body& body) { body.frozen = engine::Body::Rotation; });
        walker.Add<Walker>([&row](Walker& going) { going.way = row.way; });
        walkers.push_back(&walker);
    }
    world.Run(4);
    for (size_t i = 0; i < walkers.size(); ++i) {
        Vector3 at = walkers[i]->Position();
        EXPECT_NEAR(at.y, rows[i].height, 0.05F)
            << rows[i].what << ": " << at.x << ", " << at.y << ", " << at.z;
    }
    // Height can't show whether the hedge held, as the row expects 0 anyway. Unhindered, the
    // walker would get to 22 + 4 * 4 = 38.
    EXPECT_LT(walkers[5]->Position().z, 28);
}

}  // namespace
}  // namespace QuveloWorld
