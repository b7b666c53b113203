/*
 * Draws meshes and loose triangles into a current target, and steps the screen's frame. One shared
 * state holds the target and its view: Into and its destructor switch them through SwitchTo, which
 * marks the view stale, and the next draw sends it to the shaders. Draw::Mesh, Draw::Triangles and
 * Blit all end in gpu::Run, which picks the passes and issues the calls; the latter two share one
 * stream of vertices that is filled anew each time. Frame waits for earlier work, lets the cameras
 * draw and then whoever listens to OverCameras.
 */
#include "engine/graphics/Draw.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <cmath>
#include <glm/ext/matrix_clip_space.hpp>
#include <limits>
#include <stdexcept>
#include <utility>

#include "engine/base/Time.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Cover.h"
#include "engine/graphics/Prepared.h"
#include "engine/graphics/ScreenFrame.h"
#include "engine/graphics/ShaderContent.h"
#include "engine/scene/SceneObject.h"

namespace engine {

namespace {

struct DrawState {
    Ref<RenderTarget> target;
    View view;
    /// Shaders don't know the view yet.
    bool viewStale = true;
    GLuint viewBuffer = 0;

    // Runs when the state is first used, so the GPU is open before the buffer is made. The buffer
    // stays at uniform binding 0.
    DrawState() {
        gpu::Open();
        glGenBuffers(1, &viewBuffer);
        glBindBufferBase(GL_UNIFORM_BUFFER, 0, viewBuffer);
    }
    DrawState(const DrawState&) = delete;
    DrawState& operator=(const DrawState&) = delete;
    ~DrawState() { gpu::DeleteBuffer(viewBuffer); }
};

Global<DrawState> state;

/// Apart from the above, so that asking for it doesn't open the GPU.
Global<Event<>> overCameras;

/// For what is built anew each time.
Global<gpu::FlatTriangles> stream;

void SendView() {
    // Sent once for each switch, however many draws follow; a draw with the same view returns
    // here.
    if (!std::exchange(state->viewStale, false)) return;
    const View& view = state->view;
    gpu::ViewBlock block{};
    block.toClip = view.toClip;
    block.toView = view.toView;
    block.eye = Vector4(view.eye, 1);
    // Starts again each hour, as a float loses fine steps when it grows: 3601.5 seconds become
    // 1.5.
    auto now = float(std::fmod(Time::Now(), 3600.0));
    block.time = {now, Time::Delta(), 0, 0};
    gpu::FillLights(block);
    // Goes to the buffer that glBindBufferBase also made the general uniform buffer. Whoever binds
    // another one there must put this one back.
    glBufferData(GL_UNIFORM_BUFFER, sizeof block, &block, GL_DYNAMIC_DRAW);
}

void SwitchTo(const Ref<RenderTarget>& target, const View& view) {
    state->target = target;
    state->view = view;
    state->viewStale = true;
    // A null target is allowed: it ends the outermost Into, and UsedTarget throws until there is a
    // next one.
    if (target) target->Use(view.viewport);
}

RenderTarget& UsedTarget() {
    if (!state->target) throw std::logic_error("nothing is drawn into");
    return *state->target;
}

Material& CopyMaterial() {
    static Global<Shared<Material>> material;
    if (!*material) *material = Make<Material>("Copy");
    return **material;
}

/// A rectangle that shows the source, or a window of it.
void DrawQuad(const Rect& place, const Rect& window, Material& material, int pass,
              Texture& source) {
    // The corners go round from 0: (0,0), (0,1), (1,1), (1,0), so 0-1-2 and 0-2-3 fill the
    // rectangle. The uv holds the place in the window in its first two numbers, and in the last
    // two the place in the whole quad, 0 to 1.
    FlatVertex vertices[4];
    for (int i = 0; i < 4; ++i) {
        float x = i / 2 ? 1.0F : 0.0F;
        float y = i == 1 || i == 2 ? 1.0F : 0.0F;
        vertices[i] = {{place.x + x * place.width, place.y + y * place.height, 0},
                       Color32(255, 255, 255),
                       {window.x + x * window.width, window.y + y * window.height, x, y}};
    }
    constexpr uint32_t indices[] = {0, 1, 2, 0, 2, 3};
    gpu::RunFlat(vertices, indices, {material, pass, Matrix4(1), 0, &source});
}

constexpr Rect wholeClip{-1, -1, 2, 2};

}  // namespace

// --- The view

View::View(const Matrix4& toView, const Matrix4& projection, Vector3 eye)
    : toView(toView), toClip(projection * toView), eye(eye) {
    // A point is inside where -w <= x, y, z <= w in clip space. So the last row plus or minus one
    // of the others gives each plane: side 0 is w + x >= 0, side 1 is w - x >= 0. Dividing by the
    // length makes distances true ones.
    Matrix4 rows = glm::transpose(toClip);
    for (int side = 0; side < 6; ++side) {
        Vector4 plane = side % 2 ? rows[3] - rows[side / 2] : rows[3] + rows[side / 2];
        float length = glm::length(Vector3(plane));
        planes[side] = {Vector3(plane) / length, plane.w / length};
    }
}

float View::PixelsOfMetre(Vector3 at) const {
    if (pixelHeight == 0) return std::numeric_limits<float>::max();
    Matrix4 rows = glm::transpose(toClip);
    // This is w in clip space: the depth for a perspective, 1 for an orthographic view. Clip space
    // is 2 high, hence the half below. With a vertical scale of 2, a distance of 10 and 1000
    // pixels, a metre takes 0.5 * 2 / 10 * 1000 = 100.
    float distance = glm::dot(rows[3], Vector4(at, 1));
    float size = 0.5F * glm::length(Vector3(rows[1]));
    return distance > 0 ? size / distance * pixelHeight : std::numeric_limits<float>::max();
}

bool View::Sees(const Bounds& box) const {
    // The dot product is how far the box reaches along the normal. For normal (1,0,0) and extents
    // (1,2,3) it is 1: a centre 0.5 behind the plane is still seen, one 1.5 behind isn't. Near the
    // corners of the view a box outside may pass, too.
    return std::ranges::all_of(planes, [&](const Plane& plane) {
        return plane.DistanceTo(box.center) > -glm::dot(glm::abs(plane.normal), box.extents);
    });
}

// --- Targets

Draw::Into::Into(RenderTarget& target, const View& view)
    : former_(state->target), formerView_(state->view) {
    SwitchTo(target, view);
}

// Has to run in reverse order of the constructors, as scopes do, or a former target comes back too
// early.
Draw::Into::~Into() { SwitchTo(former_, formerView_); }

// Looks whether the state is there first, so that asking doesn't open the GPU.
RenderTarget* Draw::Target() { return state ? state->target.Get() : nullptr; }

void Draw::Clear(std::optional<Color> color, bool depth) {
    UsedTarget().WasDrawn();
    gpu::HasDrawn();
    gpu::PassState pass;
    if (!depth) {
        pass.depthTest = GL_ALWAYS;
        pass.depthWrite = false;
    }
    // glClear obeys the write masks, so those that the last pass left are replaced first.
    gpu::UseState(pass, 0);
    if (color) {
        glClearColor(color->r, color->g, color->b, color->a);
        // A clear of a part of the target leaves other colours around it, so it isn't reported.
        if (state->view.viewport == Rect{0, 0, 1, 1}) Target()->WasCleared(*color);
    }
    glClear((color ? GL_COLOR_BUFFER_BIT : 0) |
            (depth ? GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT : 0));
}

// --- Drawing

void gpu::Run(GLuint vertexArray, const Mesh::Prepared::Part& part, const Look& look) {
    UsedTarget().WasDrawn();
    gpu::HasDrawn();
    int passes = int(look.material.Shader()->PassCount());
    // With 3 passes, -1 gives 0 to 2 and 1 gives just 1; 5 gives none, as the end is held at 3.
    int first = std::max(look.pass, 0);
    int end = look.pass < 0 ? passes : std::min(first + 1, passes);
    gpu::Shining shining = gpu::LightsOn(look.layer);
    for (int pass = first; pass < end; ++pass) {
        gpu::Program* program = look.material.Use(size_t(pass), look.source, shining.onlySun);
        if (!program) continue;
        SendView();
        glUniformMatrix4fv(program->placement, 1, GL_FALSE, &look.placement[0][0]);
        if (program->lights >= 0) glUniform1i(program->lights, shining.lights);
        // A placement with a negative determinant turns the triangles' winding round. If the look
        // is mirrored as well, the two cancel out.
        gpu::UseFront(look.mirrored != (glm::determinant(glm::mat3(look.placement)) < 0));
        gpu::UseVertexArray(vertexArray);
        glDrawElements(GL_TRIANGLES, part.count, GL_UNSIGNED_INT,
                       reinterpret_cast<const void*>(part.offset));
    }
}

gpu::FlatTriangles::~FlatTriangles() {
    DeleteVertexArray(vertexArray_);
    DeleteBuffer(vertices_);
    DeleteBuffer(indices_);
}

void gpu::FlatTriangles::Send(std::span<const FlatVertex> vertices,
                              std::span<const uint32_t> indices) {
    if (!vertexArray_) {
        Open();
        // An index buffer that is bound becomes part of the current vertex array, so none may be
        // current while the buffers are made.
        UseVertexArray(0);
        vertices_ = NewBuffer();
        indices_ = NewBuffer();
        constexpr GLsizei stride = sizeof(FlatVertex);
        vertexArray_ = NewVertexArray(
            {{vertices_, AtPosition, 3, GL_FLOAT, stride, offsetof(FlatVertex, position)},
             {vertices_, AtColor, 4, GL_UNSIGNED_BYTE, stride, offsetof(FlatVertex, color)},
             {vertices_, AtUv, 4, GL_FLOAT, stride, offsetof(FlatVertex, uv)}},
            indices_);
    }
    // Binds the index buffer along with it; the second glBufferData below relies on that.
    UseVertexArray(vertexArray_);
    // The driver is waited for where it can't put them into its line.
    constexpr size_t few = 8000;
    // A vertex has 32 bytes, so this begins with 251 vertices.
    if (vertices.size_bytes() > few) HandOver();
    glBindBuffer(GL_ARRAY_BUFFER, vertices_);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices.size_bytes()), vertices.data(),
                 GL_STREAM_DRAW);
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size_bytes()), indices.data(),
                 GL_STREAM_DRAW);
}

