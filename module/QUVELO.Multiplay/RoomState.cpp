/*
 * Applies a server's changes to the tree of parts and tells listeners about them. Decode first
 * plays a set through in a Plan, which touches nothing, then applies it, then raises the events,
 * and at the end drops the parts that the root no longer leads to. This order lets a bad set fail
 * without a trace and lets listeners see the finished tree. Renew turns a full description into
 * the changes that are still missing and hands them to Decode. The tracker is shared by all of
 * this: it finds parts by id and keeps them alive.
 */
#include "module/QUVELO.Multiplay/RoomState.h"

#include <set>
#include <tuple>
#include <unordered_set>

namespace QUVELO::Multiplay {

using engine::Shared;

// --- References --------------------------------------------------------------------------------------

SchemaBase* ReferenceTracker::Get(int32_t refId) const {
    // The pointer owns nothing: after Collect it is only good if something else still holds the
    // part.
    const auto found = parts_.find(refId);
    return found == parts_.end() ? nullptr : found->second.Get();
}

void ReferenceTracker::Add(int32_t refId, Shared<SchemaBase> part) {
    // The part has to learn its id before the move, which leaves `part` empty.
    part->refId = refId;
    parts_[refId] = std::move(part);
}

// Walks down from the root and drops whatever it hasn't met. Counting references wouldn't do the
// same: a part that a listener still holds has to be forgotten here, too.
void ReferenceTracker::Collect(SchemaBase& root) {
    std::unordered_set<const SchemaBase*> reached{&root};
    std::vector<SchemaBase*> next{&root};
    while (!next.empty()) {
        SchemaBase* part = next.back();
        next.pop_back();
        part->ForChildren([&](SchemaBase& child) {
            // A part can stand in several places; it is looked through only the first time.
            if (reached.insert(&child).second) next.push_back(&child);
        });
    }
    std::erase_if(parts_, [&](const auto& part) { return !reached.contains(part.second.Get()); });
}

// --- Change sets -------------------------------------------------------------------------------------

namespace {

constexpr size_t mostParts = 20'000;

// DELETE is the bit 64. DELETE_AND_ADD is 128 + 64 = 192 and has it as well, while ADD, REPLACE
// and CLEAR don't.
bool Deletes(OPERATION operation) { return (uint8_t(operation) & uint8_t(OPERATION::DELETE)) != 0; }
bool HasValue(OPERATION operation) {
    return operation != OPERATION::DELETE && operation != OPERATION::CLEAR;
}

/// What lies below what once some changes are applied. A list that takes another's place shares its entries: both count
/// as one.
class Plan {
public:
    // Only the tracker's present state is read. It must not change while the plan is in use, as
    // the plan keeps its own record of differences on top of it.
    explicit Plan(const ReferenceTracker& tracker) : tracker_(tracker) {}

    /// Why it can't be; none otherwise.
    std::optional<std::string> Take(const SchemaChange& change) {
        const auto isList = IsList(change.refId);
        if (!isList) return "refId not found: " + std::to_string(change.refId);
        const int32_t part = EntriesOf(change.refId);
        if (change.operation == OPERATION::CLEAR) {
            // Hides the entries in the tracker and forgets those that earlier changes of this set
            // have put there.
            if (*isList) places_[part] = {.isNew = true};
            return {};
        }
        const Place place = *isList ? Place(change.index, "") : Place(0, change.field);
        const auto* child = std::get_if<SchemaChange::Child>(&change.value);
        if (!child || !HasValue(change.operation)) {
            // An empty child is not the same as no record: it says that the place is free now,
            // whatever the tracker has there.
            places_[part].children[place] = {};
            return {};
        }
        const auto known = IsList(child->refId);
        if (known && *known != child->isArray)
            return "a part is of another kind: " + std::to_string(child->refId);
        if (!known) {
            // Has to be looked up before the place is overwritten below. It must find the same
            // part that ValueOf will later get as the previous one.
            const auto former = ChildAt(part, place);
            made_.emplace(child->refId, child->isArray);
            if (child->isArray && former && *IsList(*former)) {
                // ValueOf will clone the former list, and the clone has the same entries. From
                // here on both ids lead to one record.
                shared_[child->refId] = EntriesOf(*former);
            } else {
                places_[child->refId].isNew = true;
            }
        } else {
            // A known part that is put somewhere may already have the new holder below it, so the
            // search for circles starts from these.
            moved_.push_back(EntriesOf(child->refId));
        }
        places_[part].children[place] = child->refId;
        // Nothing is taken out of this again. A link that the same set deletes later still counts
        // in Circle.
        below_[part].push_back(EntriesOf(child->refId));
        // Parts that the set itself drops count as well, since Collect runs only after everything
        // was applied.
        if (tracker_.Count() + made_.size() > mostParts) return "there are too many parts";
        return {};
    }

