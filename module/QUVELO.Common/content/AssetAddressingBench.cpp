/*
 * Measures how long it takes to sum up what a label still has to bring. Two made-up lists, the
 * manifest and the table of keys, are packed as bundles and written into a folder, and
 * AssetAddressing is initialized from that folder instead of an address. Only the query itself
 * runs in the timed loop.
 */
#include <benchmark/benchmark.h>

#include "engine/base/Files.h"
#include "engine/base/Format.h"
#include "engine/base/Preferences.h"
#include "engine/world/World.h"
#include "module/QUVELO.Common/content/AssetAddressing.h"

namespace {

void WriteList(const std::filesystem::path& folder, const char* bundle, const char* asset,
               const std::string& json) {
    engine::BundleWriter writer;
    writer.Add(asset, std::vector<uint8_t>(json.begin(), json.end()));
    std::ignore = engine::Files::Write(folder / "Android" / bundle, writer.Write(bundle));
}

/// What a label with 5,000 keys in 500 bundles still has to bring. Bound: 2 ms.
void SizeOfALabel(benchmark::State& state) {
    engine::World world(engine::WorldOptions{});
    std::filesystem::path folder = engine::Files::In(engine::Folder::Cache) / "content";
    std::string bundles;
    std::string keys;
    std::string infos;
    for (int i = 0; i < 5'000; ++i) {
        const char* comma = i > 0 ? "," : "";
        keys += engine::Format("{0}\"key{1}\"", comma, i);
        infos += engine::Format(
            R"({0}{{"assetName":"a{1}","bundleName":"b{2}","labels":"World","fileSize":9}})", comma,
            i, i / 10);
        // Ten keys share a bundle, so only keys 0, 10, 20 and so on add one: 5,000 keys make b0 to
        // b499.
        if (i % 10 > 0) continue;
        bundles += engine::Format(R"({0}{{"name":"b{1}","hash":"{1:D32}","dependencies":[]}})",
                                  comma, i / 10);
    }
    WriteList(folder, "Android", "AssetBundleManifest.data",
              R"({"type":"AssetBundleManifest","bundles":[)" + bundles + "]}");
    WriteList(folder, "assetaddressingdata", "AssetAddressingData.data",
              R"({"type":"AssetAddressingData","assetKeys":[)" + keys + R"(],"bundleInfos":[)" +
                  infos + "]}");
    engine::Preferences::SetText(AssetAddressing::RuntimeDataPath, folder.string());
    auto ready = AssetAddressing::Initialize();
    while (!ready.Ready()) world.Step();
    // The folder holds the two lists but none of the 500 bundles, so all of them are still to be
    // brought: 500 times 9 bytes is 4,500. Counting a bundle again for each of its ten keys would
    // give 45,000.
    for (auto _ : state) {
        if (AssetAddressing::GetTotalDownloadBytes("World") != 4'500)
            state.SkipWithError("the content isn't there");
    }
}
BENCHMARK(SizeOfALabel)->Unit(benchmark::kMillisecond);

}  // namespace
