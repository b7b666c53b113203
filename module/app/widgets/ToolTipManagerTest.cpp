/*
 * Drives the manager through its life with two items that stand for two buttons: show, press,
 * follow-up, close, and show again. Button presses and direct calls alternate with short runs of
 * the world, and the results are read from the layer's children and from CheckEverSeen.
 */
#include "module/app/widgets/ToolTipManager.h"

#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/scene/Template.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.Common/settings/PreferenceUtils.h"

namespace {

using engine::SceneObject;

TEST(ToolTipManager, ABubbleStaysUntilItsButtonWasPressedAndIsNeverSeenAgain) {
    engine::TestWorld world;
    auto& canvas = world.Create("Canvas").Add<engine::Canvas>().Object();
    auto& layer = SceneObject::Create("Layer", canvas);
    engine::UiRect::Of(layer).Fill();
    auto& bubble =
        engine::Instantiate(*engine::Resources::Load<engine::Template>("widgets/ToolTip"), &layer);
    std::vector<engine::Button*> buttons;
    // OnCreate switches the bubble off, so the reference is filled in here and not after Add.
    auto& guides = layer.Add<ToolTipManager>([&](ToolTipManager& made) {
        made.bubble = bubble;
        for (const char* key : {"first", "second"}) {
            auto& button = SceneObject::Create(key, canvas);
            engine::UiRect::Of(button).SetPosition({300, 0});
            buttons.push_back(&button.Add<engine::Button>());
            made.guideMesssageBoxes.push_back({.key = key, .target = button});
        }
        // The second item keeps -1, so the chain ends there.
        made.guideMesssageBoxes[0].nextItemIndex = 1;
    });
    guides.ShowIfNeed(0);
    world.Run(1.1);
    // The buttons bear the same names but are children of the canvas, so a child of the layer
    // called "first" is the copied bubble.
    SceneObject* shown = layer.Child("first");
    ASSERT_TRUE(shown);
    auto& rect = *engine::UiRect::Find(*shown);
    EXPECT_LE(rect.InParent().x + rect.Width(), engine::UiRect::Find(layer)->Local().width / 2)
        << "it doesn't leave the screen";
    buttons[0]->OnClick({});
    world.Run(0.1);
    EXPECT_FALSE(layer.Child("first"));
    EXPECT_TRUE(layer.Child("second")) << "the next one follows";
    guides.CloseToolTip();
    EXPECT_TRUE(guides.CheckEverSeen(1)) << "closing counts";
    EXPECT_TRUE(guides.CheckEverSeen(2)) << "there is none";
    PreferenceUtils::SettingsAlwaysOnTutorial().SetValue(true);
    EXPECT_FALSE(guides.CheckEverSeen(1));

    // The setting makes seen items count as unseen, so the first one can show again.
    guides.ShowIfNeed(0);
    guides.ShowIfNeed(0);
    world.Run(0.1);
    EXPECT_TRUE(layer.Child("first"));
    EXPECT_FALSE(layer.Child("second")) << "there is one at a time";
}

}  // namespace
