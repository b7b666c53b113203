/*
 * Checks travel from both ends. The tests built on TravelTest put areas, portals and a local user
 * into a small world, play the server's part with Reply, Refuse and Push, and look at what was
 * sent and where the user stands. Those named RoomServerPortals do without these features and let
 * visitors call a RoomServer directly. Where a test needs the next room, it destroys Portals and
 * adds a new one, so that only the global trip passes between the two.
 */
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/lobby/WorldConnector.h"
#include "module/app/world-network/lobby/WorldLobby.h"
#include "module/app/world/area/travel/Portals.h"
#include "module/app/world/area/travel/TravelActions.h"
#include "module/app/world/area/travel/TravelAreas.h"
#include "module/app/world/area/travel/WorldPortalObjectArea.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/room/IVehicles.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/testing/MapTest.h"
#include "servers/room/RoomVisitors.h"

namespace QuveloWorld {
namespace {

using engine::Vector3;
using World::Connector;

/// Can be left.
class DoorlessRoom : public WorldFeature, public IWorldRoom {
public:
    const qwcommonpb::RoomInfo* roomInfo() const override { return nullptr; }
    // Only counts and never calls what should come next, so the test keeps its world after the
    // exit.
    void ExitRoom(std::function<void()> /*next*/) override { ++left; }
    int left = 0;
};

/// The user drives, and Ann rides along; or the other way round.
class FakeVehicles : public WorldFeature, public IVehicles {
public:
    // Gives the same vehicle whoever is asked for; an empty id means that there is none.
    const Vehicle* Of(std::string_view /*user*/) const override {
        return vehicle.id.empty() ? nullptr : &vehicle;
    }
    void TryVehicle(const std::string& /*itemKey*/) override {}
    void OnClickVehicleObject(const std::string& /*name*/) override {}
    void OnClickVehicleGetOnObject(const std::string& /*vehicleId*/, int /*seat*/) override {}
    void OnClickCloseVehicle() override {}
    // Clears the id as well, so Of gives null afterwards, by which a test sees that the user got
    // off.
    void GetOff() override { vehicle = {}; }

    Vehicle vehicle;
};

class TravelTest : public MapTest {
protected:
    TravelTest() {
        engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        WorldFlags::Set(isCameraOff, true);
    }
    // Without the controller OnceUp finds no user, and no teleport would move him.
    void ComeWalking(Vector3 position) {
        Come("me", position).object->Add<CharacterMovementController>([this](auto& character) {
            character.Init(dispatcher.Get());
        });
    }
    static Vector3 Position() { return WorldPlayerRegistry::Local()->object->Position(); }
    // Throws when no question is open, so that the test stops there instead of using null. The
    // time after the button lets the routine that awaits the answer go on.
    void Answer(bool agrees) {
        auto* popup = WorldBasePopup::FindActive<WorldSystemPopup>();
        if (!popup) throw std::logic_error("nothing is asked");
        world.Run(0.5);
        agrees ? popup->OnConfirm() : popup->OnCancel();
        world.Run(0.5);
    }
};

// The places lie at x = 8 (key "here") and x = -8 (no key), the things to touch at x = 0. So x
// alone tells where the user was taken: 8 by the gate, -8 by the lift and 8 again by the trap.
TEST_F(TravelTest, ThingsOfTheMapTakeTheUserElsewhere) {
    auto& map = PlaceText(R"({"name": "Map", "children": [
        {"name": "Here", "at": [8, 0, 0], "components": [{"type": "WorldLocalSpawnPoint", "key": "here"}]},
        {"name": "Any", "at": [-8, 0, 0], "components": [{"type": "WorldLocalSpawnPoint"}]},
        {"name": "Gate", "components": [{"type": "Collider", "kind": "Sphere", "radius": 2},
            {"type": "WorldLocalSpawnedPortalArea", "localSpawnPointKey": "here"}]},
        {"name": "Lift", "components": [{"type": "Collider", "kind": "Sphere", "radius": 2},
            {"type": "WorldTeleportObjectArea", "points": ["../Any"]}]},
        {"name": "Trap", "at": [0, 0, 9], "components": [{"type": "Collider", "size": [2, 2, 2]},
            {"type": "WorldForceTeleportArea", "points": ["../Here"]}]}]})");
    Begin();
    ComeWalking({0, 0, 0});
    world.Run(0.1);
    ASSERT_TRUE(Tap(*map.Child("Gate")));
    // A refusal leaves him where he is and ends the routine, so the same gate asks again at the
    // next tap.
    Answer(false);
    EXPECT_NEAR(Position().x, 0, 0.1);
    ASSERT_TRUE(Tap(*map.Child("Gate")));
    Answer(true);
    EXPECT_NEAR(Position().x, 8, 0.1);
    Walk("me", {0, 0, 0});
    ASSERT_TRUE(Tap(*map.Child("Lift")));
    EXPECT_NEAR(Position().x, -8, 0.1);
    // Ann stands in the trap too. She isn't the local user, so her x stays 0 while his becomes 8.
    Come("ann", {0, 0, 9});
    Walk("me", {0, 0, 9});
    world.Run(0.1);
    EXPECT_NEAR(Position().x, 8, 0.1);
    EXPECT_NEAR(WorldPlayerRegistry::Get("ann")->object->Position().x, 0, 0.1);
}

