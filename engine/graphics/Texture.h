#pragma once

#include <cstdint>
#include <span>

#include "engine/base/Ref.h"
#include "engine/graphics/Image.h"

namespace engine {

enum class Filter : uint8_t { Nearest, Linear };
enum class Wrap : uint8_t { Clamp, Repeat, Mirror };

/// Pixels that materials and screens show. Colours are used as stored. One-channel textures give their
/// value in every channel: white with that alpha.
class Texture : public Asset {
public:
    /// Transparent black. Throws for a format that isn't supported.
    Texture(int width, int height, PixelFormat format = PixelFormat::Rgba32);
    explicit Texture(Image image);
    ~Texture() override;

    int Width() const { return image_.width; }
    int Height() const { return image_.height; }
    PixelFormat Format() const { return image_.format; }

    /// The raw memory, bottom row first; empty for render targets. Its address holds until the texture
    /// is replaced or destroyed, and workers may use it. What is written shows after `Upload`.
    std::span<uint8_t> Pixels() { return image_.pixels; }
    const Image& Content() const { return image_; }
    /// Another picture, of any size.
    void Replace(Image image);
    void Upload() { stale_ = true; }

    Filter filter = Filter::Linear;
    Wrap wrap = Wrap::Clamp;
    /// Smaller copies for what is far away, made anew after each upload.
    bool mipmaps = false;

    /// Whether colours are already multiplied by their alpha: so they are where cameras have drawn on a
    /// transparent background, and in one-channel textures.
    virtual bool Premultiplied() const { return Format() == PixelFormat::R8; }

    /// The 64-bit name under which the shell finds this texture.
    uint64_t Handle() { return Prepare(); }

    /// Brings the GPU's copy up to date and gives its name there. For drawing code.
    virtual uint32_t Prepare();

protected:
    struct Bare {};
    /// Without memory of its own: what is drawn into.
    Texture(Bare, int width, int height, PixelFormat format);

    friend void LeaveToGpu(Texture& texture);

    Image image_;

private:
    void Send();

    uint32_t gpu_ = 0;
    int gpuWidth_ = 0;
    int gpuHeight_ = 0;
    PixelFormat gpuFormat_ = PixelFormat::Rgba32;
    bool stale_ = true;
    bool hasMipmaps_ = false;
};

}  // namespace engine
