/*
 * Opens OpenGL ES 3 without a window and keeps account of what the main context was last told, so
 * that calls which change nothing are left out. Functions that need this account reach it through
 * `Opened`, which opens the context on first use and belongs to the main thread. Workers have a
 * second context that shares buffers and textures with the first, and take turns at it through
 * `WorkerContext`. The account holds only if bindings are changed here: whatever is bound or
 * deleted elsewhere has to be made known to it.
 */
#include "engine/graphics/Gpu.h"

#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GLES3/gl3.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cassert>
#include <cstdlib>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <utility>
#include <vector>

#include "engine/base/Answer.h"
#include "engine/graphics/Cover.h"
#include "engine/graphics/DriverMemory.h"
#include "engine/jobs/Jobs.h"

namespace engine::gpu {

namespace {

// OpenGL ES 3 promises at least this many to a fragment shader. The last one is where
// `BindForChange` works.
constexpr GLuint unitCount = 16;

/// Mesa works on a thread of its own then, as a GPU would: it takes commands, and the main thread goes on. It reads this
/// when it opens; by then other threads may read the environment, too, so it is set before `main`.
[[maybe_unused]] const int driverThread = setenv("mesa_glthread", "true", 0);
/// It would tell each user that.
[[maybe_unused]] const int driverSilence = setenv("MESA_DEBUG", "silent", 0);

/// What the context was last told. Never freed: textures may end while the process does.
struct State {
    PassState pass;
    // Empty at first, so the first `UseState` never takes its early way out.
    std::optional<uint8_t> stencil;
    bool mirrored = false;
    GLuint program = 0;
    GLuint vertexArray = 0;
    GLuint frame = 0;
    GLuint activeUnit = 0;
    std::array<GLuint, unitCount> textures{};
    std::array<GLuint, unitCount> usedSamplers{};
    /// By filter, wrap and mipmaps.
    std::array<GLuint, 12> samplers{};
    // Each window belongs to the frame that was bound when `Narrow` was called.
    std::vector<std::pair<GLuint, Window>> narrowed;
    // The texture behind the bound frame, whose count goes up in `HasDrawn`.
    GLuint frameTexture = 0;
    // Set while the bound frame still lacks depth. The first pass that needs some adds it, so a
    // frame that never does goes without.
    MissingDepth* missingDepth = nullptr;
    /// By texture.
    std::vector<uint32_t> changes;
    /// Nobody has these yet.
    std::vector<GLuint> newVertexArrays;
    std::vector<GLuint> newBuffers;
};

// Tries a display that needs no window system first, then the default one. It throws only when
// neither can be initialized.
EGLDisplay OpenDisplay() {
    auto getDisplay = reinterpret_cast<PFNEGLGETPLATFORMDISPLAYEXTPROC>(
        eglGetProcAddress("eglGetPlatformDisplayEXT"));
    constexpr EGLenum surfaceless = 0x31DD;  // EGL_PLATFORM_SURFACELESS_MESA
    EGLDisplay display =
        getDisplay ? getDisplay(surfaceless, EGL_DEFAULT_DISPLAY, nullptr) : EGL_NO_DISPLAY;
    if (display != EGL_NO_DISPLAY && eglInitialize(display, nullptr, nullptr)) return display;
    display = eglGetDisplay(EGL_DEFAULT_DISPLAY);
    if (display != EGL_NO_DISPLAY && eglInitialize(display, nullptr, nullptr)) return display;
    throw std::runtime_error("no display driver for OpenGL ES was found");
}

struct Contexts {
    EGLDisplay display = EGL_NO_DISPLAY;
    EGLConfig config = nullptr;
    EGLContext main = EGL_NO_CONTEXT;
    std::once_flag opened;
    // True from the start of the job in `LoadDriver` to its end, whether that succeeds or throws.
    std::atomic<bool> isComing = false;
    /// Opened by the first who needs it, and used by whoever holds the lock.
    EGLContext ofWorkers = EGL_NO_CONTEXT;
    std::mutex lock;
};
Contexts& AllContexts() {
    static auto* contexts = new Contexts();
    return *contexts;
}

// Shares its objects with the main context. When the main one itself is made, `contexts.main` is
// still `EGL_NO_CONTEXT`, so it shares with none.
EGLContext NewContext(const Contexts& contexts) {
    constexpr EGLint version[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_NONE};
    return eglCreateContext(contexts.display, contexts.config, contexts.main, version);
}

/// Any thread: whoever comes second waits.
void OpenDriver() {
    Contexts& contexts = AllContexts();
    // If `OpenDisplay` throws, the flag stays unset and the next caller tries again. Finding no
    // configuration doesn't throw: `main` stays empty, and `OpenContext` reports it.
    std::call_once(contexts.opened, [&contexts] {
        contexts.display = OpenDisplay();
        eglBindAPI(EGL_OPENGL_ES_API);
        constexpr EGLint wishes[] = {EGL_RENDERABLE_TYPE, EGL_OPENGL_ES3_BIT, EGL_SURFACE_TYPE, 0,
                                     EGL_NONE};
        EGLint found = 0;
        eglChooseConfig(contexts.display, wishes, &contexts.config, 1, &found);
        if (found) contexts.main = NewContext(contexts);
        // The driver ends with the process, and workers may still be at work: from then on none gets in.
        std::atexit([] { AllContexts().lock.lock(); });
    });
}

void OpenContext() {
    KeepMemory();
    OpenDriver();
    // The API is chosen for each thread, and `OpenDriver` may have run on another.
    eglBindAPI(EGL_OPENGL_ES_API);
    Contexts& contexts = AllContexts();
    if (contexts.main == EGL_NO_CONTEXT ||
        !eglMakeCurrent(contexts.display, EGL_NO_SURFACE, EGL_NO_SURFACE, contexts.main)) {
        throw std::runtime_error("OpenGL ES 3 could not be opened");
    }
}

std::atomic<bool> isOpen = false;

State& Opened() {
    assert(OnMainThread());
    // If opening throws, the static stays unmade, and the next call tries again.
    static State* state = [] {
        OpenContext();
        glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
        glPixelStorei(GL_PACK_ALIGNMENT, 1);
        glFrontFace(GL_CW);
        glEnable(GL_CULL_FACE);
        glEnable(GL_DEPTH_TEST);
        // Stays on but for clears and copies of whole frames, so `UseWindow` limits drawing with
        // the scissor alone.
        glEnable(GL_SCISSOR_TEST);
        glDepthFunc(GL_LEQUAL);
        // What a mesh without these rows gets for each vertex: a normal that points up, a tangent
        // along x, and white. `NewVertexArray` leaves such attributes off.
        glVertexAttrib3f(AtNormal, 0, 1, 0);
        glVertexAttrib4f(AtTangent, 1, 0, 0, 1);
        glVertexAttrib4f(AtColor, 1, 1, 1, 1);
        isOpen = true;
        return new State();
    }();
    return *state;
}

void Switch(GLenum feature, bool on) {
    if (on) {
        glEnable(feature);
    } else {
        glDisable(feature);
    }
}

GLuint SamplerFor(State& state, const Texture& texture) {
    // Three wraps, two filters and mipmaps or none make 12 places. Wrap 1, filter 1 and mipmaps
    // give 4 + 2 + 1 = 7. Each sampler is made when first asked for; 0 means not yet.
    size_t place = size_t(texture.wrap) * 4 + size_t(texture.filter) * 2 + size_t(texture.mipmaps);
    GLuint& sampler = state.samplers[place];
    if (sampler) return sampler;
    glGenSamplers(1, &sampler);
    bool linear = texture.filter == Filter::Linear;
    GLint smaller = linear ? GL_LINEAR : GL_NEAREST;
    if (texture.mipmaps) smaller = linear ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST_MIPMAP_NEAREST;
    constexpr GLint wraps[] = {GL_CLAMP_TO_EDGE, GL_REPEAT, GL_MIRRORED_REPEAT};
    glSamplerParameteri(sampler, GL_TEXTURE_MIN_FILTER, smaller);
    glSamplerParameteri(sampler, GL_TEXTURE_MAG_FILTER, linear ? GL_LINEAR : GL_NEAREST);
    glSamplerParameteri(sampler, GL_TEXTURE_WRAP_S, wraps[size_t(texture.wrap)]);
    glSamplerParameteri(sampler, GL_TEXTURE_WRAP_T, wraps[size_t(texture.wrap)]);
    return sampler;
}

}  // namespace

// `State` starts with these values, so they have to agree with what `Opened` tells the context.
// Otherwise `UseState` would leave out a call that is needed.
PassState::PassState()
    : cull(GL_BACK), depthTest(GL_LEQUAL), stencilTest(GL_ALWAYS), stencilPass(GL_KEEP) {}

void Open() { Opened(); }

bool IsOpen() { return isOpen; }

namespace {
/// Since the driver's thread was last given all.
thread_local bool isMuch = false;
}  // namespace

void TakesLong() { isMuch = true; }

// Flushes only if something big was sent since the last time, so it costs next to nothing to call
// often.
void HandOver() {
    if (std::exchange(isMuch, false)) glFlush();
}

void LoadDriver() {
    // The exchange lets one caller through while a job is under way. `KeepMemory` has to come
    // before the job, as the driver takes its memory there.
    if (isOpen || AllContexts().isComing.exchange(true)) return;
    KeepMemory();
    Jobs::Run([] {
        // A fault is told to whoever draws first.
        struct End {
            ~End() {
                AllContexts().isComing = false;
                AllContexts().isComing.notify_all();
            }
        } end;
        OpenDriver();
    });
}

bool IsDriverComing() { return AllContexts().isComing; }

// Returns at once if no job is under way.
void AwaitDriver() {
    AllContexts().isComing.wait(true);
    // Workers leave nothing behind that isn't done yet; the main thread does.
    if (isOpen) glFinish();
}

// Holds the lock until the destructor, so one worker at a time uses the context. A second
// `WorkerContext` on the same thread would wait for itself.
WorkerContext::WorkerContext() {
    Contexts& contexts = AllContexts();
    contexts.lock.lock();
    eglBindAPI(EGL_OPENGL_ES_API);
    bool isNew = contexts.ofWorkers == EGL_NO_CONTEXT;
    if (isNew) contexts.ofWorkers = NewContext(contexts);
    eglMakeCurrent(contexts.display, EGL_NO_SURFACE, EGL_NO_SURFACE, contexts.ofWorkers);
    // Pixel storage belongs to each context, so what `Opened` set doesn't count here. Once is
    // enough, as the context is kept.
    if (isNew) glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
}

WorkerContext::~WorkerContext() {
    // The main context may use it from now on.
    glFinish();
    Contexts& contexts = AllContexts();
    // A context can be current on one thread only. It is let go before the lock is, or the next
    // worker couldn't take it.
    eglMakeCurrent(contexts.display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    contexts.lock.unlock();
}

namespace {

bool UsesDepth(const PassState& pass) {
    return pass.depthTest != GL_ALWAYS || pass.depthWrite || pass.stencilTest != GL_ALWAYS ||
           pass.stencilPass != GL_KEEP;
}

void AddDepth(MissingDepth& depth) {
    depth.Add();
    // Clearing obeys the write masks, so the pass is reset first. The scissor would limit it too,
    // and the new depth has to be cleared all over.
    UseState(PassState(), 0);
    glDisable(GL_SCISSOR_TEST);
    glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    glEnable(GL_SCISSOR_TEST);
}

}  // namespace

void UseState(const PassState& pass, uint8_t stencil) {
    State& state = Opened();
    // Taken out before the call: `AddDepth` calls `UseState` with a pass that tests depth, and
    // would come back here without end. It also precedes the comparison below, because it changes
    // the state that is compared.
    if (state.missingDepth && UsesDepth(pass))
        AddDepth(*std::exchange(state.missingDepth, nullptr));
    if (state.stencil == stencil && state.pass == pass) return;
    if (!(state.pass.blending == pass.blending)) {
        // Left off where it changes nothing: blending doubles the software driver's work.
        Switch(GL_BLEND, !(pass.blending == PassState::Blending()));
        glBlendFuncSeparate(pass.blending.source, pass.blending.target, pass.blending.sourceAlpha,
                            pass.blending.targetAlpha);
    }
    if (state.pass.cull != pass.cull) {
        Switch(GL_CULL_FACE, pass.cull != GL_NONE);
        if (pass.cull != GL_NONE) glCullFace(pass.cull);
    }
    if (state.pass.depthTest != pass.depthTest) glDepthFunc(pass.depthTest);
    if (state.pass.depthWrite != pass.depthWrite) glDepthMask(pass.depthWrite);
    if (state.pass.colorWrite != pass.colorWrite) {
        GLboolean write = pass.colorWrite;
        glColorMask(write, write, write, write);
    }
    // Stencil work is needed if the test can fail or a pass writes something. Otherwise it is
    // switched off, and the old function and operation stay without effect.
    bool stencils = pass.stencilTest != GL_ALWAYS || pass.stencilPass != GL_KEEP;
    Switch(GL_STENCIL_TEST, stencils);
    if (stencils) {
        glStencilFunc(pass.stencilTest, stencil, 0xFF);
        glStencilOp(GL_KEEP, GL_KEEP, pass.stencilPass);
    }
    state.pass = pass;
    state.stencil = stencil;
}

// A mirrored model has its triangles wound the other way, so culling would take the wrong side.
void UseFront(bool mirrored) {
    if (std::exchange(Opened().mirrored, mirrored) == mirrored) return;
    glFrontFace(mirrored ? GL_CCW : GL_CW);
}

void UseProgram(GLuint program) {
    State& state = Opened();
    if (state.program == program) return;
    glUseProgram(program);
    state.program = program;
}

void UseTexture(GLuint unit, Texture& texture) {
    GLuint name = texture.Prepare();
    State& state = Opened();
    GLuint sampler = SamplerFor(state, texture);
    // A sampler is bound to a unit by number, without making that unit active, and overrides the
    // texture's own filter and wrap.
    if (state.usedSamplers[unit] != sampler) {
        glBindSampler(unit, sampler);
        state.usedSamplers[unit] = sampler;
    }
    if (state.textures[unit] == name) return;
    if (state.activeUnit != unit) glActiveTexture(GL_TEXTURE0 + unit);
    state.activeUnit = unit;
    glBindTexture(GL_TEXTURE_2D, name);
    state.textures[unit] = name;
}

// Uses the last unit, so what is bound for drawing on the others stays. It binds without
// comparing, and records it for `UseTexture`.
void BindForChange(GLuint texture) {
    State& state = Opened();
    constexpr GLuint unit = unitCount - 1;
    if (state.activeUnit != unit) glActiveTexture(GL_TEXTURE0 + unit);
    state.activeUnit = unit;
    glBindTexture(GL_TEXTURE_2D, texture);
    state.textures[unit] = texture;
}

void UseFrame(GLuint frame, GLuint texture, MissingDepth* depth) {
    State& state = Opened();
    // Set even if the frame is bound already. `depth` isn't owned and has to live until it is
    // used, replaced, or dropped by `DeleteFrame`.
    state.frameTexture = texture;
    state.missingDepth = depth;
    if (state.frame != frame) glBindFramebuffer(GL_FRAMEBUFFER, frame);
    state.frame = frame;
}

// The viewport keeps its full size, so the picture isn't squeezed; only the scissor shrinks. A
// window of 100 by 100 at 0, 0, narrowed to 60, 0, 200, 50, leaves 40 by 50 at 60, 0. Where
// nothing is left the size becomes 0, since a negative one is an error.
void UseWindow(int x, int y, int width, int height) {
    glViewport(x, y, width, height);
    Window open{x, y, x + width, y + height};
    for (const auto& [frame, window] : Opened().narrowed) {
        if (frame != Opened().frame) continue;
        open = {std::max(open.left, window.left), std::max(open.bottom, window.bottom),
                std::min(open.right, window.right), std::min(open.top, window.top)};
    }
    glScissor(open.left, open.bottom, std::max(open.right - open.left, 0),
              std::max(open.top - open.bottom, 0));
}

// Takes effect at the next `UseWindow`. Several for one frame leave what they have in common.
void Narrow(const Window& window) { Opened().narrowed.emplace_back(Opened().frame, window); }

void Widen() {
    if (IsOpen()) Opened().narrowed.clear();
}

void HasDrawn() {
    TakesLong();
    HasChanged(Opened().frameTexture);
}

// Whoever keeps an earlier count can tell whether the texture has changed since. A texture never
// counted has 0. Deleting one leaves its count, so a name that is given out again goes on from
// there.
uint32_t ChangesOf(GLuint texture) {
    const std::vector<uint32_t>& changes = Opened().changes;
    return texture < changes.size() ? changes[texture] : 0;
}

void HasChanged(GLuint texture) {
    std::vector<uint32_t>& changes = Opened().changes;
    if (texture >= changes.size()) changes.resize(texture + 1);
    ++changes[texture];
}

void CopyFrame(GLuint from, GLuint to, int width, int height) {
    GLuint used = Opened().frame;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, to);
    // The scissor would cut the copy as well. Binding `GL_FRAMEBUFFER` at the end sets both
    // reading and drawing back to the recorded frame.
    glDisable(GL_SCISSOR_TEST);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    glEnable(GL_SCISSOR_TEST);
    glBindFramebuffer(GL_FRAMEBUFFER, used);
}

// `to` needs room for `width * height * 4` bytes, in rows without gaps. Only the frame for reading
// changes, so drawing and its record are left alone.
void ReadFrame(GLuint frame, int x, int y, int width, int height, uint8_t* to) {
    Open();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, frame);
    glReadPixels(x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, to);
}

