/*
 * Plays a GIF by decoding and showing it side by side. At each tick while playing, Step takes at
 * most one further frame from the decoder, keeps it, and copies the frame that is due into the
 * texture. Once all frames are in, the decoder is dropped and the kept frames go round.
 */
#include "module/QUVELO.Assets/AnimatedTexture.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Time.h"

engine::Shared<AnimatedTexture> AnimatedTexture::Load(std::span<const uint8_t> bytes) {
    if (!GifDecoder::CanParse(bytes)) return {};
    auto decoder = GifDecoder::Open(bytes);
    if (!decoder) engine::Log::Error(decoder.Error().text);
    return engine::Make<AnimatedTexture>(decoder ? std::move(*decoder) : nullptr);
}

AnimatedTexture::AnimatedTexture(std::unique_ptr<GifDecoder> decoder)
    : Texture(decoder ? decoder->Width() : 1, decoder ? decoder->Height() : 1),
      decoder_(std::move(decoder)) {
    filter = engine::Filter::Nearest;
    engine::Every(*this, 0, [this](float) { Step(); });
}

float AnimatedTexture::Interval() const {
    float delay = frames_[shown_].delaySec;
    // Delays of about a 60th of a second or less, zero included, are shown as 0.1 s.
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
            // Only a completed decoder is dropped; otherwise the next tick asks it again.
            decoder_.reset();
        }
    }
    // A still picture was shown when its frame came.
    bool isStill = !decoder_ && frames_.size() == 1;
    if (frames_.empty() || isStill || now < next_) return;
    bool isFirst = frames_.size() == 1 && shown_ == 0;
    // Lateness is taken off the next wait to keep the pace: 0.03 s late at an interval of 0.1 s
    // leaves 0.07 s. It is capped at one interval, so after a long pause the frames don't race to
    // catch up.
    double late = std::min(now - next_, double(Interval()));
    shown_ = isFirst ? 0 : (shown_ + 1) % frames_.size();
    next_ = now + double(Interval()) - late;
    std::ranges::copy(frames_[shown_].rgba, Pixels().begin());
    Upload();
}
