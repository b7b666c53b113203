/*
 * Keeps pictures in memory and brings them to OpenGL textures when drawing code asks for them.
 * Replacing or uploading only marks a texture as stale; Prepare then sends the pixels and, where
 * wanted, the smaller copies. A worker can do the sending ahead of time through SentImage, and
 * MakeTexture hands the finished GPU name to a new texture by way of sentBefore. LeaveToGpu drops
 * the pixels in memory after they were sent, or remembers the texture until the GPU is open.
 */
#include "engine/graphics/Texture.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <bit>
#include <stdexcept>
#include <utility>

#include "engine/base/Enum.h"
#include "engine/graphics/DriverMemory.h"
#include "engine/graphics/Gpu.h"
#include "engine/graphics/Transfer.h"
#include "engine/jobs/Jobs.h"

ENGINE_TYPE(engine::Texture, "Texture")
ENGINE_ENUM(engine::Filter, Nearest, Linear)
ENGINE_ENUM(engine::Wrap, Clamp, Repeat, Mirror)

namespace engine {

namespace {

/// Throws unless it can be a texture.
Image Checked(Image image) {
    if (!BytesPerPixel(image.format))
        throw std::invalid_argument("the pixel format is not supported");
    if (image.width < 1 || image.height < 1) throw std::invalid_argument("a texture needs a size");
    return image;
}

struct Layout {
    GLenum stored;
    GLenum given;
};
// Goes by bytes per pixel alone, so formats of the same size are stored alike.
Layout LayoutOf(PixelFormat format) {
    switch (BytesPerPixel(format)) {
        case 4: return {GL_RGBA8, GL_RGBA};
        case 3: return {GL_RGB8, GL_RGB};
        default: return {GL_R8, GL_RED};
    }
}

/// The next smaller copy: each pixel is the mean of four.
Image Halved(const Image& image) {
    // Sides are rounded down but never below 1: 5 by 1 becomes 2 by 1, and the fifth column is
    // left out.
    Image half(std::max(image.width / 2, 1), std::max(image.height / 2, 1), image.format);
    const auto bytes = size_t(BytesPerPixel(image.format));
    // A side of one pixel has no neighbour. An offset of 0 then reads the same pixel twice, which
    // leaves the mean right and stays within the memory.
    const size_t right = image.width > 1 ? bytes : 0;
    const size_t above = image.height > 1 ? size_t(image.width) * bytes : 0;
    constexpr int rows = 32;
    // Bands of 32 rows are shared among the workers. Each writes only its own rows of the result,
    // so no lock is needed.
    Jobs::Each(size_t((half.height + rows - 1) / rows), [&](size_t band) {
        int end = std::min(int(band + 1) * rows, half.height);
        for (int y = int(band) * rows; y < end; ++y) {
            const uint8_t* from = &image.pixels[size_t(y) * 2 * size_t(image.width) * bytes];
            uint8_t* to = &half.pixels[size_t(y) * size_t(half.width) * bytes];
            for (int x = 0; x < half.width; ++x, from += right + bytes) {
                for (size_t i = 0; i < bytes; ++i) {
                    unsigned sum =
                        from[i] + from[i + right] + from[i + above] + from[i + above + right];
                    *to++ = uint8_t((sum + 2) / 4);
                }
            }
        }
    });
    return half;
}

/// What `Send` takes in place of sending: the copy that a worker made of the new texture.
GLuint sentBefore = 0;

void SendRows(const Image& image, int first, int count) {
    size_t row = size_t(image.width) * size_t(BytesPerPixel(image.format));
    glTexSubImage2D(GL_TEXTURE_2D, 0, 0, first, image.width, count, LayoutOf(image.format).given,
                    GL_UNSIGNED_BYTE, &image.pixels[size_t(first) * row]);
}

void SendImage(const Image& image) {
    Layout layout = LayoutOf(image.format);
    glTexImage2D(GL_TEXTURE_2D, 0, GLint(layout.stored), image.width, image.height, 0, layout.given,
                 GL_UNSIGNED_BYTE, image.pixels.data());
    // Shaders read the single channel in all four, alpha included. The swizzle is set in both
    // cases because it stays with the texture when its format changes.
    bool isSingle = layout.given == GL_RED;
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_G, isSingle ? GL_RED : GL_GREEN);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_B, isSingle ? GL_RED : GL_BLUE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, isSingle ? GL_RED : GL_ALPHA);
}

/// Made by the workers: drivers without a GPU need ten times as long.
void SendMipmaps(const Image& image) {
    Layout layout = LayoutOf(image.format);
    Image smaller;
    // Goes on until both sides are 1, as OpenGL needs for a complete set: 8 by 2 gives 4 by 1, 2
    // by 1 and 1 by 1. Each level is made from the one before, not from the full image.
    for (int level = 1; std::max(image.width, image.height) >> level > 0; ++level) {
        smaller = Halved(level == 1 ? image : smaller);
        glTexImage2D(GL_TEXTURE_2D, level, GLint(layout.stored), smaller.width, smaller.height, 0,
                     layout.given, GL_UNSIGNED_BYTE, smaller.pixels.data());
    }
}

}  // namespace

