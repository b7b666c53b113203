/*
 * Plays a room's side of giving, selling and wearing things, and checks what the client asks for
 * and what it shows. A test places a map, begins, lets players come, and then taps or sells. The
 * requests are read from the fake server, while the room's word on who holds what is pushed by
 * Give. The tests of selling add OpenPurse as the shop, so that paying needs no store.
 */
#include "module/app/master-data/testing/WithTables.h"
#include "module/app/orders/Orders.h"
#include "module/app/world/area/gift/GiftActions.h"
#include "module/app/world/area/gift/GiftAreas.h"
#include "module/app/world/item/Items.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/shop/IWorldShop.h"
#include "module/app/world/testing/MapTest.h"

namespace QuveloWorld {
namespace {

class GiftTest : public MapTest {
protected:
    GiftTest() {
        engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        scene.Add<HeldObjects>();
    }
    /// The room says what somebody holds.
    void Give(const std::string& user, const std::string& thing) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_SetAttachObject);
        event.set_sender(user);
        event.set_attachobjectid(thing);
        Push(event);
    }
    // A player without hands gives "" as well, so players have to come by ComeWithHands before
    // this tells anything.
    std::string Held(const std::string& user) {
        auto* hands = WorldPlayerRegistry::Get<AvatarHands>(user);
        return hands ? hands->AttachObject() : "";
    }
    // AvatarHands is added by hand here, since HeldObjects shows nothing on an avatar that lacks
    // it.
    void ComeWithHands(const std::string& user, engine::Vector3 position) {
        Come(user, position).object->Add<AvatarHands>();
    }
};

TEST_F(GiftTest, TheRoomSaysWhatEverybodyHolds) {
    auto& stall = *Place("Gifts")->Child("Stall");
    Begin();
    ComeWithHands("me", {-1.6F, 0, 1});
    ComeWithHands("ann", {5, 0, 5});
    world.Run(0.1);
    ASSERT_TRUE(Tap(stall));
    std::string thing = server.Last(QWorld::AttachObject).objectid();
    EXPECT_TRUE((std::set<std::string>{"Flower", "Fir", "Snowman"}).contains(thing));
    // The tap has only sent a request. The hand stays empty until the room's event comes, which
    // Give plays next.
    EXPECT_EQ(Held("me"), "");
    Give("me", thing);
    Give("ann", "Fir");
    EXPECT_EQ(Held("me"), thing);
    EXPECT_EQ(Held("ann"), "Fir");
    EXPECT_EQ(HeldObjects::Mine(), thing);
    Give("me", "");
    EXPECT_EQ(HeldObjects::Mine(), "");
}

TEST_F(GiftTest, WhatWasBoughtIsNotReplacedUnasked) {
    auto bought = engine::Make<WorldAttachPaidObjectSetting>();
    bought->name = "Crown";
    // Offering it makes the name "Crown" known as something bought. Without that MayReplace would
    // find no setting for it and would not ask.
    HeldObjects::Offer(bought);
    auto& stall = *Place("Gifts")->Child("Stall");
    Begin();
    ComeWithHands("me", {-1.6F, 0, 1});
    Give("me", "Crown");
    // Takes out the names of earlier requests, so that the next look shows just those that the tap
    // causes.
    server.Names();
    ASSERT_TRUE(Tap(stall));
    auto* question = WorldBasePopup::FindActive<WorldSystemPopup>();
    ASSERT_TRUE(question);
    // While the question is open, nothing has been asked of the room. The single request comes
    // after the confirmation.
    EXPECT_TRUE(server.Names().empty());
    world.Run(0.5);
    question->OnConfirm();
    world.Run(0.5);
    EXPECT_EQ(server.Names(), std::vector<std::string>{"AttachObject"});
}

/// Everything is paid at once.
class OpenPurse : public WorldFeature, public IWorldShop {
public:
    void StartPurchase(const QuveloContent&, int, Question, Bought bought) override { bought(""); }
    void PurchaseAttachObject(const std::vector<std::string>&, const QuveloContent&,
                              std::function<engine::RoutineOf<bool>()> mayPay,
                              Bought bought) override {
        // Both functions are moved into the routine's own parameters, so they live on while it
        // waits for the user's answer.
        Start(Pay(std::move(mayPay), std::move(bought)));
    }
    void PurchaseVehicle(const QuveloContent&, Bought bought) override { bought(""); }
    void StartPurchaseList(const std::vector<QuveloContent>&, Bought bought) override {
        bought("");
    }
    void StartPurchasePackage(const std::string&, Bought bought) override { bought(""); }
    void EnterShopPopup(const std::string&) override {}
    void OpenInAppPurchasePopup(bool) override {}

private:
    static engine::Routine Pay(std::function<engine::RoutineOf<bool>()> mayPay, Bought bought) {
        bool may = co_await mayPay();
        // The empty string means no error, which HeldObjects takes as paid. If the user declines,
        // nothing is called at all.
        if (may) bought("");
    }
};

