#include "module/QUVELO.Assets/AnimatedTexture.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Time.h"

std::unique_ptr<AnimatedTexture> AnimatedTexture::Load(std::span<const uint8_t> bytes) {
    if (!GifDecoder::CanParse(bytes)) return nullptr;
    auto decoder = GifDecoder::Open(bytes);
    if (!decoder) engine::Log::Error(decoder.Error().text);
    return std::unique_ptr<AnimatedTexture>(
        new AnimatedTexture(decoder ? std::move(*decoder) : nullptr));
}

engine::Shared<engine::Texture> AnimatedTexture::TextureLoader(
    QuveloAssetRequest::RequestResult& result, std::span<const uint8_t> bytes) {
    std::shared_ptr<AnimatedTexture> animated = Load(bytes);
    if (!animated) return {};
    result.dependency = animated;
    return animated->Texture();
}

AnimatedTexture::AnimatedTexture(std::unique_ptr<GifDecoder> decoder)
    : decoder_(std::move(decoder)),
      texture_(engine::Make<engine::Texture>(decoder_ ? decoder_->Width() : 1,
                                             decoder_ ? decoder_->Height() : 1)) {
    texture_->filter = engine::Filter::Nearest;
    engine::Every(scope_, 0, [this](float) { Step(); });
}

float AnimatedTexture::Interval() const {
    float delay = frames_[shown_].delaySec;
    return delay <= 0.0166F ? 0.1F : delay;
}

void AnimatedTexture::Step() {
    if (state_ != State::Playing) return;
    double now = engine::Time::UnscaledNow();
    if (decoder_) {
        if (auto frame = decoder_->LoadNext()) {
            // The first one shows at once.
            if (frames_.empty()) next_ = now;
            frames_.push_back(std::move(*frame));
        } else if (decoder_->IsCompleted()) {
            decoder_.reset();
        }
    }
    // A still picture was shown when its frame came.
    bool isStill = !decoder_ && frames_.size() == 1;
    if (frames_.empty() || isStill || now < next_) return;
    bool isFirst = frames_.size() == 1 && shown_ == 0;
    double late = std::min(now - next_, double(Interval()));
    shown_ = isFirst ? 0 : (shown_ + 1) % frames_.size();
    next_ = now + double(Interval()) - late;
    std::ranges::copy(frames_[shown_].rgba, texture_->Pixels().begin());
    texture_->Upload();
}
