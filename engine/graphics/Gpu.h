#pragma once

#include <GLES3/gl3.h>

#include <cstdint>
#include <initializer_list>

#include "engine/graphics/Texture.h"

/// What stands between this folder's classes and OpenGL: the context, and its state, set only when it
/// changes. For .cpp files of this folder; main thread only.
namespace engine::gpu {

/// Opens the context at first use; throws when the machine has no OpenGL ES 3. It stays open as long as
/// the process, like the driver itself.
void Open();

/// The fixed part of the pipeline while a pass is drawn.
struct PassState {
    struct Blending {
        GLenum source = GL_ONE;
        GLenum target = GL_ZERO;
        GLenum sourceAlpha = GL_ONE;
        GLenum targetAlpha = GL_ZERO;
        bool operator==(const Blending&) const = default;
    };
    Blending blending;
    /// GL_NONE: both sides are drawn.
    GLenum cull = GL_BACK;
    GLenum depthTest = GL_LEQUAL;
    bool depthWrite = true;
    bool colorWrite = true;
    GLenum stencilTest = GL_ALWAYS;
    GLenum stencilPass = GL_KEEP;
    bool operator==(const PassState&) const = default;
};
void UseState(const PassState& state, uint8_t stencil);
void UseProgram(GLuint program);
void UseTexture(GLuint unit, Texture& texture);
/// For filling it; on a unit that shaders don't use.
void BindForChange(GLuint texture);
/// What is drawn into.
void UseFrame(GLuint frame);
/// Nothing outside is changed, not even by clearing.
void UseWindow(int x, int y, int width, int height);
/// Averages the samples of each pixel.
void CopyFrame(GLuint from, GLuint to, int width, int height);
/// Waits for what is being drawn; four bytes a pixel.
void ReadFrame(GLuint frame, int x, int y, int width, int height, uint8_t* to);

/// Where shaders find the values of a corner.
enum Attribute : GLuint { AtPosition, AtNormal, AtTangent, AtUv, AtColor };
/// A row of such values in a buffer.
struct Row {
    GLuint buffer;
    Attribute attribute;
    GLint count;
    GLenum type;
    GLsizei stride;
    size_t offset;
};
/// Joins rows and indices to what one draw call needs. Absent values are white, zero or up.
GLuint NewCorners(std::initializer_list<Row> rows, GLuint indices);
void UseCorners(GLuint corners);

void DeleteTexture(GLuint& texture);
void DeleteFrame(GLuint& frame);
void DeleteCorners(GLuint& corners);
void DeleteBuffer(GLuint& buffer);

}  // namespace engine::gpu
