/*
 * Measures how long the skin's texture takes to mix, next to the same number of plain copies into
 * the same texture.
 */
#include <benchmark/benchmark.h>

#include "engine/graphics/Draw.h"
#include "engine/world/World.h"
#include "module/QUVELO/QuveloTextureCustomizer.h"

namespace Quvelo {

namespace {

const QuveloBaseModel& Model(engine::World& world) {
    // Loading goes on while the world steps, so the loop below steps it until the answer is there.
    auto loading = QuveloBaseModel::Load();
    while (!loading.Ready()) world.Step();
    return **loading.Get();
}

/// All 17 layers. Without the last argument: as many plain copies, which nothing can beat.
void MixSkin(benchmark::State& state) {
    engine::World world({});
    const QuveloBaseModel& model = Model(world);
    auto size = int(state.range(0));
    QuveloTextureCustomizer customizer(model, size);
    QuveloMetadata description;
    auto layer = engine::Make<engine::Texture>(engine::Image(512, 512));
    // Every property gets the same texture, so that no layer is skipped for want of an asset.
    for (auto& asset : description.loadedAssets) asset.asset = layer;
    engine::Image pixel(1, 1);
    auto probe = engine::Make<engine::Texture>(pixel);
    for (auto _ : state) {
        if (state.range(1)) {
            customizer.Update(description);
        } else {
            for (int i = 0; i < 17; ++i) engine::Draw::Blit(*layer, *customizer.MixedTexture());
        }
        customizer.MixedTexture()->ReadInto(*probe, {0, 0, 1, 1});
    }
}
// The first argument is the texture's size; the second picks the copies (0) or the customizer (1),
// which makes four runs.
BENCHMARK(MixSkin)->ArgsProduct({{1024, 2048}, {0, 1}})->Unit(benchmark::kMillisecond);

}  // namespace

}  // namespace Quvelo
