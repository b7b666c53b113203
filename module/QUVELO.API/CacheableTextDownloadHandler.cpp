/*
 * Keeps downloaded texts on disk, so that one that hasn't changed needn't be sent again.
 * SetTextCacheable puts the kept tag into a request, the service may answer 304, and Text then
 * reads the file in place of a body; a 200 replaces the file. The file is found by the address
 * alone, so Text must be given the same address as the request had.
 */
#include "module/QUVELO.API/CacheableTextDownloadHandler.h"

#include "engine/base/Files.h"
#include "engine/base/Hash.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace {

/// A file for each address, its tag in the first line: both are there or neither.
engine::Files::Path PathOf(std::string_view url) {
    return engine::Files::In(engine::Folder::Persistent) / "texts" /
           CacheableTextDownloadHandler::GetCacheKey(url);
}

struct Kept {
    std::string etag;
    std::string text;
};
// Splits at the first line break only: "abc\none\ntwo" gives the tag "abc" and the text
// "one\ntwo". A file without a break counts as absent.
std::optional<Kept> Load(std::string_view url) {
    engine::Result<std::string> file = engine::Files::ReadText(PathOf(url));
    if (!file) return std::nullopt;
    size_t end = file->find('\n');
    if (end == std::string::npos) return std::nullopt;
    return Kept{file->substr(0, end), file->substr(end + 1)};
}

}  // namespace

std::string CacheableTextDownloadHandler::GetCacheKey(std::string_view url) {
    // A "/" in the hash would otherwise be taken for a folder.
    return "WEBREQUEST.CACHE." + engine::Text::Replace(engine::Hash::Sha1(url), "/", "_");
}

std::optional<std::string> CacheableTextDownloadHandler::GetCacheEtag(std::string_view url) {
    std::optional<Kept> kept = Load(url);
    return kept ? std::optional(kept->etag) : std::nullopt;
}

std::string CacheableTextDownloadHandler::LoadCache(std::string_view url) {
    return Load(url).value_or(Kept()).text;
}

void CacheableTextDownloadHandler::SaveCache(std::string_view url, std::string_view etag,
                                             std::string_view data) {
    auto path = PathOf(url);
    auto written = engine::Files::Write(path, std::string(etag) + "\n" + std::string(data));
    if (written) return;
    engine::Log::Warning("a text can't be kept: " + written.Error().text);
    // What a failed write leaves could pair the new tag with a cut text, and a later 304 would
    // confirm it.
    engine::Files::Delete(path);
}

void CacheableTextDownloadHandler::SetTextCacheable(engine::HttpRequest& request) {
    std::optional<std::string> etag = GetCacheEtag(request.url);
    // Without a tag there is nothing to compare, so the request goes out plain.
    if (etag && !etag->empty()) request.headers.Set("If-None-Match", *etag);
}

std::optional<std::string> CacheableTextDownloadHandler::Text(
    std::string_view url, const engine::HttpResponse& response) {
    if (response.status == 304) return LoadCache(url);
    if (response.status != 200) return std::nullopt;
    SaveCache(url, response.headers.Get("Etag"), response.body);
    return response.body;
}
