#pragma once

#include <optional>
#include <string>

#include "module/app/world/movement/CharacterMovementBase.h"

namespace QuveloWorld {

/// Another player's character: goes where the room says. What the room has told is kept and gone through one after
/// another, faster when it has fallen behind.
class MoveListener : public CharacterMovementBase {
public:
    /// How the player holds the camera that it looks into: 1 straight ahead, more from above.
    float selfieCameraAngle() const { return selfieCameraAngle_; }

    void Init(VezeZurozu::Net::StreamDispatcherBase* dispatcher) override;
    void OnFrame() override;

private:
    /// From where to where, and how long it takes.
    struct Way {
        engine::Vector3 from;
        engine::Vector3 to;
        engine::Quaternion fromTurn;
        engine::Quaternion toTurn;
        float duration = 0;
        float elapsed = 0;
    };
    void OnReceive(bool isTeleport, const MoveSample& sample, double time);
    /// Of what was told so long ago.
    float DurationNow(float period, double time) const;
    /// Whether the path was found.
    bool TrySetGround(const std::string& path);
    void Follow();
    void ContinueMove();
    /// Who tells nothing has stopped: whoever moves tells it all the time.
    void StandWhenSilent(float delta);

    engine::Ref<VezeZurozu::Net::StreamDispatcherBase> dispatcher_;
    std::optional<Way> way_;
    float selfieCameraAngle_ = 1;
    /// Seconds without anything to do.
    float waited_ = 0;
    /// Seconds since the last way ended.
    float silent_ = 0;
    /// What was left of a frame when its way ended, for the next one.
    float left_ = 0;
};

}  // namespace QuveloWorld
