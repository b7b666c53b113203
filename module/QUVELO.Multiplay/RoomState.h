#pragma once

#include <optional>
#include <span>

#include "engine/base/Answer.h"
#include "module/QUVELO.Multiplay/Schema.h"

namespace QUVELO::Multiplay {

/// Knows the parts of a room's tree by the server's ids, as long as the root leads to them.
class ReferenceTracker {
public:
    SchemaBase* Get(int32_t refId) const;
    void Add(int32_t refId, engine::Shared<SchemaBase> part);
    /// Forgets all that the root doesn't lead to.
    void Collect(SchemaBase& root);
    size_t Count() const { return parts_.size(); }
    void ForEach(const std::function<void(const SchemaBase&)>& call) const {
        for (const auto& [refId, part] : parts_) call(*part);
    }

private:
    std::unordered_map<int32_t, engine::Shared<SchemaBase>> parts_;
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

    /// All of them or, when one can't be, none. Listeners hear of them afterwards, in their order.
    engine::Result<> Decode(std::span<const SchemaChange> changes);
    /// After a broken line: `whole` makes the tree as it is now. What it doesn't name any more is deleted, and listeners
    /// hear only of what has become different.
    engine::Result<> Renew(std::span<const SchemaChange> whole);

private:
    struct Heard {
        engine::Shared<SchemaBase> part;
        SchemaChange change;
        SchemaValue value;
        SchemaValue previous;
    };
    std::optional<std::string> FaultOf(std::span<const SchemaChange> changes) const;
    bool IsAlready(const SchemaChange& change) const;
    bool IsAnothersPlace(const SchemaChange& change) const;
    void Apply(const SchemaChange& change, std::vector<Heard>& heard);
    SchemaValue ValueOf(const SchemaChange& change, const SchemaValue& previous);
    static void Trigger(const Heard& heard);

    ReferenceTracker tracker_;
};

}  // namespace QUVELO::Multiplay
