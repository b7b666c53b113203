#include "engine/scene/Template.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

using engine::SceneObject;
using engine::Vector2;
using engine::Vector3;

/// Runs from place to place, and jumps at the edge of each.
class Climber : public WorldFeature, public IMoveInput {
public:
    std::vector<SceneObject*> places;
    size_t next = 1;

    Vector2 JoystickDirection() const override { return way_; }
    void Block(const engine::Tracked& /*owner*/, bool /*blocks*/) override {}
    void OnFrame() override {
        auto* user = WorldPlayerRegistry::Local<CharacterMovementController>();
        way_ = {};
        if (!user || next >= places.size()) return;
        // So soon after a landing it takes a moment.
        if (user->JumpState() == JUMP_STATE::TRY_JUMP) return;
        Vector3 here = user->Object().Position();
        Vector3 way = places[next]->Position() - here;
        bool stands = user->JumpState() == JUMP_STATE::NONE;
        auto ground = user->FindGround();
        constexpr float near = 0.1F;
        bool isThere = ground && &ground->collider->Object() == places[next] &&
                       here.y - ground->point.y < near;
        if (stands && isThere) return void(++next);
        // Who is above it lets himself fall.
        Vector2 left(way.x, way.z);
        constexpr float above = 0.3F;
        if (!stands && glm::length(left) < above) return;
        way_ = glm::normalize(left);
        // The last step before the edge.
        constexpr float step = 0.15F;
        auto ahead = CharacterMovementBase::GroundBelow(here + Vector3(way_.x, 0, way_.y) * step);
        if (stands && (!ahead || here.y - ahead->y > near)) user->TryJumpAction();
    }

private:
    Vector2 way_;
};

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
