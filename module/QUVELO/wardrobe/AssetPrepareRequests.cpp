#include "module/QUVELO/wardrobe/AssetPrepareRequests.h"

#include <algorithm>
#include <functional>

#include "engine/base/Enum.h"
#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Assets/AssetFailure.h"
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

/// What somebody has whose own can't be had yet: all of it comes with the application.
std::string StandInFor(Flag flag) {
    if (flag == Hair) return "@HAR_00";
    return flag == ClothesShoes ? "@SHO_00" : QuveloMetadata::Default().Get(flag);
}

// `Best` and `Normal` both load the full texture; only `Fast` and `VeryFast` load smaller ones.
AssetType TextureType(TextureQuality quality) {
    if (quality == TextureQuality::Fast) return AssetType::HalfTexture;
    return quality == TextureQuality::VeryFast ? AssetType::QuadTexture : AssetType::Texture;
}

}  // namespace

AssetPrepareRequests::AssetPrepareRequests(QuveloMetadata& description,
                                           const QuveloBaseModel& model,
                                           const AssetPrepareOptions& options)
    : description_(description), model_(model) {
    Prepare(options);
}

void AssetPrepareRequests::Prepare(const AssetPrepareOptions& options) {
    // Kept first, because `EnsureRequiredAssets` reads the disabled properties and `TypeOf` the
    // quality from it.
    options_ = options;
    // All slots are filled before the first thing is asked for. An answer that is there at once
    // runs `Complete` inside `Begin`, and a failed dress then writes top and bottom too.
    for (const RequestPtr& request : EnsureRequiredAssets()) Begin(request);
}

bool AssetPrepareRequests::IsHolding() const {
    bool hasStandIn = false;
    for (const RequestPtr& request : requests_) {
        if (!request || !IsCurrent(*request)) continue;
        if (!request->isReplaced) return true;
        hasStandIn = true;
    }
    // It would be seen for a moment only.
    return hasStandIn && IsArriving();
}
// With something asked for at 0 s and the latest thing come at 2 s, a pause of 1.5 s lets the
// avatar wait until 3.5 s. With frames of 0.25 s the pause is 2 s, so until 4 s. Six seconds after
// the asking it ends in either case.
bool AssetPrepareRequests::IsArriving() const {
    // What is known not to come is late.
    if (Count() == 0) return false;
    // As long as more comes, the rest is worth waiting for. The first thing takes longest.
    constexpr double first = 3;
    constexpr double longest = 6;
    const double now = engine::Time::Now();
    // Nothing has come since the last asking. The initial -1 and 0 put a new object in this case.
    if (came_ <= asked_) return now < asked_ + first;
    // A busy phone takes in one thing a frame, and its frames may become slow all at once.
    const double pause = std::max(1.5, 8 * double(engine::Time::SmoothDelta()));
    return now < std::min(came_ + pause, asked_ + longest);
}
// Late requests are left out here but not in `IsIncomplete`: they keep their slot and may still be
// answered, though nobody waits.
int AssetPrepareRequests::Count() const {
    return int(std::ranges::count_if(requests_, [this](const RequestPtr& request) {
        return request && !request->isLate && IsCurrent(*request);
    }));
}
bool AssetPrepareRequests::IsIncomplete() const {
    return std::ranges::any_of(
        requests_, [this](const RequestPtr& request) { return request && IsCurrent(*request); });
}

// Goes through the dirty properties, puts usual values where a path is missing, and returns the
// new requests without asking for them yet.
std::vector<AssetPrepareRequests::RequestPtr> AssetPrepareRequests::EnsureRequiredAssets() {
    auto isPath = [](const std::string& value) {
        return Read(value).Type != QuveloAssetPathType::Unknown;
    };
    // Decided before the loop, since the dress determines whether a missing top or bottom gets the
    // model's default cloth.
    bool hasDress = isPath(description_.Get(ClothesDress));
    if (!hasDress) description_.Set(ClothesDress, "");
    std::vector<RequestPtr> begun;
    for (Flag flag : description_.GetDirtyFlags()) {
        if (options_.disableProperties[flag]) continue;
        State state = description_.assetStates[flag];
        bool isAsked = requests_[flag] && IsCurrent(*requests_[flag]);
        // What is ready or on its way is left alone. A request on its way is made anew only when
        // its state went back to `NotYet`; one whose path has changed is no longer current and
        // doesn't count as asked.
        if (state == State::Ready || (state != State::NotYet && isAsked)) continue;
        const std::string& usual = QuveloMetadata::Default().Get(flag);
        bool isCloth = !hasDress && (flag == ClothesTop || flag == ClothesBottom);
        // An empty eyebrow becomes the default one, for example. Top and bottom without a dress
        // are left out, because they get the model's own cloth below.
        if (!isPath(description_.Get(flag)) && !isCloth && !usual.empty()) {
            description_.Set(flag, usual);
        }
        // Read before the slot is emptied in the next line. Emptying it makes the old request
        // stale, so its timers and its answer do nothing any more.
        const bool wasReplaced = isAsked && requests_[flag]->isReplaced;
        requests_[flag] = nullptr;
        if (isPath(description_.Get(flag))) {
            description_.assetStates[flag] = State::Progressing;
            requests_[flag] = std::make_shared<Request>(flag, description_.Get(flag));
            begun.push_back(requests_[flag]);
            // All make-up is asked for anew when some of it comes: the rest holds up nothing again.
            if (wasReplaced) {
                engine::After(scope_, 0, [this, late = requests_[flag]] { Replace(late); });
            } else {
                asked_ = engine::Time::Now();
            }
            continue;
        }
        // There is nothing to load. The empty result counts as `Ready`, so that nobody waits for
        // it and the next `Prepare` passes over it.
        description_.Properties[size_t(flag)].value.clear();
        Store(flag, {});
        if (isCloth) UseDefaultCloth(flag);
    }
    return begun;
}

