/*
 * Serves a test two bundles that hold nothing but their type, points addressing at them and waits
 * until it has started, so that content comes from the application itself.
 */
#pragma once

#include <gtest/gtest.h>

#include <string_view>
#include <vector>

#include "engine/base/Preferences.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Common/content/AssetAddressing.h"

namespace QuveloWorld {

/// For tests: the pools have what the application brings along, and nothing else.
inline void UseOwnContent(engine::TestWorld& world) {
    auto publish = [&world](const std::string& bundle, const std::string& file,
                            std::string_view text) {
        engine::BundleWriter writer;
        writer.Add(file, std::vector<uint8_t>(text.begin(), text.end()));
        std::vector<uint8_t> bytes = writer.Write(bundle);
        world.http.Answer("https://content.test/Android/" + bundle + "?",
                          std::string(bytes.begin(), bytes.end()));
    };
    publish("Android", "AssetBundleManifest.data", R"({"type": "AssetBundleManifest"})");
    publish("assetaddressingdata", "AssetAddressingData.data",
            R"({"type": "AssetAddressingData"})");
    engine::Preferences::SetText(AssetAddressing::RuntimeDataPath, "https://content.test");
    auto began = AssetAddressing::Initialize();
    // Get is reached only once the result is ready. A timeout or a failed start marks the test as
    // failed, but EXPECT_TRUE lets it run on.
    EXPECT_TRUE(world.RunUntil([&began] { return began.Ready(); }) && began.Get());
}

}  // namespace QuveloWorld
