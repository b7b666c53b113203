/*
 * Checks what the user sees in a jump map and what the server is asked for meanwhile: the shop,
 * rewards, the start of a round, the joystick and the ranks. The fixture lets a user come into a
 * running jump game; a test then acts on a popup or pushes an event, answers the calls itself and
 * runs the world's time between the steps. server.Names() hands over the calls made since it was
 * last asked, so the order of these checks matters.
 */
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/master-data/testing/WithTables.h"
#include "module/app/room-common/Misc.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/activity/jump-tower/JumpGame.h"
#include "module/app/world/activity/jump-tower/JumpGameEventRewardPopup.h"
#include "module/app/world/activity/jump-tower/JumpGameItem.h"
#include "module/app/world/activity/jump-tower/JumpGameRankUI.h"
#include "module/app/world/activity/jump-tower/JumpGameSettings.h"
#include "module/app/world/activity/jump-tower/JumpShopConfirmPopup.h"
#include "module/app/world/activity/jump-tower/JumpTower.h"
#include "module/app/world/quest/WorldQuestManager.h"
#include "module/app/world/ranking/WorldRankingRewardController.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/screen/WorldTutorialController.h"
#include "module/app/world/testing/OwnContent.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

using Lines = std::vector<std::string>;

class JumpScreensTest : public WorldTest {
protected:
    JumpScreensTest() {
        Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        Begin();
        WorldFlags::Set(isJumpGame, true);
        Come("me");
        // Takes the calls made on entering off the list, so that a test sees its own only.
        server.Names();
    }

    MasterData::WithTables tables{{"TowerOfHellShop", "TowerOfHellItem", "TowerOfHellPlayReward",
                                   "BackgroundEvent", "EventReward"}};
    // Members are built before the constructor's body runs, so the tables and these components are
    // there when the user comes.
    JumpGame& game = scene.Add<JumpGame>();
    JumpTower& tower = scene.Add<JumpTower>();
    WorldQuestManager& quests = scene.Add<WorldQuestManager>();
};

TEST_F(JumpScreensTest, AThingIsBoughtPutOnAndMadeBetterForCoins) {
    // Pictures of items come with the worlds' content.
    world.Expect("Item/umbrella");
    // With 99 coins the price isn't reached: confirming must not call the server.
    game.SetItems({}, 99);
    Game::JumpShopConfirmPopup::Show(MasterData::TowerOfHellShop::Get("tower_umbrella"));
    world.Run(1);
    auto popup = [] { return WorldBasePopup::FindActive<Game::JumpShopConfirmPopup>(); };
    popup()->OnConfirm();
    EXPECT_EQ(server.Names(), Lines());
    JumpGameUser::SetCoins(400);
    popup()->OnConfirm();
    // Confirming again before the answer must not buy a second time; one call is expected for
    // both.
    popup()->OnConfirm();
    world.Run(0.1);
    EXPECT_EQ(server.Names(), Lines{"BuyTowerOfHellItem"});
    qwpb::ResBuyTowerOfHellItem bought;
    bought.add_itemlist("tower_umbrella_1");
    bought.set_coin(300);
    Reply(bought);
    world.Run(1);
    EXPECT_FALSE(popup());

    Game::JumpShopConfirmPopup::Show(MasterData::TowerOfHellShop::Get("tower_umbrella"));
    world.Run(1);
    // The item is owned now, so this only turns to the price of the next level and nothing is
    // sent.
    popup()->OnConfirm();
    EXPECT_EQ(server.Names(), Lines());
    // At the price, cancelling goes one step back instead of closing, so the next two
    // confirmations are again one to show the price and one to pay it.
    popup()->OnCancel();
    ASSERT_TRUE(popup());
    popup()->OnConfirm();
    popup()->OnConfirm();
    world.Run(0.1);
    EXPECT_EQ(server.Names(), Lines{"LevelUpTowerOfHellItem"});
    qwpb::ResLevelUpTowerOfHellItem better;
    better.add_itemlist("tower_umbrella_2");
    // The answer sets no coins, which reads as 0 in a protobuf message; that is the balance
    // expected at the end.
    better.set_equipitemid("tower_umbrella_2");
    Reply(better);
    // Level 2 has no next one, so the popup leaves the price and shows the item as complete and
    // worn.
    EXPECT_TRUE(popup()->buttonMax->Active());
    EXPECT_TRUE(popup()->equipped->Active());
    popup()->OnClickNo();
    // An answer that names no item means that nothing is worn any more.
    Reply(qwpb::ResEquipTowerOfHellItem());
    EXPECT_EQ(JumpGame::Worn(), "");
    EXPECT_EQ(JumpGameUser::Coins(), 0);
}

