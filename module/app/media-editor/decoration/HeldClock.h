#pragma once

#include "module/app/media-editor/decoration/EditStage.h"

/// While it lives, others show any moment and draw it themselves; then the clock goes on where it was.
class HeldClock {
public:
    explicit HeldClock(engine::Ref<EditStage> stage)
        : stage_(std::move(stage)), clock_(*KivraAdapter::Get<IVideoController>()) {
        time_ = clock_->Time();
        wasPlaying_ = clock_->IsPlaying();
        // Else each frame draws them once more.
        Rest(&KivraAdapter::Get<IRenderController>()->ArCamera());
        if (stage_) Rest(stage_->BoothCamera());
    }
    ~HeldClock() {
        for (const auto& camera : resting_) {
            if (camera) camera->SetEnabled(true);
        }
        if (!stage_ || !clock_) return;
        (void)stage_->ShowAt(time_);
        if (wasPlaying_) clock_->Play();
    }
    HeldClock(const HeldClock&) = delete;

private:
    void Rest(engine::Camera* camera) {
        if (!camera || !camera->Enabled()) return;
        camera->SetEnabled(false);
        resting_.emplace_back(*camera);
    }

    engine::Ref<EditStage> stage_;
    engine::Ref<IVideoController> clock_;
    double time_ = 0;
    bool wasPlaying_ = false;
    std::vector<engine::Ref<engine::Camera>> resting_;
};
