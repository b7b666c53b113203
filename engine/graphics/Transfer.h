#pragma once

#include <memory>

#include "engine/base/Answer.h"
#include "engine/graphics/RenderTarget.h"

/// Pictures go to the GPU and back without holding up a frame.
namespace engine {

/// A picture's copy on the GPU, with its smaller ones.
class SentImage {
public:
    /// For workers. Null as long as nobody draws: then it is sent when somebody does.
    static std::shared_ptr<SentImage> Send(const Image& image);
    explicit SentImage(const Image& image);
    ~SentImage();
    SentImage(const SentImage&) = delete;
    SentImage& operator=(const SentImage&) = delete;

    uint32_t gpu = 0;
};
/// Of a picture and what became of it; the second may be null.
Shared<Texture> MakeTexture(Image image, const std::shared_ptr<SentImage>& sent);

/// Nobody reads or changes its pixels any more: once the GPU has them, only it keeps them. Where nothing is drawn they
/// stay.
void LeaveToGpu(Texture& texture);

/// In place of `Upload`: sends only the rows that were written, counted from the bottom.
void UploadRows(Texture& texture, int first, int count);

/// A copy of a picture as it is now. Who reads it a little later doesn't wait for the driver.
class DrawnPicture {
public:
    explicit DrawnPicture(RenderTarget& picture);
    ~DrawnPicture();
    DrawnPicture(const DrawnPicture&) = delete;
    DrawnPicture& operator=(const DrawnPicture&) = delete;

    bool Ready() const;
    /// As `RenderTarget::Read`.
    void Read(Image& into) { copy_->Read(into); }

private:
    Shared<RenderTarget> copy_;
    /// The driver's mark.
    void* drawn_;
};

/// The picture as it is now, in a later frame.
Answer<Image> ReadLater(RenderTarget& picture);

}  // namespace engine
