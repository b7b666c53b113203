#pragma once

#include <memory>
#include <string>

#include "module/QUVELO.Common/phone/Retry.h"
#include "module/QUVELO/body/QuveloBaseModel.h"
#include "module/QUVELO/description/QuveloMetadata.h"

namespace Quvelo {

/// The pictures on an avatar's skin; the number divides their full size.
enum class TextureQuality : int32_t { Best = 1, Normal = 2, Fast = 4, VeryFast = 8 };

struct AssetPrepareOptions {
    /// What isn't loaded at all.
    QuveloPropertyFlagMap<bool> disableProperties{};
    /// Seconds until something stands in for what hasn't come, and until nobody waits for it any more.
    float patience = 30;
    float timeout = 30;
    TextureQuality textureQuality = TextureQuality::Best;
    /// Files and foreign hosts too. Not for what other users sent.
    bool anySource = false;
};

/// Loads everything that a description names and hasn't got yet, all at once. Each thing comes to its place in the
/// description. What can't be had is replaced, so that nobody stands there undressed, and what couldn't be had yet is
/// asked for again until it comes.
class AssetPrepareRequests {
public:
    /// Begins; the description must live as long.
    AssetPrepareRequests(QuveloMetadata& description, const QuveloBaseModel& model,
                         const AssetPrepareOptions& options);
    AssetPrepareRequests(const AssetPrepareRequests&) = delete;
    /// Asks for what is new in it.
    void Prepare(const AssetPrepareOptions& options);

    /// Whether the avatar should wait with its change, so that all of it shows at once.
    bool IsHolding() const;
    /// For routines too.
    bool Waiting() const { return Count() > 0; }
    /// How many things are on their way for the first time.
    int Count() const;
    /// Whether something stands in for what may come yet.
    bool IsIncomplete() const;

private:
    struct Request {
        QuveloPropertyFlag flag;
        std::string path;
        /// Something else is in its place.
        bool isReplaced = false;
        /// Nobody waits for it any more.
        bool isLate = false;
        Retry retry;
    };
    using RequestPtr = std::shared_ptr<Request>;
    using Result = engine::Result<QuveloAssetRequest::RequestResult>;
    std::vector<RequestPtr> EnsureRequiredAssets();
    bool IsCurrent(const Request& request) const;
    /// One thing comes right after the other.
    bool IsArriving() const;
    QuveloAssetRequest::AssetType TypeOf(QuveloPropertyFlag flag) const;
    void Begin(const RequestPtr& request);
    void Ask(const RequestPtr& request);
    void Complete(const RequestPtr& request, const Result& result);
    void Replace(const RequestPtr& request);
    void Store(QuveloPropertyFlag flag, QuveloAssetRequest::RequestResult result);
    void UseDefaultCloth(QuveloPropertyFlag flag);
    void UseFallback(QuveloPropertyFlag flag);

    QuveloMetadata& description_;
    const QuveloBaseModel& model_;
    AssetPrepareOptions options_;
    /// What hasn't come yet.
    QuveloPropertyFlagMap<RequestPtr> requests_{};
    /// When something was asked for last, and when something came.
    double asked_ = 0;
    double came_ = -1;
    engine::Scope scope_;
};

}  // namespace Quvelo
