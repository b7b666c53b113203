#pragma once

#include <atomic>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "engine/audio/Tracks.h"
#include "engine/base/Answer.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/graphics/Transfer.h"
#include "engine/video/VideoWriter.h"

namespace engine {

/// Films what is drawn. Pictures are packed by the workers; ended without `Finish`, no file stays.
class Recorder {
public:
    /// Ends with ".mp4" or ".gif". Without a size the first picture's counts.
    using Options = VideoWriterOptions;
    static Result<std::shared_ptr<Recorder>> Open(Options options);
    ~Recorder();
    Recorder(const Recorder&) = delete;

    enum class State : uint8_t {
        Films,
        /// The disk has only the reserve left: it takes in no more, and the film up to then is whole.
        Full,
        /// No film comes of it.
        Failed
    };
    /// Once it has ended by itself, whoever films finishes.
    State Status() const;
    /// So many bytes stay free, in which each film can be closed and the application goes on.
    static std::atomic<uintmax_t> reserve;
    /// Whether there is more, if need be once what can be loaded again has gone.
    static bool HasRoom(const std::filesystem::path& file);

    /// Seconds since it began, by the clock on the wall, as sound is heard. It stands still while paused.
    double Now() const;
    /// Whether a picture of this moment would be taken in: not what comes faster than the frame rate, or than it can be
    /// packed.
    bool IsDue() const;
    /// Now. What isn't due is left out.
    void Add(RenderTarget& picture);
    void Add(Image picture);
    /// At that moment of the clip, whatever the clock says. Moments only rise. Waits when much is to be packed.
    void Add(RenderTarget& picture, double seconds);
    /// From a `SoundTap` or the microphone; blocks follow each other. Any thread.
    void AddSound(std::span<const float> block, int channels, int rate);
    /// So much of what comes next in the film's tracks.
    void AddSound(std::shared_ptr<TrackMix> mix, size_t frames);
    /// Clock, pictures and sound stand still until it is told to run.
    void SetPaused(bool paused);
    /// A complete file, or an error and no file.
    Answer<std::filesystem::path> Finish();

private:
    struct Line;
    explicit Recorder(std::shared_ptr<Line> line);
    bool TakeTurn();
    void Take(RenderTarget& picture, double seconds);
    void PackLast();

    std::shared_ptr<Line> line_;
    double began_;
    double pausedAt_ = -1;
    double nextAt_ = 0;
    /// The last picture of a target: it is read when the next one comes, so that nobody waits for the driver.
    std::unique_ptr<DrawnPicture> last_;
    double lastAt_ = 0;
};

/// What of a video goes into another one; to its end when `end` is below 0.
struct VideoPart {
    std::filesystem::path file;
    double begin = 0;
    double end = -1;
};

/// One after the other, upright, also a single one: cut, or made smaller. Without a size the first part's counts.
/// `progress` hears of 0 to 1 on the main thread until there is an answer. Music is heard over what the parts sound
/// like, one piece after the other from the beginning on.
Answer<std::filesystem::path> JoinVideos(std::vector<VideoPart> parts, Recorder::Options into,
                                         std::function<void(float)> progress = {},
                                         std::vector<std::filesystem::path> music = {});

/// What is heard in a part of a sound or a video, as an AAC file. An error when it has no sound. Cancelled, no file stays.
Answer<std::filesystem::path> CutSound(VideoPart part, std::filesystem::path to,
                                       std::function<void(float)> progress = {});

}  // namespace engine
