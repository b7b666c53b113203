/*
 * Checks both ways out of the popup for a missing currency: a link given to the listener for
 * coins, and a call to the shell for vokks. One world serves both halves, so the first popup is
 * closed and gets time to go before the second is asked for.
 */
#include "module/app/home/store/NotEnoughCoinController.h"
#include "module/app/home/testing/HomeTest.h"

namespace {

class NotEnoughCoinTest : public HomeTest {
protected:
    NotEnoughCoinController& Ask(bool isCoin) {
        auto* popup = TemplateFactory::Instantiate<NotEnoughCoinController>();
        popup->isCoin = isCoin;
        popup->Open();
        world.Run(0.5);
        return *popup;
    }
};

TEST_F(NotEnoughCoinTest, ItLeadsToTheShopOrToFreeCoins) {
    Card::SetCards("PLAY", Card::ParseCards(R"([{"type": "full"}, {"type": "full"}])"));
    auto& coins = Ask(true);
    ExpectLook("store", "NotEnoughCoin");
    std::string opened;
    coins.Place = "shop";
    coins.OnMovePlayListener = [&](const std::string& link) { opened = link; };
    coins.OnMovePlay();
    EXPECT_EQ(opened, "quvelo://HOME/PLAY/LUCKY?preserve=true&place=shop");
    coins.Close();
    world.Run(0.5);

    auto& vokks = Ask(false);
    EXPECT_FALSE(vokks.freeGetButton->Active());
    // Takes out the calls made so far, so that the first one read below is Move's.
    world.shell.Calls();
    vokks.Move();
    EXPECT_TRUE(world.shell.Calls().at(0).contains("(2,\"notenough\""));
    EXPECT_EQ(Popup::ActivePopup(), &vokks);
}

}  // namespace
