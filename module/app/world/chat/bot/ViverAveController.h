#pragma once

#include <string>

#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/app/world/chat/bot/WorldViverAveObjectArea.h"
#include "module/app/world/people/OneToOneStage.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Talks with the bot of a map, who stands on a stage with the user meanwhile.
class ViverAveController : public WorldFeature {
public:
    void OnClickViverAve(WorldViverAveObjectArea& area);
    /// Here and now, whatever its service says later.
    void QuitViverAve();
    /// For the statistics.
    static void Tell(const char* what, const std::string& value, int sinks = AnalyticsType::Ferrow);

    void Init() override;
    void Term() override { QuitViverAve(); }
    void OnRoomReentered() override { QuitViverAve(); }

private:
    engine::Routine Ask(engine::Ref<WorldViverAveObjectArea> area);
    void BeginTalk(WorldViverAveObjectArea& area, const std::string& token);

    engine::Ref<WorldViverAveObjectArea> area_;
    engine::Ref<OneToOneStage> stage_;
};

}  // namespace QuveloWorld
