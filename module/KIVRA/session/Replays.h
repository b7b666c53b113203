#pragma once

#include <algorithm>
#include <filesystem>
#include <optional>

#include "engine/graphics/Texture.h"
#include "engine/scene/Component.h"
#include "engine/video/VideoPlayer.h"
#include "module/KIVRA/session/IReplay.h"

namespace KIVRA {

/// A video file on a texture, upright.
class VideoReplay : public engine::Component, public IReplay {
public:
    /// Before the player's own frame.
    static constexpr int Order = engine::VideoPlayer::Order - 1;

    /// `ShowAt` may go outside.
    Trim trim;

    /// Answered when the first picture can be shown.
    engine::Answer<> Open(const std::filesystem::path& file);
    engine::Shared<engine::Texture> Picture() const { return player_->Picture(); }

    double Duration() const override { return player_->Length(); }
    double Time() const override { return player_->Position(); }
    bool IsPlaying() const override { return player_->Playing(); }
    void Play() override;
    void Pause() override { player_->Pause(); }
    engine::Answer<> ShowAt(double seconds) override;
    bool HasSound() const override { return bool(player_->Sound()); }
    /// For films, which mix it anew; null for a video without one.
    engine::Shared<engine::SoundClip> Sound() const { return player_->Sound(); }

    void OnCreate() override;
    void OnFrame() override;

private:
    double End() const { return trim.end < 0 ? Duration() : std::min(trim.end, Duration()); }
    void Begin();

    engine::Ref<engine::VideoPlayer> player_;
    std::optional<engine::Promise<>> opening_;
    std::optional<engine::Promise<>> showing_;
    bool isBeginning_ = false;
};

/// Time for what has none: a photo, or booths that are asked to show a moment.
class StillReplay : public engine::Component, public IReplay {
public:
    double duration = 5;
    Trim trim;
    /// Something is to be seen as it is at this second.
    engine::Event<double> shown;

    double Duration() const override { return duration; }
    double Time() const override { return time_; }
    bool IsPlaying() const override { return isPlaying_; }
    void Play() override { isPlaying_ = true; }
    void Pause() override { isPlaying_ = false; }
    engine::Answer<> ShowAt(double seconds) override;
    bool HasSound() const override { return false; }

    void OnFrame() override;

private:
    double time_ = 0;
    bool isPlaying_ = false;
};

}  // namespace KIVRA
