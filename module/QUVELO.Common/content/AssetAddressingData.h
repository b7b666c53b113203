#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/DataAsset.h"

/// What lies behind each key: its bundle and its place there.
class AssetAddressingData : public engine::DataAsset {
public:
    struct Info {
        /// Its last part is the asset's name in the bundle.
        std::string assetName;
        std::string bundleName;
        /// All in one text; a label is found as a part of it.
        std::string labels;
        /// Of the bundle.
        int64_t fileSize = 0;
        uint32_t crc = 0;
    };
    /// Side by side.
    std::vector<std::string> assetKeys;
    std::vector<Info> bundleInfos;

    void OnEnable() override;

    /// Null for an unknown one. Of a key listed twice the first counts.
    const Info* Find(std::string_view key) const;
    const Info* FindBundle(std::string_view bundleName) const;
    /// One for each bundle; all bundles for "".
    std::vector<const Info*> BundlesWith(std::string_view label) const;
    std::vector<std::pair<std::string, Info>> AllWith(std::string_view label) const;

private:
    std::map<std::string, const Info*, std::less<>> byKey_;
    /// All that lies in each.
    std::map<std::string, std::vector<const Info*>, std::less<>> byBundle_;
};

/// The versions of all bundles, and which others each one needs, directly or not.
class AssetBundleManifest : public engine::DataAsset {
public:
    struct Bundle {
        std::string name;
        /// 32 hex digits.
        std::string hash;
        std::vector<std::string> dependencies;
    };
    std::vector<Bundle> bundles;

    void OnEnable() override;

    /// Null for an unknown one.
    const Bundle* Find(std::string_view name) const;

private:
    std::map<std::string, const Bundle*, std::less<>> byName_;
};
