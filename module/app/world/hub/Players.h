#pragma once

#include <optional>
#include <set>
#include <string>

#include "module/app/application/MainAvatar.h"
#include "module/app/room-common/DetailUpdaterBase.h"
#include "module/app/world/hub/WorldFeature.h"

namespace QuveloWorld {

/// Turns what the room tells of its members into players, and tells the features.
class Players : public WorldFeature {
public:
    engine::Shared<DetailUpdaterBase> detailUpdater;

    void Init() override;
    void OnMapLoaded() override;
    void Term() override;

private:
    /// Of a new one and of one who is told of anew.
    void Come(const RoomMember& member);
    void Leave(const std::string& userId);
    void OnListed(const RoomMember& member);
    void OnListEnd();
    void OnBuilt(engine::SceneObject& object) const;
    void Reset(PlayerInfo& player) const;
    /// Onto the map, with the avatar that the application lends.
    void Spawn(PlayerInfo& user);
    void Place(PlayerInfo& user, const engine::Vector3& position, const engine::Vector3& angles);
    void Greet(const RoomMember& member) const;

    /// The user's avatar lives as long as the room.
    std::optional<MainAvatar::MainContextHold> ownAvatar_;
    /// Those of the list that is being told.
    std::set<std::string> listed_;
    /// Another list means that the connection was broken.
    bool hadList_ = false;
    bool hasMap_ = false;
    bool isEnding_ = false;
};

}  // namespace QuveloWorld
