/*
 * Checks what is drawn of the home scene and when the avatar is seen. A fixture starts the app at
 * 375 by 812, opens the home and waits until the avatar was shown; the tests then change something
 * and look at pixels, lights, visibility or the number of newly drawn frames. Faults compares the
 * screen with the same scene drawn afresh, and so leaves a wholly drawn frame behind for whoever
 * steps on.
 */
#include <gtest/gtest.h>

#include <set>

#include "engine/base/Record.h"
#include "engine/base/Slow.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Cover.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/graphics/ScreenFrame.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/QUVELO/photo/QuveloRoomRenderer.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/camera/ar/Controllers.h"
#include "module/app/room-common/AvatarContainer.h"
#include "module/app/shell/Module.h"

namespace {

/// How many pixels differ between what frames have drawn in parts and the same drawn whole.
int Faults() {
    engine::RenderTarget& screen = engine::RenderTarget::Screen();
    engine::Image parts = screen.Read();
    // The screen must have been read before this, since the second drawing goes to the same
    // target.
    engine::gpu::ScreenFrame::Now().Forget();
    {
        engine::gpu::LiveFrame frame;
        engine::Draw::Frame();
    }
    engine::Image whole = screen.Read();
    // No count of pixels is -1, so other sizes fail a comparison with 0 just as faults do.
    if (parts.pixels.size() != whole.pixels.size()) return -1;
    int faults = 0;
    // A pixel has four bytes and counts once, however many of them differ: 10 20 30 255 against 10
    // 21 31 255 adds 1.
    for (size_t i = 0; i < whole.pixels.size(); i += 4)
        faults += !std::equal(&whole.pixels[i], &whole.pixels[i] + 4, &parts.pixels[i]);
    return faults;
}

class HomePicture : public testing::Test {
protected:
    HomePicture() {
        world.shell.Answer("canPlay", true);
        engine::Screen::SetSize(375, 812);
        world.RunUntil([] {
            auto* application = QuveloApplication::Instance();
            return application && application->IsInitialized();
        });
        // The shell shows the avatar nowhere else.
        world.shell.CallModule("service.NativeProxyServiceHandler.mainContextDependency", 1);
        world.shell.CallModule("scene.NativeProxySchemeSceneHandler.open", "quvelo://home");
        world.RunUntil([] {
            // The name is tested first, so that the avatar is only asked once the home is there.
            return engine::Scenes::Active().Name() == "home" &&
                   MainAvatar::MainContext()->WasShown();
        });
    }

