/*
 * Turns an asset path into a texture, template, clip, eye or plain bytes. Create answers from the
 * cache handler or the objects in memory if it can; otherwise it joins a running request for the
 * same path or starts Load, where Choose picks a routine by the path's type. Bytes from files and
 * downloads go through DecodeBytes. An empty result means that nothing usable was there, while an
 * Error carries a text that Load logs; several routines go by this difference when they decide
 * whether to try further.
 */
#include "module/QUVELO.Assets/QuveloAssetRequest.h"

#include <map>
#include <stdexcept>

#include "engine/animation/Clip.h"
#include "engine/assets/Resources.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/graphics/Draw.h"
#include "engine/jobs/Jobs.h"
#include "engine/net/Http.h"
#include "engine/scene/Template.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/CacheableTextDownloadHandler.h"
#include "module/QUVELO.API/QuveloService.h"
#include "module/QUVELO.Assets/Apng.h"
#include "module/QUVELO.Assets/AssetFailure.h"
#include "module/QUVELO.Assets/QuveloAssetBundleRequest.h"
#include "module/QUVELO.Assets/QuveloEye.h"
#include "module/QUVELO.Assets/QuveloStreamingAssets.h"
#include "module/QUVELO.Common/text/Joined.h"

using engine::Error;
using engine::Image;
using engine::Result;
using engine::Shared;
using AssetType = QuveloAssetRequest::AssetType;
using RequestResult = QuveloAssetRequest::RequestResult;
using Loading = engine::RoutineOf<Result<RequestResult>>;
using Bytes = std::vector<uint8_t>;

