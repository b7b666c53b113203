#pragma once

#include <set>
#include <string>

#include "module/app/party/hub/PartyFeature.h"
#include "module/app/room-common/DetailUpdaterBase.h"

namespace QuveloParty {

/// Turns what the room tells of its members into players, with avatars on their places in the lobby.
class Players : public PartyFeature {
public:
    engine::Shared<DetailUpdaterBase> detailUpdater;

    /// Everybody is out of it, the user last.
    void Clear();

    void Init() override;
    void OnMapLoaded() override;
    void OnGameRemoved() override;
    void Term() override { Clear(); }

private:
    /// One who is there already keeps object and avatar.
    void Come(const RoomMember& member, bool isNew);
    /// In the lobby.
    void Appear(PlayerInfo& player);
    static void OnBuilt(const engine::SceneObject& object);
    /// Players stand elsewhere then, some right before the camera.
    bool IsGameShown() const;
    /// As soon as they are seen.
    engine::Routine Greet(engine::Ref<engine::SceneObject> player);
    void Place(const PlayerInfo& player) const;
    void Leave(const std::string& userId);

    bool hasMap_ = false;
    /// Those who haven't greeted yet.
    std::set<std::string> newcomers_;
};

}  // namespace QuveloParty
