#pragma once

#include <set>
#include <string>
#include <vector>

#include "module/app/room-common/DetailUpdaterBase.h"
#include "module/app/world/room/IPlayers.h"
#include "module/app/world/room/WorldFeature.h"

namespace VezeZurozu::Net::World {
struct PlayTypeChange;
}

namespace QuveloWorld {

/// Turns what the room tells of its members into players, and tells the features.
class Players : public WorldFeature, public IPlayers {
public:
    engine::Shared<DetailUpdaterBase> detailUpdater;

    void AwaitVehicle(bool isComing) override { awaitsVehicle_ = isComing; }
    void Refresh() override { detailUpdater->Refresh(); }

    void Init() override;
    void OnMapLoaded() override;
    void Term() override;

private:
    // --- What the room tells

    void OnEntered(const RoomMember& member);
    void OnListed(const RoomMember& member);
    void OnListEnd();
    void OnPlayTypeChanged(const std::string& userId, const World::PlayTypeChange& change);

    // --- Everybody

    /// Of a new one and of one who is told of anew.
    void Come(const RoomMember& member);
    void Create(const RoomMember& member);
    /// Somebody whose place the room hasn't told is seen once they have said it themselves, or after a while.
    engine::Routine AwaitPlace(engine::Ref<engine::SceneObject> player);
    void DressAnew(const PlayerInfo& player);
    void Leave(const std::string& userId);
    void OnBuilt(engine::SceneObject& object) const;
    void Reset(PlayerInfo& player) const;
    /// On what the room says that somebody else stands on.
    static void StepOnGround(const PlayerInfo& player);
    void ShowFarewell(const PlayerInfo& player) const;
    /// Who has come in since there is a map, or before.
    void Welcome();
    /// Onto the map.
    void Appear(PlayerInfo& player);
    /// Where somebody comes in, together with their figure.
    static engine::Routine Sparkle(engine::Ref<engine::SceneObject> player);
    void Greet(const PlayerInfo& player) const;

    // --- The user

    /// With the avatar that the application lends.
    void Spawn(PlayerInfo& user);
    /// The others answer with what they are in the middle of.
    void AskForGestures() const;
    void Place(PlayerInfo& user, const engine::Vector3& position, const engine::Vector3& angles);
    engine::Routine Uncover();

    std::vector<std::string> newcomers_;
    /// Those of the list that is being told.
    std::set<std::string> listed_;
    /// Another list means that the connection was broken.
    bool hadList_ = false;
    bool hasMap_ = false;
    bool isEnding_ = false;
    bool awaitsVehicle_ = false;
};

}  // namespace QuveloWorld