void gpu::FlatTriangles::Run(size_t firstIndex, size_t count, const Look& look) const {
    if (count) gpu::Run(vertexArray_, {int(count), firstIndex * sizeof(uint32_t)}, look);
}

void gpu::RunFlat(std::span<const FlatVertex> vertices, std::span<const uint32_t> indices,
                  const Look& look) {
    if (indices.empty()) return;
    // Replaces what the former call sent. GL keeps the order of commands, so draws issued before
    // still show their own vertices.
    stream->Send(vertices, indices);
    stream->Run(0, indices.size(), look);
}

void Draw::Mesh(engine::Mesh& mesh, Material& material, int pass, const Matrix4& placement) {
    engine::Mesh::Prepared& prepared = mesh.Prepare();
    for (const auto& part : prepared.levels[0])
        gpu::Run(prepared.AtRest(mesh.Read()), part, {material, pass, placement});
}

void Draw::Triangles(std::span<const FlatVertex> vertices, std::span<const uint32_t> indices,
                     Material& material, int pass, const Matrix4& placement) {
    gpu::RunFlat(vertices, indices, {material, pass, placement});
}

void Draw::Blit(Texture& source, RenderTarget& target, Material* material, int pass,
                const Rect& window) {
    // GL leaves undefined what a draw reads from the texture that it writes. Both inner calls have
    // a source that differs from their target, so this goes one level deep.
    if (&source == &target) {
        auto copy = RenderTarget::Borrow(target.Width(), target.Height(), {0, 1, target.Format()});
        Blit(source, *copy);
        return Blit(*copy, target, material, pass, window);
    }
    Into into(target);
    DrawQuad(wholeClip, window, material ? *material : CopyMaterial(), pass, source);
    target.WasCopiedFrom(source);
}