namespace {

/// The driver is waited for, so many names are asked for at a time.
GLuint NewName(std::vector<GLuint>& names, void (*ask)(GLsizei, GLuint*)) {
    if (names.empty()) {
        constexpr GLsizei count = 64;
        HandOver();
        names.resize(count);
        ask(count, names.data());
    }
    GLuint name = names.back();
    names.pop_back();
    return name;
}

}  // namespace

GLuint NewBuffer() {
    // Buffer names are valid in both contexts, so a worker asks for its own and leaves the main
    // thread's stock alone. Vertex arrays aren't shared, so those are made on the main thread
    // only.
    if (OnMainThread()) return NewName(Opened().newBuffers, glGenBuffers);
    GLuint buffer = 0;
    glGenBuffers(1, &buffer);
    return buffer;
}

GLuint NewVertexArray(std::initializer_list<Row> rows, GLuint indices) {
    GLuint vertexArray = NewName(Opened().newVertexArrays, glGenVertexArrays);
    UseVertexArray(vertexArray);
    for (const Row& row : rows) {
        if (!row.count) continue;
        glBindBuffer(GL_ARRAY_BUFFER, row.buffer);
        glEnableVertexAttribArray(row.attribute);
        // Whole numbers are normalized: an unsigned byte of 255 arrives as 1.
        glVertexAttribPointer(row.attribute, row.count, row.type, row.type != GL_FLOAT, row.stride,
                              reinterpret_cast<const void*>(row.offset));
    }
    // The vertex array remembers this binding, so it has to be made while that array is bound.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, indices);
    return vertexArray;
}

