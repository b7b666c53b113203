/*
 * Tests popups from opening to their end: who closes them, what their `End` tells, what they look
 * like and where they lie beside each other. Most tests open popups on the screen of `ScreenTest`,
 * let world time run so that openings and closings take effect, and then compare the string from
 * `Ends`, a look or the boxes on screen. Boxes have y going up, so the top of one is y plus
 * height. The fixture keeps the ends in the order of opening, and each character of `Ends` stands
 * for one of them.
 */
#include <gtest/gtest.h>

#include <filesystem>

#include "engine/scene/Waits.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/lobby/WorldMenuPopup.h"
#include "module/app/world/screen/BuyConfirmPopup.h"
#include "module/app/world/screen/PopupWidgets.h"
#include "module/app/world/screen/UpperEdge.h"
#include "module/app/world/screen/WorldExitContentsPopup.h"
#include "module/app/world/screen/WorldMiniPopup.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldSelectSubjectPopup.h"
#include "module/app/world/screen/WorldSimpleMessagePopup.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/testing/ScreenTest.h"

namespace QuveloWorld {
namespace {

constexpr const char* folder = "module/app/world/screen";

class PopupsTest : public ScreenTest {
protected:
    // Needs a living screen, as `Create` gives null without one. An empty `cancel` makes a message
    // that can only be acknowledged.
    WorldSystemPopup& Open(const std::string& text, const std::string& cancel = "Stay") {
        WorldSystemPopup& popup = *WorldSystemPopup::Create({.text = text, .cancel = cancel});
        ends.push_back(popup.Open());
        return popup;
    }
    /// Of each that was opened: "?" while it lasts, "+" when the user agreed, "-" when not.
    std::string Ends() const {
        std::string told;
        // `Take` is asked only of an end that no longer waits. It may be asked again, as tests
        // call `Ends` several times.
        for (const WorldBasePopup::End& end : ends)
            told += end.Waiting() ? '?' : end.Take() ? '+' : '-';
        return told;
    }
    std::vector<WorldBasePopup::End> ends;
};

TEST_F(PopupsTest, TheEndTellsWhetherTheUserAgreed) {
    WorldSystemPopup& asked = Open("Leave?");
    WorldSystemPopup& refused = Open("Leave?");
    // The helper has already stored one end for this popup, and the second `Open` adds another for
    // it. So four popups make five characters, and the third and fourth change together.
    ends.push_back(Open("Leave?").Open());  // the same opening
    auto& timed = *WorldSystemPopup::Create({.text = "Soon"});
    // Closes by itself after one second, which counts as agreed: its character turns to "+"
    // without a touch.
    ends.push_back(timed.Open(1));
    world.Run(0.4);
    EXPECT_EQ(Ends(), "?????");
    asked.OnConfirm();
    refused.OnCancel();
    refused.OnConfirm();  // too late
    world.Run(0.4);
    EXPECT_EQ(Ends(), "+-???");
    world.Run(1);
    EXPECT_EQ(Ends(), "+-??+");
    // Who waits for a room that ends goes on.
    engine::DestroyNow(*screen);
    world.Step();
    // Those still open when the screen goes end as not agreed, so nobody waits for them any
    // longer. Ends that were told before stay as they were.
    EXPECT_EQ(Ends(), "+---+");
    EXPECT_EQ(WorldSystemPopup::Create({.text = "Nowhere"}), nullptr);
}

TEST_F(PopupsTest, TheBackKeyClosesTheTopmostDialogFirst) {
    Open("Only to know", "");
    Open("Leave?");
    // A panel that opened later lies below.
    auto* panel = WorldBasePopup::Create<WorldSelectSubjectPopup>(WorldBasePopup::LAYER::MENU);
    ends.push_back(panel->Open());
    world.Run(0.4);
    auto& popups = *WorldPopupUIController::Instance();
    std::string told;
    for (int i = 0; i < 4; ++i) {
        told += popups.OnBackKeyDown() ? "taken " : "free ";
        world.Run(0.4);
        told += Ends() + " ";
    }
    // The later dialog goes first and counts as refused. The one without a cancel button ends as
    // agreed, then the panel goes although it was opened last. The fourth press finds nothing open
    // and is left to others.
    EXPECT_EQ(told, "taken ?-? taken +-? taken +-- free +-- ");
}

TEST_F(PopupsTest, PanelsCloseWhenSomethingTakesTheWholeScreen) {
    auto* menu = WorldBasePopup::Create<WorldMenuPopup>(WorldBasePopup::LAYER::MENU);
    ends.push_back(menu->Open());
    Open("Leave?");
    world.Run(0.4);
    // The flag alone closes the panel; nobody calls `Close`. The dialog stays, as its question is
    // still open.
    WorldFlags::Set(isShooting, true);
    world.Run(0.4);
    EXPECT_EQ(Ends(), "+?");
    // Flags are set by static calls and don't belong to this fixture, so the test puts back what
    // it changed.
    WorldFlags::Set(isShooting, false);
}

TEST_F(PopupsTest, WhatSomethingElseClosesIsNoYes) {
    Open("Buy it?");
    world.Run(0.4);
    WorldPopupUIController::Instance()->CloseAll();
    world.Run(0.4);
    EXPECT_EQ(Ends(), "-");
    // A "-" alone would look like a refusal by the user; `isTakenAway` tells the two apart.
    EXPECT_TRUE(ends.back().isTakenAway());
}

TEST_F(PopupsTest, AClosingDialogReactsToNoTouch) {
    WorldSystemPopup& popup = Open("Leave?");
    world.Run(0.4);
    // `confirm` and `cancel` lie inside the buttons, so the tap goes to their parents.
    engine::SceneObject& confirm = *popup.confirm->Object().Parent();
    engine::SceneObject& cancel = *popup.cancel->Object().Parent();
    Tap(confirm);
    // Comes before any further `Run`, while the dialog is still closing. Were it taken, the end
    // might read "-".
    Tap(cancel);
    world.Run(0.4);
    EXPECT_EQ(Ends(), "+");
}

TEST_F(PopupsTest, ASubjectIsChosen) {
    auto& popup = *WorldBasePopup::Create<WorldSelectSubjectPopup>();
    popup.SetSubjects({"Friends", "Music", "Games", "Travel",
                       "A subject whose name is much too long for a row", "고양이", "Dogs", "Food",
                       "School"});
    auto choice = popup.Ask();
    world.Run(0.4);
    ExpectLook(folder, "Subject");
    // "Music" is second among the subjects, yet it is found at index 2: one more `ChoiceRow` comes
    // before the subjects' rows below the list.
    Tap(popup.list->Object().GetAllBelow<ChoiceRow>()[2]->Object());
    // Tapping a row only selects it. The choice is told when the popup is confirmed.
    popup.OnConfirm();
    world.Run(0.4);
    EXPECT_EQ(choice.Take(), "Music");
}

TEST_F(PopupsTest, AQuestionLooksAsItShould) {
    WorldSystemPopup::Ask(
        {.title = "Leave the room?",
         .text = "Your friends stay here. You can come back as long as there is a free place.",
         .confirm = "Leave",
         .cancel = "Stay"});
    world.Run(0.4);
    ExpectLook(folder, "Question");
}

TEST_F(PopupsTest, AQuestionOfAnyLengthCanBeAnswered) {
    std::string text;
    // 60 times 34 characters make 2040, for the title as well as for the text, so both must give
    // way for the buttons to stay in reach.
    for (int i = 0; i < 60; ++i) text += "Who builds a map may write a lot. ";
    WorldSystemPopup::Ask({.title = text, .text = text, .confirm = "Leave", .cancel = "Stay"});
    world.Run(0.4);
    // The check turns the screen itself through this function, to try the dialog upright and
    // lying.
    engine::ExpectFitsEveryPhone(world, "Long", [this](bool isUpright) { Turn(isUpright); });
}

TEST_F(PopupsTest, NobodyAnswersForEver) {
    bool isAsked = false;
    auto* popup = WorldMiniPopup::Create({.text = "Mina would like to talk with you.",
                                          .confirm = "Talk",
                                          .cancel = "Not now",
                                          .timeout = 5,
                                          .onOverrideConfirm = [&isAsked] {
                                              isAsked = true;
                                              // False keeps the popup open although the user
                                              // confirmed. What ends it here is the timeout of 5
                                              // seconds.
                                              return false;
                                          }});
    ends.push_back(popup->Open());
    world.Run(0.4);
    popup->OnConfirm();
    EXPECT_TRUE(isAsked);
    ExpectLook(folder, "Mini");
    bool isTimeouted = false;
    world.RunUntil([&] {
        isTimeouted = popup->isTimeouted();
        return isTimeouted;
    });
    // The popup knows of its timeout before its end is told: at that moment the end still waits,
    // and 0.4 seconds later it reads as not agreed.
    EXPECT_EQ(Ends(), "?");
    world.Run(0.4);
    EXPECT_EQ(Ends(), "-");
}

TEST_F(PopupsTest, MapsOpenMessagesByName) {
    auto* popup = WorldBasePopup::CreateByName("QuveloWorld.WorldSimpleMessagePopup",
                                               WorldBasePopup::LAYER::POPUP);
    // The routine lasts as long as the message: still running after 0.4 seconds, done after 3.4.
    auto routine = engine::Dispatcher::Start(popup->InitAndOpen(
        R"({"message": "The bridge is open!", "offsetPortrait": {"x": 10, "y": 300}})", 3));
    world.Run(0.4);
    ExpectLook(folder, "Message");
    EXPECT_FALSE(routine.Done());
    world.Run(3);
    EXPECT_TRUE(routine.Done());
    // Announced before the call that logs it. A name that leads to a template elsewhere is refused
    // like an unknown one, with null.
    world.Expect("No registered popup");
    EXPECT_EQ(WorldBasePopup::CreateByName("../parts/Dialog", WorldBasePopup::LAYER::POPUP),
              nullptr);
}

TEST_F(PopupsTest, MapsMayNameWhatHasNothingToShowThere) {
    world.Expect("[LoadIcon]");
    // Goes through the files themselves, so a new popup template is tested without being listed
    // here. The path is relative to the working directory.
    for (const auto& file : std::filesystem::directory_iterator("content/world/popup")) {
        std::string name = file.path().stem().string();
        // A popup without content may close itself during the three steps. The `Ref` is asked
        // again before destroying, where a plain pointer could dangle.
        engine::Ref popup(WorldBasePopup::CreateByName(name, WorldBasePopup::LAYER::POPUP));
        ASSERT_TRUE(popup) << name;
        popup->Open();
        for (int i = 0; i < 3; ++i) world.Step();
        if (popup) DestroyNow(popup->Object());
    }
}

TEST_F(PopupsTest, AStripLeadsOutOfWhatTheUserIsIn) {
    // The strip does nothing by itself when tapped; the function given here has to close it.
    auto* strip = WorldModeMenuPopup::Create("You are showing a picture to everybody", "Stop",
                                             [] { WorldModeMenuPopup::CloseActive(); });
    strip->Open();
    BuyGestureConfirmPopup::Create({.title = "Learn this gesture?",
                                    .text = "You can use it in all worlds.",
                                    .confirm = "Buy",
                                    .cancel = "Not now"},
                                   1234567)
        ->Open();
    world.Run(0.4);
    ExpectLook(folder, "Purchase");
    // The question over the strip is closed first, so that the tap below is meant for the strip
    // alone.
    WorldBasePopup::CloseActive<BuyGestureConfirmPopup>();
    world.Run(0.4);
    Tap(strip->button->Object());
    EXPECT_FALSE(WorldBasePopup::FindActive<WorldModeMenuPopup>());
}

TEST_F(PopupsTest, AQuestionGoesWithWhatItIsAbout) {
    bool isRiding = true;
    ends.push_back(WorldSystemPopup::Ask({.text = "Get off the Toy car?",
                                          .cancel = "QW_COMMON_CONFIRM_CANCLE",
                                          .isCurrent = [&isRiding] { return isRiding; }}));
    world.Run(0.5);
    EXPECT_EQ(Ends(), "?");
    isRiding = false;
    world.Run(0.5);
    EXPECT_EQ(Ends(), "-");
}

TEST_F(PopupsTest, NoToastLiesOverWhoAsks) {
    WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_OfflineUser_1on1Mode", "Mina");
    world.Run(0.5);
    auto* question =
        WorldMiniPopup::Create({.text = "Mina would like to talk.", .confirm = "Talk"});
    question->Open();
    world.Run(1);
    // Measures the animated bubble, not the popup's own object.
    const auto& toast = WorldBasePopup::FindActive<WorldToast>()->tweenAnimation->Object();
    engine::Rect told = engine::UiRect::Find(toast)->Box();
    engine::Rect asked = engine::UiRect::Find(*question->Object().Child("Panel"))->Box();
    // The toast's top lies under the question's lower edge, so neither covers the other.
    EXPECT_LT(told.y + told.height, asked.y);
}

TEST_F(PopupsTest, NewsCoverNothingThatIsRead) {
    WorldNotice::Show("Leo is here.");
    world.Run(0.5);
    ASSERT_TRUE(WorldBasePopup::FindActive<WorldNotice>());
    WorldBasePopup::CreateByName("WorldShopPopup", WorldBasePopup::LAYER::POPUP)->Open();
    world.Run(0.7);
    // The notice goes because another popup opened, not because anybody closed it.
    EXPECT_FALSE(WorldBasePopup::FindActive<WorldNotice>());
}

TEST_F(PopupsTest, ToastsLieBesidePanelsAndBelowWhatStandsAboveThem) {
    auto box = [](const engine::SceneObject& object) {
        return engine::UiRect::Find(object)->Box();
    };
    // Sizes are given upright; `Turn(false)` lays the screen down, which makes it 1334 wide.
    engine::Screen::SetSize(750, 1334);
    Turn(false);
    auto* panel = WorldBasePopup::Create<WorldMenuPopup>(WorldBasePopup::LAYER::MENU);
    panel->Open();
    world.Run(1);
    WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_ToRequest_Invite", "Maximilian Alexander");
    world.Run(1);
    const auto& bubble = WorldBasePopup::FindActive<WorldToast>()->tweenAnimation->Object();
    // The bubble's right edge may touch the panel's left one, but not pass it. The next check
    // keeps it from being pushed out on the left.
    EXPECT_LE(box(bubble).x + box(bubble).width, box(*panel->Object().Child("Panel")).x);
    EXPECT_GE(box(bubble).x, 0);
    panel->Close();
    auto& row = engine::SceneObject::Create("Row", *screen->Child("Hud"));
    // Marks the row as something to stay below; it is 200 high and spans the upper edge.
    row.Add<AtUpperEdge>();
    engine::UiRect::Of(row).SetForm(
        {.anchorMin = {0, 1}, .anchorMax = {1, 1}, .pivot = {0.5F, 1}, .size = {0, 200}});
    world.Run(0.9);
    // Half of 1334 is 667: with the panel closed the bubble is back in the middle, give or take 2,
    // and now below the row.
    EXPECT_NEAR(box(bubble).x + box(bubble).width / 2, 667, 2);
    EXPECT_LT(box(bubble).y + box(bubble).height, box(row).y);
}

TEST_F(PopupsTest, WhatFindsLittleRoomBesideAPanelIsNarrower) {
    auto* menu = WorldBasePopup::Create<WorldMenuPopup>(WorldBasePopup::LAYER::MENU);
    menu->Open();
    auto* strip =
        WorldExitContentsPopup::Create("You are showing a picture to everybody", "Stop", [] {});
    strip->Open();
    auto isFree = [&](const engine::SceneObject& object) {
        const engine::SceneObject& panel = *menu->Object().Child("Panel");
        engine::Rect box = engine::UiRect::Find(object)->Box();
        return box.x >= 0 && box.x + box.width <= engine::UiRect::Find(panel)->Box().x;
    };
    // A short phone with a notch, and a tablet.
    for (int height : {1334, 1000}) {
        engine::Screen::SetSize(750, height);
        engine::Screen::SetMargins({0, 0, 0, height == 1000 ? 24.0F : 40.0F});
        Turn(false);
        WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_ToRequest_Invite", "Maximilian Alexander");
        world.Run(1);
        EXPECT_TRUE(isFree(WorldBasePopup::FindActive<WorldToast>()->tweenAnimation->Object()));
        // On the tablet only the toast is checked; the strip has to be free of the panel on the
        // phone alone.
        EXPECT_TRUE(height == 1000 || isFree(*strip->Object().Child("Panel")));
        // Toasts come one after the other, so this one has to be gone before the next round
        // measures its own.
        world.Run(5);
    }
}

TEST_F(PopupsTest, TheWayOutOfARideLeavesTheLogsButtonsFree) {
    engine::Screen::SetSize(750, 1334);
    auto& corner = *screen->Child("Hud/CenterLeft");
    auto& log = engine::SceneObject::Create("Log", corner);
    log.Add<engine::Picture>().Rect().SetSize({480, 208});
    // The layout goes by the preferred size, so it repeats the size of the picture.
    log.Add<engine::LayoutElement>().preferred = {480, 208};
    Turn(false);
    auto box = [](engine::SceneObject& object) { return engine::UiRect::Find(object)->Box(); };
    // Taken after the turn and before the strip opens, so it can be compared with the place at the
    // end.
    const float usual = box(log).y;
    auto* strip = WorldExitContentsPopup::Create("You are riding.", "Get off", [] {});
    strip->Open();
    world.Run(0.5);
    engine::Rect above = box(*strip->Object().Child("Panel"));
    EXPECT_LE(box(log).y + box(log).height, above.y);
    Turn(true);
    world.Run(0.5);
    EXPECT_LE(box(log).y + box(log).height, box(*strip->Object().Child("Panel")).y);
    Turn(false);
    strip->Close();
    world.Run(0.5);
    // Exactly the old place: no rest of the shift may stay behind when the strip has closed.
    EXPECT_EQ(box(log).y, usual);
}

TEST_F(PopupsTest, ToastsComeOneAfterTheOther) {
    WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_OfflineUser_1on1Mode", "Mina");
    WorldToast::Show(TOAST_PRESET::ERROR, "QW_Toast_Unavailable");
    world.Run(1);
    ExpectLook(folder, "Toast");
    auto* toast = WorldBasePopup::FindActive<WorldToast>();
    ASSERT_TRUE(toast);
    EXPECT_EQ(toast->message->text, "Mina has left.");
    world.Run(2.5);
    // The same popup shows both messages, so the pointer from the first is still good. The second
    // call waited for its turn instead of replacing the first.
    EXPECT_EQ(toast->message->text, "You can't use this here.");
    world.Run(3);
    EXPECT_FALSE(WorldToast::IsActive());
    // The same toast looks different during a jump game, hence a look of its own. The flag is put
    // back below.
    WorldFlags::Set(isJumpGame, true);
    WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_Unavailable");
    world.Run(1);
    ExpectLook(folder, "GameToast");
    WorldFlags::Set(isJumpGame, false);
}

}  // namespace
}  // namespace QuveloWorld
