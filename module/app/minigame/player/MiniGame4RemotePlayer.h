#pragma once

#include <deque>

#include "module/app/minigame/player/MiniGame4PlayerBase.h"

namespace MiniGame {

/// Somebody else's: goes the ways that the server tells, one piece in each fixed step.
class MiniGame4RemotePlayer : public MiniGame4PlayerBase {
public:
    void OnReceive(const MoveInfo& move) override;
    void HandleHeartBeat(const MoveInfo& standing) override;

    void OnFixedStep() override;

private:
    struct AsyncData {
        engine::Vector3 pos;
        int angle = 0;
        int action = 0;
    };
    void AddWay(const AsyncData& end);
    void Go(const AsyncData& to);

    std::deque<AsyncData> queue_;
    /// Where the queued way ends.
    AsyncData last_;
    engine::Vector3 lastMoveDir_;
    /// Steps without news since the last piece of a way.
    int anticipateCount_ = 0;
};

}  // namespace MiniGame