TEST_F(TravelTest, APortalAsksThenLeavesForTheRoomThatTheServerNames) {
    auto& room = scene.Add<DoorlessRoom>();
    scene.Add<Portals>();
    auto& gate = PlaceText(
        R"({"name": "Gate", "components": [{"type": "Collider", "kind": "Sphere", "radius": 2},
        {"type": "WorldPortalObjectArea", "officialMapCodes": ["map/Garden"], "linkedRoomPreferentially": true,
         "orientation": "FORCE_LANDSCAPE", "keywordsIndexes": []}]})");
    Begin();
    Come("me", {0, 0, 0});
    world.Run(0.1);
    ASSERT_TRUE(Tap(gate));
    // The others are told as soon as the question is open, and once more when he refuses.
    EXPECT_TRUE(server.Last(QWorld::PortalReady).in());
    Answer(false);
    EXPECT_FALSE(server.Last(QWorld::PortalReady).in());
    ASSERT_TRUE(Tap(gate));
    Answer(true);
    auto asked = server.Last(QWorld::Portal);
    EXPECT_EQ(asked.option().mapcode(), "map/Garden");
    EXPECT_EQ(asked.option().searchtype(), "portal");
    // The name of the gate's object goes along because the gate prefers its linked room.
    EXPECT_EQ(asked.instanceid(), "Gate");
    EXPECT_EQ(asked.screenmode(), qwcommonpb::Landscape_Mode);
    // After a failure it can be tried again.
    Refuse("10001");
    world.Step();
    // A refused request leaves the room alone. It has also set isAsking_ back, without which the
    // next Travel would end before asking.
    EXPECT_EQ(room.left, 0);
    ASSERT_TRUE(Tap(gate));
    Answer(true);
    qwpb::ResPortal target;
    target.set_serveraddress("other.test");
    target.set_divisionid("garden");
    target.set_mapcode("map/Garden");
    // Differs from the landscape that was asked for: the orientation checked at the end is the one
    // in the server's answer.
    target.set_screenmode(qwcommonpb::Portrait_Mode);
    Reply(target);
    EXPECT_EQ(room.left, 1);
    // The answer named a host alone, so Leave added the port of the present connection, which is 1
    // here.
    EXPECT_EQ(Connector::selectedMapInfo()->address, "other.test:1");
    EXPECT_EQ(Connector::selectedMapInfo()->division, "garden");
    EXPECT_EQ(WorldLobby::LastOrientation(), engine::Orientation::Portrait);
}

TEST_F(TravelTest, APortalThatVanishesTakesItsQuestionAlong) {
    scene.Add<Portals>();
    auto& gate = PlaceText(
        R"({"name": "Gate", "components": [{"type": "Collider", "kind": "Sphere", "radius": 2},
        {"type": "WorldPortalObjectArea", "officialMapCodes": ["map/Garden"]}]})");
    Begin();
    Come("me", {0, 0, 0});
    world.Run(0.1);
    ASSERT_TRUE(Tap(gate));
    // Makes sure that there is a question at all; otherwise the last check would hold even if none
    // had ever been asked.
    ASSERT_TRUE(WorldBasePopup::FindActive<WorldSystemPopup>());
    gate.SetActive(false);
    world.Run(0.5);
    EXPECT_FALSE(WorldBasePopup::FindActive<WorldSystemPopup>());
}

