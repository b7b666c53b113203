/*
 * Checks the gesture arithmetic of the content transforms, and beside it a title that runs through
 * and a sticker that plays frames. The scene tests build a small world, call the components in the
 * order a gesture would, start before change, and read back place, size or lens. Screen sizes are
 * fixed where pixels matter, so that the expected numbers can be worked out by hand.
 */
#include "module/app/media-editor/decoration/ContentTransforms.h"

#include <gtest/gtest.h>

#include "engine/device/Haptics.h"
#include "engine/device/Screen.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Picture.h"
#include "module/app/media-editor/decoration/MarqueeView.h"
#include "module/app/media-editor/decoration/SubtitleInfo.h"
#include "module/app/media-editor/decoration/UVAnimationRenderer.h"

namespace {

using engine::SceneObject;
using engine::Vector2;
using engine::Vector3;

/// Left half clear, right half red.
engine::Shared<engine::Texture> HalfClear(int side) {
    engine::Image image(side, side);
    for (int y = 0; y < side; ++y) {
        for (int x = side / 2; x < side; ++x) {
            uint8_t* pixel = &image.pixels[size_t(y * side + x) * 4];
            // Only red and opacity are written, and TakenAt looks at the opacity alone.
            pixel[0] = pixel[3] = 255;
        }
    }
    return engine::Make<engine::Texture>(std::move(image));
}

TEST(SnappedAngle, SlowTurnsAddUpAndEndOnQuarterTurns) {
    struct {
        float present;
        float step;
        float shown;
    } const cases[] = {
        {80, 8.5F, 90}, {80, 7.9F, 87.9F}, {0, -1.5F, 0}, {40, 5, 45}, {170, 9, 180}};
    for (const auto& each : cases) {
        // A fresh angle starts at 0 and so takes over the present one first. 80 + 8.5 is 1.5 short
        // of 90 and snaps; 80 + 7.9 is 2.1 short and doesn't; 170 + 9 snaps up to 180.
        EXPECT_FLOAT_EQ(SnappedAngle().Turn(each.present, each.step), each.shown);
    }
    SnappedAngle slow;
    float shown = 0;
    // The shown angle is fed back as the present one, as the scene does. If the steps were added
    // to it, it would stay at 0.
    for (int i = 0; i < 60; ++i) shown = slow.Turn(shown, 1);
    EXPECT_FLOAT_EQ(shown, 60);
}

TEST(Content2DTransform, AStickerFollowsTheFingerAndKeepsALeastSize) {
    engine::TestWorld world;
    engine::Screen::SetSize(1080, 1920);
    world.Step();
    // Grants a permission as soon as it is asked for, through the handler that comes as the third
    // value.
    world.shell.Answer("me.quvelo.plugins.permission.NativePermission.requestPermission",
                       [](std::span<const engine::ShellValue> values) {
                           values[2].To<std::shared_ptr<engine::ShellHandler>>()->FromShell(
                               "onPermission", {"ALLOWED"});
                           return engine::ShellValue();
                       });
    int pulses = 0;
    engine::Haptics::Played().Add(engine::Always(), [&](engine::Haptic) { ++pulses; });
    auto& object = world.Create("Sticker");
    auto& picture = object.Add<engine::Picture>();
    picture.texture = HalfClear(400);
    // The natural size of a texture 400 wide on this screen, 400 * 0.936, so that growth begins at
    // 1.
    picture.Rect().SetSize({374.4F, 374.4F});
    auto& sticker = object.Add<Content2DTransform>();
    EXPECT_NEAR(sticker.Growth(), 1, 0.001);

    // The first point lies at a share of 0.23, in the clear half, the next at 0.77, in the red
    // one. Two fingers don't care about clear spots, and -300 is beside the picture, where
    // touching still counts.
    EXPECT_FALSE(sticker.TakenAt({-100, 0}, 1));
    EXPECT_EQ(sticker.TakenAt({100, 0}, 1), &sticker);
    EXPECT_EQ(sticker.TakenAt({-100, 0}, 2), &sticker);
    EXPECT_EQ(sticker.TakenAt({-300, 0}, 1), &sticker);

    object.SetLocalPosition({40, 0, 0});
    sticker.SetLocalScale(2);
    sticker.InitTouch({});
    // From 40 and with a scale of 2 the places are 30, 4, 0, -20 and 0. The middle is entered at 4
    // and again at the last 0, which makes two pulses; the step from 4 to 0 makes none.
    for (float way : {-5.0F, -18.0F, -20.0F, -30.0F, -20.0F}) sticker.OnPanGesture({way, 0});
    EXPECT_EQ(object.LocalPosition(), Vector3(0, 0, 0));
    world.Run(0.1);
    EXPECT_EQ(pulses, 2);

    sticker.InitScale();
    sticker.OnScaleGesture(0.1F);
    EXPECT_NEAR(picture.Rect().Width(), 374.4F * 0.3F, 0.1);

    // From here on the object counts as text, so the pinch changes the font size and stops at 64.
    object.Add<SubtitleInfo>();
    sticker.InitScale();
    sticker.OnScaleGesture(0.1F);
    EXPECT_EQ(object.Get<SubtitleInfo>()->FontSize, 64);
}

TEST(Content3DTransform, StaysWhereItCanBeSeen) {
    engine::TestWorld world;
    for (float way : {1.0F, -1.0F}) {
        auto& camera = world.Create("Camera").Add<engine::Camera>();
        camera.near = 0.3F;
        // Turned by 180, the camera's right side points along negative x, and the depth is counted
        // along negative z.
        camera.Object().SetLocalAngles({0, way > 0 ? 0.0F : 180.0F, 0});
        auto& object = world.Create("Avatar");
        auto& avatar = object.Add<Content3DTransform>();
        avatar.ViewCamera = camera;
        object.SetPosition({0, 0, 2 * way});
        avatar.InitScale();
        // All three scales start from the 2 that InitScale kept, not from each other: 2 / 2 = 1,
        // then 2 / 100 is raised to 0.35, and 2 / 0.01 is cut to 7.
        avatar.OnScaleGesture(2);
        EXPECT_NEAR(object.Position().z, way, 1e-4);
        avatar.OnScaleGesture(100);
        EXPECT_NEAR(object.Position().z, 0.35 * way, 1e-4);
        avatar.OnScaleGesture(0.01F);
        EXPECT_NEAR(object.Position().z, 7 * way, 1e-4);
    }
}

TEST(ContentBoothTransform, MovesTheBoothsCameraAgainstTheFinger) {
    engine::TestWorld world;
    engine::Screen::SetSize(400, 800);
    world.Step();
    auto& camera = world.Create("Camera").Add<engine::Camera>();
    camera.target = engine::RenderTarget::Borrow(400, 800);
    auto& avatar = world.Create("Avatar").Add<ContentBoothTransform>();
    avatar.ViewCamera = camera;
    // A point in the middle of the view. The pan covers a quarter of the width and a quarter of
    // the height, so it should be seen at 0.75 both ways.
    Vector3 point = camera.FromViewport({0.5F, 0.5F, 2});
    avatar.InitTouch({});
    avatar.OnPanGesture({100, 200});
    Vector3 seen = camera.ToViewport(point);
    EXPECT_NEAR(seen.x, 0.75, 1e-3);
    EXPECT_NEAR(seen.y, 0.75, 1e-3);

    // The user has made the picture smaller than its frame: the avatar stays below the finger.
    auto& picture = world.Create("Picture").Add<engine::Picture>();
    picture.Rect().SetSize({400, 800});
    picture.Object().SetLocalScale({0.5F, 0.5F, 1});
    avatar.picture = picture.Rect();
    avatar.SetLocalScale(2);
    avatar.InitTouch({});
    // The picture is 800 * 0.5 = 400 high, so y moves by 50 * 2 / 400 = 0.25, and x by 25 * 2 /
    // 400 / 0.5, also 0.25. Both undo the first pan.
    avatar.OnPanGesture({-25, -50});
    seen = camera.ToViewport(point);
    EXPECT_NEAR(seen.x, 0.5, 1e-3);
    EXPECT_NEAR(seen.y, 0.5, 1e-3);

    camera.angle = 60;
    avatar.InitScale();
    avatar.OnScaleGesture(2);
    EXPECT_NEAR(std::tan(glm::radians(camera.angle) / 2), std::tan(glm::radians(30.0)) / 2, 1e-4);
}

TEST(MarqueeView, OnlyALongTitleRunsThrough) {
    engine::TestWorld world;
    auto& canvas = world.Create("Canvas").Add<engine::Canvas>().Object();
    auto& box = SceneObject::Create("Box", canvas);
    engine::UiRect::Of(box).SetSize({100, 40});
    auto& cell = SceneObject::Create("Cell", box).Add<ButtonCellView>();
    cell.label = SceneObject::Create("Letter", cell.Object()).Add<engine::Label>();
    auto& list = SceneObject::Create("List", box);
    engine::UiRect::Of(list).SetSize({100, 40});
    list.Add<engine::ScrollView>();
    auto& letters = list.Add<Quvelo::UI::CollectionView>([](auto& made) {
        made.scrollDirection = Quvelo::UI::CollectionView::ScrollDirectionEnum::Horizontal;
    });
    auto& label = SceneObject::Create("Title", box).Add<engine::Label>();
    label.Rect().SetSize({100, 40});
    auto& title = label.Object().Add<MarqueeView>([&](MarqueeView& made) {
        made.collectionView = letters;
        made.cellTemplate = cell;
    });
    // Short enough for the box, so the label shows it by itself and the list stays off.
    title.SetTitle("Ah");
    title.SetVisible(true);
    EXPECT_FALSE(list.Active());
    EXPECT_EQ(label.color.a, 1);
    title.SetTitle("Dancing in the dark, slowly");
    // The long title runs in the list instead, while the label turns clear but stays where it is.
    world.Run(1);
    EXPECT_EQ(label.color.a, 0);
    EXPECT_NEAR(letters.ScrollPosition(), 60, 4);
    // An empty title hides the whole box, even when it is asked to be visible.
    title.SetTitle("");
    title.SetVisible(true);
    EXPECT_FALSE(box.Active());
}

TEST(UVAnimationRenderer, ShowsOneFrameAfterTheOther) {
    engine::TestWorld world;
    auto& object = world.Create("Sticker");
    auto& picture = object.Add<engine::Picture>();
    auto& frames = object.Add<UVAnimationRenderer>();
    // 16 frames at 8 a second last 2 seconds, in 4 rows of 4.
    frames.SetAnimationInfo(R"({"tilesX":4,"totalFrames":16,"FPS":8})");
    EXPECT_FLOAT_EQ(frames.Duration(), 2);
    frames.Pause();
    // Frame 5 is the second in the second row. Windows count from below, so that row begins at
    // 0.5.
    frames.SeekTo(5.5F / 16);
    EXPECT_EQ(picture.window, engine::Rect(0.25F, 0.5F, 0.25F, 0.25F));
    // Wraps round to 0.75, which is frame 12, the first of the lowest row.
    frames.SeekTo(-0.25F);
    EXPECT_EQ(picture.window, engine::Rect(0, 0, 0.25F, 0.25F));
    frames.SeekTo(15.9F / 16);
    EXPECT_EQ(picture.window, engine::Rect(0.75F, 0, 0.25F, 0.25F)) << "the last one";
    // So little below 0 wraps to a number that a float rounds to 1, which would be frame 16.
    frames.SeekTo(-1e-9F);
    EXPECT_EQ(picture.window, engine::Rect(0, 0.75F, 0.25F, 0.25F)) << "there is none behind it";
    frames.SeekTo(-0.25F);
    frames.Resume();
    // 0.6 seconds are 4.8 frames; from frame 12 that passes the end and comes back to the top row.
    world.Run(0.6);
    EXPECT_EQ(picture.window.y, 0.75F);

    frames.SetAnimationInfo(R"({"intervals":{"0":2}})");
    EXPECT_FLOAT_EQ(frames.Duration(), 0.875F);
    for (const char* bad :
         {R"({"tilesX":0,"FPS":0,"totalFrames":0})", R"({"tilesX":-3,"totalFrames":1})"}) {
        // Numbers that make no sheet leave a single frame that covers the whole picture.
        frames.SetAnimationInfo(bad);
        EXPECT_FLOAT_EQ(frames.Duration() * float(std::max(frames.animationInfo.FPS, 1)), 1);
        EXPECT_EQ(picture.window, engine::Rect(0, 0, 1, 1));
    }
}

}  // namespace
