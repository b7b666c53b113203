#include "module/KIVRA/session/ACApp.h"

#include <gtest/gtest.h>

#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/device/Sight.h"
#include "engine/graphics/Light.h"
#include "engine/testing/TestWorld.h"
#include "engine/video/DeviceCamera.h"

namespace KIVRA {
namespace {

using engine::Screen;

engine::Routine Take(ACApp* app, Wish wish, std::optional<StickerManager*>* into) {
    *into = co_await app->LoadSticker(std::move(wish));
}

class ACAppTest : public testing::Test {
protected:
    ACAppTest() {
        // Its camera has small pictures.
        engine::Device::Now().memoryMb = 512;
        Screen::SetSize(90, 160);
        Screen::SetFrameRate(60);
        auto& light = world.Create("QuveloDefaultLight").Add<engine::Light>();
        defaultLight = light;
        world.Step();
        engine::DeviceCamera::Show(Scene());
    }
    /// Red on its left, blue on its right, green above both.
    static engine::Image Scene() {
        engine::Image scene(90, 160);
        for (int y = 0; y < 160; ++y) {
            for (int x = 0; x < 90; ++x) {
                uint8_t* pixel = &scene.pixels[size_t(y * 90 + x) * 4];
                pixel[y >= 120 ? 1 : x < 45 ? 0 : 2] = 255;
                pixel[3] = 255;
            }
        }
        return scene;
    }
    ACApp& Open() { return world.Create("KIVRA").Add<ACApp>(); }
    StickerManager* Load(ACApp& app, Wish wish) {
        std::optional<StickerManager*> loaded;
        engine::Dispatcher::Start(Take(&app, std::move(wish), &loaded));
        EXPECT_TRUE(world.RunUntil([&] {
            world.Settle();
            return loaded.has_value();
        }));
        return loaded.value_or(nullptr);
    }
    /// The strongest colour at that share of the screen: "r", "g", "b".
    static char ColorAt(const engine::Image& picture, float x, float y) {
        size_t column = size_t(x * float(picture.width));
        size_t row = size_t(y * float(picture.height));
        const uint8_t* pixel = &picture.pixels[(row * size_t(picture.width) + column) * 4];
        return "rgb"[std::max_element(pixel, pixel + 3) - pixel];
    }
    std::string Colors() {
        world.Step(0.1);
        engine::Image picture = world.Picture();
        return {ColorAt(picture, 0.2F, 0.3F), ColorAt(picture, 0.8F, 0.3F),
                ColorAt(picture, 0.5F, 0.9F)};
    }

    engine::TestWorld world;
    engine::Ref<engine::Light> defaultLight;
};

TEST_F(ACAppTest, PeopleSeeThemselvesAsInAMirrorAndOthersAsTheyAre) {
    ACApp& app = Open();
    auto* face = Load(app, {.useCamera = true, .useFaceTracking = true});
    ASSERT_TRUE(face);
    EXPECT_EQ(Colors(), "brg");
    auto* rear = Load(app, {.useCamera = true, .useRear = true, .useSlam = true});
    ASSERT_TRUE(rear);
    EXPECT_EQ(Colors(), "rbg");
    EXPECT_FALSE(face->Object().Active());
    EXPECT_EQ(Load(app, {.useCamera = true, .useFaceTracking = true}), face);

    auto* edit = Load(app, {.media = engine::Make<engine::Texture>(Scene())});
    ASSERT_TRUE(edit && edit->Replay());
    EXPECT_EQ(Colors(), "rbg");
}

TEST_F(ACAppTest, AWishWithoutASessionChangesNothing) {
    ACApp& app = Open();
    auto* face = Load(app, {.useCamera = true, .useFaceTracking = true});
    int32_t status = ACConfig::Now().AppStatus;
    EXPECT_FALSE(Load(app, {.media = "a.mp4", .useFaceTracking = true}));
    EXPECT_FALSE(Load(app, {.useCamera = true}));
    EXPECT_EQ(ACConfig::Now().AppStatus, status);
    EXPECT_TRUE(face->Object().Active());
}

TEST_F(ACAppTest, LightAndFrameRateGoBackAlsoWhenItIsOpenedAnewAtOnce) {
    Screen::SetFrameRate(45);
    world.Step();
    ACApp* app = &Open();
    world.Step();
    EXPECT_EQ(Screen::FrameRate(), 24);
    EXPECT_FALSE(defaultLight->Active());
    app->CloseKivra();
    EXPECT_TRUE(defaultLight->Active());
    app = &Open();
    world.Step();
    EXPECT_EQ(Screen::FrameRate(), 24);
    EXPECT_EQ(ACApp::Instance(), app);

    // A second one goes, and takes nothing with it.
    Open();
    world.Step();
    EXPECT_EQ(ACApp::Instance(), app);
    EXPECT_FALSE(defaultLight->Active());
    app->CloseKivra();
    world.Step();
    EXPECT_EQ(Screen::FrameRate(), 45);
    EXPECT_FALSE(ACApp::Instance());
}

TEST_F(ACAppTest, AnAnchorStandsWhereTheFaceIsSeen) {
    std::vector<std::pair<GuideType, bool>> guides;
    StickerManager::OnSetGuideType().Add(
        engine::Always(), [&](GuideType type, bool isOn) { guides.emplace_back(type, isOn); });
    auto* session = Load(Open(), {.useCamera = true, .useFaceTracking = true});
    using Guides = decltype(guides);
    guides.resize(3);
    EXPECT_EQ(
        guides,
        (Guides{{GuideType::Face, false}, {GuideType::UseSlam, false}, {GuideType::Face, true}}));

    // The camera has the screen's shape once it is drawn.
    EXPECT_FALSE(world.Picture().pixels.empty());
    engine::Sight::Faces() = {{.id = 7, .at = {0.3F, 0.6F}}};
    world.Step();
    EXPECT_EQ(session->SlamParent().ChildCount(), 0U);
    EXPECT_EQ(guides.back(), std::pair(GuideType::Face, false));

    ACConfig::Now().IsArMojiEnabled = true;
    world.Step();
    ASSERT_EQ(session->SlamParent().ChildCount(), 1U);
    EXPECT_EQ(guides.back(), std::pair(GuideType::Face, true));
    auto& anchor = session->SlamParent().Child(0);
    auto at = session->ArCamera().ToViewport(anchor.Position());
    EXPECT_NEAR(at.x, 0.7, 0.01);
    EXPECT_NEAR(at.y, 0.6, 0.01);
    EXPECT_NEAR(anchor.Forward().z, -1, 0.01);

    engine::Sight::Faces()[0].id = 8;
    world.Step();
    EXPECT_EQ(session->SlamParent().ChildCount(), 1U);
    engine::Sight::Faces().clear();
    world.Step();
    EXPECT_EQ(session->SlamParent().ChildCount(), 0U);
}

TEST_F(ACAppTest, AVideoThatCannotBePlayedIsTold) {
    int told = 0;
    StickerManager::OnCatchException().Add(engine::Always(), [&](int code) { told = code; });
    EXPECT_TRUE(Load(Open(), {.media = world.Folder() / "none.mp4"}));
    EXPECT_EQ(told, 1);
}

}  // namespace
}  // namespace KIVRA
