#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/app/world-network/events/PortalEvent.h"
#include "module/app/world-protocol/common.pb.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Leads the user into a room of another map, with the vehicle that he drives and everybody on board. Others who come
/// that way are first seen with their vehicle.
class Portals : public PlayerFeature {
public:
    struct Wish {
        qwcommonpb::RoomOption room;
        qwcommonpb::ScreenMode screen{};
        /// Of the portal's object, for statistics.
        std::string portal;
        /// Rather the room that this portal has led to before.
        bool isLinked = false;
    };
    /// Answers with an error when it leads nowhere; else the room is left. One trip at a time.
    engine::Answer<> Travel(const Wish& wish);
    /// For who only rides along: true once the driver's trip has begun.
    engine::RoutineOf<bool> WaitForDriver(float seconds);
    /// The others see that the user is about to leave.
    static void SetAtPortal(bool isThere);
    /// "try", "cancel", "servererror", "success" or "fail". "": the present map.
    static void SendStatistics(const std::string& use, const std::string& from,
                               const std::string& to, const std::string& portal = {});

    void Init() override;
    void OnMapLoaded() override;
    void OnPlayer(PlayerInfo& player) override;
    void OnPlayerReset(PlayerInfo& player) override;
    void Term() override;

private:
    void Leave(const World::PortalTarget& target);

    // --- Who has come with a vehicle

    void OnRoom(const qwcommonpb::RoomInfo& room);
    void OnArrived(const std::string& id, const World::Vehicle& vehicle);
    void OnBroken(const std::string& id);
    /// Games with a course of their own are played on foot.
    engine::Routine GetOffForGame();
    /// The vehicle and the user have lost each other; its driver gets another one.
    engine::Routine Disperse(bool renewsVehicle);

    // --- Others who are about to

    void Expect(const std::string& vehicleId, const World::Vehicle& vehicle);
    /// It is here, or won't come.
    void ShowRidersOf(const std::string& vehicleId);
    void Show(const std::string& user);
    engine::Routine ShowAtLast(engine::Ref<engine::SceneObject> player);

    /// Their vehicles, by account. Who of them is in the room is inactive.
    std::map<std::string, std::string> coming_;
    bool isAsking_ = false;
    /// The room is being left for another one.
    bool isLeaving_ = false;
    std::optional<Loading::LoadingScope> loading_;
};

}  // namespace QuveloWorld
