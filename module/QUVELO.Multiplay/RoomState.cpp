#include "module/QUVELO.Multiplay/RoomState.h"

#include <set>
#include <tuple>
#include <unordered_set>

namespace QUVELO::Multiplay {

using engine::Shared;

// --- References --------------------------------------------------------------------------------------

SchemaBase* ReferenceTracker::Get(int32_t refId) const {
    const auto found = parts_.find(refId);
    return found == parts_.end() ? nullptr : found->second.Get();
}

void ReferenceTracker::Add(int32_t refId, Shared<SchemaBase> part) {
    part->refId = refId;
    parts_[refId] = std::move(part);
}

void ReferenceTracker::Collect(SchemaBase& root) {
    std::unordered_set<const SchemaBase*> reached{&root};
    std::vector<SchemaBase*> next{&root};
    while (!next.empty()) {
        SchemaBase* part = next.back();
        next.pop_back();
        part->ForChildren([&](SchemaBase& child) {
            if (reached.insert(&child).second) next.push_back(&child);
        });
    }
    std::erase_if(parts_, [&](const auto& part) { return !reached.contains(part.second.Get()); });
}

// --- Change sets -------------------------------------------------------------------------------------

namespace {

constexpr size_t mostParts = 20'000;

bool Deletes(OPERATION operation) { return (uint8_t(operation) & uint8_t(OPERATION::DELETE)) != 0; }
bool HasValue(OPERATION operation) {
    return operation != OPERATION::DELETE && operation != OPERATION::CLEAR;
}

}  // namespace

/// None when all of them can be applied.
std::optional<std::string> RoomState::FaultOf(std::span<const SchemaChange> changes) const {
    // Parts that these changes make, and what they put below what.
    std::unordered_map<int32_t, bool> made;
    std::unordered_multimap<int32_t, int32_t> below;
    const auto isList = [&](int32_t refId) -> std::optional<bool> {
        if (const auto found = made.find(refId); found != made.end()) return found->second;
        const SchemaBase* part = tracker_.Get(refId);
        return part ? std::optional(dynamic_cast<const ArraySchema*>(part) != nullptr)
                    : std::nullopt;
    };
    const auto leadsTo = [&](int32_t from, int32_t to) {
        std::unordered_set<int32_t> reached{from};
        std::vector<int32_t> next{from};
        const auto reach = [&](int32_t refId) {
            if (reached.insert(refId).second) next.push_back(refId);
        };
        while (!next.empty() && !reached.contains(to)) {
            const int32_t part = next.back();
            next.pop_back();
            const auto [first, last] = below.equal_range(part);
            for (auto each = first; each != last; ++each) reach(each->second);
            if (const SchemaBase* known = tracker_.Get(part))
                known->ForChildren([&](const SchemaBase& child) { reach(child.refId); });
        }
        return reached.contains(to);
    };
    for (const SchemaChange& change : changes) {
        if (!isList(change.refId)) return "refId not found: " + std::to_string(change.refId);
        const auto* child = std::get_if<SchemaChange::Child>(&change.value);
        if (!child || !HasValue(change.operation)) continue;
        const auto known = isList(child->refId);
        if (known && *known != child->isArray)
            return "a part is of another kind: " + std::to_string(child->refId);
        if (known && leadsTo(child->refId, change.refId))
            return "a part lies below itself: " + std::to_string(child->refId);
        if (!known) made.emplace(child->refId, child->isArray);
        below.emplace(change.refId, child->refId);
        if (tracker_.Count() + made.size() > mostParts) return "there are too many parts";
    }
    return {};
}

RoomState::RoomState() { tracker_.Add(rootId, engine::Make<SchemaBase>()); }

engine::Result<> RoomState::Decode(std::span<const SchemaChange> changes) {
    if (auto fault = FaultOf(changes)) return engine::Error{std::move(*fault)};
    std::vector<Heard> heard;
    for (const SchemaChange& change : changes) Apply(change, heard);
    for (const Heard& one : heard) Trigger(one);
    tracker_.Collect(Root());
    return engine::Nothing{};
}

engine::Result<> RoomState::Renew(std::span<const SchemaChange> whole) {
    // Entries go by their index, fields by their name.
    using Place = std::tuple<int32_t, int32_t, std::string>;
    std::set<Place> named;
    std::unordered_set<int32_t> there{rootId};
    for (const SchemaChange& change : whole) {
        named.emplace(change.refId, change.field.empty() ? change.index : 0, change.field);
        if (const auto* child = std::get_if<SchemaChange::Child>(&change.value))
            there.insert(child->refId);
    }
    std::vector<SchemaChange> changes;
    const auto compare = [&](const SchemaBase& part, int32_t index, const std::string& field,
                             const SchemaValue& value) {
        if (!IsEmpty(value) && !named.contains({part.refId, index, field}))
            changes.push_back({part.refId, OPERATION::DELETE, index, field, {}});
    };
    tracker_.ForEach([&](const SchemaBase& part) {
        if (!there.contains(part.refId)) return;
        if (const auto* list = dynamic_cast<const ArraySchema*>(&part)) {
            for (const int32_t index : list->Indexes()) compare(part, index, "", list->At(index));
        } else {
            for (const auto& [field, value] : part.All()) compare(part, 0, field, value);
        }
    });
    for (const SchemaChange& change : whole) {
        if (IsAlready(change)) continue;
        changes.push_back(change);
        if (IsAnothersPlace(change)) changes.back().operation = OPERATION::DELETE_AND_ADD;
    }
    return Decode(changes);
}

/// Whether another part stands there in a list: it has gone, and this one came, while nobody was told.
bool RoomState::IsAnothersPlace(const SchemaChange& change) const {
    const auto* list = dynamic_cast<const ArraySchema*>(tracker_.Get(change.refId));
    const auto* child = std::get_if<SchemaChange::Child>(&change.value);
    const SchemaBase* present = list ? ChildIn(list->At(change.index)) : nullptr;
    return child && present && present->refId != child->refId;
}

/// Whether a plain value stands there: told again, it would count as a change.
bool RoomState::IsAlready(const SchemaChange& change) const {
    const SchemaBase* part = tracker_.Get(change.refId);
    if (!part) return false;
    const auto* list = dynamic_cast<const ArraySchema*>(part);
    const SchemaValue& present = list ? list->At(change.index) : part->Get(change.field);
    return std::visit(
        [&]<typename T>(const T& value) {
            if constexpr (std::same_as<T, SchemaChange::Child>) {
                return false;
            } else {
                const T* same = std::get_if<T>(&present);
                return same && *same == value;
            }
        },
        change.value);
}

void RoomState::Apply(const SchemaChange& change, std::vector<Heard>& heard) {
    const Shared<SchemaBase> part(tracker_.Get(change.refId));
    auto* list = dynamic_cast<ArraySchema*>(part.Get());
    if (change.operation == OPERATION::CLEAR) {
        if (list) list->Clear();
        return;
    }
    const SchemaValue previous = list ? list->At(change.index) : part->Get(change.field);
    const SchemaBase* child = ChildIn(previous);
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
    if (!isKnown) tracker_.Add(child->refId, part);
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
    const bool isAdded = change.operation == OPERATION::DELETE_AND_ADD ||
                         (change.operation == OPERATION::ADD && IsEmpty(previous));
    (isAdded ? list->OnAdd() : list->OnChange()).Raise(value, change.index);
}

}  // namespace QUVELO::Multiplay
