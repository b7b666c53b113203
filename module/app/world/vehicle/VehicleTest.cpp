/*
 * Checks driving, rides in a room and rentals. The first tests feed thumbs and speeds directly
 * into the driving code, with a test clock where time matters. The room tests share a fixture with
 * three players: they push events as the server would, run the world until models have loaded, and
 * then look at places, flags and states. Requests of the user are answered by a fake server, which
 * can refuse them or lose them. The last test opens the rental popup by itself and compares its
 * look with a stored picture.
 */
#include "engine/scene/Scenes.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/orders/testing/Till.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-protocol/ServerCodes.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/area/zone/MovementAreas.h"
#include "module/app/world/area/zone/UIBlockArea.h"
#include "module/app/world/avatar/AvatarMode.h"
#include "module/app/world/avatar/QuveloLoadingContainer.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/camera/WorldCamera.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/movement/CharacterSeat.h"
#include "module/app/world/movement/MoveListener.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/screen/WorldExitContentsPopup.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/shop/WorldShopController.h"
#include "module/app/world/testing/Catalogue.h"
#include "module/app/world/testing/OwnContent.h"
#include "module/app/world/testing/PlayerShape.h"
#include "module/app/world/testing/ScreenTest.h"
#include "module/app/world/testing/WorldTest.h"
#include "module/app/world/vehicle/BuyVehiclePopup.h"
#include "module/app/world/vehicle/VehicleAreas.h"
#include "module/app/world/vehicle/Vehicles.h"

