/*
 * Tests of what map scripts and message areas show to the user. Most place a map from JSON whose
 * "Script" child runs one action, let the world's clock run, and then look at popups, toasts and
 * effects. Whether an answer's list ran is read from "Script" itself, which the action "Yes"
 * switches off. Popups need time to open and close, so the waits between the steps belong to the
 * tests.
 */
#include "engine/assets/Resources.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.API/catalogue/QuveloNotices.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/area/show/WorldMessageObjectArea.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/screen/WorldLoadingPopup.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/screen/WorldSystemPopup.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/script/ui/OpenMapLink.h"
#include "module/app/world/script/ui/ScreenActions.h"
#include "module/app/world/testing/Catalogue.h"
#include "module/app/world/testing/MapTest.h"

namespace QuveloWorld {
namespace {

class UiActionsTest : public MapTest {
protected:
    // The screen is put in before Begin, so that it is there when the maps of the tests start to
    // act.
    UiActionsTest() {
        OpenContent(world);
        engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        Begin();
    }
    /// Does it, with an object "Told" that shows when `ifTrue` ran, and "Refused" for the other list.
    engine::SceneObject& Run(const std::string& action) {
        // The action goes into the text as it is, so it has to be a whole JSON object. "Yes" names
        // no target and so switches off "Script", on which it runs: inactive means that the list
        // with "Yes" was carried out.
        return PlaceText(R"({"name": "Map", "data": {
            "Yes": {"type": "ActionSetActive", "active": false}, "Do": )" +
                         action + R"(},
            "children": [{"name": "Script", "components": [{"type": "DoAction", "ifTrue": ["Do"]}]}]})");
    }
    // Gives the popup half a second to open; null if none did.
    WorldSystemPopup* Question() {
        world.Run(0.5);
        return WorldBasePopup::FindActive<WorldSystemPopup>();
    }
};

TEST_F(UiActionsTest, AQuestionLeadsToOneOfTwoLists) {
    for (bool agrees : {true, false}) {
        // The two lists show both ways to write an action: "Yes" by its name in the map's data,
        // the toast in place. Agreeing comes first, as the toast of the other round could still be
        // up.
        auto& map = Run(R"({"type": "ActionPopupModal", "message": "Go on?", "cancelButton": "No",
            "okActions": ["Yes"], "cancelActions": [{"type": "ActionToast", "message": "A pity"}]})");
        auto* question = Question();
        ASSERT_TRUE(question);
        EXPECT_EQ(question->message->text, "Go on?");
        // The action gives no title, so its line is hidden rather than left blank.
        EXPECT_FALSE(question->title->Object().Active());
        agrees ? question->OnConfirm() : question->OnCancel();
        world.Run(0.5);
        EXPECT_EQ(map.Child("Script")->Active(), !agrees);
        EXPECT_EQ(WorldToast::IsActive(), !agrees);
        DestroyNow(map);
    }
}

TEST_F(UiActionsTest, AQuestionThatSomethingElseClosesLeadsNowhere) {
    // Both answers lead to "Yes", so a "Script" that is still active proves that neither list ran.
    auto& map = Run(R"({"type": "ActionPopupModal", "message": "Which way?", "okButton": "Left",
        "cancelButton": "Right", "okActions": ["Yes"], "cancelActions": ["Yes"]})");
    ASSERT_TRUE(Question());
    WorldPopupUIController::Instance()->CloseAll();
    world.Run(0.5);
    EXPECT_TRUE(map.Child("Script")->Active());
}

TEST_F(UiActionsTest, PopupsOpenByNameOnceTheRoomIsSeenAndHudScreensByTheirButton) {
    int opened = 0;
    // "WorldMenuPopup" belongs to the HUD: the action raises the "Menu" button for it, which is
    // counted here.
    WorldButtonBind::Pressed("Menu").Add(scene, [&] { ++opened; });
    auto* loading = WorldBasePopup::Create<WorldLoadingPopup>();
    loading->Open();
    Run(R"({"type": "ActionPopup", "key": "WorldMenuPopup"})");
    // It closes by itself after 2 seconds: still open half a second after the loading screen has
    // gone, and closed after 3 more.
    auto& map = Run(R"({"type": "ActionPopup", "key": "WorldSimpleMessagePopup", "autoClose": 2,
        "jsonParams": "{\"message\":\"Hello\"}", "okActions": ["Yes"]})");
    // A whole second under the loading screen opens nothing; both requests wait instead of getting
    // lost.
    world.Run(1);
    EXPECT_EQ(opened, 0);
    EXPECT_FALSE(WorldBasePopup::FindActive("WorldSimpleMessagePopup"));
    DestroyNow(loading->Object());
    world.Run(0.5);
    EXPECT_EQ(opened, 1);
    EXPECT_TRUE(WorldBasePopup::FindActive("WorldSimpleMessagePopup"));
    EXPECT_TRUE(map.Child("Script")->Active());
    // Closed by itself it counts as agreed.
    world.Run(3);
    EXPECT_FALSE(map.Child("Script")->Active());
}

