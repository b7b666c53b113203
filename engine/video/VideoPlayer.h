#pragma once

#include <memory>
#include <string>

#include "engine/audio/Sound.h"
#include "engine/base/Event.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Component.h"

namespace engine {

/// Plays a video into a texture, following the frame clock. Pictures come as they are stored, with `Turn`
/// telling how to hold them, unless `upright` is set.
class VideoPlayer : public Component {
public:
    static constexpr int Order = -50;

    /// A file or an http address.
    std::string url;
    bool playsWhenPrepared = false;
    bool loops = false;
    bool upright = false;
    bool muted = false;
    float volume = 1;
    float speed = 1;

    /// In a later frame than `Prepare`; with the error, or "".
    Event<const std::string&> prepared;
    /// At the end of each run of a video that loops, and at the end of one that doesn't.
    Event<> ended;
    /// After `Seek`, when its picture shows.
    Event<> sought;

    VideoPlayer();
    ~VideoPlayer() override;

    /// Opens the video on a worker.
    void Prepare();
    bool Prepared() const;
    void Play();
    void Pause();
    void Stop();
    bool Playing() const;

    /// Null until it is prepared.
    Shared<Texture> Picture() const;
    int Width() const;
    int Height() const;
    /// Degrees clockwise to hold the picture upright: 0, 90, 180 or 270.
    int Turn() const;
    double Length() const;
    double FrameRate() const;
    /// Null for a video without one, and until it is read.
    Shared<SoundClip> Sound() const;
    /// It is read, or there is none. One of an address may come much later than the pictures.
    bool SoundKnown() const;
    double Position() const;
    int64_t Frame() const;
    void Seek(double seconds);

    void OnFrame() override;
    void OnDisable() override { Pause(); }

private:
    void LoadSound();
    void Show();
    struct State;
    std::unique_ptr<State> state_;
};

}  // namespace engine
