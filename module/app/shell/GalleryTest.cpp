/*
 * Compares the gallery with a stored picture, then drags its list and types a name to see that
 * both respond.
 */
#include "module/app/shell/Gallery.h"

#include <gtest/gtest.h>

#include "engine/device/Screen.h"
#include "engine/scene/Scenes.h"
#include "engine/testing/Pictures.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/ScrollView.h"

namespace {

using engine::Scenes;

TEST(Gallery, ShowsWhatTheEngineCanAndAnswersToTouch) {
    engine::TestWorld world;
    engine::Screen::SetSize(375, 812);
    auto scene = Scenes::Load("gallery");
    // Reading takes real time, which frames of a test do not.
    world.Settle();
    ASSERT_TRUE(world.RunUntil([&scene] { return scene.Ready(); }));
    ASSERT_TRUE(scene.Get());
    world.Run(0.5);
    engine::ExpectPicture(world.Picture(), "module/app/shell/pictures/Gallery.png");

    auto& list = *Scenes::First<engine::ScrollView>();
    world.Drag({190, 300}, {190, 400}, 0.1);
    // Measured as the finger lifts: the list has to glide on by more than 20 by itself.
    float released = list.content->Position().y;
    world.Run(0.3);
    EXPECT_GT(list.content->Position().y, released + 20);

    // These points belong to the layout at 375 by 812, so they must follow when the scene is
    // rearranged.
    world.Touch({100, 98});
    world.Type("Mina");
    world.Touch({190, 42});
    auto& gallery = *Scenes::First<Gallery>();
    EXPECT_EQ(gallery.heading->text, "Hello, Mina!");
    // So early in the clip, the figure has only just been set going.
    EXPECT_EQ(gallery.figure->TimeInClip() < 0.2F, true);
}

}  // namespace
