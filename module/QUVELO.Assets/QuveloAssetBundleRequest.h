#pragma once

#include <string>
#include <string_view>

#include "engine/assets/Bundle.h"

/// Brings a bundle from the disk cache, a file or its address. Those who ask for the same one together get the
/// same one.
class QuveloAssetBundleRequest {
public:
    /// With a key, a download is kept under it.
    static engine::Answer<engine::Shared<engine::Bundle>> Create(std::string_view bundlePath,
                                                                 std::string_view cacheKey = {});
    /// What the bundle is made for: its file may name it, else it is the first one. "" for an empty bundle.
    static std::string PrimaryAsset(const engine::Bundle& bundle);
};
