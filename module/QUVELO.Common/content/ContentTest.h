/*
 * Serves made-up content to tests over prepared HTTP answers. Add and AddKey collect the bundles
 * and the JSON text of the two lists, and Begin packs these lists, publishes them and initializes
 * AssetAddressing. A bundle or key added after Begin is therefore unknown until Begin runs again.
 * Wait steps the world until an answer is there, and Asked counts the requests for one bundle.
 */
#pragma once

#include <gtest/gtest.h>
#include <zlib.h>

#include <map>
#include <string>
#include <vector>

#include "engine/base/Preferences.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Common/content/AssetAddressing.h"

/// For tests: content at an address, made of bundles that the test adds before `Begin`.
class ContentTest : public testing::Test {
protected:
    static std::vector<uint8_t> Text(const std::string& text) { return {text.begin(), text.end()}; }
    // A later call with the same name replaces the file, which lets a test publish a damaged list
    // after Begin. The question mark closes the name, as requests carry a query behind it.
    void Publish(const std::string& name, const std::vector<uint8_t>& file) {
        published[name] = file;
        world.http.Answer("https://content.test/Android/" + name + "?",
                          std::string(file.begin(), file.end()));
    }
    // Nothing is escaped, so names, keys and labels must not contain quotes or backslashes.
    static std::string Quoted(const std::string& text) { return "\"" + text + "\""; }
    void Add(const std::string& name, const engine::BundleWriter& writer, const std::string& asset,
             const std::string& key, const std::string& labels,
             const std::vector<std::string>& needs = {}) {
        std::vector<uint8_t> file = writer.Write(name);
        Publish(name, file);
        files[name] = file;
        // Size and checksum have to be stored before AddKey below, which writes them into the
        // table.
        sizes[name] = file.size();
        crcs[name] = crc32(0, file.data(), uInt(file.size()));
        std::string list;
        for (const std::string& need : needs) list += (list.empty() ? "" : ", ") + Quoted(need);
        bundles += (bundles.empty() ? "" : ", ") + std::string("{\"name\": ") + Quoted(name) +
                   ", \"hash\": " + Quoted(engine::Hash128::Of(file).Text()) +
                   ", \"dependencies\": [" + list + "]}";
        AddKey(name, asset, key, labels);
    }
    // Call it only after Add for the same bundle: for an unknown name the maps would supply 0 as
    // size and checksum. Further keys for one bundle repeat its size, since the table gives the
    // size of the bundle and not of the asset.
    void AddKey(const std::string& name, const std::string& asset, const std::string& key,
                const std::string& labels) {
        keys += (keys.empty() ? "" : ", ") + Quoted(key);
        infos += (infos.empty() ? "" : ", ") + std::string("{\"assetName\": ") + Quoted(asset) +
                 ", \"bundleName\": " + Quoted(name) + ", \"labels\": " + Quoted(labels) +
                 ", \"fileSize\": " + std::to_string(sizes[name]) +
                 ", \"crc\": " + std::to_string(crcs[name]) + "}";
    }
    template <typename T>
    engine::Result<T> Wait(const engine::Answer<T>& answer) {
        EXPECT_TRUE(world.RunUntil([&answer] { return answer.Ready(); }));
        return answer.Get();
    }
    // It may be called again after Terminate; the collected texts stay as they are, so the same
    // lists are published once more.
    void Begin() {
        engine::BundleWriter lists;
        lists.Add("AssetBundleManifest.data",
                  Text(R"({"type": "AssetBundleManifest", "bundles": [)" + bundles + "]}"));
        Publish("Android", lists.Write("Android"));
        engine::BundleWriter table;
        table.Add("AssetAddressingData.data",
                  Text(R"({"type": "AssetAddressingData", "assetKeys": [)" + keys +
                       R"(], "bundleInfos": [)" + infos + "]}"));
        Publish("assetaddressingdata", table.Write("assetaddressingdata"));
        engine::Preferences::SetText(AssetAddressing::RuntimeDataPath, "https://content.test");
        auto began = Wait(AssetAddressing::Initialize());
        ASSERT_TRUE(began) << began.Error().text;
    }
    size_t Asked(const std::string& bundle) {
        size_t count = 0;
        for (const auto& request : world.http.Requests()) {
            // The slash and the question mark enclose the whole name, so "hats" doesn't count a
            // request for "whats". The comparison adds 1 or 0.
            count += request.url.contains("/" + bundle + "?");
        }
        return count;
    }
    engine::TestWorld world;
    std::string bundles;
    std::string keys;
    std::string infos;
    std::map<std::string, std::vector<uint8_t>> files;
    /// With the lists.
    std::map<std::string, std::vector<uint8_t>> published;
    std::map<std::string, size_t> sizes;
    std::map<std::string, uint64_t> crcs;
};
