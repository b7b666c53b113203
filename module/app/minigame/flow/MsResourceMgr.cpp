/*
 * Finds assets by path in any letter case. InitData drops the state of the game before, then
 * indexes the downloaded assets under their paths in capitals. Load searches that index, opens the
 * bundle that holds the asset together with its dependencies, and turns to the built-in assets
 * when this yields nothing. If the list can't be read, the index stays empty and only built-in
 * assets are found.
 */
#include "module/app/minigame/flow/MsResourceMgr.h"

#include <map>

#include "engine/assets/Bundle.h"
#include "engine/assets/Resources.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "module/app/minigame/flow/AssetList.h"

namespace MiniGame {

using engine::Bundle;
using engine::Shared;
using engine::Text;

namespace {

constexpr std::string_view builtIn = "minigame";

struct Downloaded {
    std::string gameName;
    /// By the asset's path in capitals; of several the last one counts.
    std::map<std::string, MsAssetBundleInfo, std::less<>> assets;
    /// Open ones stay open, by name.
    std::map<std::string, Shared<Bundle>, std::less<>> bundles;

    const MsAssetBundleInfo* Find(const std::string& path) const {
        auto found = assets.find(path);
        return found == assets.end() ? nullptr : &found->second;
    }
    Shared<Bundle> Open(const std::string& name) {
        // A new name gets an empty entry here. When opening fails the entry stays empty, so the
        // next call tries again.
        Shared<Bundle>& open = bundles[name];
        if (open) return open;
        auto bundle = Bundle::Open(GameFolder(gameName) / name);
        if (!bundle) {
            engine::Log::Error(name + ": " + bundle.Error().text);
            return nullptr;
        }
        return open = *bundle;
    }
};
engine::Global<Downloaded> downloaded;

/// Paths of the built-in assets without their endings, by the same in capitals.
using Paths = std::map<std::string, std::string, std::less<>>;
struct BuiltIn {
    Paths paths;

    BuiltIn() {
        for (std::string path : engine::Resources::AllBelow(builtIn)) {
            // Cuts off the folder and its slash, 8 + 1 characters: "minigame/Prefab/Main" becomes
            // "Prefab/Main", filed under "PREFAB/MAIN".
            path.erase(0, builtIn.size() + 1);
            const engine::AssetFormat* format = engine::AssetFormat::Find(path);
            if (format) path.resize(path.size() - format->ending.size());
            // Two assets that differ only in ending or letter case share a key, and the first one
            // listed keeps it.
            paths.emplace(Text::Upper(path), path);
        }
    }
};
engine::Global<BuiltIn> builtInAssets;

Shared<engine::Asset> LoadDownloaded(const std::string& path, const std::type_info& type) {
    const MsAssetBundleInfo* info = downloaded->Find(path);
    // A path may leave out the game's own folder: for a game called "ab", "PREFAB/X" is sought as
    // "AB/PREFAB/X" too.
    if (!info) info = downloaded->Find(Text::Upper(downloaded->gameName) + "/" + path);
    if (!info) return nullptr;
    Shared<Bundle> bundle = downloaded->Open(info->bundleName);
    if (!bundle) return nullptr;
    // An open bundle is shared by its assets, so its list is filled only while it is empty. The
    // bundle holds what it depends on, which therefore lives at least as long as it does. A
    // dependency that fails to open is left out, and the asset is loaded all the same.
    if (bundle->dependencies.empty()) {
        for (const std::string& name : info->dependencies) {
            if (auto other = downloaded->Open(name)) bundle->dependencies.push_back(other);
        }
    }
    return bundle->Load(info->assetName, type);
}

}  // namespace

Shared<engine::Asset> MsResourceMgr::Load(std::string_view path, const std::type_info& type) {
    const std::string capitals = Text::Upper(path);
    if (auto asset = LoadDownloaded(capitals, type)) return asset;
    auto found = builtInAssets->paths.find(capitals);
    if (found == builtInAssets->paths.end()) return nullptr;
    // The capitals serve for the search alone; loading takes the path as it was originally
    // spelled.
    return engine::Resources::Load(std::string(builtIn) + "/" + found->second, type);
}

void MsResourceMgr::InitData(std::string_view assetList, const std::string& gameName) {
    Dispose();
    downloaded->gameName = gameName;
    auto pack = MsAssetBundlePack::Read(assetList);
    if (!pack) return engine::Log::Error("the game's assets: " + pack.Error().text);
    for (MsAssetBundleInfo& info : pack->data) {
        std::string path = Text::Upper(info.fileName);
        downloaded->assets.insert_or_assign(std::move(path), std::move(info));
    }
}

void MsResourceMgr::Dispose() { *downloaded = {}; }

}  // namespace MiniGame
