/*
 * Puts a ThirdPersonCamera on a bare object and checks where it stands and looks after some
 * simulated time. Most tests begin the world, let "me" come, set the angles and then run long
 * enough for the gliding to end; a single Step instead shows what must happen at once. With the
 * angles at 0 the camera looks along +z, so it stands at negative z, usually 2.5 behind the user
 * and 1.4 above the ground. The last test leaves the camera's own motion out and checks
 * CheckVisibility.
 */
#include "engine/graphics/Model.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/world-network/lobby/LiveConfig.h"
#include "module/app/world/avatar/AvatarScale.h"
#include "module/app/world/camera/CameraView.h"
#include "module/app/world/camera/CheckVisibility.h"
#include "module/app/world/camera/FixedCameraController.h"
#include "module/app/world/camera/FrozenView.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/camera/WorldCamera.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/movement/CharacterSeat.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

using engine::Vector3;

class CameraTest : public WorldTest {
protected:
    CameraTest() {
        auto& eye = world.Create("Eye");
        eye.tag = "MainCamera";
        eye.Add<engine::Camera>();
        camera = eye.Add<ThirdPersonCamera>();
    }
    Vector3 Eye() const { return camera->Object().Position(); }

    engine::Ref<ThirdPersonCamera> camera;
};

// The wall's near face is at z -1.4, and the camera keeps 0.25 before it, at about -1.15. It gets
// there within one step, but needs a while to go back.
TEST_F(CameraTest, ItStandsBehindTheUserAndBeforeWallsAndGlidesBack) {
    Begin();
    Come("me");
    camera->SetCameraRotation(0, 0);
    world.Run(3);
    EXPECT_NEAR(Eye().z, -2.5F, 0.05F);
    auto& wall = Plate("Wall", {0, 1, -1.5F}, {4, 4, 0.2F});
    world.Step();
    EXPECT_GT(Eye().z, -1.4F);
    auto& view = world.Create("View").Add<CameraView>();
    view.passesWalls = true;
    world.Run(3);
    EXPECT_NEAR(Eye().z, -2.5F, 0.05F);
    engine::DestroyNow(view);
    // One step with the wall still there brings the camera before it again. Only then does taking
    // the wall away show the slow way back: after one more step it is still nearer than 1.6.
    world.Step();
    engine::DestroyNow(wall);
    world.Step();
    EXPECT_GT(Eye().z, -1.6F);
    world.Run(3);
    EXPECT_NEAR(Eye().z, -2.5F, 0.05F);
}

TEST_F(CameraTest, WhoStandsRightBeforeAWallSeesItNotWhatIsBehindIt) {
    Begin();
    Come("me");
    camera->SetCameraRotation(0, 0);
    Plate("Wall", {0, 1, -0.25F}, {4, 4, 0.2F});
    world.Run(1);
    EXPECT_GT(Eye().z - camera->Camera().near, -0.15F);
    // Through the eyes, too.
    camera->ChangeCameraMode(VIEW_MODE::FPS);
    // Looks straight at the wall. The eye is at about z 0, so the usual near plane of 0.3 would
    // lie behind the wall's face; next to a wall it shrinks to 0.05.
    camera->SetCameraRotation(180, 0);
    world.Run(1);
    EXPECT_GT(Eye().z - camera->Camera().near, -0.15F);
}

