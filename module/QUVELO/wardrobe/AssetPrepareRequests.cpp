#include "module/QUVELO/wardrobe/AssetPrepareRequests.h"

#include "engine/base/Enum.h"
#include "engine/base/Log.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO/wardrobe/ForeignAsset.h"

namespace Quvelo {

using AssetType = QuveloAssetRequest::AssetType;
using Flag = QuveloPropertyFlag;
using State = QuveloMetadata::AssetPrepareState;
using enum QuveloPropertyFlag;

namespace {

/// Nothing for a text that is no path.
QuveloAssetPath Read(const std::string& path) {
    try {
        return QuveloAssetPath(path);
    } catch (const std::invalid_argument&) {
        return {};
    }
}

AssetType TextureType(TextureQuality quality) {
    if (quality == TextureQuality::Fast) return AssetType::HalfTexture;
    return quality == TextureQuality::VeryFast ? AssetType::QuadTexture : AssetType::Texture;
}

}  // namespace

AssetPrepareRequests::AssetPrepareRequests(QuveloMetadata& description,
                                           const QuveloBaseModel& model,
                                           const AssetPrepareOptions& options)
    : description_(description), model_(model), options_(options) {
    std::vector<Request> requests = EnsureRequiredAssets();
    count_ = int(requests.size());
    for (Request& request : requests) Begin(std::move(request));
}

std::vector<AssetPrepareRequests::Request> AssetPrepareRequests::EnsureRequiredAssets() {
    auto isPath = [](const std::string& value) {
        return Read(value).Type != QuveloAssetPathType::Unknown;
    };
    bool hasDress = isPath(description_.Get(ClothesDress));
    if (!hasDress) description_.Set(ClothesDress, "");
    std::vector<Request> requests;
    for (Flag flag : description_.GetDirtyFlags()) {
        if (options_.disableProperties[flag]) continue;
        if (description_.assetStates[flag] != State::NotYet) continue;
        const std::string& usual = QuveloMetadata::Default().Get(flag);
        bool isCloth = !hasDress && (flag == ClothesTop || flag == ClothesBottom);
        if (!isPath(description_.Get(flag)) && !isCloth && !usual.empty()) {
            description_.Set(flag, usual);
        }
        if (isPath(description_.Get(flag))) {
            description_.assetStates[flag] = State::Progressing;
            requests.push_back({flag, description_.Get(flag)});
            continue;
        }
        description_.Properties[size_t(flag)].value.clear();
        Store(flag, {});
        if (isCloth) UseDefaultCloth(flag);
    }
    return requests;
}

void AssetPrepareRequests::Begin(Request begun) {
    auto request = std::make_shared<Request>(std::move(begun));
    const auto* attribute = QuveloPropertyFlags::Attribute(request->flag);
    AssetType type = attribute ? attribute->AssetType() : AssetType::Texture;
    if (type == AssetType::Texture) type = TextureType(options_.textureQuality);
    auto answer = options_.anySource ? QuveloAssetRequest::Create(request->path, type)
                                     : ForeignAsset::Load(request->path, type);
    if (answer.Ready()) return Complete(*request, answer.Get());
    answer.Then(scope_, [this, request](const Result& result) { Complete(*request, result); });
    engine::After(scope_, options_.timeout,
                  [this, request] { Complete(*request, engine::Error{"it takes too long"}); });
}

void AssetPrepareRequests::Complete(Request& request, const Result& result) {
    if (request.isDone) return;
    request.isDone = true;
    --count_;
    if (description_.Get(request.flag) != request.path) {
        engine::Log::Warning(engine::EnumName(request.flag) + " request canceled.. destroy");
    } else if (result && *result) {
        Store(request.flag, *result);
    } else {
        if (!result) engine::Log::Warning(request.path + ": " + result.Error().text);
        UseFallback(request.flag);
    }
}

void AssetPrepareRequests::Store(Flag flag, QuveloAssetRequest::RequestResult result) {
    description_.loadedAssets[flag] = std::move(result);
    description_.assetStates[flag] = State::Ready;
}

void AssetPrepareRequests::UseDefaultCloth(Flag flag) {
    Store(flag, {.asset = flag == ClothesTop ? model_.defaultTop : model_.defaultBottom});
}

void AssetPrepareRequests::UseFallback(Flag flag) {
    if (flag == ClothesTop || flag == ClothesBottom) return UseDefaultCloth(flag);
    if (flag == ClothesDress) {
        // The dress isn't asked for again until another one is chosen.
        UseDefaultCloth(ClothesTop);
        UseDefaultCloth(ClothesBottom);
        return;
    }
    Store(flag, {});
}

}  // namespace Quvelo
