/*
 * Checks two sides of SceneChange: the table behind WayTo, and what the callbacks hear when two
 * wishes follow each other while something is unsaved. For the table, each way is turned into
 * words and compared with a row of expected texts. The other test sets up a screen at home or an
 * area, wishes twice, answers the question and compares the order of the calls.
 */
#include "module/app/application/SceneChange.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/popup/UnsavedWork.h"

namespace {

using Open = SceneChange::Open;
using Wanted = SceneChange::Wanted;

/// In the words of docs/architecture.md.
std::string Say(SceneChange::Way way) {
    // The words come in a fixed order, each with a space after it. A way without any flag gives an
    // empty text, as for the same place on the way.
    std::string words;
    if (way.arrives) words += "arrive ";
    if (way.closes) words += "close ";
    if (way.goesHome) words += "home ";
    if (way.follows) words += "follow ";
    return words;
}

TEST(SceneChange, KnowsWhatBecomesOfWhatIsOpen) {
    struct Row {
        Open open;
        std::array<const char*, 4> ways;
    };
    // The order is that of the texts in each row: the third text of a row belongs to
    // Wanted::Screen.
    constexpr std::array wishes{Wanted::OtherPlace, Wanted::SamePlace, Wanted::Screen,
                                Wanted::Quests};
    const Row rows[] = {
        {Open::Home, {"follow ", "follow ", "follow ", "follow "}},
        {Open::ScreenAtHome, {"close follow ", "close follow ", "close follow ", "close follow "}},
        {Open::World, {"close follow ", "close follow ", "close home follow ", "close follow "}},
        {Open::OtherPlace,
         {"close follow ", "close follow ", "close home follow ", "close home follow "}},
        {Open::OnTheWay, {"close follow ", "", "close home follow ", "arrive "}},
    };
    for (const Row& row : rows) {
        for (size_t i = 0; i < wishes.size(); ++i)
            EXPECT_EQ(Say(SceneChange::WayTo(wishes[i], row.open)), row.ways[i])
                << int(row.open) << " " << i;
    }
}

class Draft : public PopupBase<bool> {
public:
    bool HasUnsavedWork() const override { return true; }
};
class Picture : public engine::Component, public UnsavedWork {
public:
    bool HasUnsavedWork() const override { return true; }
};

/// Two wishes, while there is something unsaved on a screen at home or in a world, and what has become of them.
std::string WishTwice(bool isInWorld, bool isSure) {
    engine::TestWorld world;
    auto& canvas = world.Create("Canvas");
    canvas.Add<engine::Canvas>();
    TemplateFactory::templateCanvas() = canvas;
    if (isInWorld) {
        // With this entrance WhatIsOpen answers World, as long as the active scene is neither the
        // entrance nor the exit.
        SceneChange::EnterArea("worldload", "worldunload");
        world.Create("Picture").Add<Picture>();
    } else {
        auto& object = engine::SceneObject::Create("Draft", canvas);
        object.Add<QuveloDissolveAnimation>();
        object.Add<Draft>().Open();
    }
    std::string told;
    for (const char* name : {"first", "second"}) {
        SceneChange::Want(
            Wanted::OtherPlace, [&told, name] { told += std::string(name) + " "; },
            [&told, name] { told += std::string("no ") + name + " "; });
        // Gives the first wish time to get as far as its question before the second one replaces
        // it.
        world.Run(0.5);
    }
    // The cast throws when the active popup is of another kind, so the test also fails if
    // something other than the question is open.
    auto& question = dynamic_cast<MessageBox&>(*Popup::ActivePopup());
    isSure ? question.OnOk() : question.OnCancel();
    world.Run(0.5);
    return told;
}

TEST(SceneChange, AsksOnceForAllWishesAndFollowsTheLast) {
    for (bool isInWorld : {false, true}) {
        // The second wish refuses the first at once, whatever the answer will be. The answer
        // decides only about the second.
        EXPECT_EQ(WishTwice(isInWorld, true), "no first second ") << isInWorld;
        EXPECT_EQ(WishTwice(isInWorld, false), "no first no second ") << isInWorld;
    }
}

}  // namespace