// The backrest is met after about 0.2 and ends at a height of 1.5, below the limit of 1.4 + 0.5,
// so it is ignored. The free-standing wall behind it still stops the camera at -1.4 + 0.25 =
// -1.15.
TEST_F(CameraTest, TheBackOfTheOwnBenchDoesNotHoldItButAWallBehindDoes) {
    UseContainer<PlainContainer, CharacterMovementController>();
    Begin();
    PlayerInfo& me = Come("me");
    auto& bench = world.Create("Bench");
    auto& place = engine::SceneObject::Create("Place", bench);
    Plate("Back", {0, 1, -0.5F}, {2, 1, 0.1F}).SetParent(&bench);
    me.object->Add<CharacterSeat>([&](CharacterSeat& seat) {
        seat.user = "me";
        seat.place = place;
    });
    camera->SetCameraRotation(0, 0);
    world.Run(3);
    EXPECT_NEAR(Eye().z, -2.5F, 0.05F);
    Plate("Wall", {0, 1, -1.5F}, {4, 4, 0.2F});
    world.Step();
    EXPECT_NEAR(Eye().z, -1.15F, 0.05F);
    // Under the same bench and at the same depth as the backrest, but 4 high. Its height alone
    // makes it a wall.
    Plate("WallOfTheBench", {0, 2, -0.5F}, {2, 4, 0.1F}).SetParent(&bench);
    world.Step();
    EXPECT_GT(Eye().z, -0.5F);
}

TEST_F(CameraTest, WhatOthersDriveIsNoWall) {
    UseContainer<PlainContainer, CharacterMovementController>();
    Begin();
    Come("me");
    PlayerInfo& ann = Come("ann");
    ann.object->SetPosition({0, 0, -1.5F});
    camera->SetCameraRotation(0, 0);
    auto& car = Plate("Car", {0, 1, -1.5F}, {2, 4, 0.2F});
    world.Step();
    EXPECT_GT(Eye().z, -1.4F);
    // The plate stays where it is and only gets a parent. Below another player's movement
    // component it no longer counts as a wall.
    car.SetParent(ann.object.Get());
    world.Run(3);
    EXPECT_NEAR(Eye().z, -2.5F, 0.05F);
}

// At 90 degrees the camera looks along +x and therefore stands at negative x. The distance comes
// from the newer view, while the height of 0.5 is still that of the older one, as the newer has
// none.
TEST_F(CameraTest, TheNewestViewCountsValueByValueAndItsEndBringsTheUsersBack) {
    Begin();
    Come("me");
    camera->SetCameraRotation(90, 0);
    world.Run(3);
    EXPECT_NEAR(Eye().x, -2.5F, 0.05F);
    auto& first = world.Create("Panel").Add<CameraView>([](CameraView& view) {
        view.distance = 1;
        view.height = 0.5F;
    });
    auto& second =
        world.Create("Button").Add<CameraView>([](CameraView& view) { view.distance = 4; });
    world.Run(3);
    EXPECT_NEAR(Eye().x, -4, 0.05F);
    EXPECT_NEAR(Eye().y, 0.5F, 0.05F);
    // Half as high as usual, and slowly towards the last distance.
    second.heightRatio = 0.5F;
    // In one second at a rate of 0.1 it covers about a tenth of the way from 4 to 14, which leads
    // to about 4.95. The ratio makes the height 1.4 * 0.5 = 0.7 and puts the older view's height
    // aside.
    second.distance = 14;
    second.smoothFollow = 0.1F;
    world.Run(1);
    EXPECT_NEAR(Eye().x, -4.8F, 0.3F);
    EXPECT_NEAR(Eye().y, 0.7F, 0.05F);
    engine::DestroyNow(second.Object());
    // The slow rate has gone with its view, so three seconds are enough to reach the first view's
    // distance of 1.
    world.Run(3);
    EXPECT_NEAR(Eye().x, -1, 0.05F);
    engine::DestroyNow(first.Object());
    world.Run(3);
    EXPECT_NEAR(Eye().x, -2.5F, 0.05F);
}