    engine::TestWorld world{ModuleOptions()};
};

TEST_F(HomePicture, ItIsTheSameWhetherDrawnInPartsOrWhole) {
    world.SetDraws(true);

    // The notice is made ready but turned off, so that a later step only has to show it.
    auto& canvas = world.Create("Notice");
    canvas.Add<engine::Canvas>();
    auto& words = engine::SceneObject::Create("Words", canvas);
    auto& label = words.Add<engine::Label>([](engine::Label& made) { made.text = "one"; });
    canvas.SetActive(false);

    Quvelo::QuveloContext& avatar = *MainAvatar::MainContext();
    // The order matters, as each change stays for the next ones: the text changes while the notice
    // is up, and only then does the notice go.
    const std::pair<const char*, std::function<void()>> steps[] = {
        {"it breathes", [] {}},
        {"it moves", [&] { avatar.Object().SetPosition({0.2F, 0, 0}); }},
        {"it moves on", [&] { avatar.Object().SetPosition({-0.1F, 0.1F, 0}); }},
        {"it changes clothes", [&] { avatar.Metadata.Set(QuveloPropertyFlag::Hair, "@HAR_04"); }},
        {"its room changes",
         [] { MainAvatar::MainRoomRenderer()->SetColor(engine::Color(1, 0.5F, 0.5F, 1)); }},
        {"a notice comes", [&] { canvas.SetActive(true); }},
        {"its text changes", [&] { label.text = "two"; }},
        {"it goes", [&] { canvas.SetActive(false); }},
        {"a light changes", [] { engine::Scenes::First<engine::Light>()->intensity = 0.5F; }},
        {"the screen turns", [] { engine::Screen::SetSize(812, 375); }},
    };
    for (const auto& [what, change] : steps) {
        change();
        // A change is compared at its first, fourth and seventh frame, so the ten changes make 30
        // comparisons in 90 frames.
        for (int frame = 0; frame < 3; ++frame) {
            world.Step();
            EXPECT_EQ(Faults(), 0) << what << ", frame " << frame;
            // The one above was drawn whole.
            world.Step();
            world.Step();
        }
    }
}

TEST_F(HomePicture, ItsRoomFollowsTheAvatarWithoutTheAvatarsOwnCamera) {
    auto room = [this] {
        world.Run(1);
        return MainAvatar::MainRoomRenderer()->Texture()->Read().pixels;
    };
    // All that came late has come after the shell let go.
    const auto first = room();
    EXPECT_FALSE(MainAvatar::MainCamera()->Enabled());
    // These are byte values, not colours: a picture of a single colour has at most four of them.
    EXPECT_GT(std::set(first.begin(), first.end()).size(), 10U) << "it is bare";
    MainAvatar::MainContext()->Metadata.Set(QuveloPropertyFlag::RoomFloor, "@W_WELCOME_1");
    EXPECT_NE(room(), first);
    world.shell.CallModule("service.NativeProxyServiceHandler.logout");
    EXPECT_TRUE(world.RunUntil([&] { return room() == first; }));
    EXPECT_FALSE(MainAvatar::MainCamera()->Enabled());
}

TEST_F(HomePicture, ItsLightMakesWayForThatOfTheCamera) {
    auto lights = [] { return engine::Scenes::All<engine::Light>().size(); };
    const size_t before = lights();
    {
        // The hold ends with this block; the number of lights must be the same during it and after
        // it.
        KivraAdapter::Hold camera;
        world.Step();
        EXPECT_EQ(lights(), before) << "with two, skin is pale";
    }
    EXPECT_EQ(lights(), before);
}

TEST_F(HomePicture, HasItsAvatarAfterACameraThatOpenedWhileItWasDressed) {
    Quvelo::QuveloContext& avatar = *MainAvatar::MainContext();
    avatar.Metadata.Set(QuveloPropertyFlag::Hair, "@HAR_07");
    world.Run(1);
    world.shell.CallModule("service.NativeProxyServiceHandler.logout");
    // The camera has to open while the avatar is hidden; without this wait the last check could
    // pass at once.
    ASSERT_TRUE(world.RunUntil([&] { return !avatar.IsVisible(); }));
    {
        KivraAdapter::Hold camera;
        world.Run(2);
    }
    EXPECT_TRUE(world.RunUntil([&] { return avatar.IsVisible(); }));
}

class Room : public VezeZurozu::Net::AvatarContainer {
protected:
    Kind GetKind() const override { return {}; }
};

TEST_F(HomePicture, WhoGoesIntoARoomWhileBeingDressedIsSeenThere) {
    Quvelo::QuveloContext& avatar = *MainAvatar::MainContext();
    // Slowed content keeps the avatar in the middle of its dressing long enough to bring it into
    // the room.
    engine::Slow::Set(engine::Slow::Kind::Content, 2);
    world.shell.CallModule("service.NativeProxyServiceHandler.setAccountUser",
                           R"({"user":{"userId":"zoe","isRegistered":true,"name":"Zoe"}})");
    ASSERT_TRUE(world.RunUntil([&] { return !avatar.IsVisible(); }));
    MainAvatar::ShowMainContext(false);
    auto& room = world.Create("room").Add<Room>();
    room.BindQuvelo(avatar);
    // Makes sure that the dressing was still under way when the room took the avatar, or the test
    // would miss its case.
    ASSERT_TRUE(avatar.Metadata.hasDirty());
    ASSERT_TRUE(world.RunUntil([&] { return !avatar.Metadata.hasDirty(); }));
    world.Run(0.5);
    EXPECT_TRUE(avatar.IsVisible());
}

TEST_F(HomePicture, WhileTheAvatarOnlyStandsThereEachSecondFrameDrawsIt) {
    auto pictures = [this] {
        int drawn = 0;
        // 60 frames of 1/30 second are two seconds. A frame counts as drawn when IsShown is false
        // for it.
        for (int frame = 0; frame < 60; ++frame) {
            world.Step(1 / 30.0);
            drawn += !engine::gpu::ScreenFrame::Now().IsShown();
        }
        return drawn;
    };
    engine::Screen::SetSize(750, 1624);
    world.Run(12);
    world.SetDraws(true);
    // Who blinks is drawn at once.
    EXPECT_LE(pictures(), 40);
    world.Touch({5, 5});
    // After one touch, all frames of the next two seconds must be drawn.
    EXPECT_EQ(pictures(), 60);
}

}  // namespace

ENGINE_TYPE(Room, "Room")
