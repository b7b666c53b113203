/*
 * Plays the room around Items: the tests let players come and go, answer or refuse the server's
 * requests by hand and move time on with world.Run. They then compare what is listed on a user
 * with what the device has told the room. The two differ on purpose: things used by others arrive
 * as events and must show up in the list only, while the user's own must also go out as messages.
 * Effects on the avatar are read from its components.
 */
#include "module/app/world/item/Items.h"

#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/master-data/testing/WithTables.h"
#include "module/app/world-network/events/ObjectEvents.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/avatar/AvatarScale.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/movement/CharacterSeat.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

using Lines = std::vector<std::string>;

class ItemsTest : public WorldTest {
protected:
    // The tests read these components off the players: the scale for the giant, the movement for
    // the parachute.
    ItemsTest() { UseContainer<PlainContainer, AvatarScale, CharacterMovementController>(); }

    Lines Active(const std::string& user) const {
        Lines keys;
        for (const auto& item : items.GetActivatedList(user)) keys.push_back(item.key);
        return keys;
    }
    /// What the user's device has switched, as "+item" and "-item".
    Lines Switched() {
        Lines lines;
        for (const auto& told : server.Stream(QCommon::Move).Written<qwpb::ReqMove>()) {
            // Move messages without an item are left out, so walking doesn't disturb the
            // comparison.
            if (!told.has_item()) continue;
            bool isOn = told.type() == qwpb::MRT_ActivateItem;
            lines.push_back((isOn ? "+" : "-") + told.item().item());
        }
        return lines;
    }
    // Raises the event by which the room reports another user's item, with the sender as its own
    // target.
    void Use(const std::string& user, const std::string& item, bool isOn) {
        qwpb::DivisionEvent event;
        event.set_eventtype(isOn ? qwpb::ET_ActivateItem : qwpb::ET_DeactivateItem);
        event.set_sender(user);
        event.mutable_itemactivated()->set_item(item);
        event.mutable_itemactivated()->set_target(user);
        dispatcher->QueryEvent<World::ItemEvent>()->Raise(event);
    }
    /// How often since the last time.
    size_t Asked() {
        // Reading the names also uses them up, so a second call counts only newer requests.
        Lines names = server.Names();
        return size_t(std::ranges::count(names, "UseItem"));
    }

    // Must stay before the items: members are built in this order, so the tables are there when
    // Items is added to the scene.
    MasterData::WithTables tables{{"Item", "WorldLocalization"}};
    Items& items = scene.Add<Items>();
};

// The item lasts between 9 and 11 seconds here: it is still listed after the run of 9 and gone
// after 2 more. Nothing is active before the server's reply, though the request is already out.
TEST_F(ItemsTest, ADoubleTapUsesOneWhichWorksUntilItsTimeIsUp) {
    Begin();
    Come("me");
    items.UseItem("item_bubbles");
    items.UseItem("item_bubbles");
    world.Run(0.1);
    EXPECT_EQ(Asked(), 1U);
    EXPECT_EQ(Active("me"), Lines());
    Reply(qwpb::ResUseItem());
    world.Run(0.1);
    EXPECT_EQ(Active("me"), Lines{"item_bubbles"});
    // Its group is taken.
    items.UseItem("item_bubbles");
    EXPECT_EQ(Asked(), 0U);
    world.Run(9);
    EXPECT_EQ(Active("me"), Lines{"item_bubbles"});
    world.Run(2);
    EXPECT_EQ(Active("me"), Lines());
    EXPECT_EQ(Switched(), (Lines{"+item_bubbles", "-item_bubbles"}));
    // A refusal must free the way for another try: the refused request and the one after it make
    // the 2 that are counted at the end.
    items.UseItem("item_bubbles");
    world.Run(0.1);
    Refuse("9");
    world.Run(0.1);
    items.UseItem("item_bubbles");
    world.Run(0.1);
    EXPECT_EQ(Asked(), 2U);
}

// When the reply is lost, the account's count tells whether the item was used up. The device
// starts with 3, the account says 5, and later 4. Measured against the old 3, a count of 4 would
// not look like a use; against 5 it does, so the effect begins. Until then a second tap sends no
// request.
TEST_F(ItemsTest, ALostAnswerCostsNoItemWithoutItsEffect) {
    QuveloRuntimeSettings::Active().APIHost = "https://api.test";
    const std::string address = "https://api.test/AccountUser_v5";
    QuveloAccountUser::Apply(R"({"hasItems":[{"id":"item_bubbles","qty":3}]})");
    auto left = [&](const char* count) {
        world.http.Answer(address, R"({"isSuccess":true,"hasItems":[{"id":"item_bubbles","qty":)" +
                                       std::string(count) + "}]}");
    };
    // Another device has bought two.
    left("5");
    Begin();
    Come("me");
    world.Run(0.1);
    // The server is slow.
    items.UseItem("item_bubbles");
    world.Run(0.1);
    Lose();
    world.Run(5);
    EXPECT_EQ(Active("me"), Lines());
    items.UseItem("item_bubbles");
    EXPECT_EQ(Asked(), 1U);
    left("4");
    world.Run(5);
    EXPECT_EQ(Active("me"), Lines{"item_bubbles"});
    EXPECT_EQ(QuveloAccountUser::GetItemQuantity("item_bubbles"), 4);
}

TEST_F(ItemsTest, WhoTakesAThingInTheHandGetsUp) {
    Begin();
    PlayerInfo& me = Come("me");
    me.object->Add<CharacterSeat>([this](CharacterSeat& seat) {
        seat.user = "me";
        seat.place = world.Create("Bench");
    });
    // Drops the requests made so far, so that the next check sees only what the items cause.
    server.Names();
    items.TryActivateItem("item_bubbles");
    EXPECT_EQ(server.Names(), Lines());
    items.TryActivateItem("item_balloon");
    EXPECT_EQ(server.Names(), Lines{"ActionObject"});
}

// The order of messages matters here: the item has to be told before the jump state changes to the
// parachute. Falling is set first, as the state from which it opens.
TEST_F(ItemsTest, TheRoomKnowsOfAParachuteBeforeItOpens) {
    Begin();
    Come("me").Get<CharacterMovementController>()->SetJumpState(JUMP_STATE::FALL);
    items.TryActivateItem("item_parachute");
    Lines told;
    for (const auto& each : server.Stream(QCommon::Move).Written<qwpb::ReqMove>()) {
        if (each.has_item()) told.push_back(each.item().item());
        if (each.movedata().jumpstate() == int(JUMP_STATE::PARACHUTE)) told.emplace_back("opens");
    }
    EXPECT_EQ(told, (Lines{"item_parachute", "opens"}));
}

TEST_F(ItemsTest, WhatOthersUseIsSeenOnThemAndGoesWithThem) {
    Begin();
    Come("me");
    auto& scale = *Come("bob").Get<AvatarScale>();
    Use("bob", "item_giant", true);
    EXPECT_GT(scale.Scale(), 1);
    Use("bob", "item_bubbles", true);
    EXPECT_EQ(Active("bob"), (Lines{"item_giant", "item_bubbles"}));
    Use("bob", "item_giant", false);
    EXPECT_EQ(scale.Scale(), 1);
    // An unknown key must leave the list as it is, and the bubbles stay.
    Use("bob", "nothing known", true);
    EXPECT_EQ(Active("bob"), Lines{"item_bubbles"});
    Leave("bob");
    EXPECT_EQ(Active("bob"), Lines());
    // Nothing that bob did may be sent on by this device as if the user had done it.
    EXPECT_EQ(Switched(), Lines());
}

}  // namespace
}  // namespace QuveloWorld