namespace QuveloWorld {
namespace {

using engine::Vector3;
using STATE = VehicleStateController::STATE;

// --- Driving ---------------------------------------------------------------------------------------

TEST(Driving, AThumbAheadSpeedsUpAndBackwardsTurnsTheOtherWay) {
    engine::TestWorld world;
    // The settings keep their defaults, on which the numbers below rest. `driving` keeps its speed
    // from one call of `steer` to the next, so the order of the checks matters.
    WorldVehicleObjectSetting car;
    Driving driving;
    auto steer = [&](engine::Vector2 thumb, int frames) {
        Way way{.heading = 10};
        for (int i = 0; i < frames; ++i) {
            world.Step();
            // The heading passed in is 10 each time, so the result shows the turn of the last
            // frame and not a sum.
            way = driving.Steer(car, thumb, {}, 10);
        }
        return way;
    };
    // One frame gives 0.07 of full speed: 0.07 × 1.5 = 0.105.
    EXPECT_NEAR(steer({0, 1}, 1).speed, 0.07F * car.magnification, 1e-4);
    // Fifteen frames at 0.07 would already pass 1, so thirty more show that the speed stops at
    // 1.5.
    EXPECT_NEAR(steer({0.4F, 1}, 30).speed, car.magnification, 1e-4);
    // At 0.4 aside it turns by 1 degree, half of rotateAnglePerFrame; at -1 by the full 2, to the
    // left.
    EXPECT_NEAR(steer({0.4F, 1}, 1).heading, 10 + 1, 1e-4);
    EXPECT_NEAR(steer({-1, 1}, 1).heading, 10 - 2, 1e-4);
    // Let go it rolls on for a while.
    EXPECT_NEAR(steer({0, 0}, 50).speed, 0.5F * car.magnification, 1e-3);
    // Half the speed is left, which 0.01 a frame uses up in 50 of these 60 frames. A thumb
    // straight aside neither drives nor, once the vehicle stands, turns it.
    EXPECT_EQ(steer({1, 0}, 60).speed, 0);
    EXPECT_EQ(steer({1, 0}, 1).heading, 10);
    // Full speed backwards is -0.5 × 1.5 = -0.75. A thumb to the right then makes the heading
    // smaller.
    EXPECT_NEAR(steer({0.4F, -1}, 30).speed, car.backMagnification * car.magnification, 1e-4);
    EXPECT_LT(steer({1, -1}, 1).heading, 10);
}

TEST(Driving, SlowPhonesTurnAsSharply) {
    engine::TestWorld world;
    WorldVehicleObjectSetting car;
    auto turned = [&](int frames) {
        Driving driving;
        float heading = 0;
        for (int i = 0; i < frames; ++i) {
            // Both runs last one second. If only frames counted, 12 of them could turn at most 24
            // degrees and 60 up to 120, a ratio far from 1.
            world.Step(1.0 / frames);
            heading = driving.Steer(car, {1, 1}, {}, heading).heading;
        }
        return heading;
    };
    EXPECT_NEAR(turned(12) / turned(60), 1, 0.15F);
}

TEST(Driving, ABoostComesAndGoesAndCannotBeDoubled) {
    engine::TestWorld world;
    WorldVehicleObjectSetting car;
    car.boostDuration = 3;
    Driving driving;
    auto speed = [&] {
        world.Step();
        // These calls fall within one step of the clock: they bring the vehicle to full speed
        // without using up the boost, so what is measured is the boost alone.
        for (int i = 0; i < 30; ++i) driving.Steer(car, {0, 1}, {}, 0);
        return driving.Steer(car, {0, 1}, {}, 0).speed / car.magnification;
    };
    EXPECT_FALSE(driving.IsBoosting(car));
    driving.Boost();
    EXPECT_TRUE(driving.IsBoosting(car));
    world.Run(1);
    EXPECT_NEAR(speed(), 1.5F, 0.01);
    world.Run(1.72);
    // Somewhat more than 2.72 of the 3 seconds have gone, and the extra half is fading: 1 + 0.5 /
    // 2 = 1.25.
    EXPECT_NEAR(speed(), 1.25F, 0.03);
    world.Run(0.5);
    // Another half second leads past the 3 seconds, so the boost is over and the speed back at its
    // usual top.
    EXPECT_FALSE(driving.IsBoosting(car));
    EXPECT_NEAR(speed(), 1, 0.01);
}

TEST(Driving, WhatAVehicleDoesIsToldByItsSpeed) {
    WorldVehicleObjectSetting car;
    float top = 4.5F * car.magnification;
    struct Case {
        float before, now;
        STATE state;
    };
    // The top is 4.5 × 1.5 = 6.75. A steady 1 still counts as Idle, while a rise to 1.1 is Move.
    // Braking from 6.75 to 2.7 is Back although the vehicle still rolls ahead, so the backlight
    // can come on.
    const Case cases[] = {{0, 0, STATE::Idle},           {1, 1, STATE::Idle},
                          {1, 1.1F, STATE::Move},        {top, top, STATE::MaxSpeed},
                          {top, top + 1, STATE::Boost},  {0, -0.1F, STATE::Back},
                          {top, top * 0.4F, STATE::Back}};
    for (const Case& row : cases) {
        // The earlier velocity also climbs at 3. That must not change the result, which is told by
        // the part along the forward axis.
        EXPECT_EQ(FindDrivingState(car, 4.5F, {0, 3, row.before}, {0, 0, row.now}, {0, 0, 1}),
                  row.state)
            << row.before << " " << row.now;
    }
}

// --- In a room -------------------------------------------------------------------------------------

class VehicleTest : public WorldTest {
protected:
    // The members at the end of the class are set up before this body runs, so Vehicles and the
    // shop are in the scene before the room begins and anybody comes.
    VehicleTest() {
        UseOwnContent(world);
        auto& shelf = world.Create("Characters");
        // Switched off, so that the two models of players built on it aren't active players
        // themselves.
        shelf.SetActive(false);
        players->localPlayerContainer = Character<CharacterMovementController>(shelf);
        players->remotePlayerContainer = Character<MoveListener>(shelf);
        scene.Add<WorldCamera>();
        Begin();
        Come("me", {0, 0, 0});
        Come("ann", {5, 0, 0});
        Come("bob", {8, 0, 0});
    }
    template <typename Movement>
    static engine::Shared<engine::Template> Character(engine::SceneObject& shelf) {
        auto& player = engine::SceneObject::Create("Player", shelf);
        player.Add<engine::Body>([](engine::Body& body) {
            body.frozen = engine::Body::Rotation;
            // Physics moves the user's own body; those of remote players are kinematic and go only
            // where they are put.
            body.kinematic = std::same_as<Movement, MoveListener>;
        });
        player.Add<engine::Collider>(ShapeAsPlayer);
        player.Add<PlainContainer>();
        player.Add<AvatarMotions>();
        player.Add<QuveloStateController>();
        player.Add<Movement>();
        return engine::Make<engine::Template>(player);
    }

