/*
 * Measures what drawing costs and fails when it costs too much. Picture, Room and Avatars compare
 * the engine with a plainer way to draw the same figures, StillMap compares still things before
 * and after they are joined. Both sides are timed in one run, so the bounds are mostly ratios that
 * don't depend on the machine's speed. Each benchmark builds a world, draws some frames that don't
 * count, and hands its sums to Hold at the end. The replaced operator new counts allocations for
 * Room.
 */
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>

#include <atomic>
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
#include "engine/graphics/SkinnedModel.h"
#include "engine/graphics/StillThings.h"
#include "engine/scene/Template.h"
#include "engine/world/World.h"

// Run with LP_NUM_THREADS=4: the bounds are for four cores of the software driver. Each benchmark fails
// when it misses its bound, which is measured in the same run.

namespace {

// Atomic, as worker threads allocate, too.
std::atomic<size_t> allocations = 0;

}  // namespace

void* operator new(size_t size) {
    ++allocations;
    // new must give a real address even for size 0, where malloc may return null.
    if (void* memory = std::malloc(size ? size : 1)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

namespace engine {

namespace {

// The value is recorded before the check, so a miss still has its number. A value equal to the
// bound passes, which is what lets a bound of 0 mean none.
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

double Spent(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    // In milliseconds: 2 s and 500,000,000 ns give 2500.
    return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}
/// Processor time says more on a busy machine.
template <typename Function>
double OfAllThreads(Function function) {
    // Counts the threads of a software driver as well. The function has to wait for its drawing,
    // by glFinish or by reading the picture, or work would slip past the second reading of the
    // clock.
    double begin = Spent(CLOCK_PROCESS_CPUTIME_ID);
    function();
    return Spent(CLOCK_PROCESS_CPUTIME_ID) - begin;
}

/// One of the content's avatars, which turns about its hips.
class Dancer {
public:
    explicit Dancer(Vector3 position = {}) {
        // Loaded by the first dancer and kept for the later ones.
        static Global<Shared<Template>> figure;
        if (!*figure) *figure = Resources::Load<Template>("figures/figure");
        SceneObject& avatar = Instantiate(**figure);
        avatar.SetPosition(position);
        avatar.SetAngles({0, 180, 0});
        hips_ = avatar.Child("body/hips");
        // Move turns from here and not from the last pose, so turns don't add up: the same time
        // gives the same pose, at most 20 to either side.
        rest_ = hips_->LocalRotation();
        models = avatar.GetAllBelow<SkinnedModel>();
    }
    void Move(float time) {
        hips_->SetLocalRotation(AngleAxis(20 * std::sin(time), {0, 1, 0}) * rest_);
    }

    std::vector<SkinnedModel*> models;

private:
    SceneObject* hips_;
    Quaternion rest_;
};

/// All triangles of figures as they stand there now, drawn with nothing but the calls that it takes.
class Bare {
public:
    Bare(const Camera& camera, int width, int height, int samples,
         const std::vector<SkinnedModel*>& models)
        : view_(camera.ToView(), camera.Projection(), camera.Object().Position()),
          target_(Make<RenderTarget>(width, height, TargetOptions{.samples = samples})) {
        for (SkinnedModel* model : models) {
            Drawn drawn{Make<Mesh>(), model->materials, Matrix4(1)};
            // Freezes the pose of this moment into a mesh of its own. Later draws cost no
            // skinning, however the dancers move meanwhile.
            model->Bake(*drawn.mesh);
            drawn.place =
                Placement(model->Object().Position(), model->Object().Rotation(), Vector3(1));
            drawn_.push_back(std::move(drawn));
        }
    }
    RenderTarget& Draw() {
        Draw::Into into(*target_, view_);
        Draw::Clear(Color(1, 1, 1, 1));
        for (Drawn& each : drawn_) {
            Mesh::Prepared& prepared = each.mesh->Prepare();
            // Takes one part for each material, so a mesh needs at least as many parts as the
            // model has materials. Level 0 has all the triangles, and -1 draws all passes.
            for (size_t part = 0; part < each.materials.size(); ++part) {
                gpu::Run(prepared.AtRest(each.mesh->Read()), prepared.levels[0][part],
                         {*each.materials[part], -1, each.place});
            }
        }
        return *target_;
    }

private:
    struct Drawn {
        Shared<Mesh> mesh;
        std::vector<Shared<Material>> materials;
        Matrix4 place;
    };
    View view_;
    Shared<RenderTarget> target_;
    std::vector<Drawn> drawn_;
};

}  // namespace

/// An avatar in a new pose, as the shell gets it: whole, with 4 samples, read back and packed as PNG.
static void Picture(benchmark::State& state) {
    WorldOptions options;
    options.draws = false;
    World world(options);
    world.Step();
    constexpr int width = 256;
    constexpr int height = 455;
    Dancer dancer;
    Camera& camera = AddCamera({0, 0.55F, -4});
    camera.angle = 18;
    camera.background = {1, 1, 1, 1};
    camera.target = Make<RenderTarget>(width, height, TargetOptions{.samples = 4});
    Image image;
    size_t bytes = 0;
    float time = 0;
    auto picture = [&] {
        // A new pose each time, so no picture can be taken over from the one before.
        dancer.Move(time += 0.1F);
        camera.DrawNow();
        camera.target->Read(image);
        bytes += EncodePng(image).size();
    };
    // Once ahead of the loop, so that what is done just the first time isn't measured. It also
    // sets the pose that Bare freezes on the next line.
    picture();
    Bare triangles(camera, width, height, 4, dancer.models);
    auto bare = [&] {
        triangles.Draw().Read(image);
        bytes += EncodePng(image).size();
    };
    bare();

    double whole = 0;
    double least = 0;
    // Both take turns, so that a busy spell of the machine hits both alike.
    for (auto _ : state) {
        whole += OfAllThreads(picture);
        least += OfAllThreads(bare);
    }
    benchmark::DoNotOptimize(bytes);
    state.counters["cpu_ms"] = whole / double(state.iterations());
    // The iterations cancel out. 17 ms against 20 ms is 0.85 and passes; 19 ms is 0.95 and fails.
    Hold(state, "times_bare", whole / least, 0.9);
}
BENCHMARK(Picture)->Unit(benchmark::kMillisecond)->Iterations(100);

/// Thirty avatars that move about on a phone's screen.
static void Room(benchmark::State& state) {
    WorldOptions options;
    options.draws = false;
    World world(options);
    world.Step();
    Camera& camera = AddCamera({0, 1.2F, -4});
    RenderTarget::Screen().Resize(750, 1624, 1);
    std::vector<Dancer> dancers;
    std::vector<SkinnedModel*> models;
    for (int i = 0; i < 30; ++i) {
        // Rows of eight, the last with six: number 29 is in column 5 of row 3, at x = 5 * 0.6 -
        // 2.1 = 0.9 and z = 7.5. The reference holds until the next emplace_back, which may move
        // the dancers; the pointers to their models stay good.
        Dancer& dancer =
            dancers.emplace_back(Vector3(float(i % 8) * 0.6F - 2.1F, 0, float(i / 8) * 2.5F));
        models.insert(models.end(), dancer.models.begin(), dancer.models.end());
    }
    float time = 0;
    auto update = [&] {
        time += 1 / 60.0F;
        for (Dancer& dancer : dancers) dancer.Move(time);
        world.Step();
        View view(camera.ToView(), camera.Projection(), camera.Object().Position());
        // Static, so that it keeps its memory from frame to frame; a new list each time would
        // count as allocations.
        static DrawList list;
        list.Gather(view);
        // Gathering and moving happen here, outside of the timed draw. Their allocations count all
        // the same.
        SkinnedModel::MoveGathered();
    };
    auto draw = [&] {
        camera.DrawNow();
        // Waits for the driver's threads, so that their work falls into the measured time.
        glFinish();
    };
    // Gives buffers time to grow to their size, as later frames may not allocate at all.
    for (int i = 0; i < 20; ++i) {
        update();
        draw();
    }
    Bare triangles(camera, 750, 1624, 1, models);
    auto bare = [&] {
        triangles.Draw();
        glFinish();
    };
    bare();

    double drawing = 0;
    double least = 0;
    size_t allocated = 0;
    for (auto _ : state) {
        // Spans the update and the draw, but not the bare one, whose allocations don't matter.
        size_t before = allocations;
        update();
        drawing += OfAllThreads(draw);
        allocated += allocations - before;
        least += OfAllThreads(bare);
    }
    auto frames = double(state.iterations());
    state.counters["cpu_ms"] = drawing / frames;
    Hold(state, "times_bare", drawing / least, 0.6);
    // One allocation in 30 frames makes 0.03 and fails.
    Hold(state, "allocations", double(allocated) / frames, 0);
}
BENCHMARK(Room)->Unit(benchmark::kMillisecond)->Iterations(30);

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
        // 80 to a row and 50 rows: the last, 3999, is at x = 79 * 0.5 - 20 = 19.5 and z = 49 * 0.5
        // = 24.5.
        thing.SetLocalPosition({float(i % 80) * 0.5F - 20, 0, float(i / 80) * 0.5F});
        thing.Add<Model>([&](Model& model) {
            model.mesh = mesh;
            // Materials take turns, so neighbours differ and each of the eight has 500 things
            // spread over the map.
            model.materials = {stones[size_t(i) % stones.size()]};
        });
    }
    auto draw = [&] {
        // Of the main thread: what others fill stays the same.
        double begin = Spent(CLOCK_THREAD_CPUTIME_ID);
        camera.DrawNow();
        double spent = Spent(CLOCK_THREAD_CPUTIME_ID) - begin;
        glFinish();
        return spent;
    };
    // Not counted, as the first draw also prepares the mesh and the materials.
    draw();
    double apart = 0;
    for (int i = 0; i < 10; ++i) apart += draw() / 10;
    map.Add<StillThings>([](StillThings& things) { things.patience = 0; });
    // Steps without drawing, in which StillThings can do its work; the draw after them isn't
    // counted either.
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
    constexpr int fullLayer = 5;
    std::map<uint32_t, Shared<Mesh>> full;
    std::vector<Dancer> dancers;
    for (int i = 0; i < 60; ++i) {
        // Two dancers share each place: 6 and 7 both stand at place 3. The even one stays as it
        // is, the odd one goes to the full layer and loses its coarser levels.
        int place = i / 2;
        dancers.emplace_back(Vector3(float(place % 8) * 0.6F - 2.1F, 0, float(place / 8) * 2.5F));
        if (i % 2 == 0) continue;
        for (SkinnedModel* model : dancers.back().models) {
            model->Object().SetLayers(fullLayer);
            // Keyed by the mesh's id, so dancers with the same mesh share one copy, as the
            // originals do.
            Shared<Mesh>& mesh = full[model->mesh->Id()];
            if (!mesh) {
                mesh = model->mesh->Copy();
                mesh->Write(&Geometry::coarser, {});
            }
            model->mesh = mesh;
        }
    }
    struct Sum {
        double all = 0;
        double main = 0;
    };
    float time = 0;
    auto draw = [&](bool isFull, Sum& sum) {
        time += 1 / 60.0F;
        for (Dancer& dancer : dancers) dancer.Move(time);
        world.Step();
        // Shows one dancer of each pair: the mask 1 << 5 is 32, the full layer alone, and its
        // inverse is all layers but that.
        camera.layers = isFull ? 1 << fullLayer : ~(1 << fullLayer);
        sum.all += OfAllThreads([&] {
            double begin = Spent(CLOCK_THREAD_CPUTIME_ID);
            camera.DrawNow();
            // Ends when DrawNow returns, so the wait in glFinish counts for all threads but not
            // for the main one.
            sum.main += Spent(CLOCK_THREAD_CPUTIME_ID) - begin;
            glFinish();
        });
    };
    Sum first;
    // Three frames of each kind, whose sums are dropped.
    for (int i = 0; i < 6; ++i) draw(i % 2, first);
    Sum drawing;
    Sum whole;
    for (auto _ : state) {
        draw(false, drawing);
        draw(true, whole);
    }
    auto frames = double(state.iterations());
    state.counters["cpu_ms"] = drawing.all / frames;
    state.counters["main_ms"] = drawing.main / frames;
    // Both sums come from the same number of frames, so they can be divided as they are: 9 ms
    // against 20 ms is 0.45 and passes.
    Hold(state, "share_of_all_triangles", drawing.all / whole.all, 0.5);
    // The driver's own thread does the rest.
    Hold(state, "share_of_main_thread", drawing.main / drawing.all, 0.1);
}
BENCHMARK(Avatars)->Unit(benchmark::kMillisecond)->Iterations(20);

}  // namespace engine
