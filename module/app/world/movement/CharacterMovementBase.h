#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "module/app/world-network/connection/StreamListener.h"
#include "module/app/world-network/events/MoveEvent.h"
#include "module/app/world/movement/Footing.h"
#include "module/app/world/movement/Movement.h"

namespace QuveloWorld {

/// How a player's character stands, falls and lands: beside its `engine::Body`, on an object named with the account.
/// Players' objects stay at the top of the scene; the ground carries them.
class CharacterMovementBase
    : public VezeZurozu::Net::StreamListener<VezeZurozu::Net::World::MoveEvent> {
public:
    /// Seconds without any ground below until the user begins anew.
    float RespawnDelay = 3;

    JUMP_STATE JumpState() const { return jumpState_; }
    virtual void SetJumpState(JUMP_STATE state);
    /// The former state and the new one.
    engine::Event<JUMP_STATE, JUMP_STATE> jumpStateChanged;
    /// In the air, however it came there.
    bool IsJumpingState() const { return isJumping_; }
    bool IsFalling() const;
    bool IsDeclining() const { return Velocity().y < 0; }
    engine::Vector3 Velocity() const;
    void Init(VezeZurozu::Net::StreamDispatcherBase* dispatcher) override;

    /// As the place that it came to last says.
    MOVE_AREA MoveArea() const { return areas_.empty() ? MOVE_AREA::GROUND : areas_.back().second; }
    void EnterArea(const engine::Tracked& place, MOVE_AREA area);
    void LeaveArea(const engine::Tracked& place);
    /// It floats there with the head above. Of several waters the one that it came to last counts.
    void EnterWater(const engine::Tracked& place, float surface);
    void LeaveWater(const engine::Tracked& place);

    /// As long as the source lives; all are multiplied.
    void Modify(const engine::Tracked& source, MovementModifier modifier);
    /// The same for everybody in the room.
    static void ModifyAll(const engine::Tracked& source, MovementModifier modifier);
    MovementModifier Modifier() const;
    /// Of several the one with the highest priority counts; of equal ones the latest.
    void EnterPlace(IMovementPlace& place) { places_.emplace_back(&place); }
    void LeavePlace(const IMovementPlace& place);
    MovementParameters Parameters() const;

    /// Somebody else places the character as long as the source lives.
    void Occupy(const engine::Tracked& source) { occupiedBy_.emplace_back(source); }
    bool IsOccupied() const;

    /// The layers that characters stand on.
    static int EnvironmentMask();
    std::optional<engine::CastHit> FindGround() const;
    /// Where one would stand who is put there.
    static std::optional<engine::Vector3> GroundBelow(engine::Vector3 position);
    /// Carries the character along from here on; null: nothing. What the character carries itself is refused.
    void SetGround(engine::SceneObject* ground);
    engine::SceneObject* Ground() const { return footing_.Ground(); }
    /// On its ground, as devices tell each other.
    engine::Vector3 LocalPosition() const { return footing_.ToLocal(Object().Position()); }
    void SetLocalPosition(engine::Vector3 position) {
        Object().SetPosition(footing_.ToWorld(position));
    }

    /// Of the common pool; it gives itself back.
    static void ShowEffect(std::string_view key, engine::Vector3 position,
                           engine::Quaternion rotation, float size = 1);
    /// Where the player stands, and as large.
    static void ShowEffect(std::string_view key, const engine::SceneObject& player) {
        ShowEffect(key, player.Position(), player.Rotation(), player.LocalScale().y);
    }

    void OnFixedStep() override { Swim(); }
    void OnLateFrame() override { footing_.Carry(Object()); }

protected:
    static constexpr float TickInterval = 0.1F;
    static constexpr float SensitiveTickInterval = 0.05F;
    static constexpr float DragInParachute = 10;
    static constexpr float IntervalOfJump = 0.2F;

    /// Once a frame. Whoever only follows what the room tells doesn't decide.
    void CheckGround(bool decides);
    /// Chooses how the avatar moves.
    void ShowMovement(engine::Vector3 velocity);
    /// A place where the character landed; it has been told.
    virtual void OnLanded() {}
    /// Fell out of the world.
    virtual void OnLost() {}
    engine::Body* body() const { return Object().Get<engine::Body>(); }
    const std::string& GroundPath() const { return footing_.Path(); }

    /// How it walks, in metres per second: as it wants to or as the room has told.
    engine::Vector3 currVelocity_;
    /// Seconds since the flag of the air was last changed, and since the last landing.
    float jumpDuration_ = 0;
    float landDuration_ = 1;

private:
    using Modifiers = std::vector<std::pair<engine::Ref<const engine::Tracked>, MovementModifier>>;
    static void Set(Modifiers& modifiers, const engine::Tracked& source, MovementModifier modifier);
    static MovementModifier Product(const Modifiers& modifiers);

    void SetJumping(bool isJumping);
    /// On its feet it holds on to the ground, in the air it slides along walls.
    void SetFriction() const;
    void SetDrag(const MovementParameters& now, const MovementModifier& modifier) const;
    /// How deep its feet are in the water; 0 and less: it doesn't swim.
    float Depth() const;
    void Swim();
    void CheckLost(bool hasGround);
    void Land(bool decides);

    JUMP_STATE jumpState_ = JUMP_STATE::NONE;
    bool isJumping_ = false;
    /// It was long enough in the air that it has to find its feet.
    bool landingRequired_ = false;
    /// Nothing is below.
    struct Lost {
        double since;
        /// What there is to stand on.
        engine::Bounds map;
    };
    std::optional<Lost> lost_;
    std::vector<std::pair<engine::Ref<const engine::Tracked>, MOVE_AREA>> areas_;
    std::vector<std::pair<engine::Ref<const engine::Tracked>, float>> waters_;
    Modifiers modifiers_;
    std::vector<engine::Ref<IMovementPlace>> places_;
    std::vector<engine::Ref<const engine::Tracked>> occupiedBy_;
    Footing footing_;
};

}  // namespace QuveloWorld