    void Create(const std::string& user, const std::string& id, const std::string& kind) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_CreateVehicle);
        event.set_sender(user);
        event.mutable_vehiclecreate()->set_vehicleid(id);
        event.mutable_vehiclecreate()->set_vehicle(kind);
        event.mutable_vehiclecreate()->set_ownerid(user);
        Push(event);
        // Nobody sits in the air while it comes.
        if (!ModelOf(user)) EXPECT_TRUE(engine::Scenes::All<AvatarMode>().empty());
        // The wait may run out, as it does for an unknown kind. It is no failure here, so tests
        // that need the model check for it.
        world.RunUntil([&] { return ModelOf(user) != nullptr; }, 2);
        world.Run(0.1);
    }
    // Serves for getting on and off alike. The seat is "owner" for the driver's and a number from
    // 1 on for the others.
    void Sit(qwpb::EventType kind, const std::string& user, const std::string& id,
             const std::string& seat) {
        qwpb::DivisionEvent event;
        event.set_eventtype(kind);
        event.set_sender(user);
        event.mutable_vehicle()->set_vehicleid(id);
        event.mutable_vehicle()->mutable_seat()->set_userid(user);
        event.mutable_vehicle()->mutable_seat()->set_seat(seat);
        Push(event);
        world.Run(0.1);
    }
    static Vector3 PlaceOf(const std::string& user) {
        return WorldPlayerRegistry::Get(user)->object->Position();
    }
    // Null without a ride, and also while the vehicle has no controller yet.
    static VehicleStateController* ModelOf(const std::string& user) {
        auto* driven = WorldPlayerRegistry::Get<DrivenVehicle>(user);
        return driven ? driven->controller() : nullptr;
    }

    FakeMoveInput& joystick = scene.Add<FakeMoveInput>();
    Vehicles& vehicles = scene.Add<Vehicles>();
    WorldShopController& shop = scene.Add<WorldShopController>();
};

TEST_F(VehicleTest, PassengersGoAlongAndStandBesideItWhenItIsGone) {
    Create("ann", "v", "cart");
    ASSERT_TRUE(ModelOf("ann"));
    Sit(qwpb::ET_GetOnVehicle, "bob", "v", "1");
    // The driver counts among the passengers and comes first.
    EXPECT_EQ(vehicles.Of("bob")->passengers, (std::vector<std::string>{"ann", "bob"}));
    EXPECT_NEAR(glm::distance(PlaceOf("bob"), PlaceOf("ann")), 0.33F, 0.1F);

    // Only ann is moved; bob has to follow because he sits on her vehicle.
    WorldPlayerRegistry::Get("ann")->object->SetPosition({5, 0, 6});
    world.Run(0.1);
    EXPECT_NEAR(PlaceOf("bob").z, 6, 0.3F);

    Leave("ann");
    EXPECT_FALSE(vehicles.Of("bob"));
    EXPECT_FALSE(CharacterSeat::Of("bob"));
    EXPECT_NEAR(PlaceOf("bob").y, 0, 0.05F);
    // He is left about 1 from where ann last stood, not at the place where he got on.
    EXPECT_NEAR(glm::distance(PlaceOf("bob"), Vector3(5, 0, 6)), 1, 0.3F);
    // Models may outlive the ride in the pool, so what counts is that none is left in the scene.
    for (auto* model : engine::Scenes::All<VehicleStateController>()) {
        EXPECT_FALSE(model->Object().InScene());
    }
}

