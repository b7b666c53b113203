#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include <atomic>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <ctime>
#include <map>
#include <memory>
#include <new>
#include <string>
#include <vector>

#include "engine/assets/Resources.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Prepared.h"
#include "engine/graphics/StillThings.h"
#include "engine/graphics/TestFigure.h"
#include "engine/scene/Template.h"
#include "engine/world/World.h"

// Run with LP_NUM_THREADS=4: the bounds are for four cores of the software driver. Each benchmark fails
// when it misses its bound, which is measured in the same run.

namespace {

std::atomic<size_t> allocations = 0;

}  // namespace

void* operator new(size_t size) {
    ++allocations;
    if (void* memory = std::malloc(size ? size : 1)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace engine {

namespace {

template <typename Function>
double Milliseconds(Function function) {
    auto begin = std::chrono::steady_clock::now();
    function();
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - begin)
        .count();
}

void Hold(benchmark::State& state, const char* name, double value, double bound) {
    state.counters[name] = value;
    if (value > bound) {
        state.SkipWithError((std::string(name) + " is " + std::to_string(value) + ", more than " +
                             std::to_string(bound))
                                .c_str());
    }
}

Camera& AddCamera(Vector3 position) {
    SceneObject& sun = SceneObject::Create("Sun");
    sun.SetAngles({50, -30, 0});
    sun.Add<Light>().intensity = 0.6F;
    SceneObject& object = SceneObject::Create("Camera");
    object.SetPosition(position);
    auto& camera = object.Add<Camera>();
    camera.angle = 45;
    return camera;
}

/// The figures' triangles as they are now, drawn by nothing but OpenGL calls, into a target of its own.
/// Program, values and state are those that the last picture left behind.
class Bare {
public:
    Bare(int width, int height, int samples, const std::vector<SkinnedModel*>& models)
        : width_(width), height_(height) {
        for (SkinnedModel* model : models) {
            Mesh baked;
            model->Bake(baked);
            Geometry geometry = baked.Read();
            for (Vector3& position : geometry.positions) position += model->Object().Position();
            meshes_.push_back(Make<Mesh>(std::move(geometry)));
            vertexArrays_.push_back(meshes_.back()->Prepare().AtRest(meshes_.back()->Read()));
            count_ = meshes_.back()->Prepare().levels[0][0].count;
        }
        Remember remember;
        drawn_ = NewFrame(samples, true);
        if (samples > 1) read_ = NewFrame(0, false);
    }

    void Draw() const {
        Remember remember;
        glBindFramebuffer(GL_FRAMEBUFFER, drawn_);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
        for (GLuint vertexArray : vertexArrays_) {
            glBindVertexArray(vertexArray);
            glDrawElements(GL_TRIANGLES, count_, GL_UNSIGNED_INT, nullptr);
        }
    }
    void Read(std::vector<uint8_t>& pixels) const {
        Remember remember;
        glBindFramebuffer(GL_READ_FRAMEBUFFER, drawn_);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, read_);
        glBlitFramebuffer(0, 0, width_, height_, 0, 0, width_, height_, GL_COLOR_BUFFER_BIT,
                          GL_NEAREST);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, read_);
        glReadPixels(0, 0, width_, height_, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    }

private:
    /// Leaves the context as the engine believes it to be.
    struct Remember {
        GLint frame = 0;
        GLint vertexArray = 0;
        Remember() {
            glGetIntegerv(GL_FRAMEBUFFER_BINDING, &frame);
            glGetIntegerv(GL_VERTEX_ARRAY_BINDING, &vertexArray);
        }
        ~Remember() {
            glBindFramebuffer(GL_FRAMEBUFFER, GLuint(frame));
            glBindVertexArray(GLuint(vertexArray));
        }
    };

    GLuint NewFrame(int samples, bool depth) const {
        GLuint frame = 0;
        glGenFramebuffers(1, &frame);
        glBindFramebuffer(GL_FRAMEBUFFER, frame);
        auto attach = [&](GLenum place, GLenum format) {
            GLuint buffer = 0;
            glGenRenderbuffers(1, &buffer);
            glBindRenderbuffer(GL_RENDERBUFFER, buffer);
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, samples, format, width_, height_);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
        };
        attach(GL_COLOR_ATTACHMENT0, GL_RGBA8);
        if (depth) attach(GL_DEPTH_STENCIL_ATTACHMENT, GL_DEPTH24_STENCIL8);
        return frame;
    }

    int width_;
    int height_;
    std::vector<Shared<Mesh>> meshes_;
    std::vector<GLuint> vertexArrays_;
    GLsizei count_ = 0;
    GLuint drawn_ = 0;
    GLuint read_ = 0;
};

}  // namespace

