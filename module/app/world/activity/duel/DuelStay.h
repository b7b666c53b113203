#pragma once

#include <optional>

#include "module/app/room-common/PoolSlot.h"
#include "module/app/world-protocol/Forward.h"
#include "module/app/world/activity/Activity.h"
#include "module/app/world/activity/duel/WorldGameObjectArea.h"

namespace QuveloWorld {

class WorldGame;

/// Somebody at a duel's place, as everybody sees it.
class DuelStay : public ActivityStay {
public:
    /// The kind of game.
    std::string game;
    qwpb::GameEvent state{};
    /// Who came first stands on the white side.
    bool isFirst = false;

    /// Whoever comes later than the others sees no warming up.
    enum class Warming : bool { No, Yes };
    /// The first player, until somebody comes.
    void WaitForOpponent(Warming warming);
    /// Both are there.
    void Begin(Warming warming);
    /// Who is stronger at the moment.
    void ShowTug(const WorldGame& tally);
    /// How quickly this one taps.
    void ShowPhase(const WorldGame& tally);
    struct Result {
        qwpb::GameResult result{};
        /// In a row: until now, and from now on.
        int before = 0;
        int wins = 0;
    };
    void ShowResult(const Result& result);
    /// The avatar is there, and so is the place.
    void Appear();
    void OnDestroy() override;

    /// Null while the map isn't there, or lacks it.
    WorldGameObjectArea* Area() const;

private:
    void Sit();
    engine::Routine WarmUpAndPlay(Warming warming);
    engine::Routine Blend(float rate, float seconds);
    engine::Routine ActOut(Result result);
    void Animate(std::string_view name) const;

    bool isSeated_ = false;
    engine::RoutineHandle blending_;
    std::string effectKey_;
    PoolSlot effect_;
};

}  // namespace QuveloWorld
