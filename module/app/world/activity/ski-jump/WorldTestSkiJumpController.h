#pragma once

#include "module/app/world/activity/ski-jump/WorldSkiJumpController.h"

namespace QuveloWorld {

/// Goes through the three phases of a jump by itself, for who wants to try them.
class WorldTestSkiJumpController : public engine::Component {
public:
    engine::Ref<WorldSkiJumpController> skijump;
    engine::Ref<engine::Label> phase1Result, phase2Result, phase3Result;
    /// After the take-off, and after the landing.
    engine::Ref<engine::Label> middleScore, finalScore;

    void OnStart() override;

private:
    engine::Routine Run();
};

}  // namespace QuveloWorld
