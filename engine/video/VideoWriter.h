#pragma once

#include <filesystem>
#include <memory>
#include <span>

#include "engine/base/Answer.h"
#include "engine/graphics/Image.h"

namespace engine {

struct VideoWriterOptions {
    /// Ends with ".mp4", ".gif", or ".aac" for sound alone.
    std::filesystem::path file;
    int width = 0;
    int height = 0;
    float frameRate = 30;
    /// Bits a second; 0: whatever looks good.
    int bitRate = 0;
    /// Only MP4 has any.
    bool sound = true;
    /// Degrees clockwise by which players turn an MP4.
    int turn = 0;
};

/// Puts pictures and sound into a file, which is there once it is whole. One thread at a time.
class VideoWriter {
public:
    static Result<std::unique_ptr<VideoWriter>> Open(const VideoWriterOptions& options);
    /// Without `Finish` no file stays.
    ~VideoWriter();

    /// Pictures of another shape are fitted in. One that isn't later than the last is left out. The picture's
    /// colours may change.
    void Add(Image& picture, double seconds);
    /// The same in the film's size and colours, the top row first: light, then a quarter of blue and one of red.
    void AddPlanes(const uint8_t* planes, double seconds);
    /// Blocks follow each other from the beginning on.
    void AddSound(std::span<const float> block, int channels, int rate);
    /// Nothing of it can be kept any more: the disk is full, or the encoder has given up.
    bool HasFailed() const;
    Result<std::filesystem::path> Finish();

private:
    struct State;
    explicit VideoWriter(std::unique_ptr<State> state);
    std::unique_ptr<State> state_;
};

}  // namespace engine
