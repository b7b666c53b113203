#pragma once

#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

namespace engine {

/// A map that is walked in order of places: a new key gets the place freed last, else one at the end.
/// May be changed while it is walked; what is added behind the walker's place is still met.
template <typename K, typename V>
class PlaceMap {
public:
    V* Find(const K& key) {
        auto found = places_.find(key);
        return found == places_.end() ? nullptr : &entries_[found->second]->second;
    }
    const V* Find(const K& key) const { return const_cast<PlaceMap*>(this)->Find(key); }

    /// Adds the key or replaces its value, which keeps its place.
    void Set(const K& key, V value) {
        if (V* present = Find(key)) {
            *present = std::move(value);
            return;
        }
        size_t place = entries_.size();
        if (free_.empty()) {
            entries_.emplace_back();
        } else {
            place = free_.back();
            free_.pop_back();
        }
        entries_[place].emplace(key, std::move(value));
        places_.emplace(key, place);
    }

    bool Remove(const K& key) {
        auto found = places_.find(key);
        if (found == places_.end()) return false;
        size_t place = found->second;
        places_.erase(found);
        free_.push_back(place);
        entries_[place].reset();
        return true;
    }

    void Clear() {
        places_.clear();
        free_.clear();
        entries_.clear();
    }
    size_t Size() const { return places_.size(); }
    bool Empty() const { return places_.empty(); }

    /// Calls `visit(key, value)` for each; both are copies, so that it may change the map.
    template <typename Visit>
    void Each(Visit visit) const {
        for (size_t place = 0; place < entries_.size(); ++place) {
            if (!entries_[place]) continue;
            std::pair<K, V> entry = *entries_[place];
            visit(entry.first, entry.second);
        }
    }

private:
    std::vector<std::optional<std::pair<K, V>>> entries_;
    std::vector<size_t> free_;
    std::unordered_map<K, size_t> places_;
};

}  // namespace engine
