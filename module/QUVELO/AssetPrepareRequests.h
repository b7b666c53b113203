#pragma once

#include <memory>
#include <string>

#include "module/QUVELO/QuveloMetadata.h"

namespace Quvelo {

/// Loads everything that a description names and hasn't got yet, all at once. Each thing comes to its place in the
/// description; what can't be had is replaced, so that nobody stands there undressed.
class AssetPrepareRequests {
public:
    struct Options {
        /// These are left alone.
        QuveloPropertyFlagMap<bool> disableProperties{};
        /// Seconds until something is given up.
        float timeout = 30;
        /// How plain textures are loaded: whole, or of half or a quarter of their size.
        QuveloAssetRequest::AssetType textureType = QuveloAssetRequest::AssetType::Texture;
        /// Files and foreign hosts too. Not for what other users sent.
        bool anySource = false;
    };
    /// Begins; the description must live as long.
    AssetPrepareRequests(QuveloMetadata& description, const Options& options);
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
    void UseFallback(QuveloPropertyFlag flag);

    QuveloMetadata& description_;
    Options options_;
    int count_ = 0;
    engine::Scope scope_;
};

}  // namespace Quvelo
