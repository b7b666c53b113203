#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "module/app/world-network/events/Channel.h"

// Vehicles of a world's room.

namespace VezeZurozu::Net::World {

/// A vehicle as everybody in the room knows it. Whoever keeps it, keeps it by its id.
class Vehicle {
public:
    static constexpr int SEAT_OWNER = 0;

    /// Of its setting.
    std::string name;
    /// Accounts by seat; "" is a free one.
    std::vector<std::string> passengers;
    bool headlight = false;

    explicit Vehicle(const qwcommonpb::Vehicle& vehicle);
    explicit Vehicle(const qwpb::VehicleCreate& vehicle);
    explicit Vehicle(const qwcommonpb::PortalIncoming& vehicle);
    Vehicle(std::string name, std::vector<std::string> passengers)
        : name(std::move(name)), passengers(std::move(passengers)) {}

    /// "owner" and "1" to "16"; -1 for anything else.
    static int GetSeatIndex(std::string_view seat);
    void SetPassenger(int seatIndex, const std::string& userId);
    /// -1 when the user isn't on board.
    int SeatNo(std::string_view userId) const;
    bool IsOwner(std::string_view userId) const { return SeatNo(userId) == SEAT_OWNER; }
    /// Without the free seats.
    std::vector<std::string> Users() const;
    int passengersCount() const { return static_cast<int>(Users().size()); }
    std::string ToString() const;
    /// With its lights off.
    Vehicle Clone() const { return {name, passengers}; }

private:
    template <typename Seats>
    void Place(const Seats& seats);
};

/// An account and its new vehicle.
class CreateVehicleEvent
    : public StreamEventHandler<const std::string&, const qwpb::VehicleCreate&> {
public:
    static Sent<qwpb::ResCreateVehicle> Send(const std::string& settingName);

    CHANNEL;
};
/// An account, the vehicle and the seat.
class GetOnVehicleEvent : public StreamEventHandler<const std::string&, const qwpb::VehicleGet&> {
public:
    static Sent<qwpb::ResGetOnVehicle> Send(const std::string& vehicleId, const std::string& seat);

    CHANNEL;
};
class GetOffVehicleEvent : public StreamEventHandler<const std::string&, const qwpb::VehicleGet&> {
public:
    static Sent<qwpb::ResGetOffVehicle> Send();

    CHANNEL;
};
class HeadlightEvent
    : public StreamEventHandler<const std::string&, const qwpb::VehicleHeadlight&> {
public:
    static Sent<qwpb::ResHeadlight> Send(bool on);

    CHANNEL;
};
/// The account that sounds its horn.
class HonkEvent : public StreamEventHandler<const std::string&> {
public:
    static Sent<qwpb::ResHonk> Send();

    CHANNEL;
};
/// An account, and "horn", "boost" or "action".
class VehicleActionEvent : public StreamEventHandler<const std::string&, const std::string&> {
public:
    static Sent<qwpb::ResVehicleAction> Send(const std::string& action);

    CHANNEL;
};

}  // namespace VezeZurozu::Net::World
