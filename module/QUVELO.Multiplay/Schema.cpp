/*
 * Keeps the tree's parts: some with named fields, and lists that hold their values in order of
 * arrival beside a map from index to place. Reads that find nothing hand out one shared empty
 * value, so that they can return references. Places from the map are used on the vector unchecked,
 * so a write has to keep the two in step.
 */
#include "module/QUVELO.Multiplay/Schema.h"

#include <algorithm>

namespace QUVELO::Multiplay {

namespace {
const SchemaValue nothing;
}

SchemaBase* ChildIn(const SchemaValue& value) {
    const auto* child = std::get_if<engine::Shared<SchemaBase>>(&value);
    return child ? child->Get() : nullptr;
}

const SchemaValue& SchemaBase::Get(const std::string& field) const {
    const auto found = fields_.find(field);
    return found == fields_.end() ? nothing : found->second;
}

void SchemaBase::ForChildren(const std::function<void(SchemaBase&)>& call) const {
    for (const auto& [name, value] : fields_) {
        if (SchemaBase* child = ChildIn(value)) call(*child);
    }
}

const SchemaValue& ArraySchema::GetByIndex(int32_t place) const {
    const bool isThere = place >= 0 && place < Count();
    return isThere ? items_->values[static_cast<size_t>(place)] : nothing;
}

// Sorted because the map has no order of its own. If 5 came first and 2 second, this gives 2, 5,
// while GetByIndex(0) gives the value of 5.
std::vector<int32_t> ArraySchema::Indexes() const {
    std::vector<int32_t> all;
    for (const auto& [index, place] : items_->places) all.push_back(index);
    std::ranges::sort(all);
    return all;
}

const SchemaValue& ArraySchema::At(int32_t index) const {
    const auto found = items_->places.find(index);
    return found == items_->places.end() ? nothing : items_->values[found->second];
}

void ArraySchema::SetByIndex(int32_t index, SchemaValue value) {
    // The size is the place that a new value gets. A known index keeps its place, so overwriting
    // reorders nothing.
    const auto [found, isNew] = items_->places.try_emplace(index, items_->values.size());
    if (isNew) {
        items_->values.push_back(std::move(value));
    } else {
        items_->values[found->second] = std::move(value);
    }
}

void ArraySchema::DeleteByIndex(int32_t index) {
    const auto found = items_->places.find(index);
    if (found == items_->places.end()) return;
    // Copied out first, as the erase ends the iterator.
    const size_t gone = found->second;
    items_->places.erase(found);
    items_->values.erase(items_->values.begin() + static_cast<ptrdiff_t>(gone));
    // The places behind the gap move down with their values: with indexes 5, 2, 9 at places 0, 1,
    // 2, deleting 2 leaves 9 at place 1.
    for (auto& [other, place] : items_->places) {
        if (place > gone) place--;
    }
}

void ArraySchema::Clear() {
    items_->places.clear();
    items_->values.clear();
}

engine::Shared<ArraySchema> ArraySchema::Clone() const {
    auto made = engine::Make<ArraySchema>();
    // Only these two are shared; refId and the named fields start afresh.
    made->items_ = items_;
    made->listeners_ = listeners_;
    return made;
}

void ArraySchema::ForChildren(const std::function<void(SchemaBase&)>& call) const {
    for (const SchemaValue& value : items_->values) {
        if (SchemaBase* child = ChildIn(value)) call(*child);
    }
}

}  // namespace QUVELO::Multiplay
