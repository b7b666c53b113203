#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "module/app/world-network/events/MemberEvents.h"

namespace QuveloWorld {

/// Somebody in the room. Keep the account or a reference to the object, never a pointer to this.
struct PlayerInfo {
    using PlayType = qwcommonpb::RoomPlayType_Enum;

    /// The account.
    std::string userId;
    /// Plays or watches.
    PlayType mode{};
    /// As the room told of the player.
    VezeZurozu::Net::RoomMember member;
    /// Named with the account; another one after each change of mode.
    engine::Ref<engine::SceneObject> object;

    /// A component of the object, by class or interface; null when it has none.
    template <typename T>
    T* Get() const {
        return object ? object->Get<T>() : nullptr;
    }
    /// The user.
    bool IsLocal() const;
    /// Has an avatar, other than one who watches.
    bool Plays() const;

    /// Whom somebody watches who doesn't play; the second stays.
    std::string ObservingUserId;
    std::string LastObservedId;
    void SetObservingTarget(const std::string& target);
    bool IsObservingTarget(std::string_view target) const;
};

/// Who is in the room, by account. Accounts are compared exactly. Nobody searches the scene for players.
class WorldPlayerRegistry {
public:
    /// Also when a known one gets another object.
    static engine::Event<PlayerInfo&>& OnAddPlayer();
    /// While the entry is still there.
    static engine::Event<PlayerInfo&>& OnRemovePlayer();

    // Both only for `Players`.
    static PlayerInfo& Add(const VezeZurozu::Net::RoomMember& member, engine::SceneObject& object);
    static void Remove(const std::string& userId);

    /// Null for an unknown one.
    static PlayerInfo* Get(std::string_view userId);
    /// The user's own; null before it is in the room.
    static PlayerInfo* Local();
    /// A component of that player's object, or null.
    template <typename T>
    static T* Get(std::string_view userId) {
        PlayerInfo* player = Get(userId);
        return player ? player->Get<T>() : nullptr;
    }
    template <typename T>
    static T* Local() {
        PlayerInfo* player = Local();
        return player ? player->Get<T>() : nullptr;
    }
    /// In the order in which they came.
    static std::vector<std::string> Ids();
    /// A kept room is entered the same way.
    static PlayerInfo::PlayType LastLocalPlayerPlayType();
};

}  // namespace QuveloWorld
