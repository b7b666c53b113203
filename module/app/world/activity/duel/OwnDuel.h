#pragma once

#include <string>

#include "engine/scene/Routine.h"
#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/activity/duel/WorldGameInputController.h"
#include "module/app/world/camera/CameraView.h"
#include "module/app/world/screen/WorldExitContentsPopup.h"

namespace QuveloWorld {

class DuelStay;

/// What only the user sees and does in a duel of his own. Beside the stay; all of it ends with that.
class OwnDuel : public engine::Component {
public:
    /// With a way out.
    void WaitForOpponent();
    /// The opponent is there.
    void Begin();
    /// The camera goes round both, then the user taps. Ends early when the duel has gone on meanwhile.
    engine::Routine CountDown();
    /// Nothing is counted any more; the result can be photographed.
    void End();
    void LookFromAfar();

    void OnCreate() override;
    void OnDestroy() override;

private:
    struct Shot;
    static const Shot fromTheSide;
    void Look(const Shot& shot);
    void Tap();
    DuelStay& Stay() const;

    engine::Ref<CameraView> view_;
    engine::Ref<WorldModeMenuPopup> strip_;
    engine::Ref<WorldGameInputController> input_;
    VezeZurozu::Net::PoolSlot count_;
};

}  // namespace QuveloWorld