/// A new pose and new weights, 512 x 512, transparent, 4 samples, read back and packed as PNG.
static void Picture(benchmark::State& state) {
    WorldOptions options;
    options.draws = false;
    World world(options);
    world.Step();
    TestFigure figure;
    Camera& camera = AddCamera({0, 0.9F, -2.4F});
    camera.background = {0, 0, 0, 0};
    camera.target = Make<RenderTarget>(512, 512, TargetOptions{.samples = 4});
    Image image;
    size_t bytes = 0;
    float time = 0;
    auto picture = [&] {
        figure.Move(time += 0.1F);
        camera.DrawNow();
        camera.target->Read(image);
        bytes += EncodePng(image).size();
    };
    picture();
    Bare triangles(512, 512, 4, {&figure.Model()});
    std::vector<uint8_t> pixels(512 * 512 * 4);
    auto bare = [&] {
        triangles.Draw();
        triangles.Read(pixels);
        bytes += EncodePng(ImageView(512, 512, PixelFormat::Rgba32, pixels)).size();
    };

    double whole = 0;
    double least = 0;
    for (auto _ : state) {
        whole += Milliseconds(picture);
        least += Milliseconds(bare);
    }
    benchmark::DoNotOptimize(bytes);
    Hold(state, "times_bare", whole / least, 1.3);
}
BENCHMARK(Picture)->Unit(benchmark::kMillisecond)->Iterations(200);

/// Thirty figures that move about on a phone's screen.
static void Room(benchmark::State& state) {
    WorldOptions options;
    options.draws = false;
    World world(options);
    world.Step();
    Camera& camera = AddCamera({0, 1.2F, -7});
    std::vector<std::unique_ptr<TestFigure>> figures;
    for (int row = 0; row < 5; ++row) {
        for (int column = 0; column < 6; ++column) {
            Vector3 position(float(column) * 0.6F - 1.5F, 0, float(row) * 1.2F);
            figures.push_back(std::make_unique<TestFigure>(position));
        }
    }
    float time = 0;
    auto update = [&] {
        time += 1 / 60.0F;
        for (const auto& figure : figures) figure->Move(time);
        world.Step();
        View view(camera.ToView(), camera.Projection(), camera.Object().Position());
        static DrawList list;
        list.Gather(view);
        SkinnedModel::MoveGathered();
    };
    auto draw = [&] {
        camera.DrawNow();
        glFinish();
    };
    for (int i = 0; i < 20; ++i) {
        update();
        draw();
    }
    std::vector<SkinnedModel*> models;
    for (const auto& figure : figures) models.push_back(&figure->Model());
    Bare triangles(750, 1624, 0, models);
    auto bare = [&] {
        triangles.Draw();
        glFinish();
    };

    double updating = 0;
    double drawing = 0;
    double least = 0;
    size_t allocated = 0;
    for (auto _ : state) {
        size_t before = allocations;
        updating += Milliseconds(update);
        drawing += Milliseconds(draw);
        allocated += allocations - before;
        least += Milliseconds(bare);
    }
    auto frames = double(state.iterations());
    state.counters["drawing_ms"] = drawing / frames;
    Hold(state, "times_bare", drawing / least, 1.2);
    Hold(state, "update_ms", updating / frames, 3);
    Hold(state, "allocations", double(allocated) / frames, 0);
}
BENCHMARK(Room)->Unit(benchmark::kMillisecond)->Iterations(60);

