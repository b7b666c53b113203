#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/scene/Component.h"

namespace QuveloHesparo {

/// Films the whole screen as it plays, with all that is heard. What can show each of its moments is filmed by
/// `FilmStage::Record`, which misses none.
class DDRecorder : public engine::Component {
public:
    /// For so many seconds; below 0 until it is stopped. While it films, it goes on with that.
    void StartRecording(float seconds, int width, int height);
    /// The file, once it is whole. Also the last one, when that has ended by itself.
    engine::Answer<std::filesystem::path> StopRecording();
    /// What the screen shows at the end of this frame, as a PNG.
    static engine::Answer<std::filesystem::path> Capture();

    /// Recorded videos one after the other, with music over them.
    static engine::Answer<std::filesystem::path> MergeVideo(
        const std::vector<std::filesystem::path>& videos, std::vector<std::filesystem::path> music,
        int width, int height, std::function<void(float)> progress = {});
    /// The same video in another size.
    static engine::Answer<std::filesystem::path> TranscodeVideoFile(
        const std::filesystem::path& video, int width, int height, int bitRate,
        std::function<void(float)> progress = {});

    bool IsRecording() const { return recording_ && !recording_->Ready(); }
    /// Of a recording that ends by itself: 0 to 1.
    float Progress() const { return progress_; }

    void OnDestroy() override { StopRecording(); }

private:
    std::optional<engine::Answer<std::filesystem::path>> recording_;
    bool isStopped_ = false;
    float progress_ = 0;
};

}  // namespace QuveloHesparo