namespace {

// The routines change these counters without a lock. The functions given to Jobs::Run work on
// captured values alone and must not touch this state.
struct State {
    std::vector<QuveloAssetRequest::TextureLoader> textureLoaders;
    std::shared_ptr<QuveloAssetRequest::IQuveloAssetCacheHandler> cacheHandler;
    engine::Event<const QuveloAssetPath&, bool> requestHandler;
    Joined<QuveloAssetPath, RequestResult> running;
    int downloads = 0;
    /// Bytes of the pictures that are being unpacked.
    int64_t unpacking = 0;
    /// The asset of each thing in the catalogue; "" when it is known to have none.
    std::map<std::string, std::string> assetIds;
    std::map<std::string, Shared<engine::Asset>, std::less<>> objects;
};
engine::Global<State> state;

// --- From bytes to assets --------------------------------------------------------------------------

Shared<engine::Texture> Smaller(Shared<engine::Texture> texture, int divisor) {
    // Whole division can give 0 for a narrow texture, hence at least 1: a quarter of 1000 x 3 is
    // 250 x 1.
    int width = std::max(texture->Width() / divisor, 1);
    int height = std::max(texture->Height() / divisor, 1);
    auto target = engine::RenderTarget::Borrow(width, height, {.depth = 0});
    engine::Draw::Blit(*texture, *target);
    // The target is only borrowed, so its pixels are read into a new texture that can outlast the
    // call.
    return engine::Make<engine::Texture>(target->Read());
}

std::optional<engine::Rect> RectOf(const Bytes& png) {
    using Quvelo::APNG::APNGEncoder;
    try {
        auto chunk = APNGEncoder::Chunk::GetChunk("rect", png);
        // Four floats make 16 bytes; the check keeps the copy from reading past a shorter chunk.
        // The bytes needn't be aligned for floats, hence memcpy.
        if (!chunk || chunk->size() != 4 * sizeof(float)) return std::nullopt;
        float numbers[4];
        std::memcpy(numbers, chunk->data(), sizeof numbers);
        return engine::Rect{numbers[0], numbers[1], numbers[2], numbers[3]};
    } catch (const std::exception&) {
        return std::nullopt;  // no PNG
    }
}

/// Pictures of the application and of the user's own phone may be as large as a photo. Those from the network are
/// shrunk to what a wall of a map needs, or refused.
enum class From : uint8_t { Phone, Network };

/// JPEGs are unpacked at an eighth, two eighths and so on; all else comes whole, or not at all.
engine::DecodeOptions Within(const Image& size, int64_t mostPixels) {
    constexpr int64_t whole = 8;
    // Goes down from 8/8 until the pixels fit. For 4000 x 3000 under 4194304, 5/8 gives 2500 x
    // 1875 = 4687500, too many; 4/8 gives 2000 x 1500 = 3000000, so maxSide is 2000 and wantedSide
    // 1500.
    for (int64_t part = whole; part > 0; part--) {
        const int64_t width = (size.width * part + whole - 1) / whole;
        const int64_t height = (size.height * part + whole - 1) / whole;
        if (width * height > mostPixels) continue;
        const int64_t shorter = std::min(size.width, size.height) * part / whole;
        return {.maxSide = int(std::max(width, height)),
                .wantedSide = part < whole ? int(shorter) : 0};
    }
    // Not even an eighth fits, as with 20000 x 20000, which leaves 2500 x 2500 = 6250000. The
    // limit of one pixel stands for a refusal.
    return {.maxSide = 1};
}

/// All pictures share one budget while they are unpacked; further ones wait.
engine::RoutineOf<engine::Result<Image>> Unpack(std::shared_ptr<const Bytes> bytes, From from) {
    constexpr int64_t most = 128 << 20;
    const auto size = engine::PeekImage(*bytes);
    if (!size) co_return size.Error();
    constexpr int64_t wall = 2048 * 2048;
    const auto options = from == From::Network ? Within(*size, wall) : engine::DecodeOptions();
    struct Part {
        explicit Part(int64_t bytes) : bytes(bytes) { state->unpacking += bytes; }
        ~Part() { state->unpacking -= bytes; }
        Part(const Part&) = delete;
        int64_t bytes;
    };
    // Four bytes per pixel of the full size, even if the options shrink it: 4000 x 3000 needs
    // 48000000, so two such pictures fit into 134217728 and a third waits. The cap lets a picture
    // above the budget take all of it and be unpacked alone.
    const int64_t needed = std::min(int64_t(size->width) * size->height * 4, most);
    co_await engine::Until(
        [needed] { return state->unpacking == 0 || state->unpacking + needed <= most; });
    // Taken right after the wait, with no co_await in between that would let another routine use
    // the same room. It is given back when this routine ends.
    const Part part(needed);
    co_return co_await engine::Jobs::Run(
        [bytes, options] { return engine::DecodeImage(*bytes, options); });
}

Loading DecodeBytes(Bytes given, AssetType type, From from) {
    RequestResult result;
    if (type == AssetType::Eye) {
        result.asset = QuveloEye::Create(given);
        co_return result;
    }
    auto bytes = std::make_shared<const Bytes>(std::move(given));
    // Relies on the order of AssetType: a new kind of picture must stand between TextureWithRect
    // and QuadTexture, or its bytes come back undecoded.
    bool isPicture = type >= AssetType::TextureWithRect && type <= AssetType::QuadTexture;
    if (!isPicture) {
        result.bytes = bytes;
        co_return result;
    }
    Shared<engine::Texture> texture;
    // The first loader that returns a texture wins, and the built-in decoding is skipped. A loader
    // must not change the list while it runs, as the loop walks the same vector.
    for (const auto& loader : state->textureLoaders) {
        texture = loader(result, *bytes);
        if (texture) break;
    }
    if (!texture) {
        auto image = co_await Unpack(bytes, from);
        // An unreadable picture is an empty success, not an Error; LoadUrl goes by that when it
        // decides what to keep.
        if (!image) co_return result;
        texture = engine::Make<engine::Texture>(std::move(*image));
    }
    if (type == AssetType::HalfTexture) texture = Smaller(std::move(texture), 2);
    if (type == AssetType::QuadTexture) texture = Smaller(std::move(texture), 4);
    result.asset = texture;
    result.rect = RectOf(*bytes);
    co_return result;
}

// --- Files -----------------------------------------------------------------------------------------

/// At most ten at once.
struct DownloadSlot {
    // Counts for as long as the object lives. Only LoadUrl takes slots; bundle downloads and the
    // catalogue's queries don't.
    DownloadSlot() { ++state->downloads; }
    ~DownloadSlot() { --state->downloads; }
    DownloadSlot(const DownloadSlot&) = delete;
    static bool IsFree() { return state->downloads < 10; }
};

// The caller must have checked ContainsCache, since the path is used unchecked. An unreadable file
// gives an empty result, which lets LoadUrl go on to the download. Network limits apply, so a kept
// picture is shrunk like a fresh one.
Loading LoadKept(std::string cacheKey, AssetType type) {
    auto kept = QuveloAssetRequest::GetCachePath(cacheKey);
    auto bytes = co_await engine::Jobs::Run([file = *kept] { return engine::Files::Read(file); });
    if (!bytes) co_return RequestResult();
    co_return co_await DecodeBytes(std::move(*bytes), type, From::Network);
}

Loading LoadFile(std::string path, AssetType type) {
    auto bytes = co_await engine::Jobs::Run([path] { return engine::Files::Read(path); });
    if (!bytes) co_return Error{path};
    if (bytes->empty()) co_return Error{"Invalid data bytes(0)"};
    co_return co_await DecodeBytes(std::move(*bytes), type, From::Phone);
}

// Tries the kept file, then the network. A kept file stays if it decodes or opens as a bundle;
// otherwise it must go, since SaveCache wouldn't replace one of the same length.
Loading LoadUrl(std::string url, std::string cacheKey, AssetType type) {
    if (QuveloAssetRequest::ContainsCache(cacheKey)) {
        auto kept = co_await LoadKept(cacheKey, type);
        if (kept && *kept) co_return kept;
        // A bundle is right, only not for whoever tries whether it is a picture.
        if (co_await engine::Bundle::OpenLater(*QuveloAssetRequest::GetCachePath(cacheKey)))
            co_return kept;
        // It would hide the right one for ever.
        QuveloAssetRequest::DeleteCache(cacheKey);
    }
    co_await engine::Until(DownloadSlot::IsFree);
    engine::HttpResponse response;
    {
        // The slot covers only the transfer and is free again before the decoding, which may wait
        // for the unpacking budget. The response is declared outside to outlast the block.
        DownloadSlot slot;
        response = *co_await engine::Http::Send(
            {.url = url, .silenceTimeout = 30, .redirectHosts = {engine::HttpRequest::AnyHost}});
    }
    if (!response.Success()) co_return AssetFailure(response);
    if (response.body.empty()) co_return Error{"Invalid data bytes(0)"};
    Bytes bytes(response.body.begin(), response.body.end());
    const From from = url.starts_with("file:") ? From::Phone : From::Network;
    auto result = co_await DecodeBytes(bytes, type, from);
    // Only bytes that became something are kept, so a page of text sent in place of a picture
    // isn't. What "file:" names is on a disk already and isn't saved again.
    if (result && *result && !url.starts_with("file:")) {
        QuveloAssetRequest::SaveCache(cacheKey, bytes);
    }
    co_return result;
}

// --- Bundles ---------------------------------------------------------------------------------------

template <typename T>
Loading LoadAs(Shared<engine::Bundle> bundle, std::string name) {
    // A failed load leaves the result empty instead of an Error, so LoadFromBundle can take
    // *co_await without a check.
    auto asset = co_await bundle->LoadLater<T>(name);
    RequestResult result;
    if (asset) result.asset = *asset;
    co_return result;
}

Loading LoadFromBundle(std::string bundlePath, std::string cacheKey, std::string name,
                       AssetType type) {
    auto bundle = co_await QuveloAssetBundleRequest::Create(bundlePath, cacheKey);
    if (!bundle) co_return bundle.Error();
    // Create succeeds with an empty Shared for an empty path.
    if (!*bundle) co_return Error{"[LoadAsync] asset bundle can't load"};
    if (name.empty()) name = QuveloAssetBundleRequest::PrimaryAsset(**bundle);
    RequestResult result;
    if (type == AssetType::ObjectTemplate) {
        result = *co_await LoadAs<engine::Template>(*bundle, name);
    } else if (type == AssetType::Animation) {
        result = *co_await LoadAs<engine::Clip>(*bundle, name);
    } else if (type == AssetType::Bytes || type == AssetType::Eye) {
        auto bytes = (*bundle)->Bytes(name);
        if (bytes) result = *co_await DecodeBytes(std::move(*bytes), type, From::Phone);
    } else {
        result = *co_await LoadAs<engine::Texture>(*bundle, name);
    }
    // Here emptiness becomes an Error: the bundle did open, so the list of its assets helps to
    // find a wrong name.
    if (result) co_return result;
    co_return Error{"[LoadAsync] asset can't load : " + name + "\n[All Assets]\n" +
                    engine::Text::Join((*bundle)->Names(), "\n")};
}

// --- The catalogue ---------------------------------------------------------------------------------

Loading LoadResource(std::string name, AssetType type) {
    // An eye is made from the file's bytes, so the PNG is read directly instead of through
    // LoadLater. A missing resource is an empty result, which sends LoadContent on to the service.
    if (type == AssetType::Eye) {
        auto bytes = co_await engine::Jobs::Run(
            [file = engine::Resources::File(name + ".png")] { return engine::Files::Read(file); });
        co_return bytes ? co_await DecodeBytes(std::move(*bytes), type, From::Phone)
                        : RequestResult();
    }
    RequestResult result;
    auto take = [&result](const auto& asset) {
        if (asset) result.asset = *asset;
    };
    if (type == AssetType::ObjectTemplate) {
        take(co_await engine::Resources::LoadLater<engine::Template>(name));
    } else if (type == AssetType::Animation) {
        take(co_await engine::Resources::LoadLater<engine::Clip>(name));
    } else {
        take(co_await engine::Resources::LoadLater<engine::Texture>(name));
    }
    co_return result;
}

Loading LoadContent(std::string contentId, AssetType type) {
    // What comes with the application is there without a service, and at once.
    Result<RequestResult> own = co_await LoadResource("quvelo/" + contentId, type);
    if ((own && *own) || QuveloService::hosts().Asset.empty()) co_return own;
    std::string address;
    auto known = state->assetIds.find(contentId);
    std::string assetId = known == state->assetIds.end() ? "" : known->second;
    if (known == state->assetIds.end()) {
        engine::HttpResponse response = *co_await engine::Http::Send(
            {.url = QuveloService::GetAssetInfoURL(contentId), .timeout = 30});
        // A 404 is remembered, so later requests get an empty result without a query. Other
        // failures aren't, and the next request asks again.
        if (response.status == 404) state->assetIds[contentId] = "";
        if (!response.Success()) co_return AssetFailure(response);
        assetId = response.headers.Get("X-Asset-Id");
        address = response.headers.Get("X-Asset-Url");
        state->assetIds[contentId] = assetId;
    }
    if (assetId.empty()) co_return RequestResult();
    // The address isn't remembered, so once the id "abc" is known, later requests go by "abc#".
    // Both ways keep the download under the id and so share one file. The inner request has a path
    // of its own in running, so it doesn't wait for the one that started it.
    if (address.empty()) {
        co_return co_await QuveloAssetRequest::Create(assetId + "#", type);
    }
    // Without the sign of bundles: what follows a "?" would be cut off before it.
    co_return co_await QuveloAssetRequest::Create(QuveloAssetPath(address), type, assetId);
}

Loading NotThere() { co_return RequestResult(); }

/// By the path's kind.
Loading Choose(const QuveloAssetPath& path, AssetType type, std::string cacheKey) {
    using enum QuveloAssetPathType;
    bool isTemplate = type == AssetType::ObjectTemplate;
    std::string bundleKey = !cacheKey.empty()       ? cacheKey
                            : path.CacheKey.empty() ? path.AssetBundle
                                                    : path.CacheKey;
    auto streaming = [](const std::string& name) {
        return engine::Resources::File("streaming/" + name).string();
    };
    switch (path.Type) {
        case Content: return LoadContent(path.Path, type);
        case Resource: return LoadResource(path.Path, type);
        case StreamingAsset:
            if (isTemplate) return LoadFromBundle(streaming(path.Path), "", "", type);
            return LoadFile(streaming(path.Path), type);
        case StreamingAssetBundleAsset:
            return LoadFromBundle(streaming(path.AssetBundle), "", path.Path, type);
        case Local:
            if (isTemplate) return LoadFromBundle(path.Path, "", "", type);
            return LoadFile(path.Path, type);
        case LocalAssetBundleAsset: return LoadFromBundle(path.AssetBundle, "", path.Path, type);
        case Remote: {
            // An address with "#" at its end has an empty Path and stands in AssetBundle.
            std::string url = path.Path.empty() ? path.AssetBundle : path.Path;
            if (isTemplate) return LoadFromBundle(url, bundleKey, "", type);
            if (cacheKey.empty()) cacheKey = CacheableTextDownloadHandler::GetCacheKey(url);
            return LoadUrl(url, cacheKey, type);
        }
        case RemoteAssetBundleAsset:
            return LoadFromBundle(path.AssetBundle, bundleKey, path.Path, type);
        case HostedAsset:
            if (isTemplate) return LoadFromBundle(path.GetURL(), bundleKey, "", type);
            return LoadUrl(path.GetURL(), path.AssetBundle, type);
        case HostedAssetBundleAsset:
            return LoadFromBundle(QuveloService::GetAssetURL(path.AssetBundle), bundleKey,
                                  path.Path, type);
        default: return NotThere();
    }
}

/// Tells the others how it went.
Loading Load(QuveloAssetPath path, AssetType type, std::string cacheKey) {
    Result<RequestResult> result = co_await Choose(path, type, std::move(cacheKey));
    if (!result) {
        engine::Log::Warning("[ASSET_ERROR] " + path.ToString() + "\n" + result.Error().text);
    } else if (state->cacheHandler) {
        // Empty results are handed over too, errors aren't. This comes before the event, so the
        // handler has the result when listeners hear of it.
        state->cacheHandler->Set(path, *result);
    }
    state->requestHandler.Raise(path, true);
    co_return result;
}

}  // namespace