TEST_F(TravelTest, APassengerWaitsForTheDriverAndNotForEver) {
    auto& room = scene.Add<DoorlessRoom>();
    scene.Add<Portals>();
    // Ann sits first and so is the driver; "me" can only wait for her.
    scene.Add<FakeVehicles>().vehicle = {.id = "cart", .name = "Cart", .passengers = {"ann", "me"}};
    auto& gate = PlaceText(
        R"({"name": "Gate", "components": [{"type": "Collider", "kind": "Sphere", "radius": 2},
        {"type": "WorldPortalObjectArea", "officialMapCodes": ["map/Garden"], "runMode": "SILENT"}]})");
    Begin();
    Come("me", {0, 0, 0});
    world.Run(0.1);
    ASSERT_TRUE(Tap(gate));
    world.Run(21);
    // A passenger sends no request of his own, not even after 21 seconds without word from the
    // driver.
    EXPECT_EQ(std::ranges::count(server.Names(), "Portal"), 0);
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_Portal);
    event.set_sender("ann");
    event.mutable_portal()->set_divisionid("garden");
    ASSERT_TRUE(Tap(gate));
    Push(event);
    // The same event once more finds isLeaving_ set, so the room is left once and not twice.
    Push(event);
    EXPECT_EQ(room.left, 1);
}

TEST_F(TravelTest, GamesWithACourseArePlayedOnFoot) {
    scene.Add<DoorlessRoom>();
    auto& vehicles = scene.Add<FakeVehicles>();
    scene.Add<Portals>();
    Begin();
    Come("me");
    qwpb::DivisionEvent leads;
    leads.set_eventtype(qwpb::ET_Portal);
    leads.mutable_portal()->set_divisionid("room");
    qwpb::DivisionEvent arrived;
    arrived.set_eventtype(qwpb::ET_PortalArrived);
    arrived.mutable_vehiclecreate()->set_vehicleid("cart");
    arrived.mutable_vehiclecreate()->set_ownerid("me");
    // Each pass is a whole trip: the event leaves the room, a new Portals takes over and the
    // arrival settles it. If the arrival didn't empty the trip, Leave would refuse the next pass.
    for (auto [game, isOnFoot] : {std::pair(isJumpGame, true), std::pair(isAnimalRescue, true),
                                  std::pair(isFishingMode, false)}) {
        // Put back each time, since getting off in the pass before has cleared it.
        vehicles.vehicle = {.id = "cart", .name = "Cart", .passengers = {"me"}};
        Push(leads);
        // The old object is leaving, so the trip is kept for the new one, whose own isLeaving_
        // begins as false.
        engine::DestroyNow(*scene.Get<Portals>());
        scene.Add<Portals>().Init();
        WorldFlags::Set(game, true);
        Push(arrived);
        // GetOffForGame waits for the next frame, so the user is still on board right after the
        // push.
        world.Run(0.1);
        EXPECT_EQ(!vehicles.Of("me"), isOnFoot) << int(game);
        WorldFlags::Set(game, false);
    }
}

TEST_F(TravelTest, ADriverWhoseVehicleIsLostGetsAnotherOneUnlessHeHasBeenElsewhere) {
    scene.Add<DoorlessRoom>();
    scene.Add<Portals>();
    scene.Add<FakeVehicles>().vehicle = {.id = "cart", .name = "Cart", .passengers = {"me"}};
    Begin();
    Come("me");
    qwpb::DivisionEvent leads;
    leads.set_eventtype(qwpb::ET_Portal);
    leads.set_sender("ann");
    leads.mutable_portal()->set_divisionid("garden");
    qwpb::DivisionEvent room;
    room.set_eventtype(qwpb::ET_RoomInfo);
    // Lists the cart neither as present nor as coming, so OnRoom takes it for lost.
    room.mutable_room()->set_id("room");
    for (auto [type, count] : {std::pair(VezeZurozu::Net::ReferrerType::QUICK_INGAME_PORTAL, 1),
                               std::pair(VezeZurozu::Net::ReferrerType::FILTER, 0)}) {
        // The fake keeps its vehicle after the exit, so both passes begin with "me" as the driver
        // of the cart.
        Push(leads);
        Connector::SetReferrerInfo({.type = type});
        // The next room has features of its own.
        engine::DestroyNow(*scene.Get<Portals>());
        scene.Add<Portals>().Init();
        // Takes out the names so far, so that only calls after the room's message are counted.
        server.Names();
        Push(room);
        world.Run(0.1);
        // After a portal the trip still counts, and Disperse asks for one new vehicle. After
        // FILTER the user came by another way, so OnRoom drops the trip and nothing is asked for.
        EXPECT_EQ(std::ranges::count(server.Names(), "CreateVehicle"), count);
    }
}

