/*
 * Checks how a Vehicle is built from messages, and how PortalEvent passes on what the server says
 * about portals. The first test reads seats back through the public methods. The second collects
 * one line of text for every call to a listener, so a single comparison covers which events were
 * told, in which order and with what content; it then closes the channel and sends the same events
 * again.
 */
#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/app/world-network/events/PortalEvent.h"
#include "module/app/world-protocol/qw.pb.h"

namespace VezeZurozu::Net::World {
namespace {

void AddSeat(qwcommonpb::VehicleSeat& seat, const std::string& name, const std::string& user) {
    seat.set_seat(name);
    seat.set_userid(user);
}

TEST(Vehicle, SeatsAreFoundByName) {
    engine::TestWorld world;
    qwcommonpb::Vehicle message;
    message.set_vehicle("bus");
    message.set_headlight(true);
    // The seats come out of order on purpose: "3" first makes the list four long, and "owner" then
    // fills its start.
    AddSeat(*message.add_seats(), "3", "u3");
    AddSeat(*message.add_seats(), "owner", "u0");
    // Neither name is a seat: the numbers end at 16, and capitals count. "nobody" must not show up
    // in the passengers.
    AddSeat(*message.add_seats(), "17", "nobody");
    AddSeat(*message.add_seats(), "Owner", "nobody");

    Vehicle bus(message);
    // Free seats stay in the list as empty texts, but aren't counted and don't appear in ToString.
    EXPECT_EQ(bus.passengers, (std::vector<std::string>{"u0", "", "", "u3"}));
    EXPECT_EQ(bus.passengersCount(), 2);
    EXPECT_EQ(bus.SeatNo("u3"), 3);
    EXPECT_TRUE(bus.IsOwner("u0"));
    EXPECT_FALSE(bus.IsOwner("stranger"));
    EXPECT_EQ(bus.ToString(), "[Name: bus, Passengers: u0/u3]");
    // The message had the lights on; a clone takes over just the name and the passengers.
    EXPECT_FALSE(bus.Clone().headlight);

    qwpb::VehicleCreate created;
    created.set_ownerid("u0");
    // The highest seat there is. The owner's id is set as well, so the list reaches from 0 to 16.
    AddSeat(*created.add_seat(), "16", "u16");
    EXPECT_EQ(Vehicle(created).SeatNo("u16"), 16);
}

TEST(PortalEvent, TellsOfVehiclesAndOfThoseWhoLeft) {
    engine::TestWorld world;
    auto portal = engine::Make<PortalEvent>();
    std::vector<std::string> told;
    auto listen = [&] {
        // The listener is added for "b" alone, so "a" and "c" leaving below must add no line.
        portal->PortalingOut("b").Add(engine::Always(), [&] { told.emplace_back("b left"); });
        portal->portalingInHandler.Add(engine::Always(),
                                       [&](const std::string& id, const Vehicle& vehicle) {
                                           told.push_back(id + " comes " + vehicle.ToString());
                                       });
        portal->portaledHandler.Add(
            engine::Always(), [&](bool success, const std::string& id, const Vehicle& vehicle) {
                told.push_back(id + (success ? " arrived " : " broke ") + vehicle.ToString());
            });
    };
    auto raise = [&](qwpb::EventType type, auto fill) {
        qwpb::DivisionEvent event;
        event.set_eventtype(type);
        fill(event);
        // The channel must accept each event. This also holds in the second round, after Close,
        // when nobody listens any more.
        EXPECT_TRUE(portal->Raise(event));
    };
    auto all = [&] {
        raise(qwpb::ET_PortalLeave, [](auto& event) {
            for (const char* user : {"a", "b", "c"})
                event.mutable_portalleaved()->add_userids(user);
        });
        // Coming in and arriving carry the same part, so one function fills both. No name is set,
        // hence the empty one in the expected text.
        auto created = [](auto& event) {
            event.mutable_vehiclecreate()->set_vehicleid("1");
            event.mutable_vehiclecreate()->set_ownerid("a");
        };
        raise(qwpb::ET_PortalIncoming, created);
        raise(qwpb::ET_PortalArrived, created);
        // A broken arrival brings the other form of the vehicle, with users by seat, and is told
        // through portaledHandler with false.
        raise(qwpb::ET_PortalIncomingBroken, [](auto& event) {
            event.mutable_portalincoming()->set_vehicleid("2");
            for (const char* user : {"b", "", "c"})
                event.mutable_portalincoming()->add_userids(user);
        });
    };
    listen();
    all();
    EXPECT_EQ(told, (std::vector<std::string>{
                        "b left",
                        "1 comes [Name: , Passengers: a]",
                        "1 arrived [Name: , Passengers: a]",
                        "2 broke [Name: , Passengers: b/c]",
                    }));
    told.clear();
    portal->Close();
    // Listeners aren't added again, so any line now would come from one that outlived Close.
    all();
    EXPECT_TRUE(told.empty());
}

}  // namespace
}  // namespace VezeZurozu::Net::World
