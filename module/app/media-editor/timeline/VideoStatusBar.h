#pragma once

#include "engine/ui/Label.h"
#include "module/KIVRA/session/IReplay.h"

/// Plays and pauses a clock, and shows its time, whoever changed it.
class VideoStatusBar : public engine::Component {
public:
    // Of the template.

    engine::Ref<engine::SceneObject> playButton;
    engine::Ref<engine::SceneObject> pauseButton;
    /// Whole seconds, and their tenths.
    engine::Ref<engine::Label> leftTime;
    engine::Ref<engine::Label> rightTime;

    /// The second that it shows as 0.
    double begin = 0;

    void Bind(KIVRA::IReplay& replay);
    void Play();
    void Pause();

    void OnFrame() override;

private:
    engine::Ref<KIVRA::IReplay> replay_;
};
