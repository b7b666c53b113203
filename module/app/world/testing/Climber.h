#pragma once

#include <vector>

#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {

/// For tests: a user who runs from place to place, and jumps at the edge of each.
class Climber : public WorldFeature, public IMoveInput {
public:
    std::vector<engine::SceneObject*> places;
    size_t next = 1;

    engine::Vector2 JoystickDirection() const override { return way_; }
    void Block(const engine::Tracked& /*owner*/, bool /*blocks*/) override {}
    void OnFrame() override {
        auto* user = WorldPlayerRegistry::Local<CharacterMovementController>();
        way_ = {};
        if (!user || next >= places.size()) return;
        // So soon after a landing it takes a moment.
        if (user->JumpState() == JUMP_STATE::TRY_JUMP) return;
        engine::Vector3 here = user->Object().Position();
        engine::Vector3 way = places[next]->Position() - here;
        bool stands = user->JumpState() == JUMP_STATE::NONE;
        auto ground = user->FindGround();
        constexpr float near = 0.1F;
        bool isThere = ground && &ground->collider->Object() == places[next] &&
                       here.y - ground->point.y < near;
        if (stands && isThere) return void(++next);
        // Who is above it lets himself fall.
        engine::Vector2 left(way.x, way.z);
        constexpr float above = 0.3F;
        if (!stands && glm::length(left) < above) return;
        way_ = glm::normalize(left);
        // The last step before the edge.
        constexpr float step = 0.15F;
        auto ahead =
            CharacterMovementBase::GroundBelow(here + engine::Vector3(way_.x, 0, way_.y) * step);
        if (stands && (!ahead || here.y - ahead->y > near)) user->TryJumpAction();
    }

private:
    engine::Vector2 way_;
};

}  // namespace QuveloWorld
