/*
 * Tests rewards, balances, the strip of rewards and the shortcuts without any screen. Cash and Won
 * build the messages of the server, in which a total of 0 stands for one that isn't told. The
 * rewards made from them are taken, and the result is read back from the balance or the account's
 * items. One test holds back the web answers to fix the order in which an account and a reward
 * arrive.
 */
#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/master-data/testing/WithTables.h"
#include "module/app/orders/AccountSync.h"
#include "module/app/orders/testing/Till.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/item/Balance.h"
#include "module/app/world/item/Reward.h"
#include "module/app/world/item/RewardStrip.h"
#include "module/app/world/item/Shortcut.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

qwpb::CashItem Cash(const std::string& id, int64_t total, int64_t won) {
    qwpb::CashItem cash;
    cash.set_cashid(id);
    cash.set_cash(total);
    cash.set_changedcash(won);
    return cash;
}
qwpb::InventoryItem Won(const std::string& key, int32_t total, int32_t won) {
    qwpb::InventoryItem item;
    item.set_count(total);
    item.mutable_changed()->set_item(key);
    item.mutable_changed()->set_count(won);
    return item;
}

// A told total replaces the amount: 50 coins with a total of 70 and 20 won make 70, not 90.
// Without a total the won part is added, so 5 more make 75. Items go the same way: 3, then 3 + 2 =
// 5. A reward without content can be taken too and changes nothing.
TEST(Reward, CountsOnceWhetherTheTotalIsToldOrNot) {
    engine::TestWorld world;
    QuveloUserInfo::Instance().coin = 50;
    Reward::Of(Cash("Coin", 70, 20)).Take();
    EXPECT_EQ(Balance::Of("coin"), 70);
    Reward::Of(Cash("coin", 0, 5)).Take();
    EXPECT_EQ(Balance::Of("COIN"), 75);
    // Vokks that come as an item still land in the account's currency.
    Reward::Of(Won("vokk", 9, 2)).Take();
    EXPECT_EQ(QuveloUserInfo::Instance().vokk, 9);
    Reward::Of(Won("item_giant", 3, 1)).Take();
    world.Settle();
    EXPECT_EQ(QuveloAccountUser::GetItemQuantity("item_giant"), 3);
    Reward::Of(Won("item_giant", 0, 2)).Take();
    world.Settle();
    EXPECT_EQ(QuveloAccountUser::GetItemQuantity("item_giant"), 5);
    Reward().Take();
}

TEST(Reward, NoOlderAccountTakesItsPlace) {
    engine::TestWorld world;
    QuveloRuntimeSettings::Active().APIHost = "https://api.test";
    Till till(world);
    world.http.Hold();
    AccountSync::Refresh();
    world.Step();
    // Released before the till knows of the reward, so this answer tells of the older account. It
    // must not undo the 520 coins, and a second request has to follow.
    world.http.Release(0);
    till.coins = 520;
    till.owned["item_giant"] = 1;
    Reward::Of(Cash("coin", 520, 20)).Take();
    world.Step();
    EXPECT_EQ(Balance::Of("coin"), 520);
    EXPECT_EQ(world.http.Requests().size(), 2U) << "it is asked anew";
    world.http.Release(1);
    // Again taken while an answer is on its way. Both tell of the same single item, so the
    // quantity must be 1 and not 2.
    Reward::Of(Won("item_giant", 1, 1)).Take();
    world.Run(0.1);
    EXPECT_EQ(QuveloAccountUser::GetItemQuantity("item_giant"), 1);
}

TEST(Reward, OfSeveralTheItemCountsAndSaysWhatItIs) {
    engine::TestWorld world;
    MasterData::WithTables tables({"Item"});
    qwpb::ResGetReward answer;
    EXPECT_FALSE(Reward::OfAnswer(answer));
    *answer.mutable_cash() = Cash("coin", 70, 20);
    constexpr Reward::Texts texts{"coins {0}", "vokk {0}", "{1} of {0}", "content {0}"};
    // Gives the icon and the message, or the text of the error if there is no view.
    auto said = [&] {
        auto view = Reward::OfAnswer(answer).Describe(texts);
        world.Settle();
        return view.Get() ? view.Get()->icon + " " + view.Get()->message : view.Get().Error().text;
    };
    EXPECT_EQ(said(), "coin coins 20");
    *answer.mutable_item() = Won("item_giant", 0, 2);
    // The cash is still in the answer, but the item goes first. Its name fills {0} and the won
    // count fills {1}.
    EXPECT_EQ(said(), "world 2 of QW_Item_Giant");
    answer.mutable_item()->mutable_changed()->set_item("nothing");
    EXPECT_NE(said(), "");
}

TEST_F(WorldTest, CurrenciesOfARoomEndWithIt) {
    Begin();
    // More than 32 bits hold, so a room's currency must not be cut as the account's are.
    Balance::Set("Jump_Coin", 3'000'000'000);
    EXPECT_EQ(Balance::Of("jump_coin"), 3'000'000'000);
    scene.Get<WorldController>()->Destroy();
    world.Step();
    EXPECT_EQ(Balance::Of("jump_coin"), 0);
}

TEST(RewardStrip, TheProgressStandsInTheMiddleAsFarAsTheStripReaches) {
    const RewardStrip strip{.step = 200};
    constexpr int32_t needs[] = {100, 300, 600};
    EXPECT_EQ(strip.Width(3), 740);
    EXPECT_EQ(strip.At(1), 470);
    // Each reward takes an equal part of the way, however far apart the needs are. 50 is half of
    // the first third, so 1/6; 200 lies halfway between 100 and 300, so (1 + 0.5) / 3 = 0.5.
    EXPECT_FLOAT_EQ(RewardStrip::Progress(needs, 50), 1 / 6.0F);
    EXPECT_FLOAT_EQ(RewardStrip::Progress(needs, 200), 0.5F);
    EXPECT_FLOAT_EQ(RewardStrip::Progress(needs, 600), 1);
    EXPECT_FLOAT_EQ(RewardStrip::Progress({}, 600), 0);
    // In between, the strip moves with the progress. At the ends it stops at 70 and -120, and a
    // strip with one reward stays at 70.
    EXPECT_FLOAT_EQ(strip.ScrollX(3, 0.5F), -25);
    EXPECT_FLOAT_EQ(strip.ScrollX(3, 0), 70);
    EXPECT_FLOAT_EQ(strip.ScrollX(3, 1), -120);
    EXPECT_FLOAT_EQ(strip.ScrollX(1, 1), 70);
}

TEST(Shortcut, IsReadInAnyCaseAndWhatLacksAPartIsAnEmptySlot) {
    // Only the part before the bar is lower-cased; the key keeps its letters.
    EXPECT_EQ(Shortcut::Parse("Item|QW_ITEM_CAKE").Text(), "item|QW_ITEM_CAKE");
    for (auto text : {"", "|", "item", "item|", "|QW_ITEM_CAKE"}) {
        EXPECT_TRUE(Shortcut::Parse(text).IsEmpty()) << text;
    }
}

}  // namespace
}  // namespace QuveloWorld