TEST_F(VehicleTest, NobodyIsAskedAboutARideThatIsOver) {
    engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
    Create("ann", "v", "cart");
    Sit(qwpb::ET_GetOnVehicle, "me", "v", "1");
    vehicles.OnClickCloseVehicle();
    world.Run(0.5);
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldSystemPopup>());
    // The driver's leaving ends the ride for "me" as well, and the open question has to close with
    // it.
    Leave("ann");
    world.Run(0.5);
    EXPECT_FALSE(WorldBasePopup::FindActive<WorldSystemPopup>());
}

TEST_F(VehicleTest, WhoHasTalkedOnBoardCanStillGetOff) {
    engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
    auto offersExit = [] {
        return WorldBasePopup::FindActive<WorldExitContentsPopup>() != nullptr;
    };
    Create("me", "v", "scooter");
    EXPECT_TRUE(offersExit());
    // Closed first, so that the popup found at the end must have been offered anew. As long as
    // isOneToOne is set it stays away, and it returns once the flag goes, because the ride is
    // still on.
    WorldPopupUIController::Instance()->CloseAll();
    WorldFlags::Set(isOneToOne, true);
    world.Run(1);
    EXPECT_FALSE(offersExit());
    WorldFlags::Set(isOneToOne, false);
    world.Run(0.1);
    EXPECT_TRUE(offersExit());
}

TEST_F(VehicleTest, WhoRidesAlongLooksAheadAndTurnsWithTheVehicle) {
    auto& eye = world.Create("Eye");
    eye.Add<engine::Camera>();
    auto& camera = eye.Add<ThirdPersonCamera>();
    camera.SetCameraRotation(200, 12);
    Create("ann", "v", "cart");
    auto turn = [&](float heading) {
        WorldPlayerRegistry::Get("ann")->object->SetAngles({0, heading, 0});
        world.Run(0.1);
        return camera.rotateX();
    };
    Sit(qwpb::ET_GetOnVehicle, "me", "v", "1");
    // The camera looked to 200 before the ride. Getting on drops that, so it now shows the
    // vehicle's own heading.
    EXPECT_NEAR(turn(90), 90, 1);
    // A finger looks aside.
    camera.SetCameraRotation(120, 12);
    // The finger has left it at 120, which is 30 aside from the heading of 90. That angle is kept
    // through the turn: 100 + 30 = 130.
    EXPECT_NEAR(turn(100), 130, 1);
}

TEST_F(VehicleTest, TheUserDrivesAndHasTheVehiclesButtonsUntilHeGetsOff) {
    Create("me", "v", "scooter");
    ASSERT_TRUE(ModelOf("me"));
    // The scooter's setting brings the horn and jump flags, so they must come and go together with
    // isVehicle.
    EXPECT_TRUE(WorldFlags::Now().HasAll(isVehicle | isVehicleHorn | isVehicleJump));
    EXPECT_TRUE(UIBlockArea::Message(UIBlockSetting::UIType::Gesture));
    joystick.way = {0, 1};
    world.Run(2);
    EXPECT_GT(glm::length(PlaceOf("me")), 8);
    EXPECT_EQ(ModelOf("me")->state(), STATE::MaxSpeed);
    joystick.way = {};
    world.Run(3);
    EXPECT_EQ(ModelOf("me")->state(), STATE::Idle);

    Vector3 parked = PlaceOf("me");
    vehicles.GetOff();
    // One step lets the request go out, so that there is something to refuse.
    world.Step();
    // The server has ended the ride already.
    Refuse("10169");
    world.Run(0.1);
    // This refusal must work like a success: model, buttons and gesture block all go, and the user
    // stands on the ground just beside the parked place.
    EXPECT_FALSE(ModelOf("me"));
    EXPECT_FALSE(WorldFlags::Now().HasAny(isVehicle | isVehicleHorn | isVehicleJump));
    EXPECT_FALSE(UIBlockArea::Message(UIBlockSetting::UIType::Gesture));
    EXPECT_NEAR(glm::distance(PlaceOf("me"), parked), 0.6F, 0.1F);
    EXPECT_NEAR(PlaceOf("me").y, 0, 0.05F);
}

