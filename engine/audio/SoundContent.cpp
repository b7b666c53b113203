/*
 * Decides whether a clip is kept whole in memory or read while it plays, and buffers what live
 * sounds are fed. Measured fills a Content before it is shared as const; SoundReader then reads it
 * through a decoder of its own or straight from the samples. LiveFeed passes samples between
 * threads under its lock and fades them around gaps.
 */
#include "engine/audio/SoundContent.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

// --- Live ones -------------------------------------------------------------------------------------

void LiveFeed::Add(std::span<const float> samples) {
    std::lock_guard guard(lock_);
    std::ranges::transform(samples, std::back_inserter(samples_), ToShort);
    // Half a second, 24000 samples at 48000, so that a fast feed can't build up an ever longer
    // delay.
    auto most = size_t(rate_) / 2;
    if (samples_.size() > most) samples_.erase(samples_.begin(), samples_.end() - ptrdiff_t(most));
}

std::vector<int16_t> LiveFeed::Take(size_t count) {
    // After a silence it begins with a little in hand, since the next may come late.
    constexpr double inHand = 0.06;
    constexpr double fading = 0.005;
    const auto fade = size_t(fading * rate_);
    std::lock_guard guard(lock_);
    if (isSilent_ && double(samples_.size()) < inHand * rate_) return {};
    // So many are always left for the end.
    const bool ends = samples_.size() < count + fade;
    // The rest goes out whole, even beyond count. At 48000 the fade takes 240: asked for 480 with
    // 700 waiting, it gives all 700; with 720 it gives 480 and keeps 240.
    if (ends) count = samples_.size();
    const auto next = samples_.begin() + ptrdiff_t(count);
    std::vector<int16_t> taken(samples_.begin(), next);
    samples_.erase(samples_.begin(), next);
    for (size_t i = 0; i < std::min(fade, count); ++i) {
        const float share = float(i) / float(fade);
        if (isSilent_) taken[i] = int16_t(float(taken[i]) * share);
        if (ends) taken[count - 1 - i] = int16_t(float(taken[count - 1 - i]) * share);
    }
    isSilent_ = ends;
    return taken;
}

// --- What a clip is made of ------------------------------------------------------------------------

namespace {

using Content = SoundClip::Content;

Result<std::shared_ptr<const Content>> Measured(std::shared_ptr<Content> content) {
    /// Longer ones are read while they play.
    constexpr double longestInMemory = 15;
    auto decoder = content->Open();
    if (!decoder) return decoder.Error();
    content->channels = (*decoder)->Channels();
    content->rate = (*decoder)->Rate();
    content->length = (*decoder)->Length();
    // File or url stays set, so the clip counts as streamed.
    if (content->length > longestInMemory) return std::shared_ptr<const Content>(content);
    // Some files don't tell their length, or tell a wrong one.
    size_t most = size_t(content->rate * content->channels) * size_t(longestInMemory + 1);
    auto samples = (*decoder)->Read(most);
    // A full read means at least 16 seconds, 1536000 samples in stereo at 48000: too long for
    // memory, whatever length was told.
    if (samples.size() == most) return std::shared_ptr<const Content>(content);
    content->length = double(samples.size()) / content->channels / content->rate;
    content->samples = std::move(samples);
    // With file and url gone, IsStreamed is false and the samples are used.
    content->file = nullptr;
    content->url.clear();
    return std::shared_ptr<const Content>(content);
}

}  // namespace

Result<std::shared_ptr<const Content>> Content::Read(std::vector<uint8_t> file) {
    auto content = std::make_shared<Content>();
    content->file = std::make_shared<const std::vector<uint8_t>>(std::move(file));
    return Measured(std::move(content));
}

Result<std::shared_ptr<const Content>> Content::Read(std::string url) {
    auto content = std::make_shared<Content>();
    content->url = std::move(url);
    return Measured(std::move(content));
}

Result<SoundReader> SoundReader::Open(std::shared_ptr<const Content> content) {
    SoundReader reader;
    if (content->live) return Error{"a sound that never ends can't be read"};
    if (content->IsStreamed()) {
        auto decoder = content->Open();
        if (!decoder) return decoder.Error();
        reader.decoder_ = std::move(*decoder);
    }
    reader.content_ = std::move(content);
    return reader;
}

std::vector<int16_t> SoundReader::Read(size_t count) {
    if (decoder_) return decoder_->Read(count);
    auto from = content_->samples.begin() + ptrdiff_t(place_);
    // As place_ never passes the end, this can't wrap; at the end the result is empty.
    count = std::min(count, content_->samples.size() - place_);
    place_ += count;
    return {from, from + ptrdiff_t(count)};
}

void SoundReader::Seek(double seconds) {
    if (decoder_) return decoder_->Seek(seconds);
    // Lands on a whole frame, or the channels would swap: 1.5 seconds at 48000 in stereo are
    // sample 144000.
    auto frame = size_t(std::llround(std::max(seconds, 0.0) * content_->rate));
    place_ = std::min(frame * size_t(content_->channels), content_->samples.size());
}

}  // namespace engine
