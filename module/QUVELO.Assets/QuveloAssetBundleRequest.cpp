/*
 * Opens an asset bundle from the disk cache, a file or the network, and finds the main asset in
 * it. Create joins requests by path and starts Load for the first; Load tries the cache, then
 * hands an address to Download or opens the file itself. A bundle that doesn't open is an Error,
 * while an empty path succeeds with an empty Shared, so callers check for both.
 */
#include "module/QUVELO.Assets/QuveloAssetBundleRequest.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/jobs/Jobs.h"
#include "engine/net/Http.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Assets/AssetFailure.h"
#include "module/QUVELO.Assets/QuveloAssetRequest.h"
#include "module/QUVELO.Common/text/Joined.h"

using engine::Bundle;
using engine::Error;
using engine::Result;
using engine::Shared;

namespace {

using Loading = engine::RoutineOf<Result<Shared<Bundle>>>;

Loading Download(std::string url, std::string cacheKey) {
    engine::HttpResponse response =
        *co_await engine::Http::Send({.url = std::move(url),
                                      .silenceTimeout = 30,
                                      .redirectHosts = {engine::HttpRequest::AnyHost}});
    if (!response.Success()) co_return AssetFailure(response);
    if (response.body.empty()) co_return Error{"response is zero"};
    std::vector<uint8_t> bytes(response.body.begin(), response.body.end());
    auto opened = Bundle::Open(bytes);
    if (!opened) co_return Error{"invalid asset bundle file"};
    // Saved only after Open has taken the bytes, so a body that is no bundle isn't kept.
    if (!cacheKey.empty()) QuveloAssetRequest::SaveCache(cacheKey, bytes);
    co_return opened;
}

Loading Load(std::string path, std::string cacheKey) {
    if (!cacheKey.empty() && QuveloAssetRequest::ContainsCache(cacheKey)) {
        auto kept = co_await Bundle::OpenLater(*QuveloAssetRequest::GetCachePath(cacheKey));
        if (kept) co_return kept;
        // The load then goes on as if nothing had been kept. Left in place, the file would block a
        // download of equal length, which SaveCache skips.
        QuveloAssetRequest::DeleteCache(cacheKey);
    }
    if (path.contains("://")) co_return co_await Download(std::move(path), std::move(cacheKey));
    if (!engine::Files::Exists(path)) co_return Error{"bundle file not founded : " + path};
    auto opened = co_await Bundle::OpenLater(path);
    if (!opened) co_return Error{"invalid asset bundle file"};
    co_return opened;
}

engine::Global<Joined<std::string, Shared<Bundle>>> running;

}  // namespace

engine::Answer<Shared<Bundle>> QuveloAssetBundleRequest::Create(std::string_view bundlePath,
                                                                std::string_view cacheKey) {
    if (bundlePath.empty()) return Result<Shared<Bundle>>(Shared<Bundle>());
    std::string path(bundlePath);
    // The path alone is the key: of requests that run together, the first one's cacheKey counts.
    return running->Ask(path, [&] { return Load(path, std::string(cacheKey)); });
}

std::string QuveloAssetBundleRequest::PrimaryAsset(const Bundle& bundle) {
    // Behind the bundle: "META", 2 bytes version, 16 bytes checksum, then the name and NUL.
    constexpr size_t headLength = 4 + 2 + 16;
    std::span<const uint8_t> appendix = bundle.Appendix();
    std::string_view text(reinterpret_cast<const char*>(appendix.data()), appendix.size());
    // For the name "cat" the NUL is found at 25, and 25 - 22 = 3 letters are taken from 22 on.
    // Without a NUL, or with one right at 22, there is no name and the first of Names() is used.
    size_t end = text.starts_with("META") ? text.find('\0', headLength) : text.npos;
    if (end != text.npos && end > headLength) {
        return std::string(text.substr(headLength, end - headLength));
    }
    std::vector<std::string> names = bundle.Names();
    return names.empty() ? "" : names[0];
}