TEST_F(VehicleTest, WhoIsFastAnywayDoesntBoost) {
    Create("me", "v", "cart");
    ASSERT_TRUE(ModelOf("me"));
    // He now goes faster than the vehicle's top without any boost. The extra 1.3 has to be left
    // out when the state is told, or this would look like Boost.
    WorldPlayerRegistry::Local<CharacterMovementBase>()->Modify(scene, {.speed = 1.3F});
    joystick.way = {0, 1};
    world.Run(1);
    EXPECT_EQ(ModelOf("me")->state(), STATE::MaxSpeed);
}

TEST_F(VehicleTest, NothingIsPutOnSomebodyWhoseAvatarIsStillToCome) {
    auto& somebody = world.Create("Somebody").Add<QuveloLoadingContainer>();
    WorldVehicleAttachObjectSetting thing;
    thing.templateKey = "Item/Balloon";
    // With the bone left out, the place is the container's own object, which exists. Only the
    // missing avatar can then keep Show from filling the slot.
    thing.useBoneTransform = false;
    VezeZurozu::Net::PoolSlot slot;
    thing.Show(slot, somebody);
    world.Run(0.5);
    EXPECT_FALSE(slot.Get());
}

TEST_F(VehicleTest, ALargeRidersBoatLiesOnTheWaterToo) {
    auto& pond = Plate("Pond", {5, 0, 0}, {4, 1, 4}, "IgnoreRaycast");
    // The water stands at 0.5 around ann, who is at (5, 0, 0).
    pond.Add<FloatingArea>([](FloatingArea& area) { area.waterSurfaceHeight = 0.5F; });
    auto boat = engine::Make<WorldVehicleObjectSetting>();
    boat->assetKey = "Cart";
    boat->category = CATEGORY::Water;
    engine::SceneObject& ann = *WorldPlayerRegistry::Get("ann")->object;
    // The setting is filled in while the component is added, so no server event is needed. This
    // boat borrows the cart's model.
    ann.Add<DrivenVehicle>([&](DrivenVehicle& driven) { driven.setting = boat; });
    world.RunUntil([] { return ModelOf("ann") != nullptr; }, 2);
    ASSERT_TRUE(ModelOf("ann"));
    auto& model = ModelOf("ann")->Object();
    // The model's own origin becomes the point that touches the water, which makes its expected
    // height simply that of the surface.
    ModelOf("ann")->bound = {model};
    ann.SetLocalScale({2, 2, 2});
    world.Run(0.1);
    // Her scale of 2 doubles local heights, so a model lifted by a local 0.5 would end at 1. The
    // height in the world has to match.
    EXPECT_NEAR(model.Position().y, 0.5F, 0.01F);
    ann.SetLocalScale({1, 1, 1});
    world.Run(0.1);
    EXPECT_NEAR(model.LocalPosition().y, 0, 0.01F);
}

TEST_F(VehicleTest, AVehicleThatWouldStandInAWallComesBesideIt) {
    // As deep as the cart is long, with room behind.
    Plate("Wall", {0, 1, 1}, {4, 2, 0.4F});
    Create("me", "v", "Cart");
    // The user stood at 0 with the wall centred at 1 ahead of him. He is moved back by about 0.24
    // to make room for the cart, and not put on the far side.
    EXPECT_NEAR(PlaceOf("me").z, -0.24F, 0.03F);
}

