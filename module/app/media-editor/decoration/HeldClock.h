#pragma once

#include "module/app/media-editor/decoration/EditStage.h"

/// While it lives, somebody shows one moment after the other and draws it himself. `co_await` it first: others may be at it.
class HeldClock {
public:
    explicit HeldClock(engine::Ref<EditStage> stage)
        : stage_(std::move(stage)), hold_(std::in_place, *KivraAdapter::Get<IVideoController>()) {}
    ~HeldClock() {
        for (const auto& camera : resting_) {
            if (camera) camera->SetEnabled(true);
        }
        hold_.reset();
        if (stage_) stage_->Follow();
    }
    HeldClock(const HeldClock&) = delete;

    bool Waiting() const { return hold_->Waiting(); }
    engine::Answer<> ShowAt(double seconds) {
        if (!stage_) return engine::Result<>(engine::Error{"the editor was closed"});
        if (resting_.empty()) {
            // Else each frame draws them once more.
            Rest(&KivraAdapter::Get<IRenderController>()->ArCamera());
            Rest(stage_->BoothCamera());
        }
        auto shown = hold_->ShowAt(seconds);
        stage_->Follow();
        return shown;
    }

private:
    void Rest(engine::Camera* camera) {
        if (!camera || !camera->Enabled()) return;
        camera->SetEnabled(false);
        resting_.emplace_back(*camera);
    }

    engine::Ref<EditStage> stage_;
    std::optional<KIVRA::IReplay::Hold> hold_;
    std::vector<engine::Ref<engine::Camera>> resting_;
};
