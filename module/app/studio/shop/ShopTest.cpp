/*
 * Drives the shop's colour panel the way a user does: it opens the panel, moves a picker and
 * saves, while every callback writes into one string.
 */
#include "engine/assets/Resources.h"
#include "engine/testing/Pictures.h"
#include "module/app/studio/shop/ARShopColorController.h"
#include "module/app/studio/shop/ContentLockPopupController.h"
#include "module/app/studio/testing/AvatarTest.h"

namespace {

class ShopTest : public AvatarTest {};

TEST_F(ShopTest, AFreeColourIsToldWhileItIsChosenAndThenKeptOrDropped) {
    // It breathes.
    Avatar().Object().SetActive(false);
    auto& panel =
        engine::Instantiate(*engine::Resources::Load<engine::Template>("studio/parts/ARColors"),
                            QuveloApplication::Instance()->sharedCanvas.Get());
    auto& colors = *panel.Get<ARShopColorController>();
    std::string heard;
    colors.SelectedColorChanged.Add(
        panel, [&heard](const engine::Color& color) { heard += color.Hex() + " "; });
    colors.Open([&heard] { heard += "cancelled"; }, [&heard] { heard += "saved"; }, {1, 0, 0, 1});
    world.Run(0.1);
    // Whatever opening the panel raised is dropped, so that the check below sees only the picker's
    // change and the save.
    heard.clear();
    // Red moved half way round the hues is cyan, 00FFFF; the alpha of 1 adds the last FF.
    colors.colorPicker->HPicker->SetValue({0.5F, 0});
    world.Run(0.1);
    engine::ExpectPicture(world.Picture(), "module/app/studio/shop/pictures/ARColors.png");
    colors.Save();
    EXPECT_EQ(heard, "00FFFFFF saved");
    EXPECT_FALSE(panel.Active());
}

}  // namespace