TEST_F(VehicleTest, ARentalThatWasRefusedDoesNotLeadBackToItsStand) {
    engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
    auto& stand = world.Create("Stand");
    // Nearly 13 away from the user at the origin, so being led to the stand can't be mistaken for
    // staying.
    stand.SetPosition({9, 0, 9});
    auto& area = stand.Add<WorldVehicleObjectArea>([&](WorldVehicleObjectArea& added) {
        added.settings = {vehicles.SettingOf("Scooter")};
        added.enterPoints = {stand};
    });
    area.OnClick();
    world.Run(1);
    auto* popup = WorldBasePopup::FindActive<BuyVehiclePopup>();
    ASSERT_TRUE(popup);
    popup->OnConfirm();
    auto isAsked = [this] {
        auto names = server.Names();
        return std::ranges::count(names, "CreateVehicle") > 0;
    };
    ASSERT_TRUE(world.RunUntil(isAsked, 2));
    // After a refusal the stand must be forgotten. Otherwise the ride that comes next, which has
    // nothing to do with it, would start at its enter points.
    Refuse("1");
    world.Run(0.1);
    Create("me", "v", "Scooter");
    EXPECT_LT(glm::length(PlaceOf("me")), 1);
}

TEST_F(VehicleTest, APaidRideIsOwedUntilItIsThere) {
    engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
    QuveloRuntimeSettings::Active().APIHost = "https://api.test";
    QuveloAccountUser::Apply(R"({"user":{"coin":500}})");
    ShowCatalogue(world, R"({"contents":[{"id":"ticket","price":30}]})");
    Till till(world);
    auto& stand = world.Create("Stand");
    // The user at the origin has to be within reach of the stand: after the purchase Rent is only
    // called if he is still near, and otherwise he just gets a toast.
    stand.Add<engine::Collider>([](engine::Collider& reach) {
        reach.kind = engine::Collider::Kind::Sphere;
        reach.radius = 3;
    });
    auto& area = stand.Add<WorldVehiclePaidObjectArea>([&](WorldVehiclePaidObjectArea& added) {
        added.id = "ticket";
        added.settings = {vehicles.SettingOf("Scooter")};
    });
    ASSERT_TRUE(world.RunUntil([&] { return area.IsNear(); }, 2));
    auto wanted = [this] {
        auto names = server.Names();
        return std::ranges::count(names, "CreateVehicle");
    };
    // Answers the latest CreateVehicle call as unavailable, which is a lost connection and not a
    // refusal. The step lets the waiting code see it.
    auto loseRide = [this] {
        auto call = std::ranges::find_if(
            server.calls.rbegin(), server.calls.rend(),
            [](const auto& made) { return made.path == QWorld::CreateVehicle.path; });
        call->promise.Give(engine::RpcReply{{engine::RpcStatus::Unavailable, "", {}}, {}});
        world.Step();
    };
    // In the first round he pays and the ride is lost three times, which leaves the order owed. In
    // the second he asks again, and that call is left open until the vehicle comes.
    for (bool isOwed : {false, true}) {
        area.OnClick();
        world.Run(1);
        auto* popup = WorldBasePopup::FindActive<BuyVehiclePopup>();
        ASSERT_TRUE(popup);
        // LetChoose passes no cost for an owed order, so the price shows in the first round only.
        EXPECT_EQ(popup->cost->Active(), !isOwed);
        popup->OnConfirm();
        world.Run(1);
        // Each call waits for the end of the one before.
        for (int call = 0; call < (isOwed ? 1 : 3); ++call) {
            Push({});
            world.Run(6);
            EXPECT_EQ(wanted(), 1);
            if (!isOwed) loseRide();
        }
        world.Run(5);
    }
    Create("me", "v", "Scooter");
    // Two confirmations, but one payment. The order closes only now, when he is seen riding the
    // scooter.
    EXPECT_EQ(till.paid, 1);
    EXPECT_FALSE(Orders::IsOwed("ticket"));
}