// Through the eyes the own avatar is left out of the picture, while the board stays. Going back to
// TPS restores the 40 and 20 degrees that were set before the change.
TEST_F(CameraTest, EachViewKeepsItsAnglesAndTheUserIsNotSeenFromWithin) {
    Begin();
    PlayerInfo& me = Come("me");
    auto& avatar = me.Get<PlainContainer>()->model->Add<engine::Model>();
    auto& board = world.Create("Board").Add<engine::Model>();
    auto seen = [&] {
        auto isSeen = [&](const engine::Model& model) {
            return bool(camera->Camera().layers >> model.Object().Layer() & 1);
        };
        // Plays the part of the drawing: between these two calls the layers are as the picture has
        // them. Afterwards the avatar must be back on a layer that the camera shows.
        camera->OnBeforeDraw(camera->Camera());
        std::pair now(isSeen(avatar), isSeen(board));
        camera->OnAfterDraw(camera->Camera());
        EXPECT_TRUE(isSeen(avatar));
        return now;
    };
    camera->SetCameraRotation(40, 20);
    camera->ToggleCameraMode();
    EXPECT_EQ(camera->cameraMode(), VIEW_MODE::FPS);
    world.Run(1);
    EXPECT_EQ(seen(), std::pair(false, true));
    camera->ToggleCameraMode();
    EXPECT_NEAR(camera->rotateX(), 40, 0.001F);
    EXPECT_NEAR(camera->rotateY(), 20, 0.001F);
    world.Run(1);
    EXPECT_EQ(seen(), std::pair(true, true));
    // 190 wraps to -170, and 100 is cut to the steepest look down of this mode, 80.
    camera->SetCameraRotation(190, 100);
    EXPECT_NEAR(camera->rotateX(), -170, 0.001F);
    EXPECT_NEAR(camera->rotateY(), 80, 0.001F);
}

TEST_F(CameraTest, WhatWasSeenFadesOverWhatIsSeenNow) {
    Begin();
    Come("me");
    auto red = [this] {
        engine::Image picture = world.Picture();
        // The red of the middle pixel: with four bytes each, (height / 2 * width + width / 2) * 4
        // is the same as (width * height + width) * 2.
        return picture.pixels[size_t(picture.width * picture.height + picture.width) * 2];
    };
    camera->Camera().background = {1, 0, 0, 1};
    world.Step();
    EXPECT_EQ(red(), 255);
    bool isDone = false;
    FrozenView::Show(1, [&] { isDone = true; });
    camera->Camera().background = {0, 0, 0, 1};
    world.Step();
    EXPECT_GT(red(), 230);
    // Half of the second has passed, so the red picture is half transparent over black: about 128
    // of 255.
    world.Run(0.5);
    EXPECT_NEAR(red(), 128, 15);
    EXPECT_FALSE(isDone);
    world.Run(0.5);
    EXPECT_EQ(red(), 0);
    EXPECT_TRUE(isDone);
}

// Distance and height both grow with the size: 5 and 2.8 for a size of 2, 1.25 and 0.7 for 0.5.
TEST_F(CameraTest, ItKeepsItsDistanceToLargeAndSmallOnes) {
    UseContainer<PlainContainer, AvatarScale>();
    Begin();
    auto& scale = *Come("me").Get<AvatarScale>();
    camera->SetCameraRotation(0, 0);
    for (float size : {2.0F, 0.5F}) {
        scale.ChangeScale(size);
        world.Run(3);
        EXPECT_NEAR(Eye().z, -2.5F * size, 0.05F);
        EXPECT_NEAR(Eye().y, 1.4F * size, 0.01F);
    }
    // What they ride has their size.
    auto& saddle = engine::SceneObject::Create("Saddle", scale.Object());
    auto& view = world.Create("Ride").Add<CameraView>();
    // The saddle has no scale component of its own. The size is found on the player above it, so
    // 2.5 becomes 5 here, too.
    view.target = saddle;
    scale.ChangeScale(2);
    world.Run(3);
    EXPECT_NEAR(Eye().z, -5, 0.05F);
    engine::DestroyNow(view);
    scale.ChangeScale(0.5F);
    // Zoom counts in the user's own size: 2.5 - 9 / 0.5 is far below the least value, 0.401 / 0.5
    // = 0.802. Times 0.5 that is 0.401, just beyond the 0.4 from which the avatar is hidden.
    world.Run(1);
    // However small, it doesn't get into the head.
    camera->Zoom(-9);
    world.Run(3);
    EXPECT_NEAR(Eye().z, -0.401F, 0.01F);
}

