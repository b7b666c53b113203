#pragma once

#include <set>
#include <string>

#include "module/app/room-common/ElapsedTime.h"
#include "module/app/world/activity/race/WorldStopwatchPopup.h"
#include "module/app/world/ranking/IRankings.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

class WorldFinishStopwatchArea;

/// A course of the map that the user runs against the clock, from a sign to the finish. The room ranks the times.
class Stopwatch : public PlayerFeature, public IRankings {
public:
    /// What is seen when it begins.
    struct StartEffect {
        /// "" for none.
        std::string uiEffect;
        WorldBasePopup::LAYER targetLayer = WorldBasePopup::LAYER::CONTENTS;
        engine::Vector2 offset;
        /// Nobody walks meanwhile.
        bool blockVPad = false;
    };
    /// Nothing while one runs already; nor where nobody else is.
    void Start(const StartEffect& effect);
    /// The user gives up, or went another way.
    void Close();
    bool isStopwatchOpened() const { return bool(popup_); }
    /// Seconds; 0 while none runs.
    double GetElapsedTime() const { return time_.Seconds(); }

    /// Whether the user has stood wherever the finish asks for, since the clock began.
    bool HasRun(const WorldFinishStopwatchArea& finish) const;
    void OnFinish(const WorldFinishStopwatchArea& finish);

    /// Tells the own log service how far the user has come on a course: "arrive", "savepoint", "jumpportal".
    static void Tell(const std::string& kind);

    void Init() override;
    void Term() override { Close(); }
    void OnFrame() override;
    void OnPlayer(PlayerInfo& player) override;
    bool AskRoomRanking(Show show) override;
    std::string RoomTitle() const override { return "QW_Ranking_Room_Race"; }

private:
    void ShowClock();
    void ShowStart(const StartEffect& effect);

    engine::Ref<WorldStopwatchPopup> popup_;
    ElapsedTime time_;
    std::set<const engine::SceneObject*> stoodOn_;
};

}  // namespace QuveloWorld