/// Four thousand things of a map that stand still, before and after they are drawn together.
static void StillMap(benchmark::State& state) {
    WorldOptions options;
    options.draws = false;
    World world(options);
    world.Step();
    Camera& camera = AddCamera({0, 12, -30});
    camera.Object().SetAngles({20, 0, 0});
    camera.target = Make<RenderTarget>(750, 1624);
    SceneObject& map = SceneObject::Create("Map");
    Geometry box{.positions = {{0, 0, 0}, {0, 0.2F, 0}, {0.2F, 0.2F, 0}, {0.2F, 0, 0}},
                 .parts = {{0, 1, 2, 0, 2, 3}}};
    auto mesh = Make<Mesh>(box);
    std::vector<Shared<Material>> stones;
    for (int i = 0; i < 8; ++i) stones.push_back(Make<Material>("Lit"));
    for (int i = 0; i < 4000; ++i) {
        auto& thing = SceneObject::Create("Thing", map);
        thing.SetLocalPosition({float(i % 80) * 0.5F - 20, 0, float(i / 80) * 0.5F});
        thing.Add<Model>([&](Model& model) {
            model.mesh = mesh;
            model.materials = {stones[size_t(i) % stones.size()]};
        });
    }
    // Of the main thread: what others fill stays the same.
    auto now = [] {
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
    };
    auto draw = [&] {
        double begin = now();
        camera.DrawNow();
        double spent = now() - begin;
        glFinish();
        return spent;
    };
    draw();
    double apart = 0;
    for (int i = 0; i < 10; ++i) apart += draw() / 10;
    map.Add<StillThings>([](StillThings& things) { things.patience = 0; });
    for (int i = 0; i < 200; ++i) world.Step();
    draw();
    double together = 0;
    for (auto _ : state) together += draw();
    together /= double(state.iterations());
    state.counters["apart_ms"] = apart;
    state.counters["together_ms"] = together;
    Hold(state, "share_of_apart", together / apart, 0.4);
}
BENCHMARK(StillMap)->Unit(benchmark::kMillisecond)->Iterations(20);

/// Thirty avatars of the content that dance, eight of them near. The same with all their triangles are the bound.
static void Avatars(benchmark::State& state) {
    WorldOptions options;
    options.draws = false;
    World world(options);
    world.Step();
    Camera& camera = AddCamera({0, 1.2F, -4});
    RenderTarget::Screen().Resize(750, 1624, 1);
    auto figure = Resources::Load<Template>("figures/figure");
    constexpr int fullLayer = 5;
    std::map<uint32_t, Shared<Mesh>> full;
    std::vector<SceneObject*> hips;
    for (int i = 0; i < 60; ++i) {
        SceneObject& avatar = Instantiate(*figure);
        int place = i / 2;
        avatar.SetPosition({float(place % 8) * 0.6F - 2.1F, 0, float(place / 8) * 2.5F});
        avatar.SetAngles({0, 180, 0});
        hips.push_back(avatar.Child("body/hips"));
        if (i % 2 == 0) continue;
        avatar.SetLayers(fullLayer);
        for (SkinnedModel* model : avatar.GetAllBelow<SkinnedModel>()) {
            Shared<Mesh>& mesh = full[model->mesh->Id()];
            if (!mesh) {
                mesh = model->mesh->Copy();
                mesh->Write(&Geometry::coarser, {});
            }
            model->mesh = mesh;
        }
    }
    struct Spent {
        double all = 0;
        double main = 0;
    };
    auto now = [](clockid_t clock) {
        timespec time{};
        clock_gettime(clock, &time);
        return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
    };
    float time = 0;
    // Processor time says more on a busy machine.
    auto draw = [&](bool isFull, Spent& spent) {
        time += 1 / 60.0F;
        for (SceneObject* each : hips) each->SetLocalAngles({0, 20 * std::sin(time), 0});
        world.Step();
        camera.layers = isFull ? 1 << fullLayer : ~(1 << fullLayer);
        double all = now(CLOCK_PROCESS_CPUTIME_ID);
        double main = now(CLOCK_THREAD_CPUTIME_ID);
        camera.DrawNow();
        spent.main += now(CLOCK_THREAD_CPUTIME_ID) - main;
        glFinish();
        spent.all += now(CLOCK_PROCESS_CPUTIME_ID) - all;
    };
    Spent first;
    for (int i = 0; i < 6; ++i) draw(i % 2, first);
    Spent drawing;
    Spent whole;
    for (auto _ : state) {
        draw(false, drawing);
        draw(true, whole);
    }
    auto frames = double(state.iterations());
    state.counters["cpu_ms"] = drawing.all / frames;
    state.counters["main_ms"] = drawing.main / frames;
    Hold(state, "share_of_all_triangles", drawing.all / whole.all, 0.5);
    Hold(state, "share_of_main_thread", drawing.main / whole.main, 0.5);
}
BENCHMARK(Avatars)->Unit(benchmark::kMillisecond)->Iterations(20);

}  // namespace engine