// The first Zoom must be dropped, or the gesture would be seen from 1.5. Once a view shows the
// user from outside, zooming counts although the user's own mode is still FPS, and 2.5 + 1 gives
// 3.5.
TEST_F(CameraTest, APinchThroughTheEyesDoesNotCountForGestures) {
    Begin();
    Come("me");
    camera->ChangeCameraMode(VIEW_MODE::FPS);
    camera->SetCameraRotation(0, 0);
    camera->Zoom(-1);
    world.Create("Gesture").Add<CameraView>([](CameraView& view) { view.mode = VIEW_MODE::TPS; });
    world.Run(3);
    EXPECT_NEAR(Eye().z, -2.5F, 0.05F);
    camera->Zoom(1);
    world.Run(3);
    EXPECT_NEAR(Eye().z, -3.5F, 0.05F);
}

// For a listed user the look down may reach 90 instead of 80, and 2.5 + 200 is cut to 100. Seen
// from right above, the eye is then at about 101.4, the height of the pivot included.
TEST_F(CameraTest, ReviewersSeeMapsFromRightAboveAndFarOff) {
    QuveloRuntimeSettings::Active().worldAPIHost = "real";
    scene.Add<WorldCamera>();
    LiveConfig config;
    config.Load("real", R"({"name": "n", "rvs": ["me"]})");
    config.Save("real");
    ServiceLayer::Now().userId = [] { return std::string("me"); };
    Begin();
    Come("me");
    camera->SetCameraRotation(0, 120);
    EXPECT_EQ(camera->rotateY(), 90);
    camera->Zoom(200);
    world.Run(5);
    EXPECT_NEAR(Eye().y, 100, 2);
}

// The character's 30 degrees and the map's 60 make 90. The distance is measured from the pivot at
// 1.4 and compared in tenths: 50 while the map holds it, 25 for the user's own.
TEST_F(CameraTest, MapsHoldItAndLetItGo) {
    auto& map = world.Create("Cut scene").Add<FixedCameraController>();
    Begin();
    PlayerInfo& me = Come("me");
    camera->SetCameraRotation(0, 0);
    me.object->SetAngles({0, 30, 0});
    map.fixZoomValue = 5;
    map.xAngle = ROTATE_MODE::TARGET;
    map.xAngleValue = 60;
    map.yAngle = ROTATE_MODE::VALUE;
    map.yAngleValue = 100;
    auto seen = [&](bool zoom, bool turn) {
        map.Enable(zoom, turn);
        world.Run(4);
        Vector3 eye = Eye() - Vector3(0, 1.4F, 0);
        return std::pair(std::round(glm::length(eye) * 10),
                         std::round(camera->Object().Angles().y));
    };
    EXPECT_EQ(seen(true, false), std::pair(50.0F, 0.0F));
    EXPECT_EQ(seen(false, true), std::pair(25.0F, 90.0F));
    // "Ahead" is where one looks, and nobody looks back between the own legs.
    EXPECT_NEAR(engine::ToAngles(camera->GetCameraDirection()).y, 90, 0.01F);
    // The map asks for 100, but the limit of the mode holds for maps as well.
    EXPECT_NEAR(camera->Object().Angles().x, 80, 1);
    // Letting go of both must bring back the user's own distance and turn, which the map never
    // wrote over.
    EXPECT_EQ(seen(false, false), std::pair(25.0F, 0.0F));
}

