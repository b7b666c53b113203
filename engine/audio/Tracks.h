#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/audio/Sound.h"

namespace engine {

/// A sound's part in a film. Nobody needs to hear it.
struct SoundTrack {
    Shared<SoundClip> clip;
    /// Heard from when to when in the film, in seconds; below 0: to its end.
    double on = 0;
    double off = -1;
    /// Where in the clip it begins.
    double start = 0;
    float volume = 1;
    /// From the clip's beginning again.
    bool loops = false;
};

/// What a film's tracks sound like together, from its beginning on, block after block. However long they are, they need
/// little memory. One thread at a time.
class TrackMix {
public:
    /// An error when one of them can't be read.
    static Answer<std::shared_ptr<TrackMix>> Open(std::span<const SoundTrack> tracks, int rate);
    ~TrackMix();

    int Rate() const { return rate_; }
    /// So many samples for each of two channels, side by side.
    std::vector<float> Next(size_t frames);

private:
    class Line;
    explicit TrackMix(int rate);

    std::vector<std::unique_ptr<Line>> lines_;
    int rate_;
    int64_t place_ = 0;
};

}  // namespace engine