// The pointer tells a request from a newer one for the same property; the path tells whether the
// description has been given another value since.
bool AssetPrepareRequests::IsCurrent(const Request& request) const {
    return requests_[request.flag].get() == &request &&
           description_.Get(request.flag) == request.path;
}

// The quality changes only plain textures. A property without an attribute counts as one.
AssetType AssetPrepareRequests::TypeOf(Flag flag) const {
    const auto* attribute = QuveloPropertyFlags::Attribute(flag);
    AssetType type = attribute ? attribute->AssetType() : AssetType::Texture;
    return type == AssetType::Texture ? TextureType(options_.textureQuality) : type;
}

void AssetPrepareRequests::Begin(const RequestPtr& request) {
    Ask(request);
    // `Ask` may have finished the request already, and then it needs no timers.
    if (!IsCurrent(*request)) return;
    engine::After(scope_, options_.patience, [this, request] { Replace(request); });
    engine::After(scope_, options_.timeout, [request] { request->isLate = true; });
}

void AssetPrepareRequests::Ask(const RequestPtr& request) {
    AssetType type = TypeOf(request->flag);
    auto answer = options_.anySource ? QuveloAssetRequest::Create(request->path, type)
                                     : ForeignAsset::Load(request->path, type);
    if (answer.Ready()) return Complete(request, answer.Get());
    answer.Then(scope_, [this, request](const Result& result) { Complete(request, result); });
}

void AssetPrepareRequests::Complete(const RequestPtr& request, const Result& result) {
    Flag flag = request->flag;
    // The description is left untouched: its slot or value belongs to something newer.
    if (!IsCurrent(*request)) {
        engine::Log::Warning(engine::EnumName(flag) + " request canceled.. destroy");
        return;
    }
    if (!result && MayComeLater(result.Error())) {
        request->isLate = true;
        Replace(request);
        engine::WatchOnce(
            scope_, [request] { return !request->retry.Waiting(); }, std::identity(),
            [this, request](bool) {
                if (IsCurrent(*request)) Ask(request);
            });
        return;
    }
    requests_[flag] = nullptr;
    // A final failure sets this too: it is an answer, and the rest may follow it closely.
    came_ = engine::Time::Now();
    if (!result) engine::Log::Warning(request->path + ": " + result.Error().text);
    if (!result || !*result) return UseFallback(flag);
    if (flag == ClothesDress && request->isReplaced) {
        Store(ClothesTop, {});
        Store(ClothesBottom, {});
    }
    Store(flag, *result);
}

void AssetPrepareRequests::Replace(const RequestPtr& request) {
    // Timer and failure may both lead here; the second finds `isReplaced` set and does nothing.
    if (!IsCurrent(*request) || request->isReplaced) return;
    std::string standIn = StandInFor(request->flag);
    if (standIn.empty()) {
        request->isReplaced = true;
        return UseFallback(request->flag);
    }
    QuveloAssetRequest::Create(standIn, TypeOf(request->flag))
        .Then(scope_, [this, request](const Result& result) {
            if (!IsCurrent(*request) || request->isReplaced) return;
            request->isReplaced = true;
            Store(request->flag, result.ValueOr({}));
        });
}

/// The avatar has yet to show it.
void AssetPrepareRequests::Store(Flag flag, QuveloAssetRequest::RequestResult result) {
    description_.loadedAssets[flag] = std::move(result);
    description_.assetStates[flag] = State::Ready;
    description_.SetColor(flag, std::string(description_.GetProperty(flag).color));
}

void AssetPrepareRequests::UseDefaultCloth(Flag flag) {
    // Whatever isn't the top counts as the bottom, so callers pass only these two.
    Store(flag, {.asset = flag == ClothesTop ? model_.defaultTop : model_.defaultBottom});
}

void AssetPrepareRequests::UseFallback(Flag flag) {
    if (flag == ClothesTop || flag == ClothesBottom) {
        UseDefaultCloth(flag);
    } else if (flag == ClothesDress) {
        UseDefaultCloth(ClothesTop);
        UseDefaultCloth(ClothesBottom);
    } else {
        Store(flag, {});
    }
    // Needed for the dress: its branch stores top and bottom, but nothing under its own flag.
    description_.assetStates[flag] = State::Ready;
}

}  // namespace Quvelo