/// Ann and Bob are on their way in a cart, and so far nobody sees them.
class IncomingTest : public TravelTest {
protected:
    IncomingTest() {
        scene.Add<Portals>();
        Begin();
        Come("me");
        // Told before the two come in, because Expect passes over players who are already in the
        // room.
        Push(Told(qwpb::ET_PortalIncoming));
        for (const char* user : {"ann", "bob"}) Come(user, {3, 0, 0});
        // Half of the ten seconds that ShowAtLast waits. An end that takes no time is checked at
        // 5.2 seconds, so the timer can't be what shows them; 5.5 more seconds pass the ten, and
        // then only the timer can.
        world.Run(5);
    }
    static qwpb::DivisionEvent Told(qwpb::EventType kind) {
        qwpb::DivisionEvent event;
        event.set_eventtype(kind);
        // A loss names only the vehicle; who was on board has to be known from the message before.
        if (kind == qwpb::ET_PortalIncomingBroken) {
            event.mutable_portalincoming()->set_vehicleid("cart");
            return event;
        }
        qwpb::VehicleCreate& cart = *event.mutable_vehiclecreate();
        cart.set_vehicleid("cart");
        cart.set_vehicle("Cart");
        cart.set_ownerid("ann");
        // Bob must be seen all the same: ShowRidersOf goes by the vehicle noted for him, not by
        // the riders who arrive.
        if (kind == qwpb::ET_PortalArrived) return event;  // without Bob
        cart.add_seat()->set_seat("1");
        cart.mutable_seat(0)->set_userid("bob");
        return event;
    }
    static std::string Seen() {
        std::string seen;
        for (const std::string& user : WorldPlayerRegistry::Ids()) {
            PlayerInfo* player = WorldPlayerRegistry::Get(user);
            auto* avatar = player->Get<IAvatarCreator>();
            // Being active is not enough: a player without an avatar, or with one of detail NONE,
            // counts as unseen.
            bool isSeen = player->object->InScene() && avatar && avatar->detail() != DETAIL::NONE;
            if (isSeen) seen += user + " ";
        }
        return seen;
    }
};

TEST_F(IncomingTest, WhoComesWithAVehicleIsSeenWithItAndNobodyStaysUnseen) {
    const std::map<std::string, std::function<void()>> ends = {
        {"it arrives", [&] { Push(Told(qwpb::ET_PortalArrived)); }},
        {"it is lost", [&] { Push(Told(qwpb::ET_PortalIncomingBroken)); }},
        {"nothing is heard", [&] { world.Run(5.5); }},
        {"they come again",
         [&] {
             // Leaving makes Portals forget them, so they are not hidden when they come back,
             // though the cart is still on its way.
             for (const char* user : {"ann", "bob"}) Leave(user);
             for (const char* user : {"ann", "bob"}) Come(user);
         }},
        {"the line was broken", [&] {
             qwpb::DivisionEvent room;
             room.set_eventtype(qwpb::ET_RoomInfo);
             // The cart is still listed as coming, but both players are in the registry by now, so
             // they are shown and not hidden again.
             auto& cart = *room.mutable_room()->add_portalincoming();
             cart.set_vehicleid("cart");
             for (const char* user : {"ann", "bob"}) cart.add_userids(user);
             Push(room);
         }}};
    for (const auto& [name, end] : ends) {
        // Checked anew in each pass, so that it is the end under test that shows them and nothing
        // earlier.
        EXPECT_EQ(Seen(), "me ") << name;
        end();
        world.Run(0.2);
        EXPECT_EQ(Seen(), "me ann bob ") << name;
        // Restores the state that the constructor made. They have to leave before the message, or
        // Expect would pass over them and they would be seen from the start.
        for (const char* user : {"ann", "bob"}) Leave(user);
        Push(Told(qwpb::ET_PortalIncoming));
        for (const char* user : {"ann", "bob"}) Come(user);
        world.Run(5);
    }
}

void LeaveRoom(engine::TestWorld& world, Visitor& visitor) {
    EXPECT_TRUE(visitor.Call(QCommon::Exit, {}));
    EXPECT_TRUE(Until(world, [&] { return visitor.left; }));
    // Set back, so that a later LeaveRoom waits for its own exit and doesn't take this one for it.
    visitor.left = false;
}
/// Returns once the server knows that the visitor is there.
void EnterRoom(Visitor& visitor, const std::string& room) {
    visitor.Heard(0);
    visitor.Enter(Requests::Enter({}, room, qwcommonpb::RoomPlayType_Enum_Player));
    visitor.Heard(5);
}
void GoOn(engine::TestWorld& world, Visitor& visitor, const std::string& room) {
    LeaveRoom(world, visitor);
    EnterRoom(visitor, room);
}

