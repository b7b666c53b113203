/*
 * Keeps assets as files in one folder, one file per id. GetCachePath turns an id into its file,
 * and saving, loading and deleting go through it, so they agree on the name and skip an id it
 * refuses. Failed writes are only logged and failed reads look like absent files, so callers must
 * be ready to find nothing.
 */
#include <algorithm>

#include "engine/base/DiskRoom.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"

using engine::Files;
using std::filesystem::path;

namespace {
const engine::DiskRoom::Spare spare("quvelo/assets");
}  // namespace

path QuveloAssetRequest::AssetCachePath() {
    return Files::In(engine::Folder::Cache) / "quvelo" / "assets";
}

std::optional<path> QuveloAssetRequest::GetCachePath(std::string_view assetId) {
    // Slashes are replaced first, so "a/b" is the file "a_b" in the folder itself, not one in a
    // subfolder.
    return Files::Inside(AssetCachePath(), QuveloAssetPath::ReplaceInvalidNameChars(assetId));
}

bool QuveloAssetRequest::ContainsCache(std::string_view assetId) {
    std::optional<path> file = GetCachePath(assetId);
    return file && Files::Exists(*file);
}

void QuveloAssetRequest::SaveCache(std::string_view assetId, std::span<const uint8_t> bytes) {
    std::optional<path> file = GetCachePath(assetId);
    if (!file) return;
    std::error_code missing;
    // Only lengths are compared, so a wrong file must go through DeleteCache before other bytes of
    // its length can take its place. A missing file shows in the error code, and the write goes
    // ahead.
    if (std::filesystem::file_size(*file, missing) == bytes.size() && !missing) return;
    auto written = Files::Write(*file, bytes);
    if (!written) engine::Log::Warning("an asset can't be kept: " + written.Error().text);
}

void QuveloAssetRequest::SaveCache(std::string_view assetId, std::string_view text) {
    std::optional<path> file = GetCachePath(assetId);
    if (!file) return;
    if (text.empty()) {
        Files::Delete(*file);
        return;
    }
    // Unlike bytes, a text replaces a kept one of the same length.
    auto written = Files::Write(*file, text);
    if (!written) engine::Log::Warning("a text can't be kept: " + written.Error().text);
}

std::optional<std::vector<uint8_t>> QuveloAssetRequest::LoadCacheBytes(std::string_view assetId) {
    if (!ContainsCache(assetId)) return std::nullopt;
    auto bytes = Files::Read(*GetCachePath(assetId));
    return bytes ? std::optional(std::move(*bytes)) : std::nullopt;
}

std::optional<std::string> QuveloAssetRequest::LoadCacheText(std::string_view assetId) {
    std::optional<std::vector<uint8_t>> bytes = LoadCacheBytes(assetId);
    return bytes ? std::optional(std::string(bytes->begin(), bytes->end())) : std::nullopt;
}

bool QuveloAssetRequest::DeleteCache(std::string_view assetId) {
    std::optional<path> file = GetCachePath(assetId);
    return file && Files::Delete(*file);
}

int64_t QuveloAssetRequest::GetCacheSize() {
    int64_t size = 0;
    std::error_code missing;
    // With the error code, a missing folder gives an empty walk and size 0 instead of an
    // exception.
    for (const auto& entry :
         std::filesystem::recursive_directory_iterator(AssetCachePath(), missing)) {
        if (entry.is_regular_file()) size += int64_t(entry.file_size());
    }
    return size;
}

void QuveloAssetRequest::ClearAllCacheFiles() { Files::Delete(AssetCachePath()); }
