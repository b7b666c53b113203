#include "engine/physics/Body.h"

#include <gtest/gtest.h>

#include "engine/physics/Collider.h"
#include "engine/testing/TestWorld.h"

namespace engine {
namespace {

/// Writes down what its object's shapes meet.
class Witness : public Component, public OverlapListener {
public:
    static inline std::string record;
    void OnOverlapBegin(Collider& other) override { Write("+", other); }
    void OnOverlapEnd(Collider& other) override { Write("-", other); }

private:
    void Write(const char* what, Collider& other) {
        record += Object().name + what + other.Object().name + " ";
    }
};

class BodyTest : public testing::Test {
protected:
    BodyTest() { Witness::record.clear(); }

    Collider& Add(const std::string& name, Vector3 at,
                  const std::function<void(Collider&)>& setup = nullptr) {
        SceneObject& object = world.Create(name);
        object.SetPosition(at);
        object.Add<Witness>();
        return object.Add<Collider>(setup);
    }
    Collider& AddPlate(const std::string& name, Vector3 middle, Vector3 size) {
        return Add(name, middle, [size](Collider& plate) { plate.size = size; });
    }
    Collider& AddArea(const std::string& name, Vector3 middle, Vector3 size) {
        return Add(name, middle, [size](Collider& area) {
            area.size = size;
            area.trigger = true;
        });
    }
    /// Stands with its feet there, 1.8 metres high.
    Body& AddPlayer(const std::string& name, Vector3 feet) {
        Collider& capsule = Add(name, feet, [](Collider& collider) {
            collider.kind = Collider::Kind::Capsule;
            collider.center = {0, 0.9F, 0};
            collider.height = 1.8F;
            collider.radius = 0.3F;
        });
        return capsule.Object().Add<Body>([](Body& body) { body.frozen = Body::Rotation; });
    }
    std::string Told() { return std::exchange(Witness::record, {}); }

    TestWorld world;
};

TEST_F(BodyTest, FallsOntoAThinPlateAndStaysThere) {
    AddPlate("plate", {0, -0.05F, 0}, {10, 0.1F, 10});
    Body& player = AddPlayer("player", {0, 1, 0});
    world.Run(0.2);
    EXPECT_NEAR(player.Velocity().y, -1.962F, 0.2F);
    EXPECT_NEAR(player.Object().Position().y, 0.8F, 0.05F);
    float lowest = 1;
    for (int i = 0; i < 300; ++i) {
        world.Step();
        lowest = std::min(lowest, player.Object().Position().y);
    }
    EXPECT_GT(lowest, -0.001F);
    EXPECT_NEAR(player.Object().Position().y, 0, 0.001F);
    EXPECT_NEAR(player.Velocity().y, 0, 0.001F);
}

TEST_F(BodyTest, AreasHearWhoComesAndGoesHoweverItMoved) {
    Collider& area = AddArea("area", {0, 0, 0}, {2, 2, 2});
    Body& player = AddPlayer("player", {5, 0, 0});
    AddArea("lonely", {0, 0, 0}, {3, 3, 3});
    player.gravity = false;
    world.Run(0.1);
    EXPECT_EQ(Told(), "");
    player.Object().SetPosition({0, 0, 0});
    world.Run(0.1);
    EXPECT_EQ(Told(), "area+player player+area player+lonely lonely+player ");
    player.SetVelocity({2, 0, 0});
    EXPECT_TRUE(world.RunUntil([] { return !Witness::record.empty(); }, 1));
    EXPECT_EQ(Told(), "area-player player-area ");
    EXPECT_NEAR(player.Object().Position().x, 1.3F, 0.05F);
    area.Object().SetPosition({2, 0, 0});
    world.Run(0.1);
    EXPECT_EQ(Told(), "area+player player+area ");
}

}  // namespace
}  // namespace engine
