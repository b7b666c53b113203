/*
 * Reads a texture's pixels back through a framebuffer made for this one call, as GL ES reads
 * pixels from framebuffers and not from textures.
 */
#include "engine/graphics/SharedTexture.h"

#include <GLES3/gl31.h>

#include "engine/graphics/Gpu.h"

namespace engine {

Image ReadSharedTexture(uint64_t handle) {
    auto texture = GLuint(handle);
    gpu::Open();
    // A handle beyond 32 bits would be cut to the name of some other texture.
    if (handle != texture || !glIsTexture(texture)) return {};
    gpu::BindForChange(texture);
    GLint width = 0;
    GLint height = 0;
    glGetTexLevelParameteriv(GL_TEXTURE_2D, 0, GL_TEXTURE_WIDTH, &width);
    glGetTexLevelParameteriv(GL_TEXTURE_2D, 0, GL_TEXTURE_HEIGHT, &height);
    Image image(width, height);
    GLuint frame = 0;
    glGenFramebuffers(1, &frame);
    gpu::UseFrame(frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    gpu::ReadFrame(frame, 0, 0, width, height, image.pixels.data());
    gpu::DeleteFrame(frame);
    return image;
}

}  // namespace engine
