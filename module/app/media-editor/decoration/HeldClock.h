#pragma once

#include "module/app/media-editor/decoration/EditStage.h"

/// While it lives, others show any moment and draw it themselves; then the clock goes on where it was.
class HeldClock {
public:
    explicit HeldClock(engine::Ref<EditStage> stage)
        : stage_(std::move(stage)), clock_(*KivraAdapter::Get<IVideoController>()) {
        time_ = clock_->Time();
        wasPlaying_ = clock_->IsPlaying();
        SetDraws(false);
    }
    ~HeldClock() {
        SetDraws(true);
        if (!stage_ || !clock_) return;
        (void)stage_->ShowAt(time_);
        if (wasPlaying_) clock_->Play();
    }
    HeldClock(const HeldClock&) = delete;

private:
    /// Else each frame draws the picture once more.
    static void SetDraws(bool draws) {
        if (auto* render = KivraAdapter::Get<IRenderController>()) {
            render->ArCamera().SetEnabled(draws);
        }
    }

    engine::Ref<EditStage> stage_;
    engine::Ref<IVideoController> clock_;
    double time_ = 0;
    bool wasPlaying_ = false;
};
