#pragma once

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

/// Adds what is heard from the film's second `at` on to a block of two channels, side by side. A clip whose `Samples`
/// aren't made at this rate is silent. Any thread.
void MixTracks(std::span<const SoundTrack> tracks, double at, int rate, std::span<float> block);

}  // namespace engine
