/*
 * Turns the lists of the content into maps for look-ups by key, bundle name and label. Each
 * OnEnable fills the maps from the public vectors, which must be complete by then, and the
 * look-ups read nothing but the maps. The maps hold pointers into those vectors, so the vectors
 * must not change afterwards.
 */
#include "module/QUVELO.Common/content/AssetAddressingData.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/scene/Component.h"

ENGINE_RECORD(AssetAddressingData::Info, assetName, bundleName, labels, fileSize, crc)
ENGINE_COMPONENT(AssetAddressingData, "AssetAddressingData", assetKeys, bundleInfos)
ENGINE_RECORD(AssetBundleManifest::Bundle, name, hash, dependencies)
ENGINE_COMPONENT(AssetBundleManifest, "AssetBundleManifest", bundles)

void AssetAddressingData::OnEnable() {
    // Key i belongs to info i, so lists of different lengths can't be paired. The maps then stay
    // empty: Find and FindBundle give null, and the queries by label give empty lists.
    if (assetKeys.size() != bundleInfos.size()) {
        engine::Log::Error("the content's table is damaged");
        return;
    }
    for (size_t i = 0; i < assetKeys.size(); ++i) {
        byKey_.emplace(assetKeys[i], &bundleInfos[i]);
        // A bundle's entry is made together with its first info, so no list here is empty and
        // FindBundle can take the front without a check.
        byBundle_[bundleInfos[i].bundleName].push_back(&bundleInfos[i]);
    }
}

const AssetAddressingData::Info* AssetAddressingData::Find(std::string_view key) const {
    auto found = byKey_.find(key);
    return found == byKey_.end() ? nullptr : found->second;
}
const AssetAddressingData::Info* AssetAddressingData::FindBundle(
    std::string_view bundleName) const {
    auto found = byBundle_.find(bundleName);
    return found == byBundle_.end() ? nullptr : found->second.front();
}

std::vector<const AssetAddressingData::Info*> AssetAddressingData::BundlesWith(
    std::string_view label) const {
    std::vector<const Info*> infos;
    for (const auto& [name, all] : byBundle_) {
        // The first match stands for the whole bundle, so a bundle with ten matching keys is still
        // listed once. An empty label is contained in every text and so matches each bundle.
        auto found = std::ranges::find_if(
            all, [label](const Info* info) { return info->labels.contains(label); });
        if (found != all.end()) infos.push_back(*found);
    }
    return infos;
}

std::vector<std::pair<std::string, AssetAddressingData::Info>> AssetAddressingData::AllWith(
    std::string_view label) const {
    std::vector<std::pair<std::string, Info>> found;
    for (const auto& [key, info] : byKey_) {
        if (info->labels.contains(label)) found.emplace_back(key, *info);
    }
    return found;
}

void AssetBundleManifest::OnEnable() {
    for (const Bundle& bundle : bundles) byName_.emplace(bundle.name, &bundle);
}

const AssetBundleManifest::Bundle* AssetBundleManifest::Find(std::string_view name) const {
    auto found = byName_.find(name);
    return found == byName_.end() ? nullptr : found->second;
}
