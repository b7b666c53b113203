/*
 * Plays switches, doors and two-way choices against a fake room server. A test places a map,
 * begins, lets users come near and taps; then it looks at what was asked of the server and answers
 * with `Reply`, `Refuse` or `Lose`. What the room tells everybody comes separately through
 * `Share`, and that is what moves a lamp or a door. Calls to `Asked` use up the server's record,
 * so their order within a test matters.
 */
#include "engine/device/Keyboard.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/master-data/testing/WithTables.h"
#include "module/app/world/area/switch/WorldDoorObjectArea.h"
#include "module/app/world/area/switch/WorldSwitchObjectArea.h"
#include "module/app/world/area/switch/WorldTriStateObjectArea.h"
#include "module/app/world/item/Items.h"
#include "module/app/world/item/WorldItemPopup.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/testing/Catalogue.h"
#include "module/app/world/testing/MapTest.h"

namespace QuveloWorld {
namespace {

class SwitchTest : public MapTest {
protected:
    SwitchTest() {
        engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
    }

    /// To the question that is open.
    void Answer(bool agrees) {
        auto* popup = WorldBasePopup::FindActive<WorldSystemPopup>();
        // Thrown so that a missing question ends the test here, before the null popup is used.
        if (!popup) throw std::logic_error("nothing is asked");
        // Half a second before and after the answer gives the popup time to come and go.
        world.Run(0.5);
        agrees ? popup->OnConfirm() : popup->OnCancel();
        world.Run(0.5);
    }
    // In the server's time, as the room tells when something runs out.
    double In(double seconds) { return dispatcher->serverTime().Now() + seconds; }
    // Counts what has come since the last look: `Names` hands its record over and begins a new
    // one. That is why the same test can expect 1 again and again.
    size_t Asked() {
        auto names = server.Names();
        return size_t(std::ranges::count(names, "SetSharedObject"));
    }
    static bool IsSeen(engine::SceneObject& corner, const char* name) {
        return corner.Child(name)->Active();
    }
};

TEST_F(SwitchTest, ALampIsAskedOfTheRoomAndChangesWhenItTellsEverybody) {
    auto& lamp = *Place("Lamp");
    auto& button = *lamp.Child("Switch");
    const std::string id = "WorldSwitchObjectArea:/Lamp/Switch";
    Begin();
    Come("me", {1, 0, 0});
    world.Run(0.1);
    ASSERT_TRUE(Tap(button));
    // Who declines sends nothing.
    Answer(false);
    EXPECT_EQ(Asked(), 0U);
    ASSERT_TRUE(Tap(button));
    Answer(true);
    // A tap while the first wish is still unanswered must not send a second one.
    Tap(button);
    EXPECT_EQ(Asked(), 1U);
    auto asked = server.Last(QWorld::SetSharedObject);
    // The name is made of the component's type and its path in the map, so moving or renaming the
    // object changes it.
    EXPECT_EQ(asked.objectid() + " " + asked.objectstate(), id + " on");
    EXPECT_EQ(asked.type(), qwcommonpb::WO_ChangeableObject);
    // The wish alone changes nothing; the lamp waits until the room has told everybody.
    EXPECT_FALSE(IsSeen(lamp, "Lit"));
    Reply(qwpb::ResSetSharedObject());
    Share(id, "on", "me");
    EXPECT_TRUE(IsSeen(lamp, "Lit"));
    EXPECT_FALSE(IsSeen(lamp, "Dark"));
    // Off needs no question; a failed wish can be tried again.
    for (int i = 0; i < 2; ++i) {
        ASSERT_TRUE(Tap(button));
        EXPECT_EQ(server.Last(QWorld::SetSharedObject).objectstate(), "off");
        // The wish is lost and the lamp is still lit, so the next round asks for "off" once more.
        Lose();
        world.Step();
        EXPECT_EQ(Asked(), 1U);
    }
    Share(id, "off");
    EXPECT_FALSE(IsSeen(lamp, "Lit"));
    EXPECT_TRUE(IsSeen(lamp, "Dark"));
}

TEST_F(SwitchTest, ATimedOneCanNotBeTappedUntilTheRoomSwitchesItOff) {
    auto& bridge = *Place("Bridge");
    auto& lever = *bridge.Child("Lever")->Get<WorldSwitchObjectArea>();
    // Puts off the hiding of the water by three seconds. How long the bridge stays is another
    // value, the 15 checked below, which isn't set here.
    lever.delay = 3;
    lever.hideOnActive = {*bridge.Child("Water")};
    const std::string id = "WorldSwitchObjectArea:/Bridge/Lever";
    Begin();
    Come("me", {-2.6F, 0, 1});
    world.Run(0.1);
    ASSERT_TRUE(Tap(lever.Object()));
    Answer(true);
    auto asked = server.Last(QWorld::SetSharedObject);
    EXPECT_EQ(asked.nextobjectstate(), "off");
    EXPECT_EQ(asked.expiretime(), 15);
    Refuse("10330");
    EXPECT_TRUE(WorldToast::IsActive());

    Share(id, "on", "ann", In(15));
    // It is on for a time, so even who stands beside it can't tap it.
    EXPECT_FALSE(Tap(lever.Object()));
    EXPECT_TRUE(IsSeen(bridge, "Planks"));
    // 2.8 seconds are short of the delay of 3; with 0.4 more, 3.2 are past it.
    world.Run(2.8);
    EXPECT_TRUE(IsSeen(bridge, "Water"));
    world.Run(0.4);
    EXPECT_FALSE(IsSeen(bridge, "Water"));
    // Now 3.2 + 0.8 = 4 seconds are gone and 15 - 4 = 11 are left, which is the cell shown. A
    // second later it is 10.
    world.Run(0.8);
    EXPECT_EQ(lever.countDownParticle->cell, 11);
    world.Run(1);
    EXPECT_EQ(lever.countDownParticle->cell, 10);
    Share(id, "off", "");
    EXPECT_TRUE(Tap(lever.Object()));
    EXPECT_TRUE(IsSeen(bridge, "Water"));
    // What was to be hidden stays when it is off before that.
    Share(id, "on", "ann", In(15));
    // Off comes before the three seconds are over. The hiding that was waiting has to be dropped,
    // or the water would vanish during the four seconds below.
    Share(id, "off", "");
    world.Run(4);
    EXPECT_TRUE(IsSeen(bridge, "Water"));
}

TEST_F(SwitchTest, ADoorKnowsItsTwoPosesHoweverOftenTheRoomChangesItsMind) {
    auto& doors = *Place("Doors");
    auto& leaf = *doors.Child("Hinge");
    auto& slider = *doors.Child("Slider");
    auto* solid = slider.Child("Leaf")->Get<engine::Collider>();
    const std::string hinged = "WorldDoorObjectArea:/Doors/SecretDoor";
    const std::string sliding = "WorldDoorObjectArea:/Doors/SlidingDoor";
    Begin();
    Come("me");
    // Taken before the first message, as the later places are measured from here.
    engine::Vector3 placed = slider.Position();
    // Three rounds, because a door that added its way to wherever it stands would drift: the
    // slider by another 1.5 each time.
    for (int i = 0; i < 3; ++i) {
        for (const auto& id : {hinged, sliding}) {
            Share(id, "opened");
            // The same message twice must not open it twice as far.
            Share(id, "opened");
            world.Run(0.4);
            // Turns round before the door has arrived, and again 0.3 seconds later.
            Share(id, "closed");
            world.Run(0.3);
            Share(id, "opened");
        }
        // The leaf lets people through while it moves and is solid again once it has arrived.
        EXPECT_FALSE(solid->Enabled());
        world.Run(1.5);
        EXPECT_TRUE(solid->Enabled());
        EXPECT_NEAR(leaf.Angles().y, 95, 0.01);
        EXPECT_NEAR(slider.Position().x, placed.x + 1.5, 0.001);
        Share(hinged, "closed");
        Share(sliding, "closed");
        world.Run(1.5);
        EXPECT_NEAR(leaf.Angles().y, 0, 0.01);
        EXPECT_NEAR(slider.Position().x, placed.x, 0.001);
    }
}

TEST_F(SwitchTest, ADoorAsksForItsWordAndForCompanyButOnlyToOpen) {
    auto& doors = *Place("Doors");
    auto& door = *doors.Child("SecretDoor")->Get<WorldDoorObjectArea>();
    const std::string id = "WorldDoorObjectArea:/Doors/SecretDoor";
    door.userCountOnArea = 2;
    Begin();
    Come("me", {1.75F, 0, 1});
    world.Run(0.1);
    // Gives the number of wishes sent since the last look, so a refusal shows as 0.
    auto tapAndType = [&](const std::string& word) {
        EXPECT_TRUE(Tap(door.Object()));
        engine::Keyboard::Type(word);
        engine::Keyboard::End(engine::Keyboard::State::Done);
        world.Run(0.1);
        return Asked();
    };
    EXPECT_EQ(tapAndType("open"), 0U);
    // The right word, but one user where two are needed.
    EXPECT_EQ(tapAndType("sesame"), 0U);
    Come("ann", {1.75F, 0, 1});
    world.Run(0.1);
    EXPECT_EQ(tapAndType("sesame"), 1U);
    EXPECT_EQ(server.Last(QWorld::SetSharedObject).objectstate(), "opened");
    Reply(qwpb::ResSetSharedObject());
    Share(id, "opened", "me");
    world.Run(1);
    // Alone again and with no word typed: closing must ask for neither.
    Leave("ann");
    EXPECT_TRUE(Tap(door.Object()));
    EXPECT_EQ(server.Last(QWorld::SetSharedObject).objectstate(), "closed");
}

TEST_F(SwitchTest, ADoorThatOpensWhileSomebodyWritesItsWordStaysOpen) {
    auto& door = *Place("Doors")->Child("SecretDoor");
    Begin();
    Come("me", {1.75F, 0, 1});
    world.Run(0.1);
    ASSERT_TRUE(Tap(door));
    engine::Keyboard::Type("sesame");
    // The room opens the door while the keyboard is up. The word that is finished afterwards was
    // meant for opening, so it must not turn into a wish to close.
    Share("WorldDoorObjectArea:/Doors/SecretDoor", "opened");
    engine::Keyboard::End(engine::Keyboard::State::Done);
    world.Run(0.1);
    EXPECT_EQ(Asked(), 0U);
}

TEST_F(SwitchTest, WhoComesLaterFindsTheDoorAsItIs) {
    Begin();
    Come("me");
    // Told before the doors are placed, so the state has to be kept until they turn up.
    Share("WorldDoorObjectArea:/Doors/SlidingDoor", "opened", "ann", In(8));
    auto& doors = *Place("Doors", {20, 0, 0});
    world.Step();
    // One step is enough: the door stands open at 20 - 1.75 + 1.5 = 19.75 at once and doesn't
    // slide there.
    EXPECT_NEAR(doors.Child("Slider")->Position().x, 20 - 1.75 + 1.5, 0.001);
    Walk("me", {20 - 1.75F, 0, 1});
    // The tap is taken, yet a door that is open for a time sends no wish to close.
    EXPECT_TRUE(Tap(*doors.Child("SlidingDoor")));
    world.Step();
    EXPECT_EQ(Asked(), 0U);
}

TEST_F(SwitchTest, TheUserChoosesBetweenTwoLooks) {
    auto& seasons = *Place("Seasons");
    Begin();
    Come("me", {2.5F, 0, 0});
    world.Run(0.1);
    auto seen = [&] {
        std::string names;
        for (const char* name : {"Summer", "Spring", "Winter"}) {
            if (IsSeen(seasons, name)) names += name;
        }
        // The names are strung together, so two looks seen at once would fail the comparison as
        // well.
        return names;
    };
    EXPECT_EQ(seen(), "Summer");
    // Neither `Share` nor `Reply` is needed: agreeing shows spring and declining winter, straight
    // after the answer. The third round goes back to a look that was left before.
    for (bool first : {true, false, true}) {
        ASSERT_TRUE(Tap(*seasons.Child("Choice")));
        Answer(first);
        EXPECT_EQ(seen(), first ? "Spring" : "Winter");
    }
}

TEST_F(SwitchTest, AnItemIsUsedUpBeforeTheSwitchIsAskedFor) {
    MasterData::WithTables tables({"Item", "ItemPackage", "WorldLocalization"});
    auto& lamp = *Place("Lamp");
    auto& button = *lamp.Child("Switch")->Get<WorldSwitchObjectArea>();
    button.packageKey = "package_bubbles";
    OpenContent(world);
    ShowCatalogue(world, R"({"contents":[{"id":"item_bubbles"}]})");
    QuveloAccountUser::SetItemQuantity("item_bubbles", 1);
    scene.Add<Items>();
    Begin();
    Come("me", {1, 0, 0});
    world.Run(0.1);
    // Taps, agrees to spend the item and checks that its use was sent. The switch itself isn't
    // asked for yet.
    auto agree = [&] {
        ASSERT_TRUE(Tap(button.Object()));
        world.Run(0.5);
        world.Settle();
        auto* popup = WorldBasePopup::FindActive<WorldItemPopup>();
        ASSERT_TRUE(popup);
        popup->OnConfirm();
        world.Run(0.5);
        EXPECT_EQ(server.Last(QWorld::UseItem).item(), "item_bubbles");
    };
    // The server hasn't heard of it.
    QuveloRuntimeSettings::Active().APIHost = "https://api.test";
    // The account still holds one, which tells that the lost request used nothing up.
    world.http.Answer("https://api.test/AccountUser_v5",
                      R"({"isSuccess":true,"hasItems":[{"id":"item_bubbles","qty":1}]})");
    agree();
    Lose();
    // Nobody is sure for more than a minute.
    world.Run(200);
    EXPECT_EQ(Asked(), 0U);
    agree();
    // Only this answer lets the switch be asked for.
    Reply(qwpb::ResUseItem());
    world.Run(0.1);
    EXPECT_EQ(Asked(), 1U);

    // Nor is it used up when somebody is quicker while the user is asked.
    Reply(qwpb::ResSetSharedObject());
    world.Settle();
    // One item again, so that the second half doesn't fail for want of it.
    QuveloAccountUser::SetItemQuantity("item_bubbles", 1);
    ASSERT_TRUE(Tap(button.Object()));
    world.Run(0.5);
    auto* popup = WorldBasePopup::FindActive<WorldItemPopup>();
    ASSERT_TRUE(popup);
    Share("WorldSwitchObjectArea:/Lamp/Switch", "on");
    // Empties the record, so that the count below sees only what the late agreement sends.
    server.Names();
    popup->OnConfirm();
    world.Run(0.5);
    EXPECT_EQ(std::ranges::count(server.Names(), "UseItem"), 0);
}

}  // namespace
}  // namespace QuveloWorld