Texture::Texture(int width, int height, PixelFormat format)
    : Texture(Image(width, height, format)) {}

Texture::Texture(Image image) : image_(Checked(std::move(image))) {}

// Passes by the check and leaves the pixels empty; only size and format are known.
Texture::Texture(Bare, int width, int height, PixelFormat format) {
    image_.width = width;
    image_.height = height;
    image_.format = format;
}

Texture::~Texture() { gpu::DeleteTexture(gpu_); }

void Texture::Replace(Image image) {
    // A refused image throws before the assignment, so the old picture stays.
    image_ = Checked(std::move(image));
    stale_ = true;
}

uint32_t Texture::Prepare() {
    if (stale_) Send();
    stale_ = false;
    // The flag is only touched when mipmaps are wanted, so switching them on later still makes
    // them at the next call.
    if (mipmaps && !std::exchange(hasMipmaps_, true)) {
        gpu::BindForChange(gpu_);
        SendMipmaps(image_);
    }
    return gpu_;
}

void Texture::Send() {
    gpu::Open();
    gpu::HandOver();
    // Same size and format: the storage can be written over instead of being allocated anew.
    bool fits = gpu_ && std::tie(gpuWidth_, gpuHeight_, gpuFormat_) ==
                            std::tie(image_.width, image_.height, image_.format);
    // A copy made by a worker already has its smaller levels; any other sending makes them out of
    // date.
    hasMipmaps_ = sentBefore != 0;
    if (sentBefore) {
        gpu_ = std::exchange(sentBefore, 0);
    } else if (fits) {
        gpu::BindForChange(gpu_);
        SendRows(image_, 0, Height());
    } else {
        if (!gpu_) glGenTextures(1, &gpu_);
        gpu::BindForChange(gpu_);
        SendImage(image_);
    }
    gpu::HasChanged(gpu_);
    gpuWidth_ = image_.width;
    gpuHeight_ = image_.height;
    gpuFormat_ = image_.format;
}

// --- Without holding up a frame

SentImage::SentImage(const Image& image) {
    // OpenGL calls need a context on the calling thread, and this one lasts until the constructor
    // ends.
    gpu::WorkerContext context;
    glGenTextures(1, &gpu);
    glBindTexture(GL_TEXTURE_2D, gpu);
    SendImage(image);
    SendMipmaps(image);
}

SentImage::~SentImage() {
    // The name is copied into the job, since this object is gone when the job runs. It is 0 if a
    // texture has taken it over.
    if (gpu) Post([texture = gpu]() mutable { gpu::DeleteTexture(texture); });
}

std::shared_ptr<SentImage> SentImage::Send(const Image& image) {
    bool fits = BytesPerPixel(image.format) && image.width > 0 && image.height > 0;
    return gpu::IsOpen() && fits ? std::make_shared<SentImage>(image) : nullptr;
}

Shared<Texture> MakeTexture(Image image, const std::shared_ptr<SentImage>& sent) {
    auto texture = Make<Texture>(std::move(image));
    if (sent && sent->gpu) {
        // Ownership passes to the texture, and the 0 left behind keeps the destructor from
        // deleting it. Prepare must follow at once: the slot is shared, and the next texture to be
        // sent would take the name.
        sentBefore = std::exchange(sent->gpu, 0);
        texture->Prepare();
    }
    return texture;
}

namespace {

/// Those that were there before the GPU was open.
Global<std::vector<Ref<Texture>>> toBeLeft;

}  // namespace

void LeaveToGpu(Texture& texture) {
    if (!gpu::IsOpen()) {
        static bool isTold = false;
        if (!std::exchange(isTold, true)) {
            gpu::BeforeGivingBack([] {
                // The list is emptied before the walk, so nothing that is added meanwhile disturbs
                // it. Textures destroyed since then are skipped.
                for (const auto& left : std::exchange(*toBeLeft, {})) {
                    if (left) LeaveToGpu(*left);
                }
            });
        }
        return void(toBeLeft->emplace_back(texture));
    }
    // Sends what is still stale; after the next step there would be nothing left to send.
    texture.Prepare();
    // Braces alone would keep the memory.
    texture.image_.pixels = std::vector<uint8_t>();
}

void UploadRows(Texture& texture, int first, int count) {
    if (!gpu::IsOpen()) return texture.Upload();
    // If the texture is new or stale, this sends the whole picture first, so the rows have storage
    // of the right size to go into.
    gpu::BindForChange(texture.Prepare());
    gpu::HandOver();
    SendRows(texture.Content(), first, count);
    gpu::HasChanged(texture.Prepare());
}

}  // namespace engine