TEST_F(JumpScreensTest, ADoubleTapPaysNoPriceThatNobodyHasRead) {
    world.Expect("Item/umbrella");
    game.SetItems({"tower_umbrella_1"}, 1000);
    Game::JumpShopConfirmPopup::Show(MasterData::TowerOfHellShop::Get("tower_umbrella"));
    world.Run(1);
    engine::Ref popup = WorldBasePopup::FindActive<Game::JumpShopConfirmPopup>();
    // Goes through a real touch in the middle of the button, since the guard against double taps
    // is passed over when OnConfirm is called directly.
    auto tap = [&] {
        const auto& rect = *engine::UiRect::Find(*popup->buttonYes);
        world.Touch(engine::Vector2(popup->buttonYes->PointToWorld({rect.Local().Center(), 0})));
        world.Run(0.3);
    };
    // "Upgrade", then what that costs.
    tap();
    EXPECT_TRUE(popup->cost->Active());
    // This comes 0.3 seconds after the tap that brought the price, too soon to have read it, and
    // must send nothing. The next one pays, and the one after that finds the order under way.
    tap();
    EXPECT_EQ(server.Names(), Lines());
    tap();
    tap();
    EXPECT_EQ(server.Names(), Lines{"LevelUpTowerOfHellItem"});
    // No answer has come yet, so the button stays locked.
    EXPECT_FALSE(popup->buttonYes->Get<engine::Button>()->interactable);
}

TEST_F(JumpScreensTest, WhatIsPaidForIsOwnedThoughNobodyLooksAnyMore) {
    world.Expect("Item/umbrella");
    game.SetItems({}, 400);
    Game::JumpShopConfirmPopup::Show(MasterData::TowerOfHellShop::Get("tower_umbrella"));
    world.Run(1);
    auto* popup = WorldBasePopup::FindActive<Game::JumpShopConfirmPopup>();
    popup->OnConfirm();
    // Nothing is owned yet, so cancelling closes the popup while the order goes on without it.
    popup->OnCancel();
    world.Run(1);
    EXPECT_FALSE(WorldBasePopup::FindActive<Game::JumpShopConfirmPopup>());
    qwpb::ResBuyTowerOfHellItem bought;
    bought.add_itemlist("tower_umbrella_1");
    bought.set_coin(300);
    Reply(bought);
    EXPECT_TRUE(game.Owned("tower_umbrella"));
    EXPECT_EQ(JumpGameUser::Coins(), 300);
}

TEST_F(JumpScreensTest, AnEventsRewardIsTheUsersThoughTheAnswerIsLost) {
    world.Expect("Item/event_tower");
    game.user.eventCoins = 4;
    auto* popup = WorldBasePopup::Create<Game::JumpGameEventRewardPopup>();
    popup->Init("event_tower");
    popup->Open();
    world.Run(0.5);
    server.Names();
    popup->OnClick(3);
    // A second click while the first is being answered must not ask for the reward twice.
    popup->OnClick(3);
    EXPECT_EQ(server.Names(), Lines{"GetTowerOfHellEventReward"});
    // Without an answer it is open whether the reward was given, so the game asks for the user's
    // state instead of asking for the reward again.
    Lose();
    EXPECT_EQ(server.Names(), Lines{"GetTowerOfHellInfo"});
    qwpb::ResGetTowerOfHell told;
    told.set_eventcoin(4);
    // Step 3 is among those received, which settles it: the reward was given and is shown as if
    // the answer had come.
    told.add_clearstep(3);
    Reply(told);
    world.Run(0.5);
    EXPECT_EQ(QuveloAccountUser::GetItemQuantity("HAT_00"), 1);
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldEventQuestRewardReceivePopup>());
}

TEST_F(JumpScreensTest, ASeasonsRewardComesFirstThenWhatTheHouseGives) {
    world.Expect("Item/jump_coin");
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_TowerOfHell);
    event.mutable_towerofhell()->set_starttime(Misc::ServerTime() + 20);
    Push(event);
    EXPECT_EQ(server.Names(), Lines{"GetTowerOfHellInfo"});
    qwpb::ResGetTowerOfHell told;
    told.set_coin(80);
    told.mutable_rankingreward()->set_prevrank(2);
    // 50 coins for the rank and 30 from the house, each to be shown in a popup of its own.
    for (auto [cash, amount] : {std::pair(told.mutable_rankingreward()->mutable_cash(), 50),
                                {told.mutable_promotioncash(), 30}}) {
        cash->set_cashid("jump_coin");
        cash->set_changedcash(amount);
    }
    Reply(told);
    // The balance is what the server tells, 80; the two amounts are only shown and not added to
    // it.
    EXPECT_EQ(JumpGameUser::Coins(), 80);
    auto popup = [] { return WorldBasePopup::FindActive<WorldRankingRewardController>(); };
    // The second popup comes only after the first was confirmed, and the order is fixed: rank
    // first, then event.
    for (const char* source : {"RankingBoard", "Event"}) {
        world.Run(1);
        ASSERT_TRUE(popup());
        EXPECT_TRUE(popup()->descReward->text.contains(source));
        popup()->OnConfirm();
    }
    world.Run(1);
    EXPECT_FALSE(popup());
}

