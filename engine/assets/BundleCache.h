#pragma once

#include <filesystem>
#include <memory>
#include <string>
#include <string_view>

#include "engine/assets/Bundle.h"
#include "engine/net/Http.h"

namespace engine {

/// Downloaded bundles on the disk, kept by name and hash. An entry is there whole or not at all.
class BundleCache {
public:
    /// Where that version lies, or would lie.
    static std::filesystem::path PathOf(std::string_view name, const Hash128& hash);
    static bool Has(std::string_view name, const Hash128& hash);
    static void Clear(std::string_view name, const Hash128& hash);
    static void ClearAllBut(std::string_view name, const Hash128& hash);
    static void Clear(std::string_view name);
    static void ClearEverything();
};

/// Brings a bundle from the cache or from its address, compares it, caches it and opens it.
class BundleRequest {
public:
    /// The hash names the version in the cache; without a crc only the length and the format are compared.
    BundleRequest(std::string url, std::string name, const Hash128& hash,
                  std::optional<uint32_t> crc32 = {});

    const Answer<Shared<Bundle>>& Bundle() const { return bundle_; }
    /// 0 to 1.
    float Progress() const;
    /// From the cache: the full size at once.
    int64_t Received() const { return progress_->received; }
    void Cancel() const { bundle_.Cancel(); }

private:
    std::shared_ptr<HttpProgress> progress_ = std::make_shared<HttpProgress>();
    Answer<Shared<engine::Bundle>> bundle_;
};

}  // namespace engine