Event<>& Draw::OverCameras() { return *overCameras; }

namespace {

/// A slow device would be asked for ever more frames, and whoever reads a picture would wait for all of them. So each
/// frame waits for the one before. It does so before it draws: the driver has its own thread, and has worked meanwhile.
class FrameLine {
public:
    FrameLine() = default;
    FrameLine(const FrameLine&) = delete;
    FrameLine& operator=(const FrameLine&) = delete;
    ~FrameLine() { glDeleteSync(last_); }

    void WaitForLast() {
        constexpr GLuint64 longest = 1'000'000'000;
        gpu::HandOver();
        // The new fence closes what was issued up to now. In frame 3 it closes frame 2, while the
        // wait is for the fence set at the start of frame 2, which closes frame 1. So one frame
        // may still be in work. In the first frame there is none to wait for, and deleting null
        // does nothing.
        GLsync last = std::exchange(last_, glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0));
        if (last) glClientWaitSync(last, GL_SYNC_FLUSH_COMMANDS_BIT, longest);
        glDeleteSync(last);
    }

private:
    GLsync last_ = nullptr;
};
Global<FrameLine> frameLine;

void DrawOverCameras(RenderTarget& screen) {
    // Without listeners the target isn't switched, and the event isn't even created.
    if (!overCameras || overCameras->Empty()) return;
    auto width = float(screen.Width());
    auto height = float(screen.Height());
    constexpr float depth = 10000;
    // One unit is one pixel, with the origin at the bottom left; depths from -10000 to 10000 are
    // kept.
    Draw::Into into(
        screen, View(Matrix4(1), glm::orthoLH_NO(0.0F, width, 0.0F, height, -depth, depth), {}));
    overCameras->Raise();
}

}  // namespace

