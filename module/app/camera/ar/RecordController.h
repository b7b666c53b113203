#pragma once

#include "module/app/camera/ar/Controllers.h"

/// On each session: films and photographs what the AR camera shows. One film at a time.
class RecordController : public engine::Component, public IRecordController {
public:
    engine::RoutineOf<engine::Result<std::filesystem::path>> Record(double seconds,
                                                                    bool useMic) override;
    void StopRecording() override { isStopped_ = true; }
    float Progress() const override { return film_.expired() ? 0 : progress_; }
    engine::RoutineOf<engine::Shared<engine::Texture>> Capture() override;

    void OnDisable() override { StopRecording(); }

private:
    /// Held by the film that is being made, to whatever end that comes.
    std::weak_ptr<void> film_;
    bool isStopped_ = false;
    float progress_ = 0;
};
