/*
 * Plays both sides of fishing: the tests press what the user would press, and push the events the
 * server would send. Asked() returns the requests made since it was last called, so each check
 * covers only the steps since the one before. Lose() lets a request fail, and world.Run() lets the
 * seconds of a wait, a fight or a show pass. The state of the user, the flags and the spots of the
 * pond then tell whether each step was followed.
 */
#include "module/app/world/activity/fishing/Fishing.h"

#include "engine/scene/Scenes.h"
#include "module/app/master-data/testing/WithTables.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/activity/fishing/FishingUser.h"
#include "module/app/world/activity/fishing/book/WorldCollectionPopup.h"
#include "module/app/world/activity/fishing/tackle/FishingTackle.h"
#include "module/app/world/item/Balance.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/testing/ActivityTest.h"
#include "module/app/world/testing/Catalogue.h"
#include "module/app/world/testing/OwnContent.h"

namespace QuveloWorld {
namespace {

using Lines = std::vector<std::string>;
using STATE = FishingUser::STATE;

class FishingTest : public ActivityTest<Fishing> {
protected:
    FishingTest() {
        UseOwnContent(world);
        engine::Preferences::SetInt("world.fishing.tutorial", 1);
        Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        ShowCatalogue(world, R"({"contents": [{"id": "QW_ITEM_PASTEBAIT", "title": "Bait"}]})");
        Own(20);
        // The pond has to be placed before players sit down, since its children "Left" and "Right"
        // are the spots they take.
        pond = Place("Fishing", {0, 0, 10});
        Begin();
        Come("me");
        Come("ann");
        // Throws away what the start and the joining have asked for, so that a test begins with an
        // empty list.
        Asked();
    }
    static void Own(int baits) {
        QuveloContent bait;
        bait.id = FishingTackle::UsualBait;
        VezeZurozu::Net::Extensions::SetCount(bait, baits);
    }
    WorldFishingObjectArea& Spot(const char* name) const {
        return *pond->Child(name)->Get<WorldFishingObjectArea>();
    }
    static qwpb::DivisionEvent Told(qwpb::EventType kind, const std::string& user) {
        qwpb::DivisionEvent event;
        event.set_eventtype(kind);
        event.set_sender(user);
        return event;
    }
    // The spot goes by the name the server uses, such as "playground_left", and not by that of the
    // scene object, "Left".
    void Sit(const std::string& user, const std::string& spot) {
        qwpb::DivisionEvent event = Told(qwpb::ET_ReadyFishing, user);
        event.mutable_readyfishing()->set_fishingspot(spot);
        Push(event);
    }
    void Cast(const std::string& user, int bite) {
        qwpb::DivisionEvent event = Told(qwpb::ET_SettingFishing, user);
        event.mutable_setfishing()->set_bite(bite);
        Push(event);
    }
    // The count is what remains after the bite, not what was used up.
    void Bite(const std::string& user, int baitsLeft) {
        qwpb::DivisionEvent event = Told(qwpb::ET_StartFishingMiniGame, user);
        event.mutable_startminigame()->mutable_species()->set_species("fish_carp");
        auto& bait = *event.mutable_startminigame()->mutable_item();
        bait.mutable_changed()->set_item(FishingTackle::UsualBait);
        bait.set_count(baitsLeft);
        Push(event);
    }
    // The server sends the new balance along with the gain: 20 coins come as a balance of 520 and
    // a change of 20. Without coins there is no cash in the result at all.
    void Land(const std::string& user, bool success, int coins = 0) {
        qwpb::DivisionEvent event = Told(qwpb::ET_EndFishingMiniGame, user);
        auto& result = *event.mutable_endminigame()->mutable_rt();
        result.set_success(success);
        result.mutable_species()->set_species("fish_carp");
        result.mutable_species()->set_size(40);
        if (coins > 0) {
            result.mutable_cash()->set_cashid("coin");
            result.mutable_cash()->set_cash(500 + coins);
            result.mutable_cash()->set_changedcash(coins);
        }
        Push(event);
    }
    // NONE also stands for a user who isn't fishing and so has no FishingUser.
    STATE State() const { return feature->User() ? feature->User()->State() : STATE::NONE; }

