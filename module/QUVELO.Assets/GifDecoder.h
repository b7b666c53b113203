#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <vector>

#include "engine/base/Answer.h"

/// Reads GIF files. Frames are unpacked and put together on a worker, one ahead of whoever shows them.
class GifDecoder {
public:
    struct Frame {
        /// As large as the file's screen, the bottom row first.
        std::vector<uint8_t> rgba;
        float delaySec = 0;
    };

    /// Whether the bytes claim to be one.
    static bool CanParse(std::span<const uint8_t> bytes);
    static engine::Result<std::unique_ptr<GifDecoder>> Open(std::span<const uint8_t> bytes);
    ~GifDecoder();

    int Width() const;
    int Height() const;
    /// 0: for ever.
    int LoopCount() const;
    bool IsCompleted() const;
    /// The next frame once it is ready.
    std::optional<Frame> LoadNext();

private:
    struct File;
    struct Composer;
    explicit GifDecoder(std::shared_ptr<Composer> composer);
    void Begin();

    std::shared_ptr<Composer> composer_;
    std::optional<engine::Answer<Frame>> next_;
    size_t begun_ = 0;
};
