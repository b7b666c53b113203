#pragma once

#include <memory>

#include "engine/base/Math.h"
#include "engine/graphics/Texture.h"

namespace engine {

struct TargetOptions {
    /// Bits: 0, 16, 24 or 32.
    int depth = 24;
    /// 1 or 4 for each pixel.
    int samples = 1;
    PixelFormat format = PixelFormat::Rgba32;

    bool operator==(const TargetOptions&) const = default;
};

/// A texture that is drawn into. New ones are transparent black.
class RenderTarget : public Texture {
public:
    RenderTarget(int width, int height, const TargetOptions& options = {});
    ~RenderTarget() override;

    /// For a short use: its storage goes back to a pool with the last holder, and what was drawn into it
    /// before may still be there. Its name contains "Temp".
    static Shared<RenderTarget> Borrow(int width, int height, const TargetOptions& options = {});

    /// What a person sees: a window shows it, a screenshot reads it.
    static RenderTarget& Screen();

    const TargetOptions& Options() const { return options_; }
    /// Another size, or another number of samples, makes it empty.
    void Resize(int width, int height) { Resize(width, height, options_.samples); }
    void Resize(int width, int height, int samples);

    /// Reads the picture back as Rgba32 with straight alpha, waiting for what is being drawn. The image's
    /// memory is used again.
    void Read(Image& into);
    Image Read();
    /// Copies a part, in pixels from the bottom left, to a place in the texture and uploads it. Offsets are
    /// rounded down; what lies outside either picture is left out.
    void ReadInto(Texture& texture, const Rect& part, int x = 0, int y = 0);
    void ReadInto(Texture& texture);

    bool Premultiplied() const override { return premultiplied_ || Texture::Premultiplied(); }

    // For drawing code.
    uint32_t Prepare() override;
    /// Makes a part of it, 0 to 1, what GL draws into.
    void Use(const Rect& part);
    void WasDrawn() { unresolved_ = options_.samples > 1; }
    void WasCleared(const Color& color);
    void WasCopiedFrom(const Texture& source);
    void WasDrawnByCamera();

private:
    struct Storage;
    struct Pool;
    enum class Content : uint8_t { Empty, Old };
    RenderTarget(int width, int height, const TargetOptions& options, Content content);

    TargetOptions options_;
    std::unique_ptr<Storage> storage_;
    /// Samples were drawn that the texture doesn't show yet.
    bool unresolved_ = false;
    bool transparent_ = true;
    bool premultiplied_ = false;
};

}  // namespace engine
