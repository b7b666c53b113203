#include "engine/assets/Resources.h"
#include "engine/scene/Template.h"
#include "module/app/world/testing/Climber.h"

namespace QuveloWorld {
namespace {

using engine::SceneObject;

struct Way {
    const char* name;
    const char* map;
    /// The object that holds its places, and all others of the map.
    const char* level;
    const char* all;
    /// The last place.
    const char* goal;
};
constexpr Way ways[] = {{"Tower", "maps/jumpTower", "Level (0)", "Tower", "Roof"},
                        {"OtherTower", "maps/jumpTower", "Level (1)", "Tower", "Roof"},
                        {"Steps", "maps/jumpPractice", "blue_1", "Practice", "Goal"},
                        {"Beams", "maps/jumpPractice", "blue_2", "Practice", "Goal"},
                        {"Swings", "maps/jumpPractice", "red_1", "Practice", "Goal"}};
class JumpMapsTest : public WorldTest, public testing::WithParamInterface<Way> {};

TEST_P(JumpMapsTest, CanBeClimbed) {
    auto map = engine::Resources::Load<engine::Template>(GetParam().map);
    ASSERT_TRUE(map);
    SceneObject& all = *Instantiate(*map).Child(GetParam().all);
    SceneObject& level = *all.Child(GetParam().level);
    auto& climber = scene.Add<Climber>();
    for (const auto& child : level.Children()) {
        if (child->name == "Place" || child->name == "Landing")
            climber.places.push_back(child.Get());
    }
    SceneObject* goal = level.Child(GetParam().goal);
    climber.places.push_back(goal ? goal : all.Child(GetParam().goal));
    for (const Way& other : ways) {
        if (auto* object = all.Child(other.level)) object->SetActive(object == &level);
    }
    UseContainer<engine::Body, engine::Collider, PlainContainer, CharacterMovementController>();
    Begin();
    PlayerInfo& me = Come("me", climber.places[0]->PointToWorld({0, 1, 0}));
    me.Get<engine::Body>()->frozen = engine::Body::Rotation;
    auto& shape = *me.Get<engine::Collider>();
    shape.kind = engine::Collider::Kind::Capsule;
    shape.center = {0, 0.6F, 0};
    shape.height = 1.2F;
    shape.radius = 0.1F;
    for (int i = 0; i < 120 && climber.next < climber.places.size(); ++i) world.Run(1);
    EXPECT_EQ(climber.next, climber.places.size()) << "stuck at " << me.object->Position().y;
}

INSTANTIATE_TEST_SUITE_P(Ways, JumpMapsTest, testing::ValuesIn(ways),
                         [](const auto& param) { return std::string(param.param.name); });

}  // namespace
}  // namespace QuveloWorld
