#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/scene/Waits.h"
#include "module/QUVELO.Assets/GifDecoder.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"

/// A texture that shows a GIF's frames, over and over, as long as somebody holds it.
class AnimatedTexture : public engine::Texture {
public:
    enum class State : uint8_t { None, Ready, Playing, Pause };

    /// None for bytes of another kind; a broken file is logged and shows nothing.
    static engine::Shared<AnimatedTexture> Load(std::span<const uint8_t> bytes);
    /// For asset requests.
    static engine::Shared<engine::Texture> TextureLoader(
        QuveloAssetRequest::RequestResult& /*result*/, std::span<const uint8_t> bytes) {
        return Load(bytes);
    }

    /// Without a decoder it stays empty.
    explicit AnimatedTexture(std::unique_ptr<GifDecoder> decoder);

    State NowState() const { return state_; }
    void Play() { state_ = State::Playing; }
    void Stop() { state_ = State::Ready; }
    void Pause() { state_ = State::Pause; }
    void Resume() { state_ = State::Playing; }

private:
    void Step();
    float Interval() const;

    std::unique_ptr<GifDecoder> decoder_;
    std::vector<GifDecoder::Frame> frames_;
    State state_ = State::Playing;
    size_t shown_ = 0;
    double next_ = 0;
};
