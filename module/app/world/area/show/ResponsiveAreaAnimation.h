#pragma once

#include "engine/animation/ClipPlayer.h"
#include "engine/scene/Routine.h"

namespace QuveloWorld {

/// Shows the first clip of the player beside it, again and again while somebody is there.
class ResponsiveAreaAnimation : public engine::Component {
public:
    /// Begins anew each time somebody comes. Without: a run that has begun is finished first.
    bool stopAndPlayable = true;

    void PlayAreaAnimation();
    /// The present run is shown to its end.
    void StopAreaAnimation();

    void OnCreate() override;
    void OnDisable() override { isRunning_ = false; }

private:
    engine::Routine RepeatAreaAnimation();

    engine::Ref<engine::ClipPlayer> player_;
    bool isRunning_ = false;
    bool continuePlay_ = false;
};

}  // namespace QuveloWorld
