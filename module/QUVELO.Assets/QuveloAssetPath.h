#pragma once

#include <compare>
#include <map>
#include <string>
#include <string_view>

enum class QuveloAssetPathType : int32_t {
    Unknown = -1,
    /// "@id": something from the catalogue.
    Content,
    /// "#file": comes with the application.
    StreamingAsset,
    /// "#bundle#asset"
    StreamingAssetBundleAsset,
    /// "https://…"
    Remote,
    /// "https://…#asset"
    RemoteAssetBundleAsset,
    /// "/file"
    Local,
    /// "/bundle#asset", unless there is a file of that whole name.
    LocalAssetBundleAsset,
    /// Anything else: the name of built-in content.
    Resource,
    /// "bundle#asset"
    HostedAssetBundleAsset,
    /// "asset#"
    HostedAsset,
    /// "$key": an object in memory.
    Cache,
};

/// The text that names an asset, taken apart.
class QuveloAssetPath {
public:
    QuveloAssetPath() = default;
    /// Throws std::invalid_argument for parameters without a value or given twice.
    explicit QuveloAssetPath(std::string_view path);

    QuveloAssetPathType Type = QuveloAssetPathType::Unknown;
    /// The asset's own part.
    std::string Path;
    /// What stands before the "#", without its parameters.
    std::string AssetBundle;
    struct IgnoreCase {
        bool operator()(const std::string& a, const std::string& b) const;
    };
    /// "?a=1&b=2" behind the bundle.
    std::map<std::string, std::string, IgnoreCase> Parameters;
    /// The bundle as a file's name.
    std::string CacheKey;

    std::string GetURL() const;
    /// "[HostedAsset] abc#"
    std::string ToString() const;

    static std::string ReplaceInvalidNameChars(std::string_view name);

    /// Parameters don't count.
    friend bool operator==(const QuveloAssetPath& a, const QuveloAssetPath& b) {
        return (a <=> b) == 0;
    }
    friend std::strong_ordering operator<=>(const QuveloAssetPath& a, const QuveloAssetPath& b);

private:
    /// Takes the bundle off the path; false without one.
    bool Split();
    void Classify(std::string_view text);
    void ReadParameters();
};
