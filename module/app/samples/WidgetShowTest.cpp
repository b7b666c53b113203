/*
 * Draws the scene "widgets" page by page against stored pictures, and checks how a drag is shared
 * between a list and the page around it and how dialogs look on a wide screen. Each test makes its
 * own world and then calls Open, which sets the texts, loads the scene and returns the object that
 * holds the WidgetShow. Tabs and pages are found from there by name, so a tab must be named like
 * its page. After a touch or a change the world runs for a while, so that movements get their
 * frames before anything is compared.
 */
#include "module/app/samples/WidgetShow.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/assets/Resources.h"
#include "engine/device/Screen.h"
#include "engine/scene/Scenes.h"
#include "engine/testing/EveryPhone.h"
#include "engine/testing/Pictures.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Button.h"
#include "engine/video/DeviceCamera.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Common/text/Localization.h"

namespace {

using engine::Scenes;

// Answers the request for permission at once through the handler in its third value, then shows
// the camera a computed picture, so that a page with a camera looks the same on each run.
void ShowSomethingToTheCamera(engine::TestWorld& world) {
    world.shell.Answer("requestPermission", [](std::span<const engine::ShellValue> values) {
        values[2].To<std::shared_ptr<engine::ShellHandler>>()->FromShell("onPermission",
                                                                         {std::string("ALLOWED")});
        return engine::ShellValue();
    });
    engine::Image scene(720, 1280);
    for (int y = 0; y < scene.height; ++y) {
        for (int x = 0; x < scene.width; ++x) {
            uint8_t* pixel = &scene.pixels[size_t(y * scene.width + x) * 4];
            // The edge swings by 60 about row 600: at x = 0 it lies at row 600, near x = 141 at
            // about 659.
            bool isHill = y < 600 + int(60 * std::sin(float(x) / 90));
            pixel[0] = isHill ? 120 : uint8_t(150 + y / 20);
            pixel[1] = isHill ? 190 : uint8_t(190 + y / 30);
            pixel[2] = isHill ? 130 : 250;
            pixel[3] = 255;
        }
    }
    engine::DeviceCamera::Show(scene);
}

engine::SceneObject& Open(engine::TestWorld& world) {
    auto english = engine::Resources::Load<Localization::LocalizationSet>("texts/English");
    Localization::Initialize(SystemLanguage::English, {&english, 1});
    auto scene = Scenes::Load("widgets");
    // Reading takes real time, which frames of a test do not.
    world.Settle();
    EXPECT_TRUE(world.RunUntil([&scene] { return scene.Ready(); }));
    // EXPECT_TRUE only records a failure and goes on, and ASSERT_TRUE can't be used in a function
    // that returns a value, so an exception ends the test here.
    if (!scene.Get()) throw std::runtime_error("the scene can't be read");
    return Scenes::First<WidgetShow>()->Object();
}

/// Every page, upright and on its side.
TEST(WidgetShow, LooksAsItShould) {
    engine::TestWorld world;
    QuveloUserInfo& user = QuveloUserInfo::Instance();
    user.name = "Mina";
    user.statusMessage = "Out for a walk";
    user.coin = 1234567;
    ShowSomethingToTheCamera(world);
    engine::SceneObject& scene = Open(world);
    for (bool isWide : {false, true}) {
        engine::Screen::SetOrientation(isWide ? engine::Orientation::LandscapeLeft
                                              : engine::Orientation::Portrait);
        for (const auto& tab : scene.Child("Tabs")->Children()) {
            tab->Get<engine::Toggle>()->SetOn(true);
            world.Run(0.5);
            world.Settle();
            // The tab "Lists" gives Lists.png and ListsWide.png, with "End" added for a page that
            // scrolls.
            std::string name = tab->name + (isWide ? "Wide" : "");
            auto* list = scene.Child(tab->name)->Get<engine::ScrollView>();
            for (bool isEnd : {false, true}) {
                if (list) list->SetPosition({0, isEnd ? 0.0F : 1.0F});
                world.Run(0.1);
                // There is no second picture for a page without a ScrollView, or for one that
                // still reads 1 after it was sent to 0.
                if (isEnd && (!list || list->Position().y == 1)) continue;
                engine::ExpectReadable(name);
                engine::ExpectPicture(world.Picture(), "module/app/samples/pictures/" + name +
                                                           (isEnd ? "End" : "") + ".png");
            }
        }
    }
}

TEST(WidgetShow, AListMovesBeforeItsPageDoes) {
    engine::TestWorld world;
    engine::SceneObject& scene = Open(world);
    scene.Child("Tabs/Lists")->Get<engine::Toggle>()->SetOn(true);
    world.Run(0.1);
    auto& page = *scene.Child("Lists")->Get<engine::ScrollView>();
    auto& list = *scene.Child("Lists")->GetBelow<Quvelo::UI::CollectionView>();
    world.Drag({300, 1050}, {300, 1350}, 0.3);
    world.Run(2);
    EXPECT_GT(list.ScrollPosition(), 250);
    EXPECT_EQ(page.Position().y, 1);
    // However many rows there are, few cells may be active; a list that made one for each row
    // would fail here.
    EXPECT_LE(list.ActiveCells().size(), 7U);
    // What the list can't do any more, the page does.
    page.SetPosition({0, 0.9F});
    list.SetScrollPosition(0);
    world.Drag({300, 1200}, {300, 1100}, 0.3);
    world.Run(1);
    // The page began at 0.9 and so had room to move towards its top at 1.
    EXPECT_GT(page.Position().y, 0.95F);
    EXPECT_EQ(list.ScrollPosition(), 0);
}

TEST(WidgetShow, DialogsFitAScreenOnItsSide) {
    engine::TestWorld world;
    engine::SceneObject& scene = Open(world);
    engine::Screen::SetOrientation(engine::Orientation::LandscapeLeft);
    world.Run(0.2);
    auto& show = *scene.Get<WidgetShow>();
    show.ShowNotice();
    world.Run(0.5);
    engine::ExpectPicture(world.Picture(), "module/app/samples/pictures/NoticeWide.png");
    world.Back();
    world.Run(0.5);
    show.ShowTowns();
    world.Run(0.5);
    engine::ExpectPicture(world.Picture(), "module/app/samples/pictures/TownsWide.png");
}

}  // namespace
