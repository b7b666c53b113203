#pragma once

#include <string>
#include <thread>

#include "engine/assets/Bundle.h"
#include "engine/base/Json.h"
#include "engine/base/Preferences.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Common/content/AssetAddressing.h"

namespace QuveloWorld {

/// For tests: what screens ask of the worlds' content is the built-in one's.
inline void OpenContent(engine::TestWorld& world) {
    // Packs one text file into a bundle and lets the test's HTTP answer with it under the bundle's
    // name.
    auto publish = [&world](const std::string& name, const std::string& file,
                            const std::string& text) {
        engine::BundleWriter writer;
        writer.Add(file, std::vector<uint8_t>(text.begin(), text.end()));
        std::vector<uint8_t> bundle = writer.Write(name);
        world.http.Answer("https://content.test/Android/" + name + "?",
                          std::string(bundle.begin(), bundle.end()));
    };
    publish("Android", "AssetBundleManifest.data", R"({"type":"AssetBundleManifest"})");
    publish("assetaddressingdata", "AssetAddressingData.data", R"({"type":"AssetAddressingData"})");
    // Has to be set before Initialize, so that addressing looks where the bundles were published.
    engine::Preferences::SetText(AssetAddressing::RuntimeDataPath, "https://content.test");
    auto begun = AssetAddressing::Initialize();
    world.RunUntil([&begun] { return begun.Ready(); });
}

/// For tests: the shell gets no answer when it looks for contents.
inline void LoseCatalogue(engine::TestWorld& world) {
    world.shell.Answer("onFindKeywordContentsJson", [](std::span<const engine::ShellValue> values) {
        auto listener = values.back().To<std::shared_ptr<engine::ShellHandler>>();
        // The empty text is no JSON at all, unlike a search without matches, which ShowCatalogue
        // answers with an empty list.
        listener->FromShell("onFindContentsJson", {std::string()});
        return engine::ShellValue();
    });
}

/// For tests: the shell knows these contents: `{"contents":[{"id":"wave","keywords":["worldgesture"]}]}`.
inline void ShowCatalogue(engine::TestWorld& world, const std::string& json) {
    using engine::Json;
    using Values = std::span<const engine::ShellValue>;
    // The text has to be valid JSON, as the result of parsing isn't checked. The answers below
    // keep their own copies, since they are used after this function has returned.
    Json contents = (*Json::Parse(json))["contents"];
    world.shell.Answer("isNullContent", false);
    world.shell.Answer("findContentJson", [contents](Values values) -> engine::ShellValue {
        for (const Json& entry : contents) {
            if (entry["id"].Text() == values[0].To<std::string>()) return entry.Write();
        }
        // An unknown id gets an empty text.
        return "";
    });
    world.shell.Answer("onFindKeywordContentsJson", [contents](Values values) {
        // The keyword comes either as one text or as a list, of which only the first counts; an
        // empty list throws.
        bool isOne = values[0].Kind() == engine::ShellKind::Text;
        std::string keyword =
            isOne ? values[0].To<std::string>() : values[0].To<std::vector<std::string>>().at(0);
        Json found = Json::List();
        for (const Json& entry : contents) {
            for (const Json& each : entry["keywords"]) {
                if (each.Text() == keyword) found.Add(entry);
            }
        }
        auto listener = values.back().To<std::shared_ptr<engine::ShellHandler>>();
        std::string answer = Json::Object().Set("contents", std::move(found)).Write();
        // The listener is called on another thread, but join makes the search return only after it
        // has been told. A listener that waited for the calling thread would therefore block
        // forever.
        std::thread([=] { listener->FromShell("onFindContentsJson", {answer}); }).join();
        return engine::ShellValue();
    });
}

}  // namespace QuveloWorld
