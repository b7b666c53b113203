/*
 * Turns interleaved float samples of a given rate and channel count into two channels at another
 * rate, appended to the caller's vector. Add may be called block after block, as the converter
 * remembers what lies between them; Finish fetches the rest at the end.
 */
#include "engine/audio/Resampler.h"

extern "C" {
#include <libswresample/swresample.h>
}

#include <algorithm>
#include <stdexcept>

namespace engine {

Resampler::Resampler(int fromChannels, int fromRate, int toRate)
    : channels_(fromChannels), rate_(fromRate) {
    AVChannelLayout from;
    AVChannelLayout to;
    av_channel_layout_default(&from, fromChannels);
    av_channel_layout_default(&to, 2);
    swr_alloc_set_opts2(&converter_, &to, AV_SAMPLE_FMT_FLT, toRate, &from, AV_SAMPLE_FMT_FLT,
                        fromRate, 0, nullptr);
    // One channel is as loud on both sides; the library would spread it, 3 dB quieter.
    constexpr double whole[] = {1, 1};
    // The mixing can only be set between allocation and swr_init.
    if (fromChannels == 1) swr_set_matrix(converter_, whole, 1);
    if (swr_init(converter_) >= 0) return;
    // No destructor runs for an object whose constructor throws, so the converter is freed here.
    swr_free(&converter_);
    throw std::invalid_argument("no sound can be made of these channels and rates");
}

Resampler::~Resampler() { swr_free(&converter_); }

void Resampler::Add(std::span<const float> block, std::vector<float>& to) {
    // FFmpeg counts samples per channel: 1024 values of two channels are 512.
    Convert(block.data(), int(block.size() / size_t(channels_)), to);
}

void Resampler::Finish(std::vector<float>& to) { Convert(nullptr, 0, to); }

void Resampler::Convert(const float* block, int count, std::vector<float>& to) {
    // An upper bound per channel; the vector is cut to what was made, and what it held before
    // stays.
    int room = swr_get_out_samples(converter_, count);
    size_t before = to.size();
    to.resize(before + size_t(std::max(room, 0)) * 2);
    auto* into = reinterpret_cast<uint8_t*>(to.data() + before);
    const auto* from = reinterpret_cast<const uint8_t*>(block);
    int made = swr_convert(converter_, &into, room, block ? &from : nullptr, count);
    to.resize(before + size_t(std::max(made, 0)) * 2);
}

}  // namespace engine