void UseVertexArray(GLuint vertexArray) {
    State& state = Opened();
    if (state.vertexArray == vertexArray) return;
    glBindVertexArray(vertexArray);
    state.vertexArray = vertexArray;
}

void DeleteTexture(GLuint& texture) {
    if (!texture) return;
    // Deleting unbinds the texture, and its name may be given out again. Were it still on record,
    // `UseTexture` would take the new one for bound.
    for (GLuint& used : Opened().textures) {
        if (used == texture) used = 0;
    }
    glDeleteTextures(1, &texture);
    texture = 0;
}

void DeleteVertexArray(GLuint& vertexArray) {
    if (!vertexArray) return;
    if (Opened().vertexArray == vertexArray) Opened().vertexArray = 0;
    glDeleteVertexArrays(1, &vertexArray);
    vertexArray = 0;
}

void DeleteBuffer(GLuint& buffer) {
    if (buffer) glDeleteBuffers(1, &buffer);
    buffer = 0;
}

void DeleteFrame(GLuint& frame) {
    if (!frame) return;
    // Deleting the bound frame binds 0 in its place, and the record follows.
    if (Opened().frame == frame) {
        Opened().frame = 0;
        Opened().missingDepth = nullptr;
    }
    glDeleteFramebuffers(1, &frame);
    frame = 0;
}

}  // namespace engine::gpu
