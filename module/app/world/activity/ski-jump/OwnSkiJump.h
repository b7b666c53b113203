#pragma once

#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/activity/ski-jump/WorldSkiJumpController.h"
#include "module/app/world/camera/CameraView.h"

namespace QuveloWorld {

class SkiJumpStay;

/// What only the user sees and does in a ski jump of his own. Beside the stay; all of it ends with that.
class OwnSkiJump : public engine::Component {
public:
    /// What the skis are worth.
    float bonus = 1;

    // The steps of the jump, as long as the server tells nothing new.
    void Wait();
    /// He taps on the way down and at the edge.
    engine::Routine SlideDown();
    /// He taps before he touches the ground.
    engine::Routine Fly(float score);
    void WaitForResult();
    engine::Routine ShowResult(float score);

    void OnCreate() override;
    void OnDestroy() override;

private:
    struct Shot;
    void Look(const Shot& shot);
    /// From the edge to the valley.
    engine::Routine LookUp();
    void Shake(float powerX, float powerY, float interval);
    void ShowFrame(const char* effect);
    void OnTap(int count, engine::ScreenPoint where);
    void ShowScore(float score);
    SkiJumpStay& Stay() const;

    engine::Ref<CameraView> view_;
    engine::Ref<CameraShake> shake_;
    engine::Ref<WorldSkiJumpController> screen_;
    VezeZurozu::Net::PoolSlot frame_;
    VezeZurozu::Net::PoolSlot score_;
};

}  // namespace QuveloWorld
