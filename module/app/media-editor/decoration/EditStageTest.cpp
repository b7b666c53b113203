/*
 * Drives a stage the way the editor does and judges it by what it draws and by what Now reads
 * back. The tests open a medium, put an edit or a frame onto it, and look at single pixels, sizes
 * or a stored picture. They cover a full round trip, shapes and sharpness, a turned phone, a clean
 * start after another medium, and the clock.
 */
#include "module/app/media-editor/decoration/EditStage.h"

#include "module/app/media-editor/decoration/DecoObjects.h"
#include "module/app/media-editor/decoration/Stickers.h"
#include "module/app/media-editor/testing/EditTest.h"

namespace {

TEST_F(EditTest, AnEditIsShownAndReadBackWhole) {
    EditStage& stage = OpenPhoto();
    // Holds only while the defaults of Edit are what a fresh stage reports; a new field needs a
    // default that fits.
    EXPECT_EQ(stage.Now(), Edit());
    EXPECT_EQ(At(Picture(), 36, 48).g, 255);

    // Takes effect with the next SetFrame, which Show calls; setting it alone leaves the target as
    // it is.
    stage.shorterSide = 240;
    DecoModel square = Sticker({-150, 200});
    // The negative width mirrors the sticker, so the sign has to survive as well.
    square.scale = {-2, 2, 2};
    square.rotation = {0, 0, 0.38F, 0.92F};
    DecoModel korean = Text("안녕 Hello");
    korean.position = {0, -150, 0};
    DecoModel arabic = Text("مرحبا 你好");
    arabic.position = {0, -400, 0};
    arabic.scale = {2.5F, 2.5F, 1};
    arabic.textBgColor = {0, 0, 0, 0.5F};
    // A medium shrunk to 0.8 of its fitted size leaves room for the blue behind it to be seen.
    Edit edit{.background = Backdrop::Of({0, 0, 1, 1}),
              .frame = {.ratio = "Ratio3To4", .scale = -20},
              .items = {square, korean, arabic}};
    ASSERT_TRUE(Finish(stage.Show(edit)));
    EXPECT_EQ(stage.Now().frame, edit.frame);
    engine::Image picture = Picture();
    engine::ExpectPicture(picture, "module/app/media-editor/decoration/pictures/Edit.png");

    // Read from the stage, not taken from the edit put in, so that the comparison at the end is
    // between two readings.
    Edit before = stage.Now();
    ASSERT_TRUE(Finish(stage.Show({})));
    EXPECT_EQ(At(Picture(), 36, 48).g, 255);
    ASSERT_TRUE(Finish(stage.Show(before)));
    EXPECT_EQ(stage.Now(), before);
    // Compared outside the macro, so a failure doesn't print the pixels.
    bool isSame = Picture().pixels == picture.pixels;
    EXPECT_TRUE(isSame);
}

TEST_F(EditTest, StickersAreNoLargerWhenThePhoneLiesOnItsSide) {
    QuveloScreen::SetOrientation(engine::Orientation::LandscapeLeft);
    Wait();
    EditStage& stage = OpenPhoto();
    ASSERT_TRUE(Finish(stage.Show({.items = {Sticker({0, 0})}})));
    Wait();
    const engine::Image picture = Picture();
    EXPECT_GT(At(picture, 36, 48).r, 200);
    // Only three pixels beside the middle the sticker must be over, which fails if its scale
    // follows the lying phone's lower height.
    EXPECT_LT(At(picture, 39, 48).r, 60) << "a small square, as on an upright phone";
}

TEST_F(EditTest, PhotosMayBeAsLongAsAConversation) {
    EditStage& stage = OpenMedium(engine::Make<engine::Texture>(20, 800));
    stage.shorterSide = 720;
    stage.SetFrame({});
    engine::Image drawn = Picture();
    // A shorter side of 720 would ask for a height of 28800, which Resize may cut by narrowing the
    // picture. The shape of 800 / 20 = 40 has to remain; the tolerance is for whole pixels.
    EXPECT_NEAR(float(drawn.height) / float(drawn.width), 40, 1);
}

/// Of the film and of what is put onto it, measured by its shorter side.
TEST_F(EditTest, ALyingPictureIsAsSharpAsAnUprightOne) {
    float upright = 0;
    // The same shape standing and lying: 240 * 96 / 54 is 426.7, rounded up to 427, and the second
    // row swaps the sides.
    for (auto [width, height, wide, high] : {std::tuple(54, 96, 240, 427), {96, 54, 427, 240}}) {
        EditStage& stage = OpenMedium(engine::Make<engine::Texture>(width, height));
        stage.shorterSide = 240;
        stage.SetFrame({});
        EXPECT_EQ(Picture().width, wide);
        EXPECT_EQ(Picture().height, high);
        engine::SceneObject& text = Stickers::CreateText({1, 1, 1, 1}, {0, 0, 0, 1}, "Hello");
        DecoObjects::Place(text);
        const engine::Camera& eye = KivraAdapter::Get<IRenderController>()->ArCamera();
        const float letters = engine::UiRect::Of(text).Height() * text.LocalScale().y;
        const auto heightOf = [&](float y) {
            return eye.ToViewport(text.PointToWorld({0, y, 0})).y;
        };
        // Height of the letters in pixels of the picture. The first round sets the measure, so
        // only the second can fail here.
        const float share = (heightOf(letters) - heightOf(0)) * float(high);
        if (upright == 0) upright = share;
        EXPECT_NEAR(share, upright, 0.1F * upright);
        // At once, so that the view settings are given back before the next round's stage
        // remembers them as the former ones.
        engine::DestroyNow(stage.Object());
    }
}

TEST_F(EditTest, AFullPictureKeepsItsShapeWhenThePhoneIsTurned) {
    EditStage& stage = OpenPhoto();
    stage.SetFrame({.ratio = "Full"});
    const engine::Image shown = Picture();
    QuveloScreen::SetOrientation(engine::Orientation::LandscapeLeft);
    Wait();
    // SetFrame isn't called after the turn, so the shape must have been kept by the view and the
    // target themselves.
    const engine::Image saved = stage.DrawLarge(1000);
    EXPECT_EQ(saved.width, shown.width);
    EXPECT_EQ(saved.height, shown.height);
}

TEST_F(EditTest, TheNextMediumBeginsClean) {
    EditStage& stage = OpenPhoto();
    ASSERT_TRUE(
        Finish(stage.Show({.background = Backdrop::Of({1, 0, 0, 1}), .items = {Sticker({0, 0})}})));
    // Items hang here and not below the stage, so their removal with it has to be checked
    // separately.
    engine::SceneObject& things = KivraAdapter::Get<IPlacementController>()->Ui2DParent();
    EXPECT_EQ(things.ChildCount(), 1U);
    engine::Destroy(stage.Object());
    world.Step();
    EXPECT_EQ(things.ChildCount(), 0U);
    EXPECT_EQ(OpenPhoto().Now(), Edit());
}

TEST_F(EditTest, ThingsComeAndGoWithTheClock) {
    EditStage& stage = OpenVideo(2);
    stage.IsRunning = true;
    DecoModel sticker = Sticker({0, 0});
    sticker.TrimBegin = 0.5F;
    ASSERT_TRUE(Finish(stage.Show({.items = {sticker}})));
    // The sticker begins at half of two seconds, so only 1.5 shows its red; the others show the
    // film's grey. The last step goes back in time, where the sticker has to vanish again.
    for (auto [second, red, green] : {std::tuple(0.5, 64, 64), {1.5, 255, 0}, {0.1, 14, 14}}) {
        auto shown = stage.ShowAt(second);
        ASSERT_TRUE(world.RunUntil([&] { return shown.Ready(); }));
        engine::Color32 middle = At(Picture(), 36, 48);
        EXPECT_NEAR(middle.r, red, 16) << second;
        EXPECT_NEAR(middle.g, green, 16) << second;
    }
}

}  // namespace
