/*
 * Plays the wheel's card and the advert card through the home list, with prepared service answers
 * and a clock that the tests move themselves. The fixture sets up the "PLAY" list and working
 * adverts; each test then clicks, lets time pass and compares the texts on the card with the
 * number of adverts shown and requests sent. Two tests hold back the advert's callback to decide
 * themselves when it ends.
 */
#include "engine/base/Preferences.h"
#include "module/QUVELO.Common/settings/PhoneUser.h"
#include "module/QUVELO.Common/settings/Preference.h"
#include "module/QUVELO.GUI/screen/Loading.h"
#include "module/QUVELO.GUI/screen/Toast.h"
#include "module/app/home/games/AdvertisementBonusCard.h"
#include "module/app/home/games/LuckySpinPopup.h"
#include "module/app/home/games/RewardController.h"
#include "module/app/home/games/ScratchCardDailyBonus.h"
#include "module/app/home/testing/HomeTest.h"

namespace {

class BonusCardsTest : public HomeTest {
protected:
    BonusCardsTest() {
        Answer("DailyBonusRefreshRequest", R"({"bonus": 150})");
        Answer("AdsTokenIssueRequest", R"({"adsToken": "t1"})");
        Card::SetCards("PLAY", Card::ParseCards(R"([
            {"type": "dailyBonus", "title": "The day's wheel", "description": "Something for everybody, every day", "primaryButton": "Spin"},
            {"type": "advertisementBonus", "title": "500 coins", "description": "Watch five adverts", "primaryButton": "Watch"}])"));
        // A test that answers "onShow" itself calls this again to get the normal adverts back.
        ShowAdverts();
    }
    void Watch(AdvertisementBonusCard& card) {
        card.OnPrimaryButtonClick();
        // Show waits several times on its way, so the world must run on before the result can be
        // checked.
        world.Run(0.5);
    }
};

TEST_F(BonusCardsTest, TheWheelIsOfferedAsLongAsThereIsABonus) {
    CardsController& list = ShowCards("PLAY");
    EXPECT_EQ(list.Cards().size(), 1U);
    // The service has told of one meanwhile.
    world.Run(0.1);
    list.SetCards(*Card::GetCards("PLAY"));
    world.Run(0.3);
    ASSERT_EQ(list.Cards().size(), 2U);
    ExpectLook("games", "BonusCards");
    world.Run(0.1);
    // With the requests held, closing the wheel must not take its card away; the card goes only
    // when the bonus is 0.
    world.http.Hold();
    list.ActiveCells()[0]->Object().Get<CardBase>()->OnPrimaryButtonClick();
    world.Run(0.1);
    auto* wheel = Top<LuckySpinPopup>();
    wheel->Close();
    world.Run(1);
    EXPECT_EQ(list.Cards().size(), 2U);
    // It was on its way.
    User().dailyBonus = 0;
    world.Run(0.5);
    EXPECT_EQ(list.Cards().size(), 1U);
}

TEST_F(BonusCardsTest, FiveAdvertsADayWithPausesBringCoinsOnce) {
    CardsController& list = ShowCards("PLAY");
    // The wheel isn't in the list yet right after ShowCards, as the test above shows, so the
    // advert card is the first cell. Any other card would make the cast throw.
    auto& card = dynamic_cast<AdvertisementBonusCard&>(*list.ActiveCells().at(0));
    int watched = 0;
    // The same pauses as in the card. Where there is one, a click before it is over must show
    // nothing, and after it exactly one more advert.
    for (double pause : {0, 0, 300, 1800, 3600}) {
        if (pause > 0) {
            Watch(card);
            EXPECT_EQ(adverts, watched);
            world.Away(pause);
        }
        // The fifth advert is watched but its coins are refused, so the text below stays at "4/5".
        if (watched == 4) Refuse("AdsTokenRewardRequest_v2", "38002");
        Watch(card);
        EXPECT_EQ(adverts, ++watched);
    }
    EXPECT_EQ(card.progressText->text, "4/5");
    Answer("AdsTokenRewardRequest_v2", "{}");
    // The refusal renewed the time, so the pause for a count of 4 applies once more before the
    // sixth advert brings the coins.
    world.Away(3600);
    Watch(card);
    EXPECT_EQ(Top<RewardController>()->messageText->text, "500 coins!");
    EXPECT_EQ(card.progressText->text, "5/5");
    EXPECT_TRUE(card.descriptionText->text.contains("500"));
    Popup::CloseAll();
    // Somebody else begins anew, with a token of his own.
    PhoneUser::SignIn("u1");
    PhoneUser::SignIn("u2");
    card.RefreshCellView();
    EXPECT_EQ(card.progressText->text, "0/5");
    Watch(card);
    // One request served all six adverts of the first user; the second is for the new user.
    EXPECT_EQ(Sent("AdsTokenIssueRequest"), 2U);
    world.Away(24 * 60 * 60);
    card.RefreshCellView();
    EXPECT_EQ(card.progressText->text, "0/5");
}

TEST_F(BonusCardsTest, AClockThatIsSetBackMakesNoPauseLonger) {
    using Bonus = AdvertisementBonusCard;
    // These are the keys that the card itself uses. A count of 2 asks for 300 seconds, but with a
    // time two hours ahead the wait would be 7500 if the card didn't correct it.
    Preference<int32_t>::Of<Bonus>("WatchCount").Set(2);
    Preference<engine::Date>::Of<Bonus>("LastWatchedTime")
        .Set(engine::Date::Now() + engine::TimeSpan::OfSeconds(7200));
    CardsController& list = ShowCards("PLAY");
    auto& card = dynamic_cast<Bonus&>(*list.ActiveCells().at(0));
    Watch(card);
    EXPECT_EQ(adverts, 0);
    // A click during a pause ends silently; the toast is for a finished day.
    EXPECT_FALSE(Toast::IsAnyToastShowing()) << "it wasn't the last one for today";
    world.Away(300);
    Watch(card);
    EXPECT_EQ(adverts, 1);
}

TEST_F(BonusCardsTest, AnAdvertOverMidnightLeavesTheNewDayWhole) {
    std::shared_ptr<engine::ShellHandler> advert;
    // Keeps the handler instead of answering, so the advert stays open until the test calls it
    // back.
    world.shell.Answer("onShow", [&advert](std::span<const engine::ShellValue> values) {
        advert = values[1].To<std::shared_ptr<engine::ShellHandler>>();
        return engine::ShellValue();
    });
    CardsController& list = ShowCards("PLAY");
    auto& card = dynamic_cast<AdvertisementBonusCard&>(*list.ActiveCells().at(0));
    constexpr double day = 24 * 60 * 60;
    // Moves to ten seconds before midnight: at 15:00 that is 86400 - 54000 - 10 = 32390 seconds.
    // The 20 seconds after the click then end on the new day.
    world.Away(day - engine::Date::Now().SinceMidnight().TotalSeconds() - 10);
    Watch(card);
    world.Away(20);
    ASSERT_TRUE(advert);
    advert->FromShell("onShowCallback", {2});
    world.Run(0.5);
    // The advert was stored with the day it began on, so the refresh starts the new day at
    // nothing.
    EXPECT_EQ(card.progressText->text, "0/5");
    ShowAdverts();
    Watch(card);
    EXPECT_EQ(card.progressText->text, "1/5");
    EXPECT_EQ(Sent("AdsTokenIssueRequest"), 2U) << "yesterday's token brings nothing today";
}

TEST_F(BonusCardsTest, AnAdvertThatNobodyAnswersFreesTheScreenAndCountsOnceIfItEndsAfterAll) {
    std::vector<std::shared_ptr<engine::ShellHandler>> asked;
    world.shell.Answer("onShow", [&asked](std::span<const engine::ShellValue> values) {
        asked.push_back(values[1].To<std::shared_ptr<engine::ShellHandler>>());
        return engine::ShellValue();
    });
    auto wait = [this](double seconds) {
        constexpr double step = 0.3;
        // Goes in small steps, since these are meant to count towards the time limit, unlike the
        // time spent away.
        for (double waited = 0; waited < seconds; waited += step) world.Step(step);
    };
    CardsController& list = ShowCards("PLAY");
    auto& card = dynamic_cast<AdvertisementBonusCard&>(*list.ActiveCells().at(0));
    Watch(card);
    // A long one in front of the application isn't waited for.
    world.Away(600);
    // The limit lies between 115 and 125 seconds of such steps.
    wait(115);
    EXPECT_TRUE(Loading::HasLoading());
    wait(10);
    EXPECT_FALSE(Loading::HasLoading());
    Watch(card);
    ASSERT_EQ(asked.size(), 2U);
    wait(115);
    EXPECT_TRUE(Loading::HasLoading()) << "each has its own time";
    wait(10);
    auto other = Loading::Create();
    // Both late callbacks arrive while another loading is up, and must not remove it.
    for (const auto& advert : asked) advert->FromShell("onShowCallback", {2});
    world.Run(0.5);
    EXPECT_TRUE(other.IsThere());
    ShowAdverts();
    // It counts for whichever day the user comes back on.
    world.Away(24 * 60 * 60);
    Watch(card);
    // The late advert is counted by this click without a new one being shown, and both callbacks
    // together count once. The next click shows a real one, as a count of 1 asks for no pause.
    EXPECT_EQ(card.progressText->text, "1/5");
    EXPECT_EQ(adverts, 0);
    Watch(card);
    EXPECT_EQ(adverts, 1);
}

}  // namespace
