#pragma once

#include <optional>

#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "module/app/party/game/PartyItemObject.h"
#include "module/app/world-network/connection/StreamListener.h"
#include "module/app/world-network/events/MoveEvent.h"
#include "module/app/world/movement/QuveloWorldJoystick.h"

namespace QuveloParty {

/// What all avatars of the spotlights' game have: a state that the others hear of, the motion to it, a parachute and a
/// landing. Stands beside the avatar's container.
class SpotlightCharacterMovementBase
    : public VezeZurozu::Net::StreamListener<VezeZurozu::Net::Party::MoveEvent> {
public:
    static constexpr int Order = -100;
    /// Others are told so often, in seconds, and a change below that isn't told.
    static constexpr float DEFAULT_TICK_INTERVAL = 0.1F;
    static constexpr float SYNC_MINIMUM_DIFF = 0.01F;

    /// The numbers are those that the others get.
    enum class PLAY_STATE : int32_t { PLAYING, FAIL, SUCCESS, PARACHUTE, LANDING, FALL, NONE };

    PLAY_STATE PlayState() const { return playState_; }
    /// Without `PARACHUTE` there is no parachute any more.
    virtual void SetPlayState(PLAY_STATE state);
    void LoadParachute(const std::string& key);
    void UnloadParachute() { parachute_.Clear(); }
    virtual void StopMove() { UpdateState({}); }

    void OnCreate() override;
    void OnDisable() override { UnloadParachute(); }

protected:
    /// By the state, and how fast it moves.
    void UpdateState(engine::Vector3 velocity);
    /// Whoever touches the ground plays a moment later.
    void CheckGroundDistance();

private:
    engine::Ref<QuveloLoadingContainer> container_;
    PLAY_STATE playState_ = PLAY_STATE::NONE;
    PartyItemObject::Container parachute_;
    const char* motion_ = "";
    float landDuration_ = 0;
};

/// The user's own: goes where the joystick says, and tells the others.
class SpotlightCharacterMovementController : public SpotlightCharacterMovementBase {
public:
    /// The others may know where it is.
    bool enableSync = false;

    void SetPlayState(PLAY_STATE state) override;
    void ConnectJoystick(QuveloWorld::QuveloWorldJoystick& joystick);
    void StopMove() override;

    /// From where the user looks at the stage, in degrees: the joystick steers as it is seen.
    float viewAngle = 0;

    void OnCreate() override;
    void OnFrame() override;
    void OnDestroy() override;

private:
    void UpdateMovement();
    void ControlSpeed(engine::Vector3 force) const;
    void SyncMovement();

    engine::Ref<QuveloWorld::QuveloWorldJoystick> joystick_;
    engine::Ref<engine::Body> body_;
    /// As the avatar's shape was before; here it is solid.
    struct Shape {
        bool trigger;
        float radius, friction;
        engine::Combine frictionRule;
    };
    Shape former_{};
    MoveSample told_;
    bool needSync_ = false;
    float tickElapsed_ = 0;
};

/// Somebody else's: goes where its owner was.
class SpotlightCharacterMoveListener : public SpotlightCharacterMovementBase {
public:
    /// Whatever comes is shown at once.
    bool isFlush = false;

    void Init(VezeZurozu::Net::StreamDispatcherBase* dispatcher) override;
    void OnFrame() override;

private:
    struct Way {
        engine::Vector3 from, to;
        engine::Quaternion fromTurn, toTurn;
        float duration;
        float elapsed = 0;
    };
    void OnReceive(const MoveSample& sample, double timestamp);
    void ContinueMove();
    void Follow(float seconds);

    engine::Ref<VezeZurozu::Net::StreamDispatcherBase> dispatcher_;
    std::optional<Way> way_;
    float waited_ = 0;
};

}  // namespace QuveloParty
