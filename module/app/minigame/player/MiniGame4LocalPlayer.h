#pragma once

#include "module/app/minigame/player/MiniGame4PlayerBase.h"

namespace MiniGame {

/// The user's own: goes where the stick points, tells the server, and waits when that doesn't confirm its way.
class MiniGame4LocalPlayer : public MiniGame4PlayerBase {
public:
    static constexpr float colliderRadius = 0.17F;

    void OnReceive(const MoveInfo& move) override;
    /// It is the one who tells.
    void HandleHeartBeat(const MoveInfo& /*standing*/) override {}

    void OnStart() override;
    void OnFixedStep() override;
    /// The game is over: it neither moves nor tells anything.
    void OnDisable() override;

private:
    void Move();
    void Go(engine::Vector3 way);
    void AsyncMove();
    engine::Vector2 Input() const;
    bool CoiderWall() const;
    engine::Vector3 Inside(engine::Vector3 place) const;

    engine::Vector3 serverPos_;
    float accelerateTime_ = 0;
    int frameCount_ = 0;
    /// As the server heard it last.
    int previousAngle_ = 0;
    int previousAction_ = 0;
    engine::Connection heartBeat_;
};

}  // namespace MiniGame
