#pragma once

#include <list>
#include <map>

#include "module/QUVELO.Assets/QuveloAssetRequest.h"

namespace Quvelo {

/// Keeps what avatars were last made of, for a host that draws thousands of them: `QuveloAssetRequest::SetCacheHandler`.
class QuveloRendererCache final : public QuveloAssetRequest::IQuveloAssetCacheHandler {
public:
    using Result = QuveloAssetRequest::RequestResult;

    explicit QuveloRendererCache(size_t size = 1500) : capacity(size) {}

    size_t capacity;
    /// Lookups, by the kind of path.
    struct Lookups {
        int64_t total = 0;
        int64_t hit = 0;
    };
    std::map<QuveloAssetPathType, Lookups> lookups;

    std::optional<Result> Get(const QuveloAssetPath& path) override;
    /// What is there already stays.
    void Set(const QuveloAssetPath& path, const Result& result) override;
    void RemoveAll();
    size_t Size() const { return places_.size(); }

private:
    struct Node {
        QuveloAssetPath key;
        Result value;
    };
    using Nodes = std::list<Node>;

    /// The last used one first.
    Nodes nodes_;
    std::map<QuveloAssetPath, Nodes::iterator> places_;
};

}  // namespace Quvelo