    MasterData::WithTables tables{{"Fish", "FishingItem", "FishingGauge", "Constants",
                                   "WorldLocalization", "Background", "Item", "ItemCollectionPage",
                                   "CollectionPageReward", "CollectionNavigation"}};
    engine::Ref<engine::SceneObject> pond;
};

TEST_F(FishingTest, EachStepIsAskedForAndTold) {
    Spot("Left").OnClick();
    // The second click comes while the first request is still open and must not send another.
    Spot("Left").OnClick();
    EXPECT_EQ(Asked(), Lines{"ReadyFishing"});
    // Before the reply.
    Sit("me", "playground_left");
    EXPECT_EQ(State(), STATE::WAIT);
    EXPECT_TRUE(WorldFlags::Is(isFishingReady));
    feature->OnClickCastFishing();
    EXPECT_EQ(Asked(), Lines{"SetFishing"});
    Cast("me", 10);
    EXPECT_EQ(State(), STATE::READY);
    feature->OnClickCastFishing();
    EXPECT_EQ(Asked(), Lines{"CancelSetFishing"});
    Push(Told(qwpb::ET_CancelSetFishing, "me"));
    // Twelve seconds are more than the bite of 10 needs, so the silence shows that taking the line
    // back has stopped the wait.
    world.Run(12);
    EXPECT_EQ(Asked(), Lines()) << "it was taken back";

    Cast("me", 10);
    // For a bite of 10 the request is still out at 9.4 seconds and has been made by 9.8, a little
    // before the full time.
    world.Run(9.4);
    EXPECT_EQ(Asked(), Lines());
    world.Run(0.4);
    EXPECT_EQ(Asked(), Lines{"StartFishingGame"});
    Bite("me", 0);
    EXPECT_EQ(State(), STATE::FISHING);
    // The bite brought a count of 0, which replaces the 20 baits of the fixture.
    EXPECT_FALSE(FishingTackle::CheckSelectedCount());
    world.Settle();
    // Nobody taps here: the fight ends by itself within these sixteen seconds.
    world.Run(16);
    EXPECT_EQ(Asked(), Lines{"EndFishingGame"});
    Land("me", true, 20);
    EXPECT_EQ(Balance::Of(Balance::Coin), 520);
    // Long enough for the 2.083 seconds that FishingStay waits before the catch is shown.
    world.Run(3);
    auto* card = WorldBasePopup::FindActive<WorldFishingRewardView>();
    ASSERT_TRUE(card);
    card->OnConfirm();
    world.Run(1);
    EXPECT_EQ(Asked(), Lines{"EndFishingShow"});
    Push(Told(qwpb::ET_EndFishingShow, "me"));
    EXPECT_EQ(State(), STATE::WAIT);

    feature->OnClickCastFishing();
    EXPECT_EQ(Asked(), Lines()) << "no bait is left";
}

TEST_F(FishingTest, BaitThatTheShellHasYetToLoadCanBeCast) {
    // The shell says the content is null, while the fixture has already set a count of 20. The
    // cast has to be asked for all the same.
    world.shell.Answer("isNullContent", true);
    world.shell.Answer("findContentJson", "");
    Sit("me", "playground_left");
    feature->OnClickCastFishing();
    EXPECT_EQ(Asked(), Lines{"SetFishing"});
}

TEST_F(FishingTest, ALostStepNeverKeepsTheUser) {
    Sit("me", "playground_left");
    Cast("me", 1);
    world.Run(2.7);
    Bite("me", 19);
    world.Settle();
    world.Run(16);
    EXPECT_EQ(Asked(), (Lines{"StartFishingGame", "EndFishingGame"}));
    // The first loss leads to a second EndFishingGame, and the next one to giving up with
    // EndFishing.
    Lose();
    Lose();
    EXPECT_EQ(Asked(), (Lines{"EndFishingGame", "EndFishing"}));
    // EndFishing gets no answer either. Once Activity::Patience is over the user is let go without
    // one, and the flag, the controller and the spot are given back.
    world.Run(Activity::Patience + 0.1);
    EXPECT_EQ(State(), STATE::NONE);
    EXPECT_FALSE(WorldFlags::Is(isFishingMode));
    EXPECT_FALSE(WorldBasePopup::FindActive<WorldFishingController>());
    EXPECT_TRUE(Spot("Left").IsFree());
}

TEST_F(FishingTest, TheFishIsGoneForWhoLosesTheScreen) {
    Sit("me", "playground_left");
    // While the user only waits, closing all popups ends nothing and the exit popup returns.
    // Later, during the fight, the same call costs the fish.
    WorldPopupUIController::Instance()->CloseAll();
    world.Run(1);
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldExitContentsPopup>()) << "the way out comes back";
    Cast("me", 1);
    world.Run(2.7);
    Bite("me", 19);
    world.Settle();
    // Drops the requests made up to the fight, so that the next check sees only what closing the
    // popups has caused.
    Asked();
    WorldPopupUIController::Instance()->CloseAll();
    world.Run(1);
    EXPECT_EQ(Asked(), Lines{"EndFishingGame"});
    EXPECT_FALSE(server.Last(QWorld::EndFishingGame).success());
}

TEST_F(FishingTest, WhatWasOpenedWhileWaitingMakesWayForTheFish) {
    Sit("me", "playground_left");
    Cast("me", 5);
    auto* rewards =
        WorldBasePopup::CreateByName("WorldEventQuestRewardPopup", WorldBasePopup::LAYER::MENU);
    rewards->Open();
    world.Run(1);
    // Only about one of the five seconds has passed: the server's event starts the fight, whatever
    // is left of the wait.
    Bite("me", 19);
    world.Run(1);
    EXPECT_FALSE(WorldBasePopup::FindActive("WorldEventQuestRewardPopup"));
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldFishingController>());
}

