/*
 * Fills a description's assets from the paths in it. The constructor collects the dirty properties
 * that nobody has started on, replaces unusable paths and begins a request for each of the rest. A
 * request ends in Complete, by its answer, a refusal or the timeout, and there the result or a
 * fallback goes into the description. count_ holds the requests that haven't ended.
 */
#include "module/QUVELO/AssetPrepareRequests.h"

#include "engine/assets/Resources.h"
#include "engine/base/Enum.h"
#include "engine/base/Log.h"
#include "engine/net/Url.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/QuveloService.h"

namespace Quvelo {

using AssetType = QuveloAssetRequest::AssetType;
using Flag = QuveloPropertyFlag;
using State = QuveloMetadata::AssetPrepareState;
using enum QuveloPropertyFlag;

namespace {

// Asset and state change together. An empty result is Ready as well, so EnsureRequiredAssets
// doesn't ask for it again.
void Store(QuveloMetadata& description, Flag flag, QuveloAssetRequest::RequestResult result) {
    description.loadedAssets[flag] = std::move(result);
    description.assetStates[flag] = State::Ready;
}

/// Top or bottom.
void UseDefaultCloth(QuveloMetadata& description, Flag flag) {
    const char* cloth = flag == ClothesTop ? "quvelo/TOP_00" : "quvelo/BTM_00";
    Store(description, flag, {.asset = engine::Resources::Load<engine::Template>(cloth)});
}

/// Nothing for a text that is no path.
QuveloAssetPath Read(const std::string& path) {
    try {
        return QuveloAssetPath(path);
    } catch (const std::invalid_argument&) {
        return {};
    }
}

bool IsOurHost(const std::string& address) {
    auto asked = engine::Url::Parse(address);
    const QuveloService::Hosts& hosts = QuveloService::hosts();
    auto isAsked = [&asked](const std::string& host) {
        auto ours = engine::Url::Parse(host);
        // Scheme, host and port must all agree; the right host on another port is refused.
        return ours && ours->Scheme() == asked->Scheme() && ours->Host() == asked->Host() &&
               ours->Port() == asked->Port();
    };
    // The parsed address is tested first because isAsked dereferences it.
    return asked && (isAsked(hosts.Asset) || isAsked(hosts.CDN) || isAsked(hosts.Contents));
}

/// What may stand in a description that anybody can send.
bool IsHarmless(const QuveloAssetPath& path) {
    using enum QuveloAssetPathType;
    if (path.Path.contains("..") || path.AssetBundle.contains("..")) return false;
    switch (path.Type) {
        case Local:
        case LocalAssetBundleAsset: return false;
        // A remote path may have just its bundle filled in, and then the bundle is the address to
        // check.
        case Remote: return IsOurHost(path.Path.empty() ? path.AssetBundle : path.Path);
        case RemoteAssetBundleAsset: return IsOurHost(path.AssetBundle);
        // Types without a case of their own pass, so a new type that reaches files or hosts needs
        // one above.
        default: return true;
    }
}

}  // namespace

AssetPrepareRequests::AssetPrepareRequests(QuveloMetadata& description, const Options& options)
    : description_(description), options_(options) {
    std::vector<Request> requests = EnsureRequiredAssets();
    // The full count has to stand before the first Begin, since a refused or ready request
    // completes inside it and counts down.
    count_ = int(requests.size());
    for (Request& request : requests) Begin(std::move(request));
}

std::vector<AssetPrepareRequests::Request> AssetPrepareRequests::EnsureRequiredAssets() {
    auto isPath = [](const std::string& value) {
        return Read(value).Type != QuveloAssetPathType::Unknown;
    };
    bool hasDress = isPath(description_.Get(ClothesDress));
    // A dress that is no path is emptied, and top and bottom are then treated as if none had been
    // chosen.
    if (!hasDress) description_.Set(ClothesDress, "");
    std::vector<Request> requests;
    for (Flag flag : description_.GetDirtyFlags()) {
        if (options_.disableProperties[flag]) continue;
        if (description_.assetStates[flag] != State::NotYet) continue;
        const std::string& usual = QuveloMetadata::Default().Get(flag);
        // Without a dress, top and bottom skip the usual path from the default description; an
        // unusable one gets the built-in cloth further down.
        bool isCloth = !hasDress && (flag == ClothesTop || flag == ClothesBottom);
        if (!isPath(description_.Get(flag)) && !isCloth && !usual.empty()) {
            description_.Set(flag, usual);
        }
        if (isPath(description_.Get(flag))) {
            // Marked at once, so that another pass over the same description doesn't ask for it a
            // second time.
            description_.assetStates[flag] = State::Progressing;
            requests.push_back({flag, description_.Get(flag)});
            continue;
        }
        description_.Properties[size_t(flag)].value.clear();
        // Any earlier asset is dropped here. For a top or bottom without a dress the default cloth
        // then takes the empty place.
        Store(description_, flag, {});
        if (isCloth) UseDefaultCloth(description_, flag);
    }
    return requests;
}

void AssetPrepareRequests::Begin(Request begun) {
    // Shared by the answer and the timeout, because either may come first and the later one still
    // has to read isDone.
    auto request = std::make_shared<Request>(std::move(begun));
    if (!options_.anySource && !IsHarmless(Read(request->path))) {
        return Complete(*request, engine::Error{"not allowed: " + request->path});
    }
    const auto* attribute = QuveloPropertyFlags::Attribute(request->flag);
    AssetType type = attribute ? attribute->AssetType() : AssetType::Texture;
    // Just plain textures take the size from the options; other types keep their own.
    if (type == AssetType::Texture) type = options_.textureType;
    auto answer = QuveloAssetRequest::Create(request->path, type);
    // An answer that is already there needs no timeout.
    if (answer.Ready()) return Complete(*request, answer.Get());
    answer.Then(scope_, [this, request](const Result& result) { Complete(*request, result); });
    engine::After(scope_, options_.timeout,
                  [this, request] { Complete(*request, engine::Error{"it takes too long"}); });
}

void AssetPrepareRequests::Complete(Request& request, const Result& result) {
    // The later of answer and timeout stops here, so count_ goes down once for each request.
    if (request.isDone) return;
    request.isDone = true;
    --count_;
    // If another path was chosen meanwhile, the result is dropped and the property's state is left
    // alone.
    if (description_.Get(request.flag) != request.path) {
        engine::Log::Warning(engine::EnumName(request.flag) + " request canceled.. destroy");
    } else if (result && *result) {
        Store(description_, request.flag, *result);
    } else {
        // An answer may be empty without an error; then the fallback is used without a warning.
        if (!result) engine::Log::Warning(request.path + ": " + result.Error().text);
        UseFallback(request.flag);
    }
}

void AssetPrepareRequests::UseFallback(Flag flag) {
    if (flag == ClothesTop || flag == ClothesBottom) return UseDefaultCloth(description_, flag);
    // The dress's own state stays Progressing, and EnsureRequiredAssets takes up only what is
    // NotYet.
    if (flag == ClothesDress) {
        // The dress isn't asked for again until another one is chosen.
        UseDefaultCloth(description_, ClothesTop);
        UseDefaultCloth(description_, ClothesBottom);
        return;
    }
    Store(description_, flag, {});
}

}  // namespace Quvelo
