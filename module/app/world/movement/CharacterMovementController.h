#pragma once

#include <functional>
#include <string>

#include "module/app/world/movement/CharacterMovementBase.h"

namespace QuveloWorld {

/// The user's character: goes where the joystick points, and tells the room.
class CharacterMovementController : public CharacterMovementBase {
public:
    void SetJumpState(JUMP_STATE state) override;

    /// There at once, also for everybody else.
    void Teleport(engine::Vector3 position, engine::Vector3 angles,
                  std::string_view effectOut = "FX_Spawn_Ride_Out",
                  std::string_view effectIn = "FX_Spawn_Ride_In");
    /// To a free point of the map.
    void Respawn(std::function<void(CharacterMovementController&)> arrived = {});

    void TryJumpAction();
    /// For a moment after a jump, with an item for it.
    bool CanSuperJump() const;
    void TryParachuteAction();
    void CancelParachuteAction();

    /// "ACTION:QW_POSE_01", for everybody; dropped when the character walks.
    void UpdateActionKey(std::string key);
    /// Ends gesture and pose, for everybody.
    void SetIdleState();
    bool HasActionValue() const { return actionKey_ != idle; }
    /// Who sits for fun gets up then: to walk, to jump or for a gesture.
    bool WantsToGetUp() const;
    /// Tells the room what the user is in the middle of, for who doesn't know.
    void AnswerSync() const;
    /// The content of the gesture that was told last; "IDLE" before the first.
    std::string LastActionKey() const;

    /// The joystick, as this frame goes by it: x to the right, y ahead.
    engine::Vector2 input() const { return input_; }
    /// Tells the room in any case.
    void SyncInstantMovement();

    /// Seconds in which there was nothing to tell of its movement.
    double IdleDuration() const;
    /// Metres that the present fall has led down, on maps where one jumps for points; until it has landed.
    float FallDepth() const { return fallStart_ - Object().Position().y; }

    void Init(VezeZurozu::Net::StreamDispatcherBase* dispatcher) override;
    void OnFrame() override;
    void OnPause(bool paused) override;

protected:
    void OnLanded() override;
    void OnLost() override { Respawn(); }

private:
    static constexpr std::string_view idle = "IDLE";
    void UseJumpItems(JUMP_STATE before, JUMP_STATE now);
    void ReadInput();
    Way FindWay() const;
    void Walk();
    void SetSpeed(engine::Vector3 wanted);
    void CheckJump();
    void UpdateGround();
    void Turn(float heading) { Object().SetAngles({0, heading, 0}); }

    MoveSample Sample() const;
    bool HasChanged(const MoveSample& now) const;
    void SyncMovement(bool always);
    void SyncAction();

    engine::Vector2 input_;
    float tickElapsed_ = 0;
    MoveSample told_;
    /// What waits to be told, and what was told last.
    std::string actionKey_{idle};
    std::string toldActionKey_{idle};
    double jumpedAt_ = 0;
    double movedAt_ = 0;
    float fallStart_ = 0;
};

}  // namespace QuveloWorld