// The view names neither a target nor a mode: riding takes the user as the target and forces FPS.
// At first the camera has exactly the tilt of 20 and the heading of 50 of the one who is carried.
TEST_F(CameraTest, WhoIsCarriedTurnsAndTiltsWithTheRide) {
    Begin();
    PlayerInfo& me = Come("me");
    auto& ride = world.Create("Ride").Add<CameraView>([](CameraView& view) { view.rides = true; });
    me.object->SetAngles({20, 50, 0});
    world.Run(1);
    EXPECT_EQ(camera->viewMode(), VIEW_MODE::FPS);
    EXPECT_NEAR(camera->Object().Angles().x, 20, 0.1F);
    EXPECT_NEAR(camera->Object().Angles().y, 50, 0.1F);
    // Turning by 30 counts from where the ride began and is added to the carrier's heading, so it
    // ends near 80.
    camera->SetCameraRotation(camera->rotateX() + 30, camera->rotateY());
    world.Run(2);
    EXPECT_GT(camera->Object().Angles().y, 75);
    engine::DestroyNow(ride.Object());
    EXPECT_EQ(camera->viewMode(), VIEW_MODE::TPS);
}

// The wheel turns the seated user by 40 degrees, and the camera rides on the user. Were the turn
// counted a second time, it would end near 80.
TEST_F(CameraTest, WhoRidesOnWhatTurnsIsTurnedOnce) {
    UseContainer<PlainContainer, CharacterMovementController>();
    scene.Add<WorldCamera>();
    Begin();
    PlayerInfo& me = Come("me");
    auto& wheel = world.Create("Wheel");
    me.object->Add<CharacterSeat>([&](CharacterSeat& seat) {
        seat.user = "me";
        seat.place = wheel;
    });
    me.object->Add<CameraView>([](CameraView& view) { view.rides = true; });
    world.Run(1);
    for (int degrees = 1; degrees <= 40; ++degrees) {
        wheel.SetAngles({0, float(degrees), 0});
        world.Step();
    }
    world.Run(1);
    EXPECT_NEAR(camera->Object().Angles().y, 40, 1);
}

TEST_F(CameraTest, TheFirstStepLeadsItFromWhereItIsToItsUsualPlace) {
    UseContainer<PlainContainer, CharacterMovementController>();
    auto& joystick = scene.Add<FakeMoveInput>();
    scene.Add<WorldCamera>();
    Begin();
    PlayerInfo& me = Come("me");
    // Measured from the pivot, as the user walks on meanwhile.
    auto away = [&] { return glm::distance(Eye(), me.object->Position() + Vector3(0, 1.4F, 0)); };
    // One sees oneself first.
    EXPECT_NEAR(Eye().z, 2.5F, 0.1F);
    camera->Zoom(3);
    world.Run(3);
    EXPECT_NEAR(away(), 5.5F, 0.1F);
    joystick.way = {0, 0.02F};
    world.Step();
    world.Step();
    EXPECT_NEAR(away(), 5.5F, 0.3F);
    world.Run(5);
    EXPECT_NEAR(away(), 2.5F, 0.1F);
}

// Looked at five times on the way and not just at the end, since a swing that comes back would
// otherwise go unnoticed.
TEST_F(CameraTest, TheFirstStepBelowAMapsCameraLeavesItWhereItIs) {
    UseContainer<PlainContainer, CharacterMovementController>();
    auto& joystick = scene.Add<FakeMoveInput>();
    scene.Add<WorldCamera>();
    auto& map = world.Create("From above").Add<FixedCameraController>();
    Begin();
    Come("me");
    map.yAngle = ROTATE_MODE::VALUE;
    map.yAngleValue = 70;
    map.Enable(false, true);
    world.Run(3);
    joystick.way = {0, 0.02F};
    for (int i = 0; i < 5; ++i) {
        world.Run(0.2);
        EXPECT_NEAR(camera->Object().Angles().x, 70, 1);
    }
}

