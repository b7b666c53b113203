/*
 * Plays taps on a button whose price and goods are separate labels, in a world where time runs
 * only as the tests let it. Each click that gets through adds the price standing there to `paid`,
 * so one string tells both how many taps counted and what they paid. The tests first let earlier
 * waits run out, then change something, tap, and read the string.
 */
#include "module/QUVELO.GUI/screen/PriceTag.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.GUI/screen/Loading.h"

namespace {

class PriceTagTest : public testing::Test {
protected:
    // The tag is on the price's object and not on the button's, so a test can switch the price off
    // and leave the button in place. Neither label is touchable, so they can't take the touch
    // meant for the button.
    PriceTagTest() {
        canvas.Add<engine::Canvas>();
        auto& object = engine::SceneObject::Create("Buy", canvas);
        object.Add<engine::Picture>();
        engine::UiRect::Of(object).SetSize({200, 100});
        button = object.Add<engine::Button>();
        button->clicked.Add(object, [this] { paid += price->text + " "; });
        auto& amount = engine::SceneObject::Create("Price", canvas);
        price = amount.Add<engine::Label>([](auto& label) {
            label.text = "200";
            label.touchable = false;
        });
        goods = engine::SceneObject::Create("Goods", canvas);
        goods->Add<engine::Label>([](auto& label) { label.touchable = false; });
        tag = amount.Add<PriceTag>([this](PriceTag& made) {
            made.button = button;
            made.goods = goods;
        });
    }
    void Tap() { world.Touch(engine::Vector2(button->Object().Position())); }
    /// As a thumb does that taps twice.
    void TapTwice() {
        Tap();
        world.Run(0.3);
        Tap();
    }

    engine::TestWorld world;
    engine::SceneObject& canvas = world.Create("Canvas");
    engine::Ref<engine::Button> button;
    engine::Ref<engine::Label> price;
    engine::Ref<engine::SceneObject> goods;
    engine::Ref<PriceTag> tag;
    /// The price that stood there, for each tap that counted.
    std::string paid;
};

TEST_F(PriceTagTest, ADoubleTapPaysNoPriceThatHasJustCome) {
    TapTwice();
    EXPECT_EQ(paid, "") << "the second tap was meant for what stood there before";
    // The second tap came 0.3 seconds after the first, so 0.8 seconds have passed since the price
    // came.
    world.Run(0.5);
    Tap();
    EXPECT_EQ(paid, "200 ");
    const std::function<void()> changes[] = {
        [this] { price->text = "300"; }, [this] { goods->Get<engine::Label>()->text = "level 3"; },
        [this] {
            // The text is the same afterwards: coming into view must be enough to begin the wait.
            price->Object().SetActive(false);
            world.Step();
            price->Object().SetActive(true);
        }};
    for (const auto& change : changes) {
        // Without this second the taps would be refused because of the last round's payment,
        // whatever the change did.
        world.Run(1);
        paid.clear();
        change();
        TapTwice();
        EXPECT_EQ(paid, "");
        world.Run(0.5);
        Tap();
        EXPECT_EQ(paid, price->text + " ");
    }
}

TEST_F(PriceTagTest, OnASlowPhoneTheTimeBeginsWhenThePriceIsSeen) {
    world.Run(1);
    price->text = "300";
    // The frame that shows it takes a second, and the finger was faster.
    world.Step(1);
    Tap();
    EXPECT_EQ(paid, "");
}

TEST_F(PriceTagTest, ItsButtonIsPaleWhileItsCallIsUnderWay) {
    bool isUnderWay = false;
    tag->isPaying = [&isUnderWay] { return isUnderWay; };
    world.Run(1);
    isUnderWay = true;
    Tap();
    EXPECT_EQ(paid, "");
    EXPECT_FALSE(button->interactable);
    isUnderWay = false;
    // More than half a second, so that a wait begun by the call's end is over too.
    world.Run(0.6);
    Tap();
    EXPECT_EQ(paid, "200 ");
}

TEST_F(PriceTagTest, ADoubleTapPaysOnce) {
    world.Run(1);
    TapTwice();
    EXPECT_EQ(paid, "200 ");
    world.Run(1);
    {
        // However short it was.
        auto cover = Loading::Create();
        // The cover goes at the end of this block, and the tap after it must find a new wait.
        world.Run(0.1);
    }
    Tap();
    EXPECT_EQ(paid, "200 ");
    world.Run(0.6);
    Tap();
    EXPECT_EQ(paid, "200 200 ");
}

TEST_F(PriceTagTest, WhoTapsOnAndOnPaysOnce) {
    world.Run(1);
    // The taps come at 0, 0.3, 0.6 seconds and so on up to 1.5. The third is already 0.6 seconds
    // after the one that paid, so a wait measured from that one alone would let it through. The
    // last tap comes 0.6 seconds after its forerunner and pays.
    for (int i = 0; i < 6; ++i) {
        Tap();
        world.Run(0.3);
    }
    EXPECT_EQ(paid, "200 ");
    world.Run(0.3);
    Tap();
    EXPECT_EQ(paid, "200 200 ");
}

TEST_F(PriceTagTest, WhatHasNoTextYetIsAPriceThatComesLater) {
    price->text = "";
    world.Run(1);
    // A tap that counted here would add a lone space to `paid`.
    TapTwice();
    price->text = "300";
    TapTwice();
    EXPECT_EQ(paid, "");
    world.Run(0.6);
    Tap();
    EXPECT_EQ(paid, "300 ");
}

TEST_F(PriceTagTest, WithoutAPriceTheButtonIsAsAnyOther) {
    // This disables the tag as well, so two taps 0.3 seconds apart both count.
    price->Object().SetActive(false);
    TapTwice();
    EXPECT_EQ(paid, "200 200 ");
}

}  // namespace
