#pragma once

#include <filesystem>
#include <memory>
#include <optional>

#include "engine/base/Answer.h"
#include "engine/shell/ShellRecord.h"
#include "engine/video/VideoWriter.h"

/// The recorder that a phone's shell has: it gets pictures and sound by their addresses, and stamps them itself. Beside it
/// stands what takes the sound out of a video.
class PhoneRecorder {
public:
    explicit PhoneRecorder(engine::ShellRecord& shell);

private:
    void Begin(std::span<const engine::ShellValue> values);
    void AnswerExtractor(engine::ShellRecord& shell);

    std::unique_ptr<engine::VideoWriter> writer_;
    int channels_ = 0;
    int rate_ = 0;
    double began_ = 0;
    bool hasPicture_ = false;

    std::optional<engine::Answer<std::filesystem::path>> extracted_;
    float extractedShare_ = 0;
};
