#pragma once

#include <map>
#include <string>

#include "module/app/state/SharedVariable.h"
#include "module/app/world-network/events/VehicleEvents.h"
#include "module/app/world/room/IVehicles.h"
#include "module/app/world/room/WorldFeature.h"
#include "module/app/world/vehicle/DrivenVehicle.h"

namespace QuveloWorld {

/// Who rides what, as the room tells it, and what is seen of that.
class Vehicles : public PlayerFeature, public IVehicles {
public:
    /// So many seconds the user's buttons rest.
    engine::Shared<VezeZurozu::Net::FloatVariable> vehicleBoostCooldown, vehicleActionCooldown;

    const Vehicle* Of(std::string_view user) const override;
    void TryVehicle(const std::string& itemKey) override;
    void OnClickVehicleObject(const std::string& name) override;
    void OnClickVehicleGetOnObject(const std::string& vehicleId, int seat) override;
    void OnClickCloseVehicle() override;
    void GetOff() override;

    /// Null for an unknown kind.
    engine::Shared<WorldVehicleObjectSetting> SettingOf(std::string_view name) const {
        return settings_.Get(name);
    }

    /// What its driver has on besides.
    std::vector<engine::Shared<WorldVehicleAttachObjectSetting>> ThingsOf(
        const WorldVehicleObjectSetting& setting) const;

    /// All that every rider has, as long as `ride` is there.
    static void Board(const PlayerInfo& player, const WorldVehicleObjectSetting& setting,
                      engine::SceneObject& ride, std::string_view state);

    void Init() override;
    void OnPlayer(PlayerInfo& player) override;
    void OnPlayerReset(PlayerInfo& player) override { EndRide(player.userId); }

private:
    /// Somebody on board, as he is seen.
    struct Ride {
        std::string vehicleId;
        int seat = 0;
        /// All that the ride changes hangs on it.
        engine::Ref<engine::SceneObject> object;
    };

    // --- The room's vehicles

    void Listen();
    void Take(const qwcommonpb::RoomInfo& room);
    void OnCreated(const std::string& user, const qwpb::VehicleCreate& vehicle);
    void OnGotOn(const qwpb::VehicleGet& seat);
    void OnGotOff(const qwpb::VehicleGet& seat);
    void OnHeadlight(const std::string& user, const qwpb::VehicleHeadlight& light);
    void Remove(const std::string& user);

    // --- What is seen

    /// -1 for who isn't on board.
    static int SeatOf(const Vehicle& vehicle, std::string_view user);
    /// As the room has told; comes again whenever something is there that was missing.
    void Show(const std::string& user);
    void ShowAll(const Vehicle& vehicle);
    void Drive(PlayerInfo& player, const Vehicle& vehicle, engine::SceneObject& ride);
    void OnLoaded(const std::string& vehicleId, VehicleStateController& model);
    void SeatDriver(const Vehicle& vehicle);
    void RideAlong(const PlayerInfo& player, const Vehicle& vehicle, engine::SceneObject& ride);
    void EndRide(const std::string& user);

    // --- What its driver does

    engine::Routine Insist(std::string name);
    engine::Routine AskToGetOff(std::string name);
    void OnAction(const std::string& user, std::string_view action);
    /// The user presses one of its buttons.
    void Act(const std::string& action);
    void ToggleHeadlight();
    /// Whether the vehicle can go where the user stands; otherwise he is told.
    bool FitsPlace(const WorldVehicleObjectSetting& setting) const;
    /// Who sits counts as standing where he would get up.
    static MOVE_AREA PlaceOfUser();

    SettingRegistry<WorldVehicleObjectSetting> settings_;
    SettingRegistry<WorldVehicleAttachObjectSetting> attaches_;
    std::map<std::string, Vehicle> vehicles_;
    /// When the vehicle's action was played last, in real time.
    double actedAt_ = -1e9;
    std::map<std::string, Ride, std::less<>> rides_;
    engine::RoutineHandle insisting_;
};

}  // namespace QuveloWorld