TEST_F(FishingTest, WhoLeavesInTheMiddleMakesRoomAndAFailureGoesByItself) {
    Sit("ann", "playground_right");
    Cast("ann", 5);
    EXPECT_FALSE(Spot("Right").IsFree());
    // No EndFishing comes for her; leaving the room has to free the spot by itself.
    Leave("ann");
    EXPECT_TRUE(Spot("Right").IsFree());
    Sit("me", "playground_right");
    Land("me", false);
    // Nobody confirms the failure. It is still shown after 5.5 seconds, reeling in included, and
    // EndFishingShow is asked for by 5.7.
    world.Run(5.5);
    EXPECT_EQ(Asked(), Lines());
    world.Run(0.2);
    EXPECT_EQ(Asked(), Lines{"EndFishingShow"});
}

TEST_F(FishingTest, TheWhiteFadesWhileTheCatchIsShown) {
    Sit("me", "playground_left");
    Land("me", false);
    auto isSeen = [](const char* effect) { return engine::Scenes::Find(effect) != nullptr; };
    ASSERT_TRUE(world.RunUntil([&] { return isSeen("Fishing/UIFX_WhiteOut"); }, 3));
    ASSERT_TRUE(world.RunUntil([&] { return isSeen("Fishing/UIFX_FS_Fail"); }, 3));
    // The white came first and has to be there still when the failure appears, so that the two
    // overlap.
    EXPECT_TRUE(isSeen("Fishing/UIFX_WhiteOut"));
}

TEST_F(FishingTest, WhoWasAtItBeforeWeCameIsSeenAtIt) {
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_Players);
    auto& bob = *event.mutable_roomplayerlist()->add_players();
    bob.set_accountid("bob");
    bob.set_quvelometa("{}");
    auto& fishing = *bob.mutable_fishingplayer();
    fishing.set_spot("playground_right");
    // He has already cast when the list arrives, so the float has to appear without any event for
    // the cast.
    fishing.set_status(qwpb::FSP_Set);
    fishing.mutable_setfishing()->set_bite(3);
    // The room tells of them before the map is there.
    DestroyNow(*pond);
    Push(event);
    pond = Place("Fishing", {0, 0, 10});
    // The avatar comes after the new pond. From here on the stay can find its spot, take it and
    // show the float it couldn't show before.
    feature->OnAvatar(*WorldPlayerRegistry::Get("bob"));
    world.Settle();
    EXPECT_TRUE(Spot("Right").BaitEffect());
    EXPECT_TRUE(feature->StayOf("bob"));
    EXPECT_FALSE(Spot("Right").IsFree());
    Push(Told(qwpb::ET_EndFishing, "bob"));
    EXPECT_TRUE(Spot("Right").IsFree());
}

TEST_F(FishingTest, ARewardOfTheBookCountsThoughTheBookWasClosed) {
    WorldCollectionPopup::Show();
    world.Run(0.5);
    Asked();
    auto* book = WorldBasePopup::FindActive<WorldCollectionPopup>();
    book->OnGetPageReward();
    // The first request is still open, so the second press sends nothing.
    book->OnGetPageReward();
    EXPECT_EQ(Asked(), Lines{"GetCollectionPageReward"});
    book->Close();
    world.Run(1);
    qwpb::ResGetCollectionPageReward told;
    told.mutable_cash()->set_cashid("coin");
    told.mutable_cash()->set_cash(600);
    told.mutable_cash()->set_changedcash(100);
    // The popup is closed by now, yet the reply still counts. The balance becomes the 600 that was
    // sent; the 100 only tells the change.
    Reply(told);
    EXPECT_EQ(Balance::Of(Balance::Coin), 600);
}

TEST_F(FishingTest, ABookWhoseRewardWasLostShowsWhatTheServerHasGiven) {
    WorldCollectionPopup::Show();
    world.Run(0.5);
    Asked();
    auto* book = WorldBasePopup::FindActive<WorldCollectionPopup>();
    book->OnGetPageReward();
    // Nothing was given: it is asked for again.
    Lose();
    // A lost request doesn't tell whether the server gave the reward, so the book is asked for
    // before anything else is tried.
    EXPECT_EQ(Asked(), (Lines{"GetCollectionPageReward", "GetCollection"}));
    // An empty reply leaves pagereward at false, so the reward wasn't given, and the book asks for
    // it again by itself within three seconds.
    Reply(qwpb::ResGetCollection());
    world.Run(3);
    EXPECT_EQ(Asked(), Lines{"GetCollectionPageReward"});
    Lose();
    EXPECT_EQ(Asked(), Lines{"GetCollection"});
    qwpb::ResGetCollection told;
    // This time the reward was given and only the answer got lost, so the book has to show it as
    // received.
    told.set_pagereward(true);
    Reply(told);
    world.Run(0.5);
    EXPECT_TRUE(book->checkReward->Active());
    EXPECT_TRUE(book->rewardUI.root->Active());
}

TEST_F(FishingTest, WhoHasLeftTheRoomTakesNoPlace) {
    // There was no Come() for this player, so an event that arrives after somebody has left must
    // not block the spot.
    Sit("gone", "playground_right");
    EXPECT_TRUE(Spot("Right").IsFree());
}

}  // namespace
}  // namespace QuveloWorld
