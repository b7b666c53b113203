#pragma once

#include <algorithm>
#include <mutex>

#include "engine/audio/Decoder.h"
#include "engine/audio/Sound.h"

namespace engine {

inline int16_t ToShort(float sample) { return int16_t(std::clamp(sample, -1.0F, 1.0F) * 32767); }

/// What a live sound was fed and hasn't played yet. Any thread.
class LiveFeed {
public:
    explicit LiveFeed(int rate) : rate_(rate) {}
    void Add(std::span<const float> samples);
    /// The next ones, or nothing in a silence. Where no more has come they fade out, and after that in again.
    std::vector<int16_t> Take(size_t count);

private:
    const int rate_;
    std::mutex lock_;
    std::vector<int16_t> samples_;
    bool isSilent_ = true;
};

/// What a clip is made of. Sources, films and workers share it; it never changes, but for what a live sound is fed.
struct SoundClip::Content {
    int channels = 1;
    int rate = 48000;
    double length = 0;
    /// The whole sound, or the file in memory or elsewhere that it is read from.
    std::vector<int16_t> samples;
    std::shared_ptr<const std::vector<uint8_t>> file;
    std::string url;
    /// Null for what isn't live.
    std::shared_ptr<LiveFeed> live;

    static Result<std::shared_ptr<const Content>> Read(std::vector<uint8_t> file);
    static Result<std::shared_ptr<const Content>> Read(std::string url);

    bool IsStreamed() const { return live || file || !url.empty(); }
    Result<std::unique_ptr<Decoder>> Open() const {
        return file ? Decoder::Open(file) : Decoder::Open(url);
    }
};

/// Reads a clip from any place on, wherever it lies. One thread at a time.
class SoundReader {
public:
    static Result<SoundReader> Open(std::shared_ptr<const SoundClip::Content> content);

    /// Up to so many samples of all channels together; fewer at the end.
    std::vector<int16_t> Read(size_t count);
    void Seek(double seconds);

private:
    std::shared_ptr<const SoundClip::Content> content_;
    /// Null for a sound in memory.
    std::unique_ptr<Decoder> decoder_;
    size_t place_ = 0;
};

}  // namespace engine
