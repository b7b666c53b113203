#pragma once

#include <array>
#include <map>
#include <string>
#include <vector>

#include "engine/base/Json.h"
#include "module/QUVELO.Multiplay/RoomState.h"

namespace QUVELO::Multiplay {

/// What a room's server writes down, whose players it doesn't trust: the list `players` with an entry for each, and
/// fields that belong to whoever was first. Also the room of somebody who plays alone. What has changed is taken from it
/// and told to all. `Whole` always fits into one message: nobody can write so much that others don't get in.
class RoomBook {
public:
    static constexpr size_t mostPlayers = 8;
    /// Of a field.
    static constexpr size_t longestName = 40;
    static constexpr size_t longestText = 1000;
    /// Of each player's entry.
    static constexpr size_t mostFields = 50;
    /// Of each player's entry.
    static constexpr size_t mostOfEntry = 32 << 10;
    /// Of all claims. So much of it is kept for each place; the rest is for whoever comes first.
    static constexpr size_t mostClaimed = 256 << 10;
    static constexpr size_t share = 24 << 10;

    RoomBook();

    /// Their number in the list. None when all places are taken.
    std::optional<int32_t> Join(const engine::Json& who);
    /// They are away, or here again: `here` in their entry.
    void SetHere(int32_t player, bool isHere);
    void Leave(int32_t player);

    /// Into their own entry. False for what can't be taken, this and the next.
    bool Send(int32_t player, const std::string& field, const engine::Json& value);
    /// A field of the room, unless it has a value.
    bool Claim(int32_t player, const std::string& field, const engine::Json& value);

    /// {"send":[field, value]} or {"claim":[field, value]}; anything else changes nothing.
    void Hear(int32_t player, const engine::Json& message);

    std::vector<SchemaChange> TakeChanges() { return std::exchange(changes_, {}); }
    /// All that there is.
    std::vector<SchemaChange> Whole() const;
    size_t Count() const { return players_.size(); }

private:
    using Fields = std::map<std::string, engine::Json>;
    struct Player {
        int32_t refId = 0;
        Fields fields;
    };
    bool Write(Fields& fields, int32_t refId, const std::string& field, const engine::Json& value);

    std::map<int32_t, Player> players_;
    Fields fields_;
    bool MayClaim(int32_t player, size_t bytes) const;

    /// Bytes by players' numbers. Who comes after somebody else goes on with what that one has claimed.
    std::array<size_t, mostPlayers> claimed_{};
    int32_t lastRefId_ = 1;
    std::vector<SchemaChange> changes_;
};

/// A change as it travels: [part, operation, index or field, value]; a part as value is [its id, whether it is a list].
engine::Json ToJson(std::span<const SchemaChange> changes);
/// None when it isn't such a list. Names of players are cut; all else may come from strangers as it is.
std::optional<std::vector<SchemaChange>> ReadChanges(const engine::Json& list);

}  // namespace QUVELO::Multiplay
