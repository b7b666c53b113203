#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Answer.h"

namespace MiniGame {

struct MsAssetBundleInfo {
    /// The asset's path.
    std::string fileName;
    /// A file in the game's folder.
    std::string bundleName;
    /// The asset inside of it.
    std::string assetName;
    std::string version;
    /// Of the bundle, in bytes.
    int64_t size = 0;
    /// Bundles that have to be open before.
    std::vector<std::string> dependencies;
};

/// What a game consists of, one entry for each asset; several may share a bundle.
struct MsAssetBundlePack {
    std::string version;
    std::vector<MsAssetBundleInfo> data;

    /// Fails, too, when a bundle's name is more than a file's.
    static engine::Result<MsAssetBundlePack> Read(std::string_view json);
};

/// Where a game's downloaded assets lie.
std::filesystem::path GameFolder(const std::string& gameName);

/// Neither a folder nor a path, so that a server's list reaches no other files.
bool IsPlainName(std::string_view name);

}  // namespace MiniGame
