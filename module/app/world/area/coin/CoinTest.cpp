/*
 * Tests coins from their appearance to the payment, with the test playing the server. The map has
 * two groups, "a" and "b", with one coin each, and the user starts outside their zones. Spawn
 * chooses a group, Walk leads the user into or out of the coin, and Pay, Reply, Refuse or Lose
 * ends the request that this has sent. The status of the coin then shows whether it can be had
 * again.
 */
#include "module/app/world/area/coin/PickUps.h"
#include "module/app/world/item/Balance.h"
#include "module/app/world/testing/MapTest.h"
#include "module/app/world/testing/OwnContent.h"

namespace QuveloWorld {
namespace {

class CoinTest : public MapTest {
protected:
    CoinTest() {
        UseOwnContent(world);
        scene.Add<PickUps>();
        place = &PlaceText(R"({"children": [
            {"name": "A", "components": [{"type": "WorldPickUpObjectGroup", "key": "a"}],
             "children": [{"from": "maps/things/Coin", "name": "Coin"}]},
            {"name": "B", "components": [{"type": "WorldPickUpObjectGroup", "key": "b"}],
             "children": [{"from": "maps/things/Coin", "name": "Coin"}]}]})");
        Begin();
        Come("me", {5, 0, 0});
    }
    void Spawn(const std::string& group) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_RefreshCoinSpawn);
        event.mutable_coinspawngroup()->set_coinspawngroup(group);
        Push(event);
        // Looks arrive some time after the event, so a test that went on at once could still find
        // a coin in LOADING.
        world.RunUntil([] {
            return std::ranges::none_of(engine::Scenes::All<WorldPickUpObject>(), [](auto* coin) {
                return coin->Status() == WorldPickUpObject::STATUS::LOADING;
            });
        });
    }
    WorldPickUpObject& Coin(const char* group) const {
        return *place->Child(group)->Child(size_t(0)).Get<WorldPickUpObject>();
    }
    size_t Asked() {
        auto names = server.Names();
        return size_t(std::ranges::count(names, "PickUpCoin"));
    }
    // The balance afterwards is fixed at 101, apart from the gain, so a test can tell which of the
    // two is shown where.
    void Pay(int64_t gain) {
        qwpb::ResPickUpCoin told;
        told.mutable_cash()->set_cashid("coin");
        told.mutable_cash()->set_cash(101);
        told.mutable_cash()->set_changedcash(gain);
        Reply(told);
    }

    engine::SceneObject* place = nullptr;
    using Status = WorldPickUpObject::STATUS;
};

TEST_F(CoinTest, WhoRunsThroughACoinGetsItOnce) {
    Spawn("a");
    EXPECT_EQ(Coin("A").Status(), Status::READY);
    EXPECT_FALSE(place->Child("B")->Active());
    Come("ann");
    // Somebody else in the zone doesn't make this client ask.
    EXPECT_EQ(Asked(), 0U);
    Walk("me", {0, 0, 0});
    // Out and in again while the answer is still due: the coin is in WAIT_REWARD, so the second
    // entry sends nothing.
    Walk("me", {5, 0, 0});
    Walk("me", {0, 0, 0});
    EXPECT_EQ(Asked(), 1U);
    Pay(1);
    EXPECT_EQ(Coin("A").Status(), Status::USED);
    EXPECT_EQ(Balance::Of("coin"), 101);
    auto* number = engine::Scenes::First<WorldPickUpNumber>();
    ASSERT_TRUE(number);
    EXPECT_EQ(number->textNumber->text, "1");
    world.Run(2);
    EXPECT_FALSE(engine::Scenes::First<WorldPickUpNumber>());

    // The same ones lie out: this one is gone. Once others were there it comes again, at the user's feet.
    Spawn("a");
    EXPECT_EQ(Coin("A").Status(), Status::USED);
    // Hiding group "a" sets its coin back to NONE, which lets the next Spawn load it afresh.
    Spawn("b");
    Spawn("a");
    EXPECT_EQ(Coin("A").Status(), Status::WAIT_REWARD);
}

TEST_F(CoinTest, ACoinWhoseLookCouldntBeHadComesLater) {
    std::string look = std::exchange(Coin("A").resKey, "nowhere");
    // Switched on by hand, since Spawn would wait for an end of loading that this key can't bring.
    place->Child("A")->SetActive(true);
    world.Run(1);
    // The next try reads the key anew, so the coin needs no further push.
    Coin("A").resKey = look;
    world.Run(2);
    EXPECT_TRUE(world.RunUntil([this] { return Coin("A").Status() == Status::READY; }, 5));
}

TEST_F(CoinTest, OnlyACoinThatWasRefusedCanBeTriedAgain) {
    Spawn("a");
    Walk("me", {0, 0, 0});
    Refuse("10001");
    EXPECT_EQ(Coin("A").Status(), Status::READY);
    // Only an entry makes a ready coin ask, so the user has to leave and come back.
    Walk("me", {5, 0, 0});
    Walk("me", {0, 0, 0});
    // An answer without cash counts as a refusal.
    Reply(qwpb::ResPickUpCoin());
    EXPECT_EQ(Coin("A").Status(), Status::READY);
    // Without an answer it may have been paid.
    Walk("me", {5, 0, 0});
    Walk("me", {0, 0, 0});
    Lose();
    EXPECT_EQ(Coin("A").Status(), Status::USED);
}

}  // namespace
}  // namespace QuveloWorld