// --- Requests --------------------------------------------------------------------------------------

QuveloAssetRequest::Answer QuveloAssetRequest::Create(std::string_view path, AssetType type) {
    try {
        // Broken parameters throw while the path is parsed, before RequestHandler hears of the
        // request.
        return Create(QuveloAssetPath(path), type);
    } catch (const std::invalid_argument& error) {
        return Result<RequestResult>(Error{error.what()});
    }
}

QuveloAssetRequest::Answer QuveloAssetRequest::Create(const QuveloAssetPath& path, AssetType type,
                                                      std::string cacheKey) {
    state->requestHandler.Raise(path, false);
    std::optional<RequestResult> present;
    if (state->cacheHandler) present = state->cacheHandler->Get(path);
    // A "$" path never reaches Load: a missing key gives a result without an asset.
    if (!present && path.Type == QuveloAssetPathType::Cache) {
        present = RequestResult{.asset = QuveloAssetCache::Get(path.Path)};
    }
    if (!present && path.Type == QuveloAssetPathType::Unknown) present = RequestResult();
    if (present) {
        state->requestHandler.Raise(path, true);
        return Result<RequestResult>(*present);
    }
    // The function refers to this call's arguments, while Load takes its own copies and can
    // outlast them.
    return state->running.Ask(path, [&] { return Load(path, type, std::move(cacheKey)); });
}