TEST_F(VehicleTest, SmallDriversFallWithTheirVehicle) {
    Create("me", "v", "Scooter");
    auto& character = *WorldPlayerRegistry::Local<CharacterMovementBase>();
    // At half size the vehicle's measures shrink with him, which must not make him count as
    // standing while he is still high up.
    character.Object().SetLocalScale({0.5F, 0.5F, 0.5F});
    character.Object().SetPosition({0, 5, 0});
    world.Run(0.5);
    // At ordinary gravity half a second takes about 1.2 off the height of 5, so he must still be
    // well above the ground.
    EXPECT_GT(PlaceOf("me").y, 1);
    EXPECT_TRUE(character.IsJumpingState());
}

TEST_F(VehicleTest, WhoComesBeforeTheVehicleWaitsForIt) {
    qwpb::DivisionEvent info;
    info.set_eventtype(qwpb::ET_RoomInfo);
    qwcommonpb::Vehicle& vehicle = *info.mutable_room()->add_vehicles();
    vehicle.set_vehicleid("v");
    vehicle.set_vehicle("Cart");
    vehicle.set_headlight(true);
    // Bob is named before the driver, and carl isn't in the room yet. The seat has to be kept
    // until there is a vehicle to sit on.
    for (const auto& [seat, user] : {std::pair("2", "bob"), std::pair("owner", "carl")}) {
        qwcommonpb::VehicleSeat& taken = *vehicle.add_seats();
        taken.set_seat(seat);
        taken.set_userid(user);
    }
    Push(info);
    EXPECT_FALSE(CharacterSeat::Of("bob"));
    Come("carl", {0, 0, 9});
    EXPECT_TRUE(world.RunUntil([] { return CharacterSeat::Of("bob") != nullptr; }, 2));
    world.Run(0.1);
    // Carl came at 9, so the second seat is about 0.6 behind him.
    EXPECT_NEAR(PlaceOf("bob").z, 8.4F, 0.2F);
}

TEST_F(VehicleTest, UnknownVehiclesSeatsAndUsersChangeNothing) {
    // An unknown kind must not block the id: the same "v" works with a known kind right after.
    Create("ann", "v", "submarine");
    EXPECT_FALSE(ModelOf("ann"));
    Create("ann", "v", "Scooter");
    // Three requests that fit nothing: a seat the scooter lacks, a vehicle that isn't there, and
    // leaving a seat that bob never took.
    Sit(qwpb::ET_GetOnVehicle, "bob", "v", "17");
    Sit(qwpb::ET_GetOnVehicle, "bob", "w", "1");
    Sit(qwpb::ET_GetOffVehicle, "bob", "v", "1");
    EXPECT_FALSE(vehicles.Of("bob"));
    EXPECT_TRUE(ModelOf("ann"));
}

TEST_F(VehicleTest, LightsSwitchedWhileTheLineWasBrokenAreSeen) {
    Create("ann", "v", "scooter");
    qwpb::DivisionEvent info;
    info.set_eventtype(qwpb::ET_RoomInfo);
    qwcommonpb::Vehicle& vehicle = *info.mutable_room()->add_vehicles();
    vehicle.set_vehicleid("v");
    vehicle.set_vehicle("scooter");
    qwcommonpb::VehicleSeat& driver = *vehicle.add_seats();
    driver.set_seat("owner");
    driver.set_userid("ann");
    // An effect that is turned off stays as an inactive child of the model, so the light must be
    // found in both rounds and differ only in being active.
    auto shines = [](bool isOn) {
        auto parts = ModelOf("ann")->Object().Children();
        auto light =
            std::ranges::find(parts, "Vehicle/FX_VE_Car_HeadLight", &engine::SceneObject::name);
        return light != parts.end() && (*light)->Active() == isOn;
    };
    // The same room info comes twice with only the light changed, as after a new connection. The
    // ride that goes on has to take over the change each time.
    for (bool isOn : {true, false}) {
        vehicle.set_headlight(isOn);
        Push(info);
        EXPECT_TRUE(world.RunUntil([&] { return shines(isOn); })) << isOn;
    }
}

