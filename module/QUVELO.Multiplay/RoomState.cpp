#include "module/QUVELO.Multiplay/RoomState.h"

#include <stdexcept>
#include <unordered_set>

namespace QUVELO::Multiplay {

using engine::Shared;

// --- References --------------------------------------------------------------------------------------

SchemaBase* ReferenceTracker::Get(int32_t refId) const {
    const auto found = parts_.find(refId);
    return found == parts_.end() ? nullptr : found->second.part.Get();
}

void ReferenceTracker::Add(int32_t refId, Shared<SchemaBase> part) {
    Part& known = parts_[refId];
    part->refId = refId;
    known.part = std::move(part);
    known.count++;
}

void ReferenceTracker::Remove(int32_t refId) {
    const auto found = parts_.find(refId);
    if (found == parts_.end()) throw std::out_of_range("refId not found: " + std::to_string(refId));
    found->second.count--;
    released_.insert(refId);
}

void ReferenceTracker::Collect() {
    while (!released_.empty()) {
        const auto found = parts_.find(*released_.begin());
        released_.erase(released_.begin());
        if (found == parts_.end() || found->second.count > 0) continue;
        const Shared<SchemaBase> gone = found->second.part;
        parts_.erase(found);
        gone->ForChildren([this](SchemaBase& child) {
            if (Get(child.refId) == &child) Remove(child.refId);
        });
    }
}

// --- Change sets -------------------------------------------------------------------------------------

namespace {

bool Deletes(OPERATION operation) { return (uint8_t(operation) & uint8_t(OPERATION::DELETE)) != 0; }

/// The first part that is neither known nor made by an earlier change.
std::optional<int32_t> FindUnknown(std::span<const SchemaChange> changes,
                                   const ReferenceTracker& tracker) {
    std::unordered_set<int32_t> made;
    for (const SchemaChange& change : changes) {
        if (!tracker.Get(change.refId) && !made.contains(change.refId)) return change.refId;
        if (const auto* child = std::get_if<SchemaChange::Child>(&change.value))
            made.insert(child->refId);
    }
    return {};
}

}  // namespace

RoomState::RoomState() { tracker_.Add(rootId, engine::Make<SchemaBase>()); }

engine::Result<> RoomState::Decode(std::span<const SchemaChange> changes) {
    if (const auto unknown = FindUnknown(changes, tracker_))
        return engine::Error{"refId not found: " + std::to_string(*unknown)};
    std::vector<Heard> heard;
    for (const SchemaChange& change : changes) Apply(change, heard);
    for (const Heard& one : heard) Trigger(one);
    tracker_.Collect();
    return engine::Nothing{};
}

void RoomState::Apply(const SchemaChange& change, std::vector<Heard>& heard) {
    const Shared<SchemaBase> part(tracker_.Get(change.refId));
    auto* list = dynamic_cast<ArraySchema*>(part.Get());
    if (change.operation == OPERATION::CLEAR) {
        if (list) list->Clear(&tracker_);
        return;
    }
    const SchemaValue previous = list ? list->GetByIndex(change.index) : part->Get(change.field);
    const SchemaBase* child = ChildIn(previous);
    if (Deletes(change.operation) && child) tracker_.Remove(child->refId);

    SchemaValue value =
        change.operation == OPERATION::DELETE ? SchemaValue() : ValueOf(change, previous);
    // A part that is there already hasn't changed; its own changes are told by itself.
    const bool isSame = child ? child == ChildIn(value) : IsEmpty(previous) && IsEmpty(value);
    if (!isSame) heard.push_back({part, change, value, previous});
    if (list) {
        list->SetByIndex(change.index, std::move(value));
    } else {
        part->Set(change.field, std::move(value));
    }
}

SchemaValue RoomState::ValueOf(const SchemaChange& change, const SchemaValue& previous) {
    const auto* child = std::get_if<SchemaChange::Child>(&change.value);
    if (!child) {
        return std::visit(
            []<typename T>(const T& value) -> SchemaValue {
                if constexpr (std::same_as<T, SchemaChange::Child>) {
                    return {};
                } else {
                    return value;
                }
            },
            change.value);
    }
    Shared<SchemaBase> part(tracker_.Get(child->refId));
    const bool isKnown = bool(part);
    if (!isKnown && child->isArray) {
        // Who listens to a list goes on listening to the one that takes its place.
        const auto* former = dynamic_cast<ArraySchema*>(ChildIn(previous));
        part = former ? former->Clone() : engine::Make<ArraySchema>();
    } else if (!isKnown) {
        part = engine::Make<SchemaBase>();
    }
    const bool isNewHere = part.Get() != ChildIn(previous) || Deletes(change.operation);
    if (isNewHere) tracker_.Add(child->refId, part);
    return part;
}

void RoomState::Trigger(const Heard& heard) {
    const auto& [part, change, value, previous] = heard;
    const auto* list = dynamic_cast<ArraySchema*>(part.Get());
    const bool isGone = Deletes(change.operation) && !IsEmpty(previous);
    if (!list) {
        part->onChange.Raise(change.field, value, previous);
    } else if (isGone) {
        list->OnRemove().Raise(previous, change.index);
    }
    if (SchemaBase* child = ChildIn(previous); child && isGone) child->onRemove.Raise();
    if (!list || change.operation == OPERATION::DELETE) return;
    const bool isAdded = IsEmpty(previous) || change.operation == OPERATION::DELETE_AND_ADD;
    (isAdded ? list->OnAdd() : list->OnChange()).Raise(value, change.index);
}

}  // namespace QUVELO::Multiplay
