#pragma once

#include <span>
#include <vector>

struct SwrContext;

namespace engine {

/// Turns blocks of sound that follow each other into two channels at another rate.
class Resampler {
public:
    Resampler(int fromChannels, int fromRate, int toRate);
    ~Resampler();
    Resampler(const Resampler&) = delete;

    bool Takes(int channels, int rate) const { return channels == channels_ && rate == rate_; }
    /// Appends what can be made of the block. Interleaved.
    void Add(std::span<const float> block, std::vector<float>& to);
    /// What it still holds, at the end.
    void Finish(std::vector<float>& to);

private:
    void Convert(const float* block, int count, std::vector<float>& to);

    SwrContext* converter_ = nullptr;
    int channels_;
    int rate_;
};

}  // namespace engine