    /// A part that would lie below itself.
    std::optional<int32_t> Circle() const {
        struct Step {
            int32_t part;
            std::vector<int32_t> below;
        };
        // The way is kept in a vector and not on the call stack, so a deep tree can't exhaust the
        // stack.
        std::vector<Step> way;
        std::unordered_map<int32_t, bool> isOnWay;
        // What is new lies below nothing else: only what was there before can close a circle.
        for (const int32_t first : moved_) {
            // Whatever an earlier start has walked through is skipped, which keeps many references
            // to one part cheap.
            if (isOnWay.try_emplace(first, true).second) way.push_back({first, Below(first)});
            while (!way.empty()) {
                auto& [part, below] = way.back();
                if (below.empty()) {
                    // `part` refers into `way`, so it has to be used before the pop. False means
                    // done: meeting it again by another way is no circle.
                    isOnWay[part] = false;
                    way.pop_back();
                    continue;
                }
                const int32_t next = below.back();
                below.pop_back();
                const auto [known, isNew] = isOnWay.try_emplace(next, true);
                if (isNew) {
                    way.push_back({next, Below(next)});
                } else if (known->second) {
                    // Still on the way from the start to here, so it lies below itself.
                    return next;
                }
            }
        }
        return {};
    }

private:
    using Place = std::pair<int32_t, std::string>;
    struct Places {
        /// Nothing stands there but what the changes put there.
        bool isNew = false;
        // No record means that the tracker decides; a record without a value means that no part
        // stands there.
        std::map<Place, std::optional<int32_t>> children;
    };

    std::optional<bool> IsList(int32_t refId) const {
        // Parts that the set makes come first, as the tracker doesn't know them yet.
        if (const auto made = made_.find(refId); made != made_.end()) return made->second;
        const SchemaBase* part = tracker_.Get(refId);
        if (!part) return {};
        return dynamic_cast<const ArraySchema*>(part) != nullptr;
    }
    /// The first part that was met with the same entries.
    int32_t EntriesOf(int32_t refId) const {
        if (const auto shared = shared_.find(refId); shared != shared_.end()) return shared->second;
        const auto* list = dynamic_cast<const ArraySchema*>(tracker_.Get(refId));
        // Lists that came from each other in earlier sets have the same entries under different
        // ids. Their address brings them together, and the id that was asked for first stands for
        // all.
        return list ? known_.try_emplace(list->Entries(), refId).first->second : refId;
    }
    // Looks at the set's own changes first, then at the tracker. A part that the set makes never
    // gets as far as the tracker: it is marked as new, or goes by the id of the list whose entries
    // it shares.
    std::optional<int32_t> ChildAt(int32_t refId, const Place& place) const {
        if (const auto changed = places_.find(refId); changed != places_.end()) {
            const auto child = changed->second.children.find(place);
            if (child != changed->second.children.end()) return child->second;
            if (changed->second.isNew) return {};
        }
        const SchemaBase* part = tracker_.Get(refId);
        const auto* list = dynamic_cast<const ArraySchema*>(part);
        const SchemaBase* child = ChildIn(list ? list->At(place.first) : part->Get(place.second));
        return child ? std::optional(child->refId) : std::nullopt;
    }
    std::vector<int32_t> Below(int32_t refId) const {
        const auto added = below_.find(refId);
        auto all = added == below_.end() ? std::vector<int32_t>() : added->second;
        if (const SchemaBase* part = tracker_.Get(refId)) {
            part->ForChildren(
                [&](const SchemaBase& child) { all.push_back(EntriesOf(child.refId)); });
        }
        return all;
    }

