/*
 * Opens the camera framework in a test world, loads sessions by wish and checks what can be seen
 * and what is left after closing. The fixture supplies the world, the default light and the
 * shortcuts for opening and loading; faces and camera pictures are put in by hand. Most checks
 * compare places or colours in the drawn picture, and the others follow status, lights, frame rate
 * and events.
 */
#include "module/KIVRA/session/ACApp.h"

#include "engine/device/Sight.h"
#include "module/KIVRA/session/SessionTest.h"

namespace KIVRA {
namespace {

using engine::Screen;
using ACAppTest = SessionTest;

// The first two letters change places between front and rear camera, which shows the mirror. An
// edited picture keeps the order of the rear one.
TEST_F(ACAppTest, PeopleSeeThemselvesAsInAMirrorAndOthersAsTheyAre) {
    ACApp& app = Open();
    auto* face = Load(app, {.useCamera = true, .useFaceTracking = true});
    ASSERT_TRUE(face);
    EXPECT_EQ(Colors(), "brg");
    auto* rear = Load(app, {.useCamera = true, .useRear = true, .useSlam = true});
    ASSERT_TRUE(rear);
    EXPECT_EQ(Colors(), "rbg");
    EXPECT_FALSE(face->Object().Active());
    // The same pointer comes back, so the session was kept while another was in use and not built
    // again.
    EXPECT_EQ(Load(app, {.useCamera = true, .useFaceTracking = true}), face);

    auto* edit = Load(app, {.media = engine::Make<engine::Texture>(Scene())});
    ASSERT_TRUE(edit && edit->Replay());
    EXPECT_EQ(Colors(), "rbg");
}

TEST_F(ACAppTest, PhotosMayBeAsLongAsAConversation) {
    auto* edit = Load(Open(), {.media = engine::Make<engine::Texture>(20, 800)});
    ASSERT_TRUE(edit && edit->Replay());
    world.Step();
    engine::Vector2 size = edit->ArCameraBg().GetTargetDimension();
    // 800 / 20 = 40: the background keeps the shape of even a very long picture.
    EXPECT_NEAR(size.y / size.x, 40, 1);
}

TEST_F(ACAppTest, AWishWithoutASessionChangesNothing) {
    ACApp& app = Open();
    auto* face = Load(app, {.useCamera = true, .useFaceTracking = true});
    int32_t status = ACConfig::Now().AppStatus;
    // Neither a file with face tracking nor a camera without any tracking has a session, so status
    // and the running session must stay.
    EXPECT_FALSE(Load(app, {.media = "a.mp4", .useFaceTracking = true}));
    EXPECT_FALSE(Load(app, {.useCamera = true}));
    EXPECT_EQ(ACConfig::Now().AppStatus, status);
    EXPECT_TRUE(face->Object().Active());
}

TEST_F(ACAppTest, AllIsAsBeforeAlsoWhenItIsOpenedAnewAtOnce) {
    Screen::SetFrameRate(45);
    // A new frame rate holds only from the next frame on, so without this step 45 wouldn't be what
    // the framework finds and saves.
    world.Step();
    ACApp* app = &Open();
    world.Step();
    EXPECT_EQ(Screen::FrameRate(), 24);
    EXPECT_FALSE(defaultLight->Active());
    const engine::Color ambient = engine::Light::Ambient();
    // A change made while the framework is open must not survive it; closing brings back the
    // colour from before.
    engine::Light::SetAmbient({1, 0, 0, 1});
    ACConfig::Now().IsArMojiEnabled = true;
    app->CloseKivra();
    EXPECT_FALSE(ACConfig::Now().IsArMojiEnabled);
    EXPECT_TRUE(defaultLight->Active());
    EXPECT_EQ(engine::Light::Ambient(), ambient);
    // No step lies between closing and opening, so the screen still reports 24 here. The 45 at the
    // end proves that this wasn't saved as the former rate.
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
    // Keeps only the first three calls for the comparison; later ones are added behind them.
    guides.resize(3);
    EXPECT_EQ(
        guides,
        (Guides{{GuideType::Face, false}, {GuideType::UseSlam, false}, {GuideType::Face, true}}));

    // The camera has the screen's shape once it is drawn.
    EXPECT_FALSE(world.Picture().pixels.empty());
    engine::Sight::Faces() = {{.id = 7, .at = {0.3F, 0.6F}}};
    world.Step();
    EXPECT_EQ(session->SlamParent().ChildCount(), 0U);
    // A face in sight switches its guide off, but no anchor stands until IsArMojiEnabled is set.
    EXPECT_EQ(guides.back(), std::pair(GuideType::Face, false));

    ACConfig::Now().IsArMojiEnabled = true;
    world.Step();
    ASSERT_EQ(session->SlamParent().ChildCount(), 1U);
    EXPECT_EQ(guides.back(), std::pair(GuideType::Face, true));
    auto& anchor = session->SlamParent().Child(0);
    // In the mirror 0.3 becomes 0.7, which is 0.2 from the middle. The greater distance shrinks
    // that to 0.2 / 1.09 = 0.183, so x is about 0.683.
    auto at = session->ArCamera().ToViewport(anchor.Position());
    // Farther away than it seems, and so nearer to the middle.
    EXPECT_NEAR(at.x, 0.5 + 0.2 / 1.09, 0.01);
    EXPECT_NEAR(at.y, 0.6, 0.01);
    // The anchor looks towards the camera, so the two directions are opposite and their product is
    // -1.
    EXPECT_NEAR(glm::dot(anchor.Forward(), session->ArCamera().Object().Forward()), -1, 0.01);

    // In a mirror the left eye is the right one.
    engine::Sight::Faces()[0].shapes = {{"eyeBlink_L", 1}, {"jawOpen", 0.5F}};
    float winks = 0;
    float opens = 0;
    ARFaceAttacherInterface::FaceUpdated().Add(engine::Always(), [&](const auto& expression) {
        winks = expression[7];
        opens = expression[17];
    });
    world.Step();
    // Shapes come from 0 to 1 and are passed on as percentages: 1 becomes 100 and 0.5 becomes 50.
    EXPECT_EQ(winks, 100);
    EXPECT_EQ(opens, 50);

    // What a face wears is there again with the next one.
    const auto faces = engine::Sight::Faces();
    engine::Sight::Faces().clear();
    world.Step();
    EXPECT_FALSE(anchor.Active());
    engine::Sight::Faces() = faces;
    // Another id makes it a different face, yet the hidden anchor is used again: the count below
    // stays 1.
    engine::Sight::Faces()[0].id = 8;
    world.Step();
    EXPECT_TRUE(anchor.Active());
    EXPECT_EQ(session->SlamParent().ChildCount(), 1U);
}

TEST_F(ACAppTest, WhenTheScreenTurnsItsPictureAndWhatStandsInItFit) {
    auto* session = Load(Open(), {.useCamera = true, .useFaceTracking = true});
    ACConfig::Now().IsArMojiEnabled = true;
    engine::Sight::Faces() = {{.at = {0.3F, 0.6F}}};
    engine::Image wide(160, 90);
    for (size_t i = 0; i < wide.pixels.size(); i += 4) {
        // Columns 0 to 39 of 160 are red and the rest blue, so the border lies at a quarter of the
        // width.
        wide.pixels[i + (i / 4 % 160 < 40 ? 0 : 2)] = 255;
        wide.pixels[i + 3] = 255;
    }
    // Both ways of holding the phone sideways must give the same picture and the same place for
    // the anchor.
    for (auto held : {engine::Orientation::LandscapeLeft, engine::Orientation::LandscapeRight}) {
        Screen::SetOrientation(held);
        engine::DeviceCamera::Show(wide);
        world.Run(0.1);
        engine::Image seen = world.Picture();
        EXPECT_EQ(seen.width, 160);
        // In a mirror, and whole.
        EXPECT_EQ(ColorAt(seen, 0.7F, 0.1F), 'b');
        // Mirrored, the border moves from 0.25 to 0.75, between the two places checked. A picture
        // cut off at its sides would have it elsewhere.
        EXPECT_EQ(ColorAt(seen, 0.8F, 0.1F), 'r');
        world.Step();
        ASSERT_EQ(session->SlamParent().ChildCount(), 1U);
        auto at = session->ArCamera().ToViewport(session->SlamParent().Child(0).Position());
        EXPECT_NEAR(at.x, 0.5 + 0.2 / 1.09, 0.01);
        // The height is drawn to the middle like the width: 0.1 / 1.09 = 0.092, so y is about
        // 0.592.
        EXPECT_NEAR(at.y, 0.5 + 0.1 / 1.09, 0.01);
    }
}

TEST_F(ACAppTest, AVideoThatCannotBePlayedIsTold) {
    int told = 0;
    StickerManager::OnCatchException().Add(engine::Always(), [&](int code) { told = code; });
    // The session is still handed out; the failure is told only through the event.
    EXPECT_TRUE(Load(Open(), {.media = world.Folder() / "none.mp4"}));
    world.Step();
    EXPECT_EQ(told, 1);
}

}  // namespace
}  // namespace KIVRA