QuveloAssetRequest::Answer QuveloAssetRequest::Decode(std::vector<uint8_t> bytes, AssetType type) {
    engine::Promise<RequestResult> promise;
    // Must stay without captures: those would end with the lambda object, while a coroutine's
    // parameters live in its own frame until the decoding is done.
    auto run = [](engine::Promise<RequestResult> to, Loading decoding) -> engine::Routine {
        to.Give(co_await std::move(decoding));
    };
    engine::Dispatcher::Start(run(promise, DecodeBytes(std::move(bytes), type, From::Phone)));
    return promise.Answer();
}

std::vector<QuveloAssetRequest::TextureLoader>& QuveloAssetRequest::customTextureLoader() {
    return state->textureLoaders;
}
void QuveloAssetRequest::SetCacheHandler(std::shared_ptr<IQuveloAssetCacheHandler> handler) {
    // An empty pointer turns it off. A running request reports to the handler that is set when it
    // ends, not when it began.
    state->cacheHandler = std::move(handler);
}
engine::Event<const QuveloAssetPath&, bool>& QuveloAssetRequest::RequestHandler() {
    return state->requestHandler;
}

// --- Objects in memory -----------------------------------------------------------------------------

Shared<engine::Asset> QuveloAssetCache::Get(std::string_view key) {
    auto found = state->objects.find(key);
    return found == state->objects.end() ? Shared<engine::Asset>() : found->second;
}
void QuveloAssetCache::Set(std::string_view key, Shared<engine::Asset> value) {
    state->objects.insert_or_assign(std::string(key), std::move(value));
}
bool QuveloAssetCache::Remove(std::string_view key) {
    return state->objects.erase(std::string(key)) > 0;
}
// Also true for a key that holds an empty asset, which Get can't tell from a missing one.
bool QuveloAssetCache::Contains(std::string_view key) { return state->objects.contains(key); }
