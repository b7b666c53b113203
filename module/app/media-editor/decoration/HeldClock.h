#pragma once

#include "module/app/media-editor/decoration/EditStage.h"

/// While it lives, others show any moment; then the clock goes on where it was.
class HeldClock {
public:
    explicit HeldClock(engine::Ref<EditStage> stage)
        : stage_(std::move(stage)), clock_(*KivraAdapter::Get<IVideoController>()) {
        time_ = clock_->Time();
        wasPlaying_ = clock_->IsPlaying();
    }
    ~HeldClock() {
        if (!stage_ || !clock_) return;
        (void)stage_->ShowAt(time_);
        if (wasPlaying_) clock_->Play();
    }
    HeldClock(const HeldClock&) = delete;

private:
    engine::Ref<EditStage> stage_;
    engine::Ref<IVideoController> clock_;
    double time_ = 0;
    bool wasPlaying_ = false;
};
