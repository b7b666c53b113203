#pragma once

#include <memory>
#include <string>

#include "module/QUVELO/body/QuveloBaseModel.h"
#include "module/QUVELO/description/QuveloMetadata.h"

namespace Quvelo {

/// The pictures on an avatar's skin; the number divides their full size.
enum class TextureQuality : int32_t { Best = 1, Normal = 2, Fast = 4, VeryFast = 8 };

struct AssetPrepareOptions {
    /// What isn't loaded at all.
    QuveloPropertyFlagMap<bool> disableProperties{};
    /// Seconds until something is given up.
    float timeout = 30;
    TextureQuality textureQuality = TextureQuality::Best;
    /// Files and foreign hosts too. Not for what other users sent.
    bool anySource = false;
};

/// Loads everything that a description names and hasn't got yet, all at once. Each thing comes to its place in the
/// description; what can't be had is replaced, so that nobody stands there undressed.
class AssetPrepareRequests {
public:
    /// Begins; the description must live as long.
    AssetPrepareRequests(QuveloMetadata& description, const QuveloBaseModel& model,
                         const AssetPrepareOptions& options);
    AssetPrepareRequests(const AssetPrepareRequests&) = delete;

    /// For routines too.
    bool Waiting() const { return count_ > 0; }
    /// How many things are still on their way.
    int Count() const { return count_; }

private:
    struct Request {
        QuveloPropertyFlag flag;
        std::string path;
        bool isDone = false;
    };
    using Result = engine::Result<QuveloAssetRequest::RequestResult>;
    std::vector<Request> EnsureRequiredAssets();
    void Begin(Request request);
    void Complete(Request& request, const Result& result);
    void Store(QuveloPropertyFlag flag, QuveloAssetRequest::RequestResult result);
    void UseDefaultCloth(QuveloPropertyFlag flag);
    void UseFallback(QuveloPropertyFlag flag);

    QuveloMetadata& description_;
    const QuveloBaseModel& model_;
    AssetPrepareOptions options_;
    int count_ = 0;
    engine::Scope scope_;
};

}  // namespace Quvelo
