#pragma once

#include <cstdint>
#include <initializer_list>

#include "engine/graphics/Texture.h"

/// What stands between this folder's classes and OpenGL: the context, and its state, set only when it
/// changes. Names and constants are GL's own. For .cpp files of this folder; main thread only.
namespace engine::gpu {

/// Opens the context at first use; throws when the machine has no OpenGL ES 3. It stays open as long as
/// the process, like the driver itself.
void Open();
/// Any thread.
bool IsOpen();
/// Before something that the driver has to answer: where it has a thread of its own, that does what was asked for so far,
/// if it takes long. Otherwise the main thread would do it while it waits.
void HandOver();
/// What was asked for last takes long, as all that is drawn does.
void TakesLong();

/// A worker's way to the GPU while this lives: it makes textures and fills them. One at a time; the context is open.
class WorkerContext {
public:
    WorkerContext();
    ~WorkerContext();
    WorkerContext(const WorkerContext&) = delete;
    WorkerContext& operator=(const WorkerContext&) = delete;
};

/// The fixed part of the pipeline while a pass is drawn.
struct PassState {
    /// Factors; GL's own numbers for one and zero.
    struct Blending {
        uint32_t source = 1;
        uint32_t target = 0;
        uint32_t sourceAlpha = 1;
        uint32_t targetAlpha = 0;
        bool operator==(const Blending&) const = default;
    };
    Blending blending;
    /// The side that isn't drawn; 0: both are.
    uint32_t cull;
    uint32_t depthTest;
    bool depthWrite = true;
    bool colorWrite = true;
    uint32_t stencilTest;
    uint32_t stencilPass;

    /// Opaque: nearer than what is there, from the front.
    PassState();
    bool operator==(const PassState&) const = default;
};
void UseState(const PassState& state, uint8_t stencil);
/// Which side of a triangle is its front: the clockwise one, but for what is seen mirrored.
void UseFront(bool mirrored);
void UseProgram(uint32_t program);
void UseTexture(uint32_t unit, Texture& texture);
/// For filling it; on a unit that shaders don't use.
void BindForChange(uint32_t texture);
/// Pixels of a frame, from its bottom left.
struct Window {
    int left = 0;
    int bottom = 0;
    int right = 0;
    int top = 0;
};
/// A frame's depth that isn't there yet. Most frames only get pictures, and never need one.
class MissingDepth {
public:
    /// To the frame that is used now.
    virtual void Add() = 0;

protected:
    ~MissingDepth() = default;
};
/// What is drawn into, and the texture that shows it.
void UseFrame(uint32_t frame, uint32_t texture = 0, MissingDepth* depth = nullptr);
/// The texture that belongs to it has changed.
void HasDrawn();
/// Counts up with each change of a texture's pixels.
uint32_t ChangesOf(uint32_t texture);
void HasChanged(uint32_t texture);
/// Nothing outside is changed, not even by clearing.
void UseWindow(int x, int y, int width, int height);
/// From the next `UseWindow` on, nothing outside of it changes in the frame that is used now.
void Narrow(const Window& window);
/// Ends that for all frames.
void Widen();
/// Averages the samples of each pixel.
void CopyFrame(uint32_t from, uint32_t to, int width, int height);
/// Waits for what is being drawn; four bytes a pixel.
void ReadFrame(uint32_t frame, int x, int y, int width, int height, uint8_t* to);

/// Where shaders find the values of a vertex.
enum Attribute : uint32_t { AtPosition, AtNormal, AtTangent, AtUv, AtColor };
/// A row of such values in a buffer.
struct Row {
    uint32_t buffer;
    Attribute attribute;
    int count;
    uint32_t type;
    int stride;
    size_t offset;
};
/// Joins rows and indices to what one draw call needs. Absent values are white, zero or up.
uint32_t NewVertexArray(std::initializer_list<Row> rows, uint32_t indices);
void UseVertexArray(uint32_t vertexArray);
/// Any thread that has a context.
uint32_t NewBuffer();

void DeleteTexture(uint32_t& texture);
void DeleteFrame(uint32_t& frame);
void DeleteVertexArray(uint32_t& vertexArray);
void DeleteBuffer(uint32_t& buffer);

}  // namespace engine::gpu
