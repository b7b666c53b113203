/*
 * Tests toasts and debug strips in a test world whose time is moved on by Run. The fixture puts
 * its own canvas in as the top canvas, so that what Show and ShowDebugToast add can be found among
 * its children. The tests cover the end of a toast, taps that go through it, the stacking of
 * strips, and the looks against a stored picture.
 */
#include "module/QUVELO.GUI/screen/Toast.h"

#include <gtest/gtest.h>

#include "engine/device/Screen.h"
#include "engine/testing/Pictures.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Common/content/TemplateFactory.h"

namespace {

class ToastTest : public testing::Test {
protected:
    ToastTest() {
        canvas.Add<engine::Canvas>();
        TemplateFactory::templateTopCanvas() = canvas;
    }
    // Has to stand before canvas: members are initialised in this order, and the world makes the
    // canvas.
    engine::TestWorld world;
    engine::SceneObject& canvas = world.Create("Toasts");
};

TEST_F(ToastTest, GoesByItself) {
    Toast* toast = Toast::Show(Toast::Type::Error, "No network");
    world.Run(0.5);
    EXPECT_TRUE(Toast::IsAnyToastShowing());
    EXPECT_EQ(toast->messageText->color, toast->errorColor);
    // Three seconds in all have to cover the show, the wait of `duration` and the hide.
    world.Run(2.5);
    EXPECT_FALSE(Toast::IsAnyToastShowing());
    EXPECT_EQ(canvas.ChildCount(), 0U);
}

TEST_F(ToastTest, WhatLiesBelowItCanBeTapped) {
    auto& button = engine::SceneObject::Create("Button", canvas);
    button.Add<engine::Picture>();
    engine::UiRect::Of(button).Fill();
    int taps = 0;
    button.Add<engine::Button>().clicked.Add(button, [&taps] { ++taps; });
    Toast* toast = Toast::Show(Toast::Type::Success, "Saved");
    world.Run(0.5);
    // Touches the middle of the toast, which was made after the button on the same canvas; the tap
    // counts only if the toast lets it through.
    world.Touch(engine::Vector2(toast->Object().Position()) +
                engine::UiRect::Of(toast->Object()).Local().Center());
    EXPECT_EQ(taps, 1);
}

TEST_F(ToastTest, DebugStripsStandOnEachOther) {
    Toast::ShowDebugToast("one");
    Toast::ShowDebugToast("two");
    EXPECT_EQ(engine::UiRect::Find(canvas.Child(1))->Position().y, 40);
    world.Run(2.2);
    EXPECT_EQ(canvas.ChildCount(), 0U);
    // The count of strips is back at 0 once both have gone, so this one starts at the bottom
    // again.
    Toast::ShowDebugToast("three");
    EXPECT_EQ(engine::UiRect::Find(canvas.Child(0))->Position().y, 0);
}

TEST_F(ToastTest, LooksAsItShould) {
    engine::Screen::SetSize(375, 300);
    world.Step();
    float place = 0;
    for (auto type :
         {Toast::Type::Info, Toast::Type::Success, Toast::Type::Warning, Toast::Type::Error}) {
        auto* toast =
            Toast::Show(type, type == Toast::Type::Error
                                  ? "The picture was saved, but your friends can't see it "
                                    "before you are back online"
                                  : "The picture was saved");
        engine::UiRect::Of(toast->Object()).SetPosition({0, 20 + place});
        place += 100;
    }
    world.Run(0.5);
    engine::ExpectPicture(world.Picture(), "module/QUVELO.GUI/screen/pictures/Toasts.png");
}

}  // namespace
