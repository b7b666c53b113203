/*
 * Plays the game's screens against a test server and checks their texts, their visible parts and
 * their pictures. A test opens a screen or begins a game with named players, raises server events
 * or clicks buttons, lets time pass and then reads the labels. The fixture supplies the canvas,
 * the comparison with stored pictures and made-up results, whose numbers the tests below rely on.
 * Requests are answered during a later step of the world, so a test steps before it looks at the
 * outcome.
 */
#include "engine/device/Device.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Camera.h"
#include "engine/testing/EveryPhone.h"
#include "engine/testing/Pictures.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/FitDesign.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/minigame/flow/GameResults.h"
#include "module/app/minigame/screen/UIEmoji.h"
#include "module/app/minigame/screen/UIFollowCell.h"
#include "module/app/minigame/screen/UIGameResult.h"
#include "module/app/minigame/screen/UIHead.h"
#include "module/app/minigame/screen/UIMain.h"
#include "module/app/minigame/screen/UIManager.h"
#include "module/app/minigame/screen/UIMatching.h"
#include "module/app/minigame/screen/UINotice.h"
#include "module/app/minigame/testing/ZombieTest.h"

using namespace MiniGame;
using engine::SceneObject;

namespace {

/// With a canvas over a meadow, in English.
class ScreensTest : public ZombieTest {
protected:
    // The language is fixed because the tests compare whole English sentences, and the plain
    // colour behind the screens is part of the stored pictures.
    ScreensTest() {
        auto english = engine::Resources::Load<Localization::LocalizationSet>("texts/English");
        Localization::Initialize(SystemLanguage::English, {&english, 1});
        auto& canvas = world.Create("CANVAS");
        canvas_ = canvas.Add<engine::Canvas>();
        auto& meadow = SceneObject::Create("Meadow", canvas);
        engine::UiRect::Of(meadow).Fill();
        meadow.Add<engine::Picture>().color = {0.42F, 0.64F, 0.55F, 1};
    }
    /// "Main.png", on a shorter phone "MainShort.png", and "MainWide.png".
    void ExpectLook(const std::string& name) {
        // Only the first entry spells out the tuple; the others take its type. The last part is
        // added to the name of the picture, so "Main" gives "Main.png", "MainShort.png" and
        // "MainWide.png".
        for (auto [width, height, end] :
             {std::tuple(750, 1624, ""), {750, 1334, "Short"}, {1624, 750, "Wide"}}) {
            engine::Screen::SetSize(width, height);
            world.Step();
            FitDesign(*canvas_, width < height);
            world.Run(0.1);
            engine::ExpectPicture(world.Picture(),
                                  "module/app/minigame/screen/pictures/" + name + end + ".png");
        }
        engine::ExpectFitsEveryPhone(world, name, [this](bool isUpright) {
            QuveloScreen::SetOrientation(isUpright ? engine::Orientation::Portrait
                                                   : engine::Orientation::LandscapeLeft);
            world.Step();
            // Copied from the engine's screen, so that code which asks QuveloScreen sees the same
            // size as the phone under test.
            QuveloScreen::SetSize({engine::Screen::Width(), engine::Screen::Height()});
            FitDesign(*canvas_, isUpright);
            world.Run(0.1);
        });
    }
    static void Click(const engine::Ref<engine::Button>& button) { button->clicked.Raise(); }
    /// Of the user, among six.
    void Tell(const RoleState& state) {
        // One entry for each player, all but the first left at their defaults. There must be a
        // player already, or there is no first entry to fill.
        std::vector<RoleState> states(size_t(players.Count()));
        states[0] = state;
        server.onPlayerInfo.Raise(states);
    }
    // The tests count on these numbers: 20 and 6 coins make 26 won, and with the 12 from before 38
    // in all. In `followInfo` only the second player is followed. `hasWon` applies to the user
    // alone, as the other three have always won.
    static GameResultContent Result(bool isZombie, bool hasWon) {
        GameResultContent content{.humans = 4, .coins = 12};
        content.mine = {.result = hasWon,
                        .isZombie = isZombie,
                        .killNum = 3,
                        .winCoin = 20,
                        .killCoin = 6,
                        .followInfo = {0, 1, 0}};
        content.all = {{.result = hasWon}, {.result = true}, {.result = true}, {.result = true}};
        return content;
    }

private:
    engine::Ref<engine::Canvas> canvas_;
};

TEST_F(ScreensTest, OneWaitsWithTips) {
    Open();
    auto* screen = engine::Scenes::First<UIMatching>();
    ASSERT_TRUE(screen);
    screen->UpdateLoadProgress(1, 3, "Loading the map");
    // One of three steps, shown with all its decimals instead of a rounded number.
    EXPECT_EQ(screen->loadProgressText->text, "33.33333%");
    ExpectLook("Matching");
    world.Run(5);
    EXPECT_EQ(screen->tipsText->text, "Things on the way help you: pick them up!");
    int left = 0;
    screen->ExitMatchAction = [&left] { ++left; };
    Click(screen->exitBut);
    EXPECT_EQ(left, 1);
}

TEST_F(ScreensTest, TheGamesScreenTellsWhatTheUserHas) {
    Begin({"me", "ann", "bob"});
    auto* screen = engine::Scenes::First<UIMain>();
    ASSERT_TRUE(screen);
    world.Step();
    // Both counts are joined to check them at once: "0" zombies and "3" humans.
    EXPECT_EQ(screen->zombieCountText->text + screen->humanCountText->text, "03");
    server.onHitPoints.Raise({100, 0, 100});
    UIManager::DestoryUI("Prefab/UINOTICE");
    // Whoever has no hit points left counts as a zombie, so 100, 0 and 100 make one zombie and two
    // humans.
    EXPECT_EQ(screen->zombieCountText->text + screen->humanCountText->text, "12");
    EXPECT_FALSE(screen->useItemBtn->Object().Active());
    Tell({.items = {{"a", 4, 1}}, .coins = 12});
    EXPECT_EQ(screen->coin->text, "X 12");
    EXPECT_TRUE(screen->useItemBtn->Object().Active());
    UINotice::Show("bob is a zombie now", 4, true);
    world.Run(1.5);
    ExpectLook("Main");

    server.Asked();
    // Holds for one request only: the first click is refused and the item stays, while the second
    // succeeds without a reset here.
    server.refuses = true;
    Click(screen->useItemBtn);
    world.Step();
    EXPECT_TRUE(screen->useItemBtn->Object().Active());
    Click(screen->useItemBtn);
    world.Step();
    EXPECT_FALSE(screen->useItemBtn->Object().Active());

    // A loss of hit points flashes the effect, which is gone again after 0.2 seconds.
    server.onHitPoints.Raise({60, 0, 100});
    EXPECT_TRUE(screen->hurtEffect->Active());
    world.Run(0.2);
    EXPECT_FALSE(screen->hurtEffect->Active());
    EXPECT_FALSE(screen->view->Object().Active());
    server.onHitPoints.Raise({0, 0, 100});
    // The user has an item again, but with no hit points left the button to use it stays hidden.
    Tell({.items = {{"b", 4, 1}}});
    EXPECT_TRUE(screen->view->Object().Active());
    EXPECT_FALSE(screen->useItemBtn->Object().Active());
}

TEST_F(ScreensTest, NoticesFollowEachOther) {
    Begin({"me", "ann"});
    UINotice::Show("first", 1);
    // A notice without text shows the seconds that it has left. It waits until the first one has
    // had its second.
    UINotice::Show("", 3);
    auto* strip = engine::Scenes::First<UINotice>();
    ASSERT_TRUE(strip);
    EXPECT_EQ(strip->contentText->text, "first");
    // 0.1 seconds into the second notice 2.9 of its 3 are left, shown as "2 s". A second later 1.9
    // are left, and after 4.2 in all both notices are over.
    world.Run(1.1);
    EXPECT_EQ(strip->contentText->text, "2 s");
    world.Run(1);
    EXPECT_EQ(strip->contentText->text, "1 s");
    world.Run(2.1);
    EXPECT_FALSE(engine::Scenes::First<UINotice>());
}

TEST_F(ScreensTest, FacesAreSentAndShownForAWhile) {
    Begin({"me", "ann"});
    auto* panel = engine::Scenes::First<UIEmoji>();
    ASSERT_TRUE(panel);
    auto opens = [&] {
        // A real touch at the button's place, which whatever lies above can catch. Click would
        // raise the event directly and get past the mask.
        world.Touch(engine::Vector2(panel->mEmojiBtn->Object().Position()));
        return panel->mScrollViewObj->Active();
    };
    EXPECT_TRUE(opens());
    // Drops the requests made so far, so that the next look at them finds only what the clicks
    // below caused.
    server.Asked();
    // Without a network Send returns at once: nothing is asked of the server.
    engine::Device::Now().network = engine::Network::None;
    Click(panel->mEmojiCellBtns[2]);
    EXPECT_EQ(server.Asked(), Lines());
    engine::Device::Now().network = engine::Network::Other;
    Click(panel->mEmojiCellBtns[2]);
    EXPECT_EQ(server.Asked(), Lines{"emoji 2"});
    EXPECT_FALSE(panel->mScrollViewObj->Active());
    world.Run(1.5);
    // Half of the mask is left after 1.5 seconds, so the wait lasts about 3. The 1.6 seconds below
    // take it past its end.
    EXPECT_NEAR(panel->mMaskUI->filled, 0.5, 0.05);
    EXPECT_FALSE(opens()) << "the next face has to wait";
    world.Run(1.6);
    EXPECT_FALSE(panel->mMaskUI->Object().Active());
    EXPECT_TRUE(opens());
}

TEST_F(ScreensTest, OverHeadsStandsHowPlayersAre) {
    Begin({"me", "ann"});
    MiniGame4PlayerBase& ann = Player(1);
    world.Step();
    auto heads = engine::Scenes::All<UIHead>();
    // Heads come in no promised order, so ann's is found by its player.
    auto own =
        std::ranges::find_if(heads, [&](UIHead* each) { return each->player.Get() == &ann; });
    ASSERT_NE(own, heads.end());
    UIHead& head = **own;
    server.onHitPoints.Raise({100, 50});
    // 50 hit points fill half of the bar, and std::to_string writes six decimals.
    EXPECT_EQ(head.nameText->text + " " + std::to_string(head.slider->filled), "ann 0.500000");
    ann.displayName = "Magdalena von Hohenstein";
    ann.changed.Raise();
    // The first 15 of 24 characters and three dots.
    EXPECT_EQ(head.nameText->text, "Magdalena von H...");
    // The barrier takes a place, but has no icon.
    server.onPlayerInfo.Raise({{}, {.buffs = {{1, 1}, {5, 1}, {2, 1}}}});
    std::string icons;
    for (const auto& icon : head.buffIcon) icons += icon->Object().Active() ? "*" : ".";
    // One mark for each place: the first and third buff have icons, the second has none and the
    // fourth place is empty.
    EXPECT_EQ(icons, "*.*.");

    auto& bubble = *head.emoji->Object().Parent();
    auto face = [&](int index, bool shows) {
        server.onGameEvent.Raise({GameEvent::Emoji, 1, index, shows});
        return bubble.Active();
    };
    // No picture has this number, so the bubble stays closed.
    EXPECT_FALSE(face(99, true));
    EXPECT_TRUE(face(2, true));
    // The end of a face that isn't the one on show leaves the bubble open; only the end of face 2
    // closes it.
    EXPECT_TRUE(face(3, false));
    EXPECT_FALSE(face(2, false));
    face(2, true);
    // The flat screens would cover the picture, which is to show just the head in the world.
    engine::Scenes::Find("CANVAS")->SetActive(false);
    auto& eye = world.Create("Eye");
    eye.tag = "MainCamera";
    eye.Add<engine::Camera>().background = {0.42F, 0.64F, 0.55F, 1};
    eye.SetPosition(ann.Object().Position() + engine::Vector3(0, 0.8F, -3.5F));
    engine::Screen::SetSize(400, 400);
    world.Run(0.1);
    engine::ExpectPicture(world.Picture(), "module/app/minigame/screen/pictures/Head.png");
    // No event ends this face. The bubble closes by itself, here 3.2 seconds after the last step
    // began.
    world.Run(3.1);
    EXPECT_FALSE(bubble.Active());
}

TEST_F(ScreensTest, TheResultCountsUpAndLetsTheUserFollowOthers) {
    Begin({"me", "ann", "bob"});
    UIManager::ClearPool();
    auto* screen = UIGameResult::ShowGameResult(Result(false, true));
    ASSERT_TRUE(screen);
    // The numbers count up one after another, so each check waits until its own has arrived.
    world.Run(0.7);
    EXPECT_EQ(screen->characterCountText->text, "4");
    world.Run(1);
    EXPECT_EQ(screen->winCoinCountText->text, "26");
    EXPECT_EQ(screen->allCoinCountText->text, "38");
    ExpectLook("Result");
    world.Touch(engine::Vector2(screen->nextBut->Object().Position()));
    EXPECT_TRUE(screen->EndPanelRect->Active());
    ExpectLook("Players");

    // The user first, who can't follow himself; ann is followed already.
    std::vector<UIFollowCell*> rows = screen->winFollowCollection->GetAllBelow<UIFollowCell>();
    ASSERT_EQ(rows.size(), 3);
    EXPECT_FALSE(rows[0]->followBut->Object().Active());
    server.Asked();
    // Asks nothing, because this player is followed already.
    Click(rows[1]->followBut);
    server.refuses = true;
    Click(rows[2]->followBut);
    // The request of the click before is still unanswered, so this one is ignored and the server
    // is asked once.
    Click(rows[2]->followBut);
    EXPECT_EQ(server.Asked(), Lines{"follow id of bob"});
    world.Step();
    // After the refusal the button offers to follow again, and the next click succeeds.
    EXPECT_EQ(rows[2]->followStateText->text, "Follow");
    Click(rows[2]->followBut);
    world.Step();
    EXPECT_EQ(rows[2]->followStateText->text, "Following");
}

TEST_F(ScreensTest, AResultThatIsToldTwiceIsShownOnce) {
    Feature<GameResults>();
    Begin({"me", "ann"});
    // Two players, both with default results. The second event must not open another screen over
    // the first.
    server.onResult.Raise({{}, {}});
    server.onResult.Raise({{}, {}});
    EXPECT_EQ(engine::Scenes::All<UIGameResult>().size(), 1);
}

TEST_F(ScreensTest, WhoeverWasCaughtIsSeenWholeOnATablet) {
    Begin({"me", "Bartholomew Featherstonehaugh", "carl", "dora"});
    UIManager::ClearPool();
    auto* screen = UIGameResult::ShowGameResult(Result(true, true));
    // The size changes after the screen was opened, so its layout has to follow. The long name
    // above makes one row as wide as it may get.
    engine::Screen::SetSize(750, 1000);
    engine::Screen::SetMargins({0, 20, 0, 24});
    QuveloScreen::SetSize({750, 1000});
    world.Run(0.1);
    Click(screen->nextBut);
    world.Run(0.1);
    const SceneObject& rows = *screen->winFollowCollection;
    EXPECT_EQ(rows.ChildCount(), 4U);
    // The list must be no higher than the parent that holds it, or some of the four rows would be
    // cut off.
    EXPECT_LE(engine::UiRect::Find(rows)->Height(), engine::UiRect::Find(*rows.Parent())->Height());
}

TEST_F(ScreensTest, EachOutcomeHasItsWords) {
    Begin({"me", "ann", "bob"});
    // The numbers come from Result: humans read the 4 who are left, zombies their own 3 bites.
    struct {
        bool isZombie;
        bool hasWon;
        const char* says;
    } const cases[] = {{false, true, "You got away! Still human 4"},
                       {false, false, "Nobody got away … Still human 4"},
                       {true, true, "Nobody got away! Bitten by you 3"},
                       {true, false, "Some got away … Bitten by you 3"}};
    for (const auto& test : cases) {
        auto* screen = UIGameResult::ShowGameResult(Result(test.isZombie, test.hasWon));
        world.Step();
        EXPECT_EQ(screen->descriptText->text + " " + screen->characterDescriptText->text + " " +
                      screen->characterCountText->text,
                  test.says);
        // Removed at once, so that the next case begins without this screen.
        DestroyNow(screen->Object());
    }
}

}  // namespace
