#include "engine/audio/SoundContent.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace engine {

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
    if (content->length > longestInMemory) return std::shared_ptr<const Content>(content);
    // Some files don't tell their length, or tell a wrong one.
    size_t most = size_t(content->rate * content->channels) * size_t(longestInMemory + 1);
    auto samples = (*decoder)->Read(most);
    if (samples.size() == most) return std::shared_ptr<const Content>(content);
    content->length = double(samples.size()) / content->channels / content->rate;
    content->samples = std::move(samples);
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
    count = std::min(count, content_->samples.size() - place_);
    place_ += count;
    return {from, from + ptrdiff_t(count)};
}

void SoundReader::Seek(double seconds) {
    if (decoder_) return decoder_->Seek(seconds);
    auto frame = size_t(std::llround(std::max(seconds, 0.0) * content_->rate));
    place_ = std::min(frame * size_t(content_->channels), content_->samples.size());
}

}  // namespace engine
