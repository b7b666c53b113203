/*
 * Tests watching through the same events that the room gets: a change of play type is pushed, and
 * the observation, the flags and the id watched are read back. Each test starts with the user and
 * two others in a room whose map is loaded. From there the tests go through the choice of whom to
 * watch, the flight of the drone, its collider and the limit of the camera's tilt, and turning the
 * view with a finger.
 */
#include "module/app/world/people/Spectators.h"

#include "engine/assets/Resources.h"
#include "module/app/room-common/TouchArea.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/camera/WorldCamera.h"
#include "module/app/world/people/ObserverController.h"
#include "module/app/world/people/RoomUsers.h"
#include "module/app/world/people/WorldRoomUsersPopup.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

using enum Spectators::OBSERVATION;

class SpectatorsTest : public WorldTest {
protected:
    // The features further down are members with initializers, so they are already in the scene
    // when this body begins the room and lets people come.
    SpectatorsTest() {
        Begin();
        Come("me");
        for (const char* user : {"ann", "bob"}) Come(user, {4, 0, 0});
        spectators.OnMapLoaded();
    }
    void Change(const std::string& user, qwcommonpb::RoomPlayType_Enum mode) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_ChangePlayType);
        event.set_sender(user);
        event.mutable_changeplaytype()->set_accountid(user);
        event.mutable_changeplaytype()->set_playtype(mode);
        Push(event);
    }
    static std::string Watched() { return WorldPlayerRegistry::Local()->ObservingUserId; }

    RoomUsers& users = scene.Add<RoomUsers>();
    FakeMoveInput& joystick = scene.Add<FakeMoveInput>();
    Spectators& spectators = scene.Add<Spectators>();
};

TEST_F(SpectatorsTest, WhoWatchesSeesSomebodyUntilNobodyPlays) {
    // Ann can be watched, as the same call shows below; it fails here because the user himself
    // still plays.
    EXPECT_FALSE(spectators.TryObservePlayer("ann"));
    Change("me", qwcommonpb::RoomPlayType_Enum_Spectator);
    EXPECT_EQ(spectators.Observation(), PLAYER);
    EXPECT_TRUE(WorldFlags::Is(isObservationPlayer));
    // The first choice may have been a random one, so Ann is set as a known start. With two to
    // watch, next goes to Bob and then round to Ann.
    ASSERT_TRUE(spectators.TryObservePlayer("ann"));
    spectators.OnClickObserveNext();
    EXPECT_EQ(Watched(), "bob");
    spectators.OnClickObserveNext();
    EXPECT_EQ(Watched(), "ann");

    // Only Bob is left to be drawn, so the random choice has a certain result. When he stops
    // playing too, the drone remains.
    Leave("ann");
    EXPECT_EQ(Watched(), "bob");
    Change("bob", qwcommonpb::RoomPlayType_Enum_Spectator);
    EXPECT_EQ(spectators.Observation(), DRONE);
    EXPECT_FALSE(spectators.TryObservePlayer("bob"));

    // The list, in which one joins in.
    engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
    WorldRoomUsersPopup::Toggle();
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldRoomUsersPopup>());
    // Joining in ends the watching, and that change also closes the list opened above.
    Change("me", qwcommonpb::RoomPlayType_Enum_Player);
    EXPECT_EQ(spectators.Observation(), NONE);
    EXPECT_TRUE(WorldFlags::Is(isObservationNone));
    EXPECT_FALSE(WorldBasePopup::FindActive<WorldRoomUsersPopup>());
}

TEST_F(SpectatorsTest, TheDroneFliesWhereTheThumbPointsAndStopsAtOnce) {
    Change("me", qwcommonpb::RoomPlayType_Enum_Spectator);
    spectators.OnClickObserveToggle();
    EXPECT_EQ(spectators.Observation(), DRONE);
    // The drone is flown as the user's own object, so its place can be set and read there.
    engine::SceneObject& drone = *WorldPlayerRegistry::Local()->object;
    drone.SetPosition({0, 3, 0});
    joystick.way = {0, 1};
    world.Run(1);
    // One second of full thumb must carry it between 4.2 and 4.8 units. After the thumb is let go
    // it has 0.1 seconds to stop, and may then drift no more than 0.01 in half a second.
    EXPECT_NEAR(glm::distance(drone.Position(), engine::Vector3(0, 3, 0)), 4.5F, 0.3F);
    joystick.way = {};
    world.Run(0.1);
    engine::Vector3 place = drone.Position();
    world.Run(0.5);
    EXPECT_NEAR(glm::distance(drone.Position(), place), 0, 0.01F);
    // Back to who was watched last.
    spectators.OnClickObserveToggle();
    EXPECT_EQ(spectators.Observation(), PLAYER);
}

TEST_F(SpectatorsTest, TheDroneClimbsSteeplyAndIsTheOnlyOneThatIsInTheWay) {
    auto& eye = world.Create("Eye");
    eye.Add<engine::Camera>();
    auto& camera = eye.Add<ThirdPersonCamera>();
    Change("me", qwcommonpb::RoomPlayType_Enum_Spectator);
    const auto& shape = *WorldPlayerRegistry::Local<engine::Collider>();
    // While a player is followed the user's collider is off, so he blocks nobody; it comes on with
    // the flight.
    EXPECT_FALSE(shape.Active());
    spectators.OnClickObserveToggle();
    EXPECT_TRUE(shape.Active());
    camera.SetCameraRotation(0, -90);
    // The tilt asked for is -90, and the camera holds it at -80.
    EXPECT_EQ(camera.rotateY(), -80);
}

TEST_F(SpectatorsTest, WhoWatchesLooksAroundWithAFinger) {
    auto& eye = world.Create("Eye");
    eye.Add<engine::Camera>();
    auto& camera = eye.Add<ThirdPersonCamera>();
    auto& touches = world.Create("Touches").Add<VezeZurozu::Net::TouchArea>();
    scene.Add<WorldCamera>().Init();
    Change("me", qwcommonpb::RoomPlayType_Enum_Spectator);
    // The toggle at the end of each round leads to the next mode, so the order of this list
    // matters: PLAYER comes from the change above, DRONE from the first toggle.
    for (auto observation : {PLAYER, DRONE}) {
        EXPECT_EQ(spectators.Observation(), observation);
        float before = camera.rotateX();
        engine::PointerEvent event;
        touches.OnPress(event);
        event.moved.by = event.position.at = {50, 0};
        touches.OnDrag(event);
        world.Step();
        touches.OnRelease(event);
        // The remainder brings the turn into -180 to 180, so a view that goes from 359 to 3
        // degrees counts as 4 and not as -356.
        EXPECT_GT(std::remainder(camera.rotateX() - before, 360), 1);
        spectators.OnClickObserveToggle();
        world.Step();
    }
}

}  // namespace
}  // namespace QuveloWorld