engine::Shared<WorldAttachPaidObjectSetting> Crown() {
    auto crown = engine::Make<WorldAttachPaidObjectSetting>();
    crown->name = "Crown";
    crown->rate = 1;
    return crown;
}

TEST_F(GiftTest, WhatWasBoughtComesAlsoWhenTheFirstRequestIsLost) {
    scene.Add<OpenPurse>();
    Begin();
    ComeWithHands("me", {0, 0, 1});
    server.Names();
    scene.Get<HeldObjects>()->Sell({}, {Crown()});
    // The first request fails here, and AskSurely sends the same thing again. That makes two equal
    // names in the list.
    Lose();
    EXPECT_EQ(server.Names(), (std::vector<std::string>{"AttachObject", "AttachObject"}));
    EXPECT_EQ(server.Last(QWorld::AttachObject).objectid(), "Crown");
}

TEST_F(GiftTest, WhatWasPaidIsOwedUntilTheHandHasIt) {
    scene.Add<OpenPurse>();
    Begin();
    ComeWithHands("me", {0, 0, 1});
    QuveloContent content;
    content.id = "surprise";
    Orders::Owe("surprise");
    scene.Get<HeldObjects>()->Sell(content, {Crown()});
    // Neither request gets through, and then the room says that the hand is empty. That ends the
    // waiting for the Crown but is no arrival, so the order stays owed.
    Lose();
    Lose();
    Give("me", "");
    EXPECT_TRUE(Orders::IsOwed("surprise"));
    // A second sale under the same content id sets the waiting up again. Now the room names the
    // Crown, and the order is settled.
    scene.Get<HeldObjects>()->Sell(content, {Crown()});
    Give("me", "Crown");
    EXPECT_FALSE(Orders::IsOwed("surprise"));
}

TEST_F(GiftTest, WhatWasBoughtAndPutAwayStaysAway) {
    scene.Add<OpenPurse>();
    Begin();
    ComeWithHands("me", {0, 0, 1});
    scene.Get<HeldObjects>()->Sell({}, {Crown()});
    // Kept so that this request can fail late, after the room has already shown the thing and the
    // user has put it away.
    auto lost = server.calls.back().promise;
    Give("me", "Crown");
    Give("me", "");
    server.Names();
    // The failure makes AskSurely ask once more, but bought_ was cleared by the room's first word.
    // The id "Crown" no longer matches "", so no request goes out.
    lost.Give(engine::RpcReply{{engine::RpcStatus::DeadlineExceeded, "", {}}, {}});
    world.Step();
    EXPECT_TRUE(server.Names().empty());
}

TEST_F(GiftTest, AnItemOfTheMapWorksAtOnce) {
    MasterData::WithTables tables({"Item", "WorldLocalization"});
    auto& items = scene.Add<Items>();
    auto& tub = *Place("Gifts")->Child("SoapBubbles");
    Begin();
    Come("me", {2.2F, 0, 1});
    world.Run(0.1);
    ASSERT_TRUE(Tap(tub));
    EXPECT_EQ(items.GetActivatedList("me").size(), 1U);
}

TEST_F(GiftTest, AMapDressesWhoComesIntoItsRoomOnce) {
    // The shoes weigh 100 against 1, but their area lacks triggerOnEnter and must be left out. The
    // glasses are thus the sole possible result, and the test doesn't hang on chance.
    PlaceText(
        R"({"data": {"Glasses": {"type": "WorldDecorationObjectSetting", "contentId": "GLS_00", "rate": 1},
                           "Shoes": {"type": "WorldDecorationObjectSetting", "contentId": "SHO_00", "rate": 100}},
        "children": [
            {"components": [{"type": "WorldDecorationObjectArea", "category": "ClothesGlasses", "triggerOnEnter": true,
                             "decorationObjectSettings": ["Glasses"]}]},
            {"components": [{"type": "WorldDecorationObjectArea", "category": "ClothesShoes", "decorationObjectSettings": ["Shoes"]}]}]})");
    auto& welcome = scene.Add<WelcomeClothes>();
    Begin();
    // Somebody else comes first, which must not use up the user's one time to be dressed.
    Come("ann");
    server.Names();
    PlayerInfo& me = Come("me");
    EXPECT_EQ(server.Last(QWorld::Decorate).item(), "GLS_00");
    server.Names();
    // The same avatar is announced again, as may happen within a room, and must not be dressed
    // twice.
    welcome.OnAvatar(me);
    EXPECT_EQ(server.Names(), std::vector<std::string>());
}

}  // namespace
}  // namespace QuveloWorld