// Two drags of 50 make 30 degrees, though the second comes in the same frame as the release. The
// remainder is needed because the angle wraps at 180, near which it may start.
TEST_F(CameraTest, ADragTurnsItToItsEndHoweverFewFramesItHas) {
    auto& touches = world.Create("Touches").Add<VezeZurozu::Net::TouchArea>();
    UseContainer<PlainContainer, CharacterMovementController>();
    scene.Add<WorldCamera>();
    Begin();
    Come("me");
    float before = camera->rotateX();
    engine::PointerEvent event;
    touches.OnPress(event);
    for (int frame = 0; frame < 2; ++frame) {
        event.moved.by = {50, 0};
        event.position.at += event.moved.by;
        touches.OnDrag(event);
        if (frame == 1) touches.OnRelease(event);
        world.Step();
    }
    world.Step();
    EXPECT_NEAR(std::remainder(camera->rotateX() - before, 360), 30, 0.01);
    // While the shake is there, a drag doesn't turn the camera. The values can be compared
    // exactly, as the jolts aren't part of rotateX.
    camera->Object().Add<CameraShake>();
    before = camera->rotateX();
    touches.OnPress(event);
    touches.OnDrag(event);
    world.Step();
    EXPECT_EQ(camera->rotateX(), before);
}

// The mode is changed before the user is there, so there is no heading to take yet. Coming must
// align the view with the character, not with its face as in TPS.
TEST_F(CameraTest, ThroughTheEyesOneLooksAheadAtFirst) {
    auto view = engine::Make<VezeZurozu::Net::StringVariable>();
    scene.Add<WorldCamera>().viewMode = view;
    Begin();
    EXPECT_EQ(view->value(), "TPS");
    camera->ChangeCameraMode(VIEW_MODE::FPS);
    PlayerInfo& me = Come("me");
    EXPECT_NEAR(camera->rotateX(), me.object->Angles().y, 0.01F);
    EXPECT_EQ(view->value(), "FPS");
}

TEST_F(CameraTest, ARoomThatWasLeftForAMomentLearnsTheViewAgain) {
    scene.Add<WorldCamera>();
    Begin();
    Come("me");
    camera->ChangeCameraMode(VIEW_MODE::FPS);
    world.Step();
    EXPECT_EQ(server.Last(QWorld::QuveloView).view(), qwcommonpb::FirstView);
    // Taking the names here leaves out those sent so far, so that the count below is that of the
    // second coming alone.
    server.Names();
    Come("me");
    EXPECT_EQ(std::ranges::count(server.Names(), "QuveloView"), 1);
    EXPECT_EQ(server.Last(QWorld::QuveloView).view(), qwcommonpb::FirstView);
}

TEST_F(CameraTest, APictureShowsWhatIsInItsMiddleAndNotHidden) {
    auto& eye = camera->Object();
    // Otherwise the camera would move away from where the test puts it.
    camera->SetEnabled(false);
    eye.SetPosition({0, 1, 0});
    eye.SetAngles({0, 0, 0});
    auto& statue = *Plate("Statue", {0, 1, 5}, {1, 1, 1}).Get<engine::Collider>();
    auto isSeen = [&](CheckVisibility::Look look = {}) {
        return CheckVisibility::ComplexRaycast(eye.Position(), &statue, look);
    };
    EXPECT_TRUE(isSeen());
    // The statue's front is 4.5 away, beyond this range. Without steps no point is looked at, and
    // the last mask leaves out the statue's own layer.
    EXPECT_FALSE(isSeen({.range = 3}));
    EXPECT_FALSE(isSeen({.steps = 0}));
    EXPECT_FALSE(isSeen({.layerMask = engine::Layer::Mask({"Character"})}));
    auto& wall = Plate("Wall", {0, 1, 3}, {3, 3, 0.1F});
    EXPECT_FALSE(isSeen());
    engine::DestroyNow(wall);
    // To the side it is still within the whole picture, but not within the middle tenth.
    statue.Object().SetPosition({1.5F, 1, 5});
    EXPECT_TRUE(isSeen());
    EXPECT_FALSE(isSeen({.viewPortWidth = 0.1F}));
    statue.Object().SetPosition({0, 1, -5});
    EXPECT_FALSE(isSeen());
    EXPECT_FALSE(CheckVisibility::ComplexRaycast({}, nullptr, {}));
}

}  // namespace
}  // namespace QuveloWorld
