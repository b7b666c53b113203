#pragma once

#include "module/app/camera/ar/Controllers.h"

/// On each session: films and photographs what the AR camera shows. One film at a time.
class RecordController : public engine::Component, public IRecordController {
public:
    engine::RoutineOf<engine::Result<std::filesystem::path>> Record(double seconds,
                                                                    bool useMic) override;
    void StopRecording() override { isStopped_ = true; }
    void DropFilm() override;
    float Progress() const override { return film_.expired() ? 0 : progress_; }
    double Seconds() const override { return *seconds_; }
    int Turn() const override { return turn_; }
    engine::RoutineOf<engine::Shared<engine::Texture>> Capture() override;

    void OnPause(bool paused) override;
    void OnDisable() override { StopRecording(); }

private:
    /// Held by who waits for the film that is being made. It ends when nobody does.
    std::weak_ptr<void> film_;
    std::shared_ptr<double> seconds_ = std::make_shared<double>();
    /// Until whoever wanted it has it.
    std::optional<engine::Answer<std::filesystem::path>> shot_;
    int turn_ = 0;
    bool isStopped_ = false;
    float progress_ = 0;
};
