/*
 * Takes the text of an asset path apart into type, path, bundle and parameters. The constructor
 * runs Classify, which cuts at the first "#" through Split, then ReadParameters, and makes
 * CacheKey last, so that the parameters are already off the bundle. An empty text stays Unknown.
 */
#include "module/QUVELO.Assets/QuveloAssetPath.h"

#include <stdexcept>
#include <tuple>

#include "engine/base/Enum.h"
#include "engine/base/Files.h"
#include "engine/net/Url.h"
#include "module/QUVELO.API/QuveloService.h"

ENGINE_ENUM(QuveloAssetPathType, Unknown, Content, StreamingAsset, StreamingAssetBundleAsset,
            Remote, RemoteAssetBundleAsset, Local, LocalAssetBundleAsset, Resource,
            HostedAssetBundleAsset, HostedAsset, Cache)

using engine::Text;
using enum QuveloAssetPathType;

// Makes "a" and "A" one key, so "?a=1&A=2" counts as given twice and throws.
bool QuveloAssetPath::IgnoreCase::operator()(const std::string& a, const std::string& b) const {
    return Text::Lower(a) < Text::Lower(b);
}

std::strong_ordering operator<=>(const QuveloAssetPath& a, const QuveloAssetPath& b) {
    return std::tie(a.Type, a.Path, a.AssetBundle) <=> std::tie(b.Type, b.Path, b.AssetBundle);
}

QuveloAssetPath::QuveloAssetPath(std::string_view path) : Path(path) {
    if (path.empty()) return;
    Classify(path);
    ReadParameters();
    CacheKey = ReplaceInvalidNameChars(AssetBundle);
}

bool QuveloAssetPath::Split() {
    size_t mark = Path.find('#');
    if (mark == std::string::npos) return false;
    AssetBundle = Path.substr(0, mark);
    Path.erase(0, mark + 1);
    return true;
}

void QuveloAssetPath::Classify(std::string_view text) {
    if (text[0] == '@') {
        Path.erase(0, 1);
        Type = Content;
    } else if (text[0] == '#') {
        Path.erase(0, 1);
        // With the first "#" gone, Split looks for a second: "#b#x" gives bundle "b" and path "x".
        Type = Split() ? StreamingAssetBundleAsset : StreamingAsset;
    } else if (text[0] == '/' || text.substr(1).starts_with(":\\")) {
        // Users call their files as they like.
        bool isFile = text.contains('#') && engine::Files::Exists(text);
        Type = !isFile && Split() && !Path.empty() ? LocalAssetBundleAsset : Local;
        // "/b#" was split into bundle "/b" and an empty path; the bundle moves back, which makes
        // it the plain file "/b".
        if (Type == Local && !AssetBundle.empty()) Path = std::exchange(AssetBundle, {});
    } else if (text.contains("://")) {
        // A whole bundle keeps its address as the bundle.
        Type = Split() && !Path.empty() ? RemoteAssetBundleAsset : Remote;
    } else if (Split()) {
        Type = Path.empty() ? HostedAsset : HostedAssetBundleAsset;
    } else if (text[0] == '$') {
        // Reached only without a "#", since Split is tried first: "$k#x" is asset "x" in the
        // hosted bundle "$k".
        Path.erase(0, 1);
        Type = Cache;
    } else {
        Type = Resource;
    }
}

void QuveloAssetPath::ReadParameters() {
    size_t mark = AssetBundle.find('?');
    if (mark == std::string::npos) return;
    // "abc?v=2&n=3" leaves bundle "abc" with v=2 and n=3. Only the bundle is searched, so an
    // address without "#" keeps its query in Path.
    for (const std::string& item : Text::Split(AssetBundle.substr(mark + 1), '&')) {
        std::vector<std::string> parts = Text::Split(item, '=');
        if (parts.size() < 2 ||
            !Parameters.emplace(parts[0], engine::Url::Unescape(parts[1])).second) {
            throw std::invalid_argument("an asset path has a broken parameter: " + item);
        }
    }
    AssetBundle.erase(mark);
}

std::string QuveloAssetPath::ReplaceInvalidNameChars(std::string_view name) {
    std::string safe(name);
    for (char& letter : safe) {
        if (letter == '/' || letter == '\0') letter = '_';
    }
    return safe;
}

std::string QuveloAssetPath::GetURL() const {
    // A hosted asset has its id in AssetBundle and an empty Path. For HostedAssetBundleAsset this
    // returns the name inside the bundle, not an address.
    return Type == HostedAsset ? QuveloService::GetAssetURL(AssetBundle) : Path;
}

std::string QuveloAssetPath::ToString() const {
    return "[" + engine::EnumName(Type) + "] " + AssetBundle + "#" + Path;
}