void Draw::Frame() {
    RenderTarget& screen = RenderTarget::Screen();
    int samples = gpu::LiveFrame::IsNow() ? 1 : Screen::Samples();
    screen.Resize(Screen::Width(), Screen::Height(), samples);
    // Closes the screen's frame on each way out: at the end, at the early return and when a
    // listener throws.
    struct End {
        ~End() { gpu::ScreenFrame::Now().Close(); }
    } end;
    frameLine->WaitForLast();
    Cameras();
    if (gpu::ScreenFrame::Now().IsShown()) return;
    DrawOverCameras(screen);
    gpu::ScreenFrame::Now().End();
    glFlush();
}

// --- Borrowed cameras

struct Draw::Lease::Saved {
    // May be gone before the lease ends; then there is nothing to give back.
    Ref<Camera> camera;
    // Shared, so that the camera's own target outlives the lease even if nobody else holds it.
    Shared<RenderTarget> target;
    int layers;
    Clearing clearing;
    Color background;
    Vector3 position;
    Quaternion rotation;
    bool enabled;
};

// The values go by position, so their order must be that of Saved's members.
Draw::Lease::Lease(Camera& camera)
    : saved_(new Saved{camera, camera.target, camera.layers, camera.clearing, camera.background,
                       camera.Object().LocalPosition(), camera.Object().LocalRotation(),
                       camera.Enabled()}) {}

Draw::Lease::~Lease() {
    Camera* camera = saved_->camera.Get();
    if (!camera) return;
    camera->target = saved_->target;
    camera->layers = saved_->layers;
    camera->clearing = saved_->clearing;
    camera->background = saved_->background;
    camera->Object().SetLocalPosition(saved_->position);
    camera->Object().SetLocalRotation(saved_->rotation);
    camera->SetEnabled(saved_->enabled);
}

}  // namespace engine
