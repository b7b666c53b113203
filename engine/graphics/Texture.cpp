#include "engine/graphics/Texture.h"

#include <GLES3/gl3.h>

#include <stdexcept>
#include <utility>

#include "engine/base/Enum.h"
#include "engine/graphics/Gpu.h"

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

}  // namespace

Texture::Texture(int width, int height, PixelFormat format)
    : Texture(Image(width, height, format)) {}

Texture::Texture(Image image) : image_(Checked(std::move(image))) {}

Texture::Texture(Bare, int width, int height, PixelFormat format) {
    image_.width = width;
    image_.height = height;
    image_.format = format;
}

Texture::~Texture() { gpu::DeleteTexture(gpu_); }

void Texture::Replace(Image image) {
    image_ = Checked(std::move(image));
    stale_ = true;
}

uint32_t Texture::Prepare() {
    if (stale_) Send();
    stale_ = false;
    if (mipmaps && !hasMipmaps_) {
        gpu::BindForChange(gpu_);
        glGenerateMipmap(GL_TEXTURE_2D);
        hasMipmaps_ = true;
    }
    return gpu_;
}

void Texture::Send() {
    struct Layout {
        GLenum stored;
        GLenum given;
    };
    int bytes = BytesPerPixel(image_.format);
    Layout layout = bytes == 4   ? Layout{GL_RGBA8, GL_RGBA}
                    : bytes == 3 ? Layout{GL_RGB8, GL_RGB}
                                 : Layout{GL_R8, GL_RED};
    gpu::Open();
    bool fits = gpu_ && std::tie(gpuWidth_, gpuHeight_, gpuFormat_) ==
                            std::tie(image_.width, image_.height, image_.format);
    if (!gpu_) glGenTextures(1, &gpu_);
    gpu::BindForChange(gpu_);
    if (fits) {
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, image_.width, image_.height, layout.given,
                        GL_UNSIGNED_BYTE, image_.pixels.data());
    } else {
        glTexImage2D(GL_TEXTURE_2D, 0, GLint(layout.stored), image_.width, image_.height, 0,
                     layout.given, GL_UNSIGNED_BYTE, image_.pixels.data());
        GLint blue = bytes == 1 ? GL_RED : GL_BLUE;
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_G, bytes == 1 ? GL_RED : GL_GREEN);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_B, blue);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, bytes == 1 ? GL_RED : GL_ALPHA);
    }
    gpuWidth_ = image_.width;
    gpuHeight_ = image_.height;
    gpuFormat_ = image_.format;
    hasMipmaps_ = false;
}

}  // namespace engine
