#pragma once

#include "engine/audio/Decoder.h"
#include "engine/audio/Sound.h"

namespace engine {

/// What a clip is made of. Sources, films and workers share it; it never changes, but for what a live sound is fed.
struct SoundClip::Content {
    int channels = 1;
    int rate = 48000;
    double length = 0;
    /// The whole sound, or the file in memory or elsewhere that it is read from.
    std::vector<int16_t> samples;
    std::shared_ptr<const std::vector<uint8_t>> file;
    std::string url;
    /// What a live sound was fed and hasn't played yet.
    bool live = false;
    mutable std::vector<int16_t> fed;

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
