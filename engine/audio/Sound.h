#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/base/Ref.h"

namespace engine {

/// A sound: short ones lie in memory, long ones are read while they play.
class SoundClip : public Asset {
public:
    /// Samples from -1 to 1, interleaved.
    SoundClip(std::vector<float> samples, int channels, int rate);
    /// Whatever the decoder knows: ogg, mp3, m4a, wav, and the sound of videos. A file or an http address; a long one is
    /// never read whole.
    static Answer<Shared<SoundClip>> Open(std::string url);
    static Answer<Shared<SoundClip>> OpenLater(std::vector<uint8_t> file);
    static Result<Shared<SoundClip>> Open(std::vector<uint8_t> file);
    /// One that never ends: it sounds as it is fed, like a voice from far away. One channel.
    static Shared<SoundClip> Live(int rate);
    /// Of more than half a second that waits, the oldest is dropped.
    void Feed(std::span<const float> samples);
    ~SoundClip() override;

    double Length() const;
    int Channels() const;
    int Rate() const;

    /// For the mix, and for films (`TrackMix`).
    struct Content;
    const std::shared_ptr<const Content>& Inside() const { return content_; }

    explicit SoundClip(std::shared_ptr<const Content> content);

private:
    std::shared_ptr<const Content> content_;
};

/// The one mix that everything sounds through. The engine renders it itself: a sound card, a recorder and a
/// test only read it.
class Mix {
public:
    static constexpr int channels = 2;
    /// Samples a second of one channel; may change at any time, sources play on.
    static int Rate();
    static void SetRate(int rate);
    /// 0 to 1, over all sources.
    static void SetVolume(float volume);
    static float Volume();
    /// Plays through the system's sound card from now on; without one the mix goes on all the same.
    static void OpenSpeakers();
};

/// Gets every block of the mix as interleaved floats, on the thread that renders. Its end returns after the
/// last call.
class SoundTap {
public:
    explicit SoundTap(std::function<void(std::span<const float> block)> hear);
    ~SoundTap();
    SoundTap(const SoundTap&) = delete;

private:
    uint64_t id_;
};

namespace detail {
/// The World's step: places the sources, and renders what the passed time holds.
void RunAudio();
void PauseAudio(bool paused);
}  // namespace detail

}  // namespace engine