TEST_F(VehicleTest, WhoLosesSeatOrVehicleToAnotherStands) {
    Create("me", "v", "Scooter");
    // The driver's seat can't be taken by getting on, so "me" keeps the vehicle.
    Sit(qwpb::ET_GetOnVehicle, "bob", "v", "owner");
    EXPECT_TRUE(ModelOf("me"));
    // The id "v" now belongs to ann with another kind, which ends the first ride and clears its
    // flag.
    Create("ann", "v", "Cart");
    EXPECT_FALSE(ModelOf("me"));
    EXPECT_FALSE(WorldFlags::Is(isVehicle));
    Sit(qwpb::ET_GetOnVehicle, "me", "v", "1");
    EXPECT_TRUE(CharacterSeat::Of("me"));
    // Here the server's word counts: bob gets seat 1, and "me" has to stand up and lose the
    // vehicle's buttons.
    Sit(qwpb::ET_GetOnVehicle, "bob", "v", "1");
    EXPECT_FALSE(CharacterSeat::Of("me"));
    EXPECT_FALSE(WorldFlags::Is(isVehicle));
    EXPECT_TRUE(CharacterSeat::Of("bob"));
    // Another one comes while the first is still loading.
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_CreateVehicle);
    event.mutable_vehiclecreate()->set_vehicleid("w");
    event.mutable_vehiclecreate()->set_ownerid("me");
    for (const char* kind : {"Cart", "submarine"}) {
        event.mutable_vehiclecreate()->set_vehicle(kind);
        // Both events go into the stream with no wait between them, so the cart is still loading
        // when the unknown kind replaces it. The cart must not appear afterwards.
        server.Stream(QCommon::Enter).Push(event);
    }
    world.Run(1);
    EXPECT_FALSE(ModelOf("me"));
}

TEST_F(VehicleTest, WhoIsSlowerThanAnotherIsToldThatTheSeatIsTaken) {
    engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
    Create("ann", "v", "Cart");
    // Called as the seat's own area would on a click. The refusal stands for somebody having been
    // quicker, and the user must be told.
    vehicles.OnClickVehicleGetOnObject("v", 1);
    world.Step();
    Refuse(ServerCodes::seatTaken);
    world.Run(0.1);
    EXPECT_TRUE(WorldToast::IsActive());
}

// --- Where they are rented -------------------------------------------------------------------------

class RentalTest : public ScreenTest {};

TEST_F(RentalTest, OneIsChosenByItsPicture) {
    UseOwnContent(world);
    std::vector<BuyVehiclePopup::Vehicle> offers;
    for (const char* name : {"Scooter", "Cart"}) {
        offers.push_back(engine::Resources::Load<WorldVehicleObjectSetting>(
            std::string("world/vehicles/") + name));
    }
    // Tells a popup that hasn't answered from one that was cancelled, which gives "none".
    std::string chosen = "not yet";
    // Kept in a variable, because the routine reads its captures through this object after each
    // wait; a temporary would be gone by then.
    auto ask = [&](std::optional<QuveloContent> content) -> engine::Routine {
        auto choice = co_await BuyVehiclePopup::Choose(offers, content);
        chosen = choice ? choice->name : "none";
    };
    QuveloContent ticket;
    ticket.price = 1200;
    engine::Dispatcher::Start(ask(ticket));
    world.Run(1);
    world.Settle();
    ExpectLook("module/app/world/vehicle", "BuyVehicle");
    WorldBasePopup::FindActive<BuyVehiclePopup>()->OnCancel();
    world.Run(1);
    EXPECT_EQ(chosen, "none");

    // Without content there is nothing to pay, so the popup hides its cost, as it does at a free
    // stand.
    engine::Dispatcher::Start(ask({}));
    world.Run(1);
    auto* popup = WorldBasePopup::FindActive<BuyVehiclePopup>();
    ASSERT_TRUE(popup);
    EXPECT_FALSE(popup->cost->Active());
    // The list counts from 0, so 1 is the second offer, the cart.
    popup->list->Choose(1);
    popup->OnConfirm();
    world.Run(1);
    EXPECT_EQ(chosen, "Cart");
}

}  // namespace
}  // namespace QuveloWorld