TEST_F(JumpScreensTest, WhoReadsACardIsToldAfterItToWaitOrToGo) {
    UseOwnContent(world);
    struct Case {
        const char* card;
        /// In seconds from now.
        double begins, isRead;
        bool isTold;
    };
    // "Play" is put away after 2 of the 4 seconds before the start, so the user is told to wait.
    // "Watch" is read for 5 seconds, past the start, and "Fly" is shown when the round began a
    // second ago; both lead to "Go".
    for (auto [card, begins, isRead, isTold] :
         {Case{"Play", 4, 2, true}, {"Watch", 4, 5, false}, {"Fly", -1, 1, false}}) {
        auto* tutorial = WorldTutorialController::Show(std::string("world/tutorials/") + card);
        ASSERT_TRUE(tutorial);
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_TowerOfHell);
        event.set_ts(Misc::ServerTime());
        event.mutable_towerofhell()->set_starttime(event.ts() + begins);
        Push(event);
        world.Run(isRead);
        world.Settle();
        // Nothing may appear over the card while it is still being read.
        EXPECT_FALSE(engine::Scenes::Find("Go")) << card;
        tutorial->Hide();
        world.Run(0.5);
        EXPECT_EQ(engine::Scenes::Find("Go") != nullptr, !isTold) << card;
        auto* toast = WorldBasePopup::FindActive<JumpGameToast>(WorldBasePopup::LAYER::TOPMOST);
        EXPECT_EQ(toast && toast->message->text == "JumpGame_Toast_Intermission_Info", isTold)
            << card;
        // Lets the toast or the "Go" pass, and the start that "Play" is still waiting for, before
        // the next card.
        world.Run(4);
    }
}

TEST_F(JumpScreensTest, AMapSaysWhereAThumbMaySteerAndTheRingStaysWhereItIs) {
    auto content = engine::Resources::Load<engine::Template>("world/hud/Joystick");
    auto& joystick = engine::Instantiate(*content, engine::Scenes::Find("Hud"));
    const engine::SceneObject& ring = joystick.Get<QuveloWorldJoystick>()->base->Object();
    engine::Vector3 before = ring.Position();
    auto settings = engine::Make<Game::JumpGameEnvironmentSettings>();
    // Both are 0 unless set, which would take away gravity and jumping; 1 leaves them as they are.
    settings->gravityModifier = settings->jumpModifier = 1;
    settings->joystickArea = {500, 400};
    // The settings are handed over in the callback because OnCreate reads them and does nothing
    // without them.
    world.Create("Map").Add<Game::JumpGameSettingLoader>(
        [&](Game::JumpGameSettingLoader& loader) { loader.environment = settings; });
    EXPECT_EQ(engine::UiRect::Of(joystick).Size(), settings->joystickArea);
    EXPECT_NEAR(glm::distance(ring.Position(), before), 0, 0.01F);
}

TEST_F(JumpScreensTest, TheFirstThreeAtTheTopStandSideBySideTheLastOneOutside) {
    auto content = engine::Resources::Load<engine::Template>("world/hud/JumpRank");
    auto& panel = engine::Instantiate(*content, engine::Scenes::Find("Screen"));
    auto arrive = [this](const std::string& user, int rank) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_TowerOfHellRank);
        event.set_sender(user);
        event.set_towerofhellclearrank(rank);
        Push(event);
    };
    arrive("ann", 1);
    // The second arrival comes while the panel is hidden and must still be there when it is shown
    // again.
    panel.SetActive(false);
    arrive("me", 2);
    // Rank 4 is beyond the three slots and must not take the free third one.
    arrive("bob", 4);
    panel.SetActive(true);
    world.Run(1.5);
    const auto& slots = panel.Get<Game::JumpGameRankUI>()->slots;
    // The slots stand 81.5 apart: the first at -116.5, the second at -35.
    EXPECT_NEAR(engine::UiRect::Of(slots[0]->Object()).Position().x, -116.5F, 1);
    EXPECT_NEAR(engine::UiRect::Of(slots[1]->Object()).Position().x, -35, 1);
    EXPECT_TRUE(slots[1]->myEffect->Active());
    EXPECT_FALSE(slots[2]->Object().Active());
}

}  // namespace
}  // namespace QuveloWorld
