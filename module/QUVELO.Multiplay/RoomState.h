#pragma once

#include <set>
#include <span>

#include "engine/base/Answer.h"
#include "module/QUVELO.Multiplay/Schema.h"

namespace QUVELO::Multiplay {

/// Knows the parts of a room's tree by the server's ids, as long as something refers to them.
class ReferenceTracker {
public:
    SchemaBase* Get(int32_t refId) const;
    /// One more refers to it.
    void Add(int32_t refId, engine::Shared<SchemaBase> part);
    /// One less. Throws for an id that it doesn't know.
    void Remove(int32_t refId);
    /// Forgets what nothing refers to any more, with all below it.
    void Collect();
    size_t Count() const { return parts_.size(); }

private:
    struct Part {
        engine::Shared<SchemaBase> part;
        int count = 0;
    };
    std::unordered_map<int32_t, Part> parts_;
    std::set<int32_t> released_;
};

enum class OPERATION : uint8_t {
    REPLACE = 0,
    CLEAR = 10,
    DELETE = 64,
    ADD = 128,
    DELETE_AND_ADD = 192,
};

/// What a server changes: an entry of a list, or a field of another part.
struct SchemaChange {
    /// A part of the tree, new or known.
    struct Child {
        int32_t refId = 0;
        bool isArray = false;
    };
    int32_t refId = 0;
    OPERATION operation = OPERATION::REPLACE;
    int32_t index = 0;
    /// Of a field.
    std::string field;
    std::variant<std::monostate, bool, double, std::string, Child> value;
};

/// The tree that a room's players share.
class RoomState {
public:
    static constexpr int32_t rootId = 0;

    RoomState();
    SchemaBase& Root() const { return *tracker_.Get(rootId); }
    const ReferenceTracker& Tracker() const { return tracker_; }

    /// All of them or, when one names an unknown part, none. Listeners hear of them afterwards, in their order.
    engine::Result<> Decode(std::span<const SchemaChange> changes);

private:
    struct Heard {
        engine::Shared<SchemaBase> part;
        SchemaChange change;
        SchemaValue value;
        SchemaValue previous;
    };
    void Apply(const SchemaChange& change, std::vector<Heard>& heard);
    SchemaValue ValueOf(const SchemaChange& change, const SchemaValue& previous);
    static void Trigger(const Heard& heard);

    ReferenceTracker tracker_;
};

}  // namespace QUVELO::Multiplay
