#pragma once

#include <optional>

#include "module/KIVRA/session/Replays.h"
#include "module/KIVRA/session/StickerManager.h"
#include "module/app/camera/ar/Controllers.h"

/// On each session: the clock of its medium. Before a camera it stands at 0.
class VideoController : public engine::Component, public IVideoController {
public:
    /// What is set counts in the same frame.
    static constexpr int Order = KIVRA::VideoReplay::Order - 1;

    double Duration() const override;
    double Time() const override;
    bool IsPlaying() const override;
    bool HasSound() const override;
    void SetDuration(double seconds) override;
    engine::Shared<engine::SoundClip> Sound() const override;
    bool IsSoundKnown() const override;

    void OnEnable() override;
    void OnFrame() override { HandOn(); }
    void OnDisable() override { EndHolds(); }

protected:
    void SetPlaying(bool isPlaying) override;
    engine::Answer<> GoTo(double seconds) override;

private:
    KIVRA::IReplay* Replay() const;
    void HandOn();

    /// Of a photo or booths.
    double duration_ = 0;
    /// Shown until it plays on, however near the medium has a picture.
    std::optional<double> asked_;
};

/// On each session: music that plays while its clock runs; before a camera, always.
class MusicController : public engine::Component, public IMusicController {
public:
    engine::SoundSource* MusicSource() const override { return source_.Get(); }
    void SetMusicSource(engine::SoundSource* source) override;

    void OnFrame() override;
    void OnDisable() override;

private:
    engine::Ref<engine::SoundSource> source_;
    bool isPlaying_ = false;
};
