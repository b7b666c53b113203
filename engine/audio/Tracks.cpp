#include "engine/audio/Tracks.h"

#include <algorithm>
#include <cmath>

namespace engine {

void MixTracks(std::span<const SoundTrack> tracks, double at, int rate, std::span<float> block) {
    auto frames = int64_t(block.size() / 2);
    // Whole frames of the film, so that blocks that follow each other join without a step.
    auto frameAt = [rate](double seconds) { return int64_t(std::llround(seconds * rate)); };
    int64_t first = frameAt(at);
    for (const SoundTrack& track : tracks) {
        SoundClip::SampleList samples = track.clip ? track.clip->MadeSamples(rate) : nullptr;
        if (!samples || samples->size() < 2) continue;
        auto length = int64_t(samples->size() / 2);
        int64_t on = frameAt(track.on);
        int64_t begin = std::max(first, on);
        int64_t end = first + frames;
        if (track.off >= 0) end = std::min(end, frameAt(track.off));
        int64_t place = begin - on + frameAt(std::max(track.start, 0.0));
        for (int64_t frame = begin; frame < end; ++frame, ++place) {
            if (place >= length && !track.loops) break;
            const float* heard = &(*samples)[size_t(place % length) * 2];
            float* to = &block[size_t(frame - first) * 2];
            to[0] += heard[0] * track.volume;
            to[1] += heard[1] * track.volume;
        }
    }
}

}  // namespace engine
