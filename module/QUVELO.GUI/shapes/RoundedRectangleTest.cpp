/*
 * Tests rounded pictures and their buttons on one canvas: which settings share a material, which
 * events a press leads to, and what ends up on the screen. The tests make boxes with `Make` and
 * set their fields, then ask for a mesh, let time pass or take a picture.
 */
#include "module/QUVELO.GUI/shapes/RoundedRectangle.h"
#include "module/QUVELO.GUI/shapes/RoundedRectangleButton.h"

#include <gtest/gtest.h>

#include "engine/device/Input.h"
#include "engine/device/Screen.h"
#include "engine/testing/Pictures.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.GUI/shapes/Gradient.h"
#include "module/QUVELO.GUI/shapes/MaterialFactory.h"

namespace {

using engine::Color;
using engine::UiRect;

class RoundedRectangleTest : public testing::Test {
protected:
    // With no design size the boxes are measured in screen pixels, so touches and picture indexes
    // can use the same numbers.
    RoundedRectangleTest() { canvas.Add<engine::Canvas>().design = {0, 0}; }
    template <typename T>
    T& Make(engine::Rect rect) {
        auto& object = engine::SceneObject::Create("Box", canvas);
        T& made = object.Add<T>();
        // Anchors and pivot are all zero, so x and y place the box's own corner, counted from the
        // canvas's corner.
        made.Rect().SetForm({{0, 0}, {0, 0}, {0, 0}, {rect.x, rect.y}, {rect.width, rect.height}});
        return made;
    }
    // Must stand before `canvas`, which is made from it: members are initialised in the order they
    // are declared.
    engine::TestWorld world;
    engine::SceneObject& canvas = world.Create("Canvas");
};

TEST_F(RoundedRectangleTest, EqualSettingsShareAMaterial) {
    auto& a = Make<RoundedRectangle>({0, 0, 99.2F, 50});
    auto& b = Make<RoundedRectangle>({0, 0, 99.2F, 50});
    // The texture is no part of `Settings`, so the two still count as equal. `fillAmount` is, and
    // changing it below splits them.
    b.texture = engine::Make<engine::Texture>(2, 2);
    const engine::UiMesh& mesh = a.Mesh(1);
    EXPECT_EQ(mesh.parts[0].vertices[0].uv.x, 1010);
    EXPECT_EQ(mesh.parts[0].vertices[2].uv.y, 511);
    b.Mesh(1);
    EXPECT_EQ(a.material, b.material);
    b.fillAmount = 0.5F;
    b.Mesh(1);
    EXPECT_NE(a.material, b.material);
    using Factory = MaterialFactory<RoundedRectangle::Settings>;
    EXPECT_EQ(Factory::Count(), 2U);
    // Once its only user is gone, the second material has to leave the factory too.
    DestroyNow(b.Object());
    world.Step();
    EXPECT_EQ(Factory::Count(), 1U);
}

TEST_F(RoundedRectangleTest, ALongPressIsNoClick) {
    auto& button = Make<RoundedRectangleButton>({0, 0, 200, 100});
    std::string story;
    button.OnClicked.Add(button, [&story] { story += "click "; });
    button.onLongPressed.Add(button, [&story] { story += "long "; });
    button.onLongPressCanceled.Add(button, [&story] { story += "end "; });
    world.Step();
    world.Touch({50, 50});
    engine::Input::Press(0, {50, 50});
    // Longer than the default threshold of 0.5, so "long" comes while the finger is down and "end"
    // when it leaves. The release adds no second "click".
    world.Run(0.7);
    engine::Input::Release(0);
    world.Run(0.1);
    EXPECT_EQ(story, "click long end ");
    engine::Input::Press(0, {50, 50});
    world.Run(0.1);
    // Switched off after 0.1, before the threshold: the story must not grow by a long press, an
    // end or a click.
    button.interactable = false;
    world.Run(0.7);
    engine::Input::Release(0);
    world.Run(0.1);
    EXPECT_EQ(story, "click long end ");
}

TEST_F(RoundedRectangleTest, APictureStaysOnItsOwnRectangle) {
    engine::Screen::SetSize(40, 20);
    world.Step();
    engine::Image nothing(1, 1);
    nothing.pixels = {0, 0, 0, 0};
    Make<RoundedRectangle>({0, 0, 20, 20}).texture = engine::Make<engine::Texture>(nothing);
    // Has no texture and the same settings as its transparent neighbour. If it were drawn with the
    // neighbour's texture, its red would be lost.
    Make<RoundedRectangle>({20, 0, 20, 20}).color = {1, 0, 0, 1};
    engine::Image picture = world.Picture();
    // Row 10, column 30 of a picture 40 wide is the middle of the right box; with four bytes a
    // pixel it starts at byte 1720.
    const uint8_t* pixel = &picture.pixels[(10 * 40 + 30) * 4];
    EXPECT_EQ(pixel[0], 255);
    EXPECT_EQ(pixel[1], 0);
}

TEST_F(RoundedRectangleTest, ButtonsShowDownloadsToo) {
    auto& button = Make<RoundedRectangleButton>({0, 0, 20, 20});
    // Starts out transparent, so the alpha of 1 at the end shows that the download made the button
    // visible.
    button.color = {0, 0, 0, 0};
    TextureDownloaderExtensions::SetTextureFromUrl(button, "icons/success");
    world.Settle();
    ASSERT_TRUE(world.RunUntil([&button] { return button.texture->Width() > 1; }));
    EXPECT_EQ(button.color.a, 1);
}

TEST_F(RoundedRectangleTest, LooksAsItShould) {
    engine::Screen::SetSize(420, 120);
    world.Step();
    Make<Gradient>({0, 0, 420, 120}).color2 = {0.75F, 0.83F, 0.98F, 1};
    auto& card = Make<RoundedRectangle>({10, 10, 100, 100});
    card.color = {1, 0.54F, 0.48F, 1};
    card.modifier = {40, 10, 40, 10};
    auto& ring = Make<RoundedRectangle>({130, 10, 100, 100});
    ring.isCircle = true;
    ring.fillType = RoundedRectangle::EFillType::CIRCLE;
    ring.fillAmount = 0.7F;
    ring.color = {1, 1, 1, 0};
    ring.borderWidth = 12;
    ring.borderColor = {0.2F, 0.6F, 0.4F, 1};
    auto& bar = Make<RoundedRectangle>({250, 45, 150, 30});
    // Half of the height of 30, which makes both ends of the bar round.
    bar.modifier = engine::Vector4(15);
    bar.fillType = RoundedRectangle::EFillType::HORIZONTAL;
    bar.fillAmount = 0.6F;
    bar.color = {0.3F, 0.35F, 0.8F, 1};
    engine::ExpectPicture(world.Picture(), "module/QUVELO.GUI/shapes/pictures/Rounded.png");
}

}  // namespace
