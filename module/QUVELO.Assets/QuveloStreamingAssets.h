/*
 * Names the module's directory for shipped files and declares the two lookups that lead to them.
 */
#pragma once

#include <filesystem>
#include <string_view>

/// What comes with the application.
class QuveloStreamingAssets {
public:
    static constexpr const char* QUVELO_STREAMING_ASSET_DIRECTORY = "quvelo_streamingassets";
    static std::filesystem::path GetStreamingAssetPath();
    static std::filesystem::path GetAssetPath(std::string_view path);
};
