/*
 * Reads a game's list of bundles from JSON and turns the whole list down as soon as one bundle's
 * or dependency's name could lead out of the folder that `GameFolder` names.
 */
#include "module/app/minigame/flow/AssetList.h"

#include <algorithm>

#include "engine/base/Files.h"
#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/JsonHelper.h"

ENGINE_RECORD(MiniGame::MsAssetBundleInfo, fileName, bundleName, assetName, version, size,
              dependencies)
ENGINE_RECORD(MiniGame::MsAssetBundlePack, version, data)

namespace MiniGame {

engine::Result<MsAssetBundlePack> MsAssetBundlePack::Read(std::string_view json) {
    auto pack = VezeZurozu::Net::JsonHelper::FromJson<MsAssetBundlePack>(json);
    if (!pack) return pack;
    for (const MsAssetBundleInfo& info : pack->data) {
        if (!IsPlainName(info.bundleName) || !std::ranges::all_of(info.dependencies, IsPlainName))
            return engine::Error{"\"" + info.bundleName + "\" is no file's name"};
    }
    return pack;
}

std::filesystem::path GameFolder(const std::string& gameName) {
    return engine::Files::In(engine::Folder::Persistent) / "MiniGame" / gameName;
}

bool IsPlainName(std::string_view name) {
    // The length 3 is given because the set ends in a zero character, at which a plain literal
    // would stop. "../a" fails at its first dot, "a/b" at the slash.
    return !name.empty() && name.front() != '.' &&
           name.find_first_of(std::string_view("/\\\0", 3)) == std::string_view::npos;
}

}  // namespace MiniGame
