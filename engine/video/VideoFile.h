#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/base/Answer.h"
#include "engine/graphics/Image.h"

namespace engine {

/// The pictures of a video file, one after another. One thread at a time.
class VideoFile {
public:
    static Result<std::unique_ptr<VideoFile>> Open(const std::string& url);
    ~VideoFile();

    /// Larger pictures are made that small: less to turn, to send and to keep.
    void LimitShorterSide(int pixels);
    /// Of its pictures, as they are stored.
    int Width() const;
    int Height() const;
    int Turn() const;
    double Length() const;
    double FrameRate() const;

    struct Frame {
        double time = 0;
        Image image;
    };
    /// None at the end. Turned upright when asked for. A search that takes longer than so many seconds ends with the frame
    /// that it has reached.
    std::optional<Frame> Next(bool upright, double patience = 1e9);
    /// The next frame is the last one that begins at this time or before it.
    void Seek(double seconds);

private:
    struct State;
    explicit VideoFile(std::unique_ptr<State> state);
    std::unique_ptr<State> state_;
};

}  // namespace engine