    const ReferenceTracker& tracker_;
    /// Whether each is a list.
    std::unordered_map<int32_t, bool> made_;
    /// Whose entries a new list has.
    std::unordered_map<int32_t, int32_t> shared_;
    // Mutable because EntriesOf fills it while const methods ask.
    mutable std::unordered_map<const void*, int32_t> known_;
    std::unordered_map<int32_t, Places> places_;
    std::unordered_map<int32_t, std::vector<int32_t>> below_;
    std::vector<int32_t> moved_;
};

}  // namespace

/// None when all of them can be applied.
std::optional<std::string> RoomState::FaultOf(std::span<const SchemaChange> changes) const {
    Plan plan(tracker_);
    for (const SchemaChange& change : changes) {
        if (auto fault = plan.Take(change)) return fault;
    }
    const auto circle = plan.Circle();
    if (!circle) return {};
    return "a part lies below itself: " + std::to_string(*circle);
}

// The server never announces the root, and Root() takes it for granted. Collect starts there and
// so keeps it.
RoomState::RoomState() { tracker_.Add(rootId, engine::Make<SchemaBase>()); }

engine::Result<> RoomState::Decode(std::span<const SchemaChange> changes) {
    if (auto fault = FaultOf(changes)) return engine::Error{std::move(*fault)};
    std::vector<Heard> heard;
    for (const SchemaChange& change : changes) Apply(change, heard);
    // Only after all changes, so that a listener finds the later ones in the tree, too. Parts that
    // were removed can still be found by id until Collect.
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
        // A field may come with any index, so it is set to 0 as in `compare` below. Otherwise a
        // field sent with index 3 would look as if it were missing and be deleted.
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
        // A part that isn't named any more goes with the place that held it; deleting its fields
        // one by one would only make noise.
        if (!there.contains(part.refId)) return;
        if (const auto* list = dynamic_cast<const ArraySchema*>(&part)) {
            for (const int32_t index : list->Indexes()) compare(part, index, "", list->At(index));
        } else {
            for (const auto& [field, value] : part.All()) compare(part, 0, field, value);
        }
    });
    for (const SchemaChange& change : whole) {
        if (IsAlready(change)) continue;
        // References are passed on even if the same part stands there already; Apply tells nobody
        // of those.
        changes.push_back(change);
        // As a plain ADD on a taken place it would be heard as a change. This way listeners hear
        // one part go and the other come.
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

// Relies on FaultOf having passed the whole set: the part is there, and a child is of the right
// kind. CLEAR empties a list without any event.
void RoomState::Apply(const SchemaChange& change, std::vector<Heard>& heard) {
    const Shared<SchemaBase> part(tracker_.Get(change.refId));
    auto* list = dynamic_cast<ArraySchema*>(part.Get());
    if (change.operation == OPERATION::CLEAR) {
        if (list) list->Clear();
        return;
    }
    // A copy, since it has to outlive the overwriting below and is told to the listeners.
    const SchemaValue previous = list ? list->At(change.index) : part->Get(change.field);
    const SchemaBase* child = ChildIn(previous);
    SchemaValue value =
        change.operation == OPERATION::DELETE ? SchemaValue() : ValueOf(change, previous);
    // A part that is there already hasn't changed; its own changes are told by itself.
    const bool isSame = child ? child == ChildIn(value) : IsEmpty(previous) && IsEmpty(value);
    // Recorded before `value` is moved away. A plain value counts as heard even when it is equal
    // to the one before, but deleting an empty place doesn't.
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
    // A known id gives the very same object, so one part can stand in several places.
    const bool isKnown = bool(part);
    if (!isKnown && child->isArray) {
        // Who listens to a list goes on listening to the one that takes its place.
        const auto* former = dynamic_cast<ArraySchema*>(ChildIn(previous));
        part = former ? former->Clone() : engine::Make<ArraySchema>();
    } else if (!isKnown) {
        part = engine::Make<SchemaBase>();
    }
    // Has to be known at once, because the next change of the set may already fill it.
    if (!isKnown) tracker_.Add(child->refId, part);
    return part;
}

// A listener of a list hears the removal first and then the new entry. A delete ends after the
// removal.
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
    // REPLACE on an empty place is told as a change, and so is ADD on a place that was taken.
    const bool isAdded = change.operation == OPERATION::DELETE_AND_ADD ||
                         (change.operation == OPERATION::ADD && IsEmpty(previous));
    (isAdded ? list->OnAdd() : list->OnChange()).Raise(value, change.index);
}

}  // namespace QUVELO::Multiplay
