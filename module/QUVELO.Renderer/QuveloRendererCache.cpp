/*
 * A store that drops the least recently used entry first: the list keeps the order of use and the
 * map finds places in it, so both must change together.
 */
#include "module/QUVELO.Renderer/QuveloRendererCache.h"

namespace Quvelo {

std::optional<QuveloRendererCache::Result> QuveloRendererCache::Get(const QuveloAssetPath& path) {
    Lookups& counted = lookups[path.Type];
    ++counted.total;
    auto place = places_.find(path);
    if (place == places_.end()) return std::nullopt;
    ++counted.hit;
    nodes_.splice(nodes_.begin(), nodes_, place->second);
    return nodes_.front().value;
}

void QuveloRendererCache::Set(const QuveloAssetPath& path, const Result& result) {
    auto place = places_.find(path);
    if (place != places_.end()) return nodes_.splice(nodes_.begin(), nodes_, place->second);
    // A loop, since capacity may have been lowered meanwhile; it stops one short to leave room for
    // the new entry.
    while (!nodes_.empty() && nodes_.size() >= capacity) {
        places_.erase(nodes_.back().key);
        nodes_.pop_back();
    }
    if (capacity == 0 || !result) return;
    nodes_.push_front({path, result});
    places_[path] = nodes_.begin();
}

void QuveloRendererCache::RemoveAll() {
    places_.clear();
    nodes_.clear();
}

}  // namespace Quvelo
