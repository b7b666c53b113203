#pragma once

#include "module/app/world/area/travel/ISavePoints.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Brings the user back to where he was last on a course.
class SavePoints : public WorldFeature, public ISavePoints {
public:
    void OnTeleportToSavePoint(const std::string& question) override;
    void TeleportToSavePoint(const std::string& effectOut, const std::string& effectIn) override;

private:
    engine::Routine AskAndTeleport(std::string question);
    engine::RoutineHandle asking_;
};

}  // namespace QuveloWorld
