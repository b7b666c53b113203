#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "module/app/party/avatar/QuveloLoadingContainer.h"
#include "module/app/world-network/events/MemberEvents.h"

namespace QuveloParty {

/// Somebody in the party. The user and up to three others.
struct PlayerInfo {
    /// The account.
    std::string userId;
    static constexpr int NoPlace = -1;
    /// 0 to 3: the place in the lobby and in every game, which nobody else has. `NoPlace` for who came to one that is
    /// taken or isn't there. The same as long as a game lasts.
    int slotNo = NoPlace;
    /// As the room told of the player.
    VezeZurozu::Net::RoomMember member;
    /// On an object named with the account.
    engine::Ref<QuveloLoadingContainer> container;
    /// What the present game needs of this player is there.
    bool isReady = false;

    /// The user.
    bool IsLocal() const;
    /// The avatar; null before it is built.
    engine::SceneObject* quvelo() const { return container ? container->quvelo() : nullptr; }
};

/// Who is in the party, by account in any letter case.
class PartyGamePlayerRegistry {
public:
    static engine::Event<PlayerInfo&>& OnAddPlayer();
    /// The avatar is there, maybe anew.
    static engine::Event<PlayerInfo&>& OnBindQuvelo();
    /// While the entry is still there.
    static engine::Event<PlayerInfo&>& OnRemovePlayer();

    // --- Only for `Players`

    /// One who is there already keeps the entry.
    static PlayerInfo& Add(const VezeZurozu::Net::RoomMember& member,
                           QuveloLoadingContainer& container);
    static void Remove(const std::string& userId);
    /// The user last.
    static void Clear();

    /// Only between games: everybody takes the place that the room has named last. Whoever was there first keeps his,
    /// but the user always has one that exists.
    static void TakePlaces();

    /// Null for an unknown one, as the next two.
    static PlayerInfo* Get(std::string_view userId);
    static PlayerInfo* Find(int slotNo);
    static PlayerInfo* Local();
    /// Somebody has had that place in this party, maybe has left it since.
    static bool WasTaken(int slotNo);
    /// By slot.
    static std::vector<PlayerInfo*> All();
};

}  // namespace QuveloParty