TEST(RoomServerPortals, AVehicleArrivesOnceAllOnBoardHaveSeenTheMap) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    Visitor bob(world, server, "bob");
    for (Visitor* visitor : {&ann, &bob}) {
        visitor->Enter(Requests::Enter({}, "beach", qwcommonpb::RoomPlayType_Enum_Player));
        visitor->Heard(5);
    }
    qwpb::ReqCreateVehicle cart;
    cart.set_vehicle("Cart");
    qwpb::ReqGetOnVehicle seat;
    seat.set_vehicleid(ann.Call(QWorld::CreateVehicle, cart)->vehicleid());
    // The first seat after the driver's, which is 0.
    seat.set_seat("1");
    EXPECT_TRUE(bob.Call(QWorld::GetOnVehicle, seat));
    bob.Heard(2);
    qwpb::ReqPortal portal;
    portal.mutable_option()->set_mapcode("map/Garden");
    portal.mutable_option()->set_maxusercount(10);
    // An answer that was lost is asked for again: one vehicle comes.
    EXPECT_TRUE(ann.Call(QWorld::Portal, portal));
    auto target = ann.Call(QWorld::Portal, portal);
    ASSERT_TRUE(target);
    bob.Heard(2);
    // The passenger never asked for a portal; the event leads him to the same room as the driver.
    EXPECT_EQ(bob.Last().portal().divisionid(), target->divisionid());
    for (Visitor* visitor : {&ann, &bob}) GoOn(world, *visitor, target->divisionid());
    EXPECT_TRUE(Until(world, [&] { return bob.room.portalincoming_size() == 1; }));
    // Both riders report, since the vehicle is to arrive only when everybody on board is there.
    EXPECT_TRUE(ann.Call(QWorld::PortalArrive, {}));
    EXPECT_TRUE(bob.Call(QWorld::PortalArrive, {}));
    EXPECT_TRUE(Until(world, [&] { return bob.Last().eventtype() == qwpb::ET_PortalArrived; }));
    // Two people, two seats: the driver is listed among them here.
    EXPECT_EQ(bob.Last().vehiclecreate().seat_size(), 2);
    for (Visitor* visitor : {&ann, &bob}) LeaveRoom(world, *visitor);
}

TEST(RoomServerPortals, AVehicleWaitsForNobodyButItsRiders) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    Visitor bob(world, server, "bob");
    qwpb::ReqCreateVehicle cart;
    cart.set_vehicle("Cart");
    qwpb::ReqPortal portal;
    portal.mutable_option()->set_mapcode("map/Garden");
    portal.mutable_option()->set_maxusercount(10);
    std::string garden;
    // Each drives a cart of his own. The variable keeps the later answer, Bob's, and both go
    // there, so the test counts on the two wishes leading to one room.
    for (Visitor* visitor : {&ann, &bob}) {
        EnterRoom(*visitor, "beach");
        EXPECT_TRUE(visitor->Call(QWorld::CreateVehicle, cart));
        auto target = visitor->Call(QWorld::Portal, portal);
        ASSERT_TRUE(target);
        garden = target->divisionid();
    }
    for (Visitor* visitor : {&ann, &bob}) GoOn(world, *visitor, garden);
    auto arrives = [&world](Visitor& visitor, const std::string& account) {
        EXPECT_TRUE(visitor.Call(QWorld::PortalArrive, {}));
        return Until(world, [&] {
            qwpb::DivisionEvent last = visitor.Last();
            // The sender tells whose cart it was; the type alone would also fit the other one's
            // arrival.
            return last.eventtype() == qwpb::ET_PortalArrived && last.sender() == account;
        });
    };
    // Bob reports first although Ann set out before him, so his cart must arrive while hers is
    // still awaited.
    EXPECT_TRUE(arrives(bob, "bob"));
    EXPECT_TRUE(arrives(ann, "ann"));
    for (Visitor* visitor : {&ann, &bob}) LeaveRoom(world, *visitor);
}

TEST(RoomServerPortals, AGateLeadsToItsMapAlsoWhenTheFormerRoomIsGone) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    qwpb::ReqPortal portal;
    portal.mutable_option()->set_mapcode("map/Garden");
    portal.set_instanceid("Gate");
    EnterRoom(ann, "beach");
    // The first pass leads through the gate into a room, which is empty again once Ann is back at
    // the beach. The second asks with the same instance id and must get a room of the same map,
    // even if the former one no longer exists.
    for (int i = 0; i < 2; ++i) {
        auto target = ann.Call(QWorld::Portal, portal);
        ASSERT_TRUE(target);
        EXPECT_EQ(target->mapcode(), "map/Garden");
        GoOn(world, ann, target->divisionid());
        GoOn(world, ann, "beach");
    }
    LeaveRoom(world, ann);
}

}  // namespace
}  // namespace QuveloWorld
