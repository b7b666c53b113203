#pragma once

#include <memory>
#include <string>

#include "engine/shell/Shell.h"

namespace Quvelo::AudioExtractor {

enum State : int64_t {
    State_Ready = 10,
    State_Waiting = 11,
    State_Exporting = 12,
    State_Cancelled = 13,
    State_Finish = 14,
    State_Error_Decoding = 90,
    State_Error_NoAudio = 91,
};

/// The phone's own way to take the sound out of a video, which its shell has.
class AudioExtractorAndroid {
public:
    /// Null where the shell has none.
    static std::shared_ptr<AudioExtractorAndroid> Create();

    /// Begins to write what is heard between these seconds; `GetState` tells how it goes.
    void ExtractAudioAAC(const std::string& videoPath, const std::string& audioPath,
                         float trimBeginSec, float trimEndSec) const;
    int64_t GetState() const;
    /// 0 to 1.
    float GetProgress() const;
    bool IsExtracting() const;
    void Cancel() const;

private:
    explicit AudioExtractorAndroid(std::shared_ptr<engine::ShellTarget> extractor)
        : audioExtractor_(std::move(extractor)) {}

    std::shared_ptr<engine::ShellTarget> audioExtractor_;
};

}  // namespace Quvelo::AudioExtractor