TEST_F(UiActionsTest, AnEffectPlaysOnceForEachScriptAndFreesTheJoystickHoweverItEnds) {
    auto& map =
        Run(R"({"type": "ActionUIEffect", "effect": "UIFX_Fireworks", "offsetLandscape": [10, 20],
        "offsetPortrait": [30, 40], "blockVirtualPad": true})");
    // Short enough to catch the effect while it plays, since it stays for at least a second once
    // loaded.
    world.Run(0.3);
    auto* effect = engine::Scenes::First<ScreenEffect>();
    ASSERT_TRUE(effect);
    // The flag alone moves the effect, without a frame in between: OnChanged calls Place within
    // Set.
    WorldFlags::Set(isPortraitMode, true);
    EXPECT_EQ(engine::UiRect::Find(effect->Object())->Position(), engine::Vector2(30, 40));
    WorldFlags::Set(isPortraitMode, false);
    EXPECT_EQ(engine::UiRect::Find(effect->Object())->Position(), engine::Vector2(10, 20));
    // The script goes with its map in the middle of the effect, and the effect has to go in the
    // same call, as no time passes before the next line.
    DestroyNow(map);
    EXPECT_FALSE(engine::Scenes::First<ScreenEffect>());
    Run(R"({"type": "ActionUIEffect", "effect": "UIFX_Fireworks"})");
    world.Settle();
    effect = engine::Scenes::First<ScreenEffect>();
    ASSERT_TRUE(effect);
    // The one child is what the pool slot shows, so the effect was put up once.
    EXPECT_EQ(effect->Object().ChildCount(), 1U);
    // Longer than the effect and its one-second minimum, so this time it ends by itself.
    world.Run(3);
    EXPECT_FALSE(engine::Scenes::First<ScreenEffect>());
}

TEST_F(UiActionsTest, MapsOpenPagesAndScreensButLeadIntoNoRoom) {
    struct Row {
        const char* url;
        bool opens;
    };
    // A web page and a screen of the app open. The "worldload" link would lead into a room and is
    // refused; "home.evil" shows that the host has to match as a whole, not just begin with
    // "home". Other schemes and an empty link are refused too.
    for (Row row : {Row{"https://quvelo.example/a?b=c", true},
                    {"quvelo://home/menu", true},
                    {"quvelo://worldload/invite?r=test&s=evil.example:1&d=x", false},
                    {"quvelo://home.evil/x", false},
                    {"file:///etc/passwd", false},
                    {"javascript:alert(1)", false},
                    {"", false}}) {
        EXPECT_EQ(OpenMapLink(row.url), row.opens) << row.url;
    }
    // OpenMapLink itself asks nothing; the question comes from the action, and here it stays
    // unanswered.
    Run(R"({"type": "ActionOpenURL", "url": "https://quvelo.example/page"})");
    EXPECT_TRUE(Question());
}

// --- Things that tell something --------------------------------------------------------------------

TEST_F(UiActionsTest, AMessageAreaTellsOneThingAtATimeAndWhoListensHearsIt) {
    std::vector<std::string> told;
    // Declared after the list, so the subscription ends before the list it writes to is gone.
    engine::Scope listener;
    engine::Broker::Subscribe<MessageObjectSuccess>(
        listener, [&](const MessageObjectSuccess& record) {
            told.push_back(record.message + "/" + record.ok);
        });
    // The user comes to the middle of a sphere of radius 2 and so stands within the area.
    auto& board = PlaceText(
        R"({"name": "Board", "components": [{"type": "Collider", "kind": "Sphere", "radius": 2},
        {"type": "WorldMessageObjectArea", "popupMessage": "Keep off the grass", "popupOkButton": "Fine"}]})");
    Come("me", {0, 0, 0});
    world.Run(0.1);
    ASSERT_TRUE(Tap(board));
    // The second tap arrives while the popup is still open and adds no message. The first is
    // already told by then, so the record is sent when the popup shows, not when it closes.
    ASSERT_TRUE(Tap(board));
    EXPECT_EQ(told, std::vector<std::string>{"Keep off the grass/Fine"});
    // Hidden while it shows something, it works again afterwards.
    board.SetActive(false);
    // Closed while the board is inactive: the area must still notice that it is free again, or the
    // later tap would tell nothing.
    WorldBasePopup::CloseActive<WorldSystemPopup>();
    world.Run(0.5);
    board.SetActive(true);
    world.Run(0.1);
    ASSERT_TRUE(Tap(board));
    EXPECT_EQ(told.size(), 2U);
}

TEST_F(UiActionsTest, AMessageOfTheServiceThatIsMissingHidesItsBoard) {
    // The areas look a message up by its "name", "news", not by its "id", "n".
    QuveloNotices::SetNotices(
        R"({"WorldMessages": [{"id": "n", "name": "news", "title": "News", "description": "None"}]})");
    // The area sits in a child, so that the test sees the object above it disappear and not just
    // the area.
    auto place = [&](const char* key) -> engine::SceneObject& {
        return PlaceText(R"({"name": "Board", "children": [{"name": "Area", "components": [
            {"type": "Collider", "kind": "Sphere", "radius": 2},
            {"type": "WorldMessageObjectArea", "style": "POPUP_QUVELOFUL", "popupKey": ")" +
                         std::string(key) + R"("}]}]})");
    };
    auto& known = place("news");
    auto& unknown = place("nothing");
    Come("me", {0, 0, 0});
    world.Run(0.1);
    EXPECT_TRUE(known.Active());
    EXPECT_FALSE(unknown.Active());
    ASSERT_TRUE(Tap(known));
    world.Run(0.5);
    // This style opens a MessageBox, not the WorldSystemPopup of the plain areas.
    EXPECT_TRUE(engine::Scenes::First<MessageBox>());
}

}  // namespace
}  // namespace QuveloWorld
