#pragma once

#include <algorithm>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Random.h"
#include "engine/scene/SceneObject.h"

namespace QuveloWorld {

/// Map objects of one class by their keys; T may be an interface. Entries end with their objects.
template <typename T>
class WorldObjectRegistry {
public:
    /// In place of an older one with that key.
    static void Add(const std::string& key, T& area) {
        entries_->insert_or_assign(key, Entry{++added_, &area});
    }
    static void Remove(const std::string& key) { entries_->erase(key); }
    /// Null for an unknown one.
    static T* Get(std::string_view key) {
        auto found = entries_->find(key);
        return found == entries_->end() ? nullptr : found->second.area.Get();
    }
    /// In the order in which they came.
    static std::vector<T*> All() {
        std::erase_if(*entries_, [](const auto& entry) { return !entry.second.area; });
        std::vector<Entry> entries;
        for (const auto& [key, entry] : *entries_) entries.push_back(entry);
        std::ranges::sort(entries, {}, &Entry::number);
        std::vector<T*> all;
        for (const Entry& entry : entries) all.push_back(entry.area.Get());
        return all;
    }

private:
    struct Entry {
        uint64_t number;
        engine::Ref<T> area;
    };
    static inline uint64_t added_ = 0;
    static inline engine::Global<std::map<std::string, Entry, std::less<>>> entries_;
};

/// By chance, by weight; the first when none has any. Null without choices.
template <typename T, typename Rate>
T* PickByRate(std::vector<T>& choices, Rate rate) {
    float total = 0;
    for (const T& choice : choices) total += std::max(0.0F, float(rate(choice)));
    float left = engine::Random::Range(0.0F, total);
    T* last = nullptr;
    for (T& choice : choices) {
        float weight = std::max(0.0F, float(rate(choice)));
        if (weight <= 0) continue;
        last = &choice;
        if ((left -= weight) <= 0) return last;
    }
    return last || choices.empty() ? last : &choices.front();
}

}  // namespace QuveloWorld
