#include "module/app/world/camera/CameraView.h"
#include "module/app/world/camera/FrozenView.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/camera/WorldCamera.h"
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

TEST_F(CameraTest, ItStandsBehindTheUserAndBeforeWallsAndGlidesBack) {
    Begin();
    Come("me");
    camera->SetCameraRotation(0, 0);
    world.Run(3);
    EXPECT_NEAR(Eye().z, -2.5F, 0.05F);
    auto& wall = Plate("Wall", {0, 1, -1.5F}, {4, 4, 0.2F});
    world.Step();
    EXPECT_GT(Eye().z, -1.4F);
    engine::DestroyNow(wall);
    world.Step();
    EXPECT_GT(Eye().z, -1.6F);
    world.Run(3);
    EXPECT_NEAR(Eye().z, -2.5F, 0.05F);
}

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
    engine::DestroyNow(second.Object());
    world.Run(3);
    EXPECT_NEAR(Eye().x, -1, 0.05F);
    engine::DestroyNow(first.Object());
    world.Run(3);
    EXPECT_NEAR(Eye().x, -2.5F, 0.05F);
}

TEST_F(CameraTest, EachViewKeepsItsAnglesAndTheUserIsNotSeenFromWithin) {
    Begin();
    Come("me");
    camera->SetCameraRotation(40, 20);
    camera->ToggleCameraMode();
    EXPECT_EQ(camera->cameraMode(), VIEW_MODE::FPS);
    world.Run(1);
    EXPECT_EQ(camera->Camera().layers & 1, 0);
    camera->ToggleCameraMode();
    EXPECT_NEAR(camera->rotateX(), 40, 0.001F);
    EXPECT_NEAR(camera->rotateY(), 20, 0.001F);
    world.Run(1);
    EXPECT_EQ(camera->Camera().layers & 1, 1);
    camera->SetCameraRotation(190, 100);
    EXPECT_NEAR(camera->rotateX(), -170, 0.001F);
    EXPECT_NEAR(camera->rotateY(), 80, 0.001F);
}

TEST_F(CameraTest, WhatWasSeenFadesOverWhatIsSeenNow) {
    Begin();
    Come("me");
    auto red = [this] {
        engine::Image picture = world.Picture();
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
    world.Run(0.5);
    EXPECT_NEAR(red(), 128, 15);
    EXPECT_FALSE(isDone);
    world.Run(0.5);
    EXPECT_EQ(red(), 0);
    EXPECT_TRUE(isDone);
}

}  // namespace
}  // namespace QuveloWorld
