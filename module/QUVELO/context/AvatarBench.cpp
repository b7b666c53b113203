/*
 * Times five things avatars do: mixing skin textures, merging into one mesh, idling, arriving in a
 * crowd, and changing once loaded. Each benchmark makes a world of its own and steps it by hand,
 * since nothing else runs its frames. Loading is waited for ahead of the timed loop, except in the
 * crowd, where the frames until everybody is shown are the subject. The idle and changing avatars
 * are driven by calling their frame methods directly, in worlds that don't draw.
 */
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <ctime>
#include <thread>

#include "engine/assets/Resources.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/ScreenFrame.h"
#include "engine/world/World.h"
#include "module/QUVELO/context/QuveloBakedContext.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/QUVELO/context/QuveloContextCombiner.h"
#include "module/QUVELO/wardrobe/QuveloTextureCustomizer.h"

namespace Quvelo {

using engine::SceneObject;

namespace {

// Loading moves on only while the world is stepped, so this runs frames until the model is there.
const QuveloBaseModel& Model(engine::World& world) {
    auto loading = QuveloBaseModel::Load();
    while (!loading.Ready()) world.Step();
    return **loading.Get();
}

/// All 17 layers. Without the last argument: as many plain copies, which nothing can beat.
void MixSkin(benchmark::State& state) {
    engine::World world({});
    const QuveloBaseModel& model = Model(world);
    // Edge length of the mixed texture: 1024 or 2048.
    auto size = int(state.range(0));
    QuveloTextureCustomizer customizer(model, size);
    QuveloMetadata description;
    // One texture stands for each of the layers, so no asset has to be loaded and the layers cost
    // alike.
    auto layer = engine::Make<engine::Texture>(engine::Image(512, 512));
    for (auto& asset : description.loadedAssets) asset.asset = layer;
    engine::Image pixel(1, 1);
    auto probe = engine::Make<engine::Texture>(pixel);
    for (auto _ : state) {
        if (state.range(1)) {
            customizer.Update(description);
        } else {
            for (int i = 0; i < 17; ++i) engine::Draw::Blit(*layer, *customizer.MixedTexture());
        }
        // Both branches end with this same read of one pixel, so its cost drops out when they are
        // compared.
        customizer.MixedTexture()->ReadInto(*probe, {0, 0, 1, 1});
    }
}
// The first number is the size, the second picks the branch: 0 copies, 1 mixes. That makes four
// runs.
BENCHMARK(MixSkin)->ArgsProduct({{1024, 2048}, {0, 1}})->Unit(benchmark::kMillisecond);

/// Body, hair, top and bottom: about 30,000 corners.
void MergeAvatar(benchmark::State& state) {
    engine::World world({});
    auto& avatar = QuveloContext::Create(nullptr);
    avatar.Metadata.Set(QuveloPropertyFlag::Hair, "@HAR_00");
    while (avatar.IsContentLoading()) world.Step();
    QuveloContextCombiner combiner(avatar);
    for (auto _ : state) {
        // Restore is timed along with it, since the next round has to find separate figures to
        // merge again.
        combiner.Execute();
        combiner.Restore();
    }
}
BENCHMARK(MergeAvatar)->Unit(benchmark::kMillisecond);

/// What the program has in use, in megabytes.
double Memory() {
    struct mallinfo2 info = mallinfo2();
    // Large blocks are mapped on their own and aren't part of uordblks, so hblkhd has to be added.
    return double(info.uordblks + info.hblkhd) / 1e6;
}

/// A frame of so many avatars that do nothing, without drawing them. Also tells what the last one takes.
void IdleAvatars(benchmark::State& state) {
    engine::World world({.draws = false});
    std::vector<QuveloContext*> avatars;
    QuveloMetadata description = QuveloMetadata::CreateDefault();
    description.Set(QuveloPropertyFlag::Hair, "@HAR_01");
    description.SetDeformations(
        {{.name = "head", .scaleX = 1.1F}, {.name = "hips", .scaleY = 1.1F}});
    double before = 0;
    for (int i = 0; i < state.range(0); ++i) {
        // Overwritten for each avatar, so what remains after the loop is the state before the last
        // one. With 40 avatars the counter tells what the fortieth adds, when the assets they
        // share are already in memory.
        before = Memory();
        avatars.push_back(&QuveloContext::Create(nullptr, description, TextureQuality::VeryFast));
        while (avatars.back()->IsContentLoading()) world.Step();
        world.Step();
    }
    state.counters["MB"] = Memory() - before;
    for (auto _ : state) {
        // The same order as in a frame: first modifiers are taken back, later they are applied
        // again.
        for (QuveloContext* avatar : avatars) avatar->OnFrame();
        for (QuveloContext* avatar : avatars) avatar->OnLateFrame();
    }
}
BENCHMARK(IdleAvatars)->Arg(40)->Unit(benchmark::kMillisecond);

// Processor time of the calling thread in milliseconds: 1 s and 500,000,000 ns give 1500. Sleeping
// and the work of other threads don't count.
double MainThread() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
}

/// Thirty people come into view at once: the longest of the frames until all are there.
/// In time of the main thread.
void Crowd(benchmark::State& state) {
    engine::World world({});
    // Loads the body beforehand, so that this isn't part of the measured frames.
    Model(world);
    SceneObject& eye = SceneObject::Create("Camera");
    eye.SetPosition({0, 1.2F, -6});
    eye.Add<engine::Camera>();
    // Runs one frame and returns what it took. The pause comes after the second reading and gives
    // workers time to load.
    auto frame = [&world] {
        double begin = MainThread();
        world.Step();
        double spent = MainThread() - begin;
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        return spent;
    };
    // Six stand in a row. Number 7 gets x = 1 * 0.7 - 1.8 = -1.1 and z = 1.2, as 7 / 6 is a whole
    // 1.
    auto come = [](int number) {
        SceneObject& person = SceneObject::Create("Person");
        person.SetPosition({float(number % 6) * 0.7F - 1.8F, 0, float(number / 6) * 1.2F});
        return &person.Add<QuveloBakedContext>([number](QuveloContext& made) {
            made.Metadata = QuveloMetadata::CreateDefault();
            made.Metadata.Set(QuveloPropertyFlag::Hair, number % 2 ? "@HAR_01" : "@HAR_02");
            made.textureQuality = TextureQuality::VeryFast;
        });
    };
    // The first one brings programs for the GPU.
    std::vector<QuveloContext*> people{come(0)};
    while (!people[0]->WasShown()) frame();
    for (int i = 0; i < 10; ++i) frame();
    for (auto _ : state) {
        while (people.size() < 30) people.push_back(come(int(people.size())));
        // Starts at 0 and grows to the costliest frame until the last person is shown.
        double longest = 0;
        while (!std::ranges::all_of(people, &QuveloContext::WasShown))
            longest = std::max(longest, frame());
        std::vector<double> usual;
        for (int i = 0; i < 21; ++i) {
            // Else nothing is drawn while nobody moves.
            engine::gpu::ScreenFrame::Now().Forget();
            usual.push_back(frame());
        }
        // Of 21 sorted times the one at index 10 is the median, so single slow frames don't move
        // it.
        std::ranges::sort(usual);
        state.counters["longest_ms"] = longest;
        state.counters["usual_ms"] = usual[10];
        constexpr double most = 33;
        if (longest > most) state.SkipWithError((std::to_string(longest) + " ms").c_str());
    }
}
// Once only: people outlives the loop's rounds, so a second one would find them shown and report 0
// as the longest.
BENCHMARK(Crowd)->Unit(benchmark::kMillisecond)->Iterations(1);

/// The frame in which an avatar changes, after loading.
void ChangeAvatar(benchmark::State& state, void (*change)(QuveloMetadata&, bool isOdd)) {
    engine::World world({.draws = false});
    QuveloMetadata description = QuveloMetadata::CreateDefault();
    description.Set(QuveloPropertyFlag::Hair, "@HAR_01");
    QuveloContext& avatar = QuveloContext::Create(nullptr, description);
    while (avatar.IsContentLoading()) world.Step();
    // Disabled, it isn't updated by the world's step, so the change is still waiting when the
    // timed call comes.
    avatar.SetEnabled(false);
    bool isOdd = false;
    for (auto _ : state) {
        state.PauseTiming();
        // isOdd flips each time, starting with true, so that each round brings a real change.
        change(avatar.Metadata, isOdd = !isOdd);
        world.Step();
        state.ResumeTiming();
        avatar.OnLateFrame();
    }
}
BENCHMARK_CAPTURE(ChangeAvatar, Face, [](QuveloMetadata& description, bool isOdd) {
    description.BlendShapes[2].value = isOdd ? 1 : 0;
})->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ChangeAvatar, HairColor, [](QuveloMetadata& description, bool isOdd) {
    description.SetColor(QuveloPropertyFlag::Hair, isOdd ? "FF0000" : "00FF00");
})->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(ChangeAvatar, Hair, [](QuveloMetadata& description, bool isOdd) {
    auto hair =
        engine::Resources::Load<engine::Template>(isOdd ? "quvelo/HAR_02" : "quvelo/HAR_01");
    description.Set(QuveloPropertyFlag::Hair, isOdd ? "@HAR_02" : "@HAR_01");
    // Put in by hand and marked as ready, so that the timed frame dresses without waiting for a
    // request.
    description.loadedAssets[QuveloPropertyFlag::Hair] = {.asset = hair};
    description.assetStates[QuveloPropertyFlag::Hair] = QuveloMetadata::AssetPrepareState::Ready;
})->Unit(benchmark::kMillisecond);

}  // namespace

}  // namespace Quvelo
