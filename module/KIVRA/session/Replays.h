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
    /// Where it will be next, when it is on its way there.
    double Time() const override { return sought_.value_or(player_->Position()); }
    bool IsPlaying() const override { return player_->Playing(); }
    bool HasSound() const override { return bool(player_->Sound()); }
    /// For films, which mix it anew; null for a video without one.
    engine::Shared<engine::SoundClip> Sound() const { return player_->Sound(); }
    bool IsSoundKnown() const { return player_->SoundKnown(); }

    void OnCreate() override;
    void OnFrame() override;

protected:
    void SetPlaying(bool isPlaying) override;
    engine::Answer<> GoTo(double seconds) override;

private:
    double End() const { return trim.end < 0 ? Duration() : std::min(trim.end, Duration()); }
    void Seek(double seconds);
    void Begin();

    engine::Ref<engine::VideoPlayer> player_;
    std::optional<engine::Promise<>> opening_;
    std::optional<engine::Promise<>> showing_;
    std::optional<double> sought_;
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
    bool HasSound() const override { return false; }

    void OnFrame() override;

protected:
    void SetPlaying(bool isPlaying) override { isPlaying_ = isPlaying; }
    engine::Answer<> GoTo(double seconds) override;

private:
    double time_ = 0;
    bool isPlaying_ = false;
};

}  // namespace KIVRA
