#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/net/Http.h"

/// Keeps large texts that seldom change, and asks the service only whether they have.
class CacheableTextDownloadHandler {
public:
    /// Also names downloaded assets.
    static std::string GetCacheKey(std::string_view url);
    static std::optional<std::string> GetCacheEtag(std::string_view url);
    /// "" when there is none.
    static std::string LoadCache(std::string_view url);
    static void SaveCache(std::string_view url, std::string_view etag, std::string_view data);

    /// The request then says which version is here.
    static void SetTextCacheable(engine::HttpRequest& request);
    /// The answer's text, or the kept one if it is still right. None for other answers.
    static std::optional<std::string> Text(std::string_view url,
                                           const engine::HttpResponse& response);
};
