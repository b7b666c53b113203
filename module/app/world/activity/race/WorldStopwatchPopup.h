#pragma once

#include "engine/ui/Label.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// The running time of a course, and a button to give up.
class WorldStopwatchPopup : public WorldBasePopup {
public:
    engine::Ref<engine::Label> stopwatchText;

    void OnClickEndStopwatch();

protected:
    void OnOpened() override;

private:
    engine::Routine AskToEnd();
    engine::RoutineHandle asking_;
};

}  // namespace QuveloWorld
