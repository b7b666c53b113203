/*
 * Plays the scene for scripted worlds from the outside, in a test world that holds the whole app.
 * The tests open links or speak as the shell, let time pass until something is there, and then
 * check the active scene, the open popup, the scripts' context and what the shell has heard. The
 * fixture is made anew for each test and has the app initialized before the test begins. Messages
 * to the shell are used up by reading them, so a comparison covers just what came since the last
 * reading.
 */
#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/device/Input.h"
#include "engine/net/HttpListener.h"
#include "engine/scene/Edits.h"
#include "engine/scene/Scenes.h"
#include "engine/testing/Pictures.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.Multiplay/Room.h"
#include "module/QUVELO.Multiplay/RoomBook.h"
#include "module/QUVELO.Script/QuveloScriptContextComponent.h"
#include "module/app/application/Links.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/shell/Module.h"

namespace {

using Lines = std::vector<std::string>;
using QUVELO::Script::QuveloScriptContextComponent;

// A list with one entry whose four fields are empty: what the scene answers for a user about whom
// nothing is known.
const engine::ShellValue onlyMe(
    R"([{"userId":"","name":"","profilePic":"","officialAccountType":""}])");

class GameSystemTest : public testing::Test {
protected:
    GameSystemTest() {
        world.shell.Answer("isNullContent", false);
        EXPECT_TRUE(world.RunUntil([] {
            return QuveloApplication::Instance() && QuveloApplication::Instance()->IsInitialized();
        }));
        // Throws away what the shell heard while the app started, so that Told begins with the
        // test's own messages.
        world.shell.Calls();
    }
    static std::string Scene() { return engine::Scenes::Active().Name(); }
    // Needs the scene of the worlds to be active, as "Over" is looked up there by name.
    static bool IsWaiting() { return engine::Scenes::Find("Over")->Child("Waiting")->Active(); }
    /// What the shell heard of such worlds since the last time.
    Lines Told() {
        // Reading takes out the other calls as well, so these are lost to a later reader. Called
        // without using the result, it simply clears the record.
        Lines told;
        for (const std::string& call : world.shell.Calls()) {
            if (call.contains("GameSystem.") || call.contains("SchemeScene.")) told.push_back(call);
        }
        return told;
    }

    void ExpectWayHome(const std::string& why) {
        // A failure here ends this helper alone; the test that called it goes on.
        ASSERT_TRUE(world.RunUntil([] { return dynamic_cast<MessageBox*>(Popup::ActivePopup()); }));
        world.Step();
        auto& box = dynamic_cast<MessageBox&>(*Popup::ActivePopup());
        EXPECT_EQ(box.descriptionTextUI->text, why);
        // Stands for the user's OK, after which TellAndLeave leads home, as no other link was
        // followed meanwhile.
        box.OnOk();
        EXPECT_TRUE(world.RunUntil([] { return Scene() == "home"; }));
    }

    engine::TestWorld world{ModuleOptions()};
};

TEST_F(GameSystemTest, OpensAWorldAnswersTheShellAndLeadsHome) {
    Links::OpenWithUrl("quvelo://gamesystem/lift", true);
    ASSERT_TRUE(world.RunUntil([] { return QuveloScriptContextComponent::Instance() != nullptr; }));
    // Longer than the half second between two looks at the members, so the comparison below also
    // shows that an unchanged list sends nothing.
    world.Run(1);
    engine::ExpectPicture(world.Picture(), "module/app/game-system/pictures/Lift.png");
    // The first two go out before the package is loaded, the third once the scene is built.
    EXPECT_EQ(Told(), (Lines{"NativeProxyGameSystem.onLoadingStarted()",
                             "scene.NativeProxySchemeScene.onSceneLoaded()",
                             "NativeProxyGameSystem.onLoadingFinished()"}));
    const std::string handler = "NativeProxyGameSystemHandler.";
    EXPECT_EQ(world.shell.CallModuleWith(handler + "getRoomMember", {}), onlyMe);
    EXPECT_EQ(world.shell.CallModuleWith(handler + "getCurrentMapCode", {}),
              engine::ShellValue("lift"));

    // The one behind the sample's button, from inside of the first.
    const engine::Ref<QuveloScriptContextComponent> first(QuveloScriptContextComponent::Instance());
    Links::OpenWithUrl("quvelo://gamesystem/me.quvelo.sample.minigame", true);
    // The Ref turns false when its object is destroyed. Both halves are needed: the first world
    // has to be gone and another one there.
    EXPECT_TRUE(world.RunUntil([&] { return !first && QuveloScriptContextComponent::Instance(); }));
    world.Step();
    EXPECT_FALSE(Popup::ActivePopup());
    // Clears the messages of the change between the worlds, so that the exit is compared alone.
    Told();
    world.shell.CallModuleWith(handler + "onExit", {});
    EXPECT_TRUE(world.RunUntil([] { return Scene() == "home"; }));
    // The loader is closed more than once on this way, but SceneClose must be heard once, between
    // the other two.
    EXPECT_EQ(Told(), (Lines{"NativeProxyGameSystem.onWillDestroy()",
                             "scene.NativeProxySchemeScene.onSceneClose()",
                             "NativeProxyGameSystem.onDestroyed()"}));
    EXPECT_FALSE(QuveloScriptContextComponent::Instance());
}

/// As in each host with a window.
TEST_F(GameSystemTest, OpensWorldsWhileTemplatesAreEdited) {
    engine::Edits::Begin();
    for (const char* id : {"lift", "apples"}) {
        Links::OpenWithUrl(std::string("quvelo://gamesystem/") + id, true);
        EXPECT_TRUE(world.RunUntil([&] {
            auto* context = QuveloScriptContextComponent::Instance();
            // A popup ends the wait too, so that a failed world is reported below at once. The
            // path must end in the id because, in the second round, the context of "lift" may
            // still be there.
            return Popup::ActivePopup() ||
                   (context && engine::Resources::PathOf(*context->package).ends_with(id));
        }));
        EXPECT_FALSE(Popup::ActivePopup()) << id;
    }
}

TEST_F(GameSystemTest, WhoWaitsForARoomIsTheOnlyMember) {
    // No gateway is expected to listen at this port, so joining fails and the user is asked about
    // another try.
    world.shell.CallModuleWith("service.NativeProxyServiceHandler.setMultiplayHost",
                               {"ws://127.0.0.1:1"});
    Links::OpenWithUrl("quvelo://gamesystem/lift?room=a", true);
    ASSERT_TRUE(world.RunUntil([] { return Popup::ActivePopup() != nullptr; }));
    // FindRoom has not returned, so there is no room yet and the list falls back to the user.
    EXPECT_EQ(world.shell.CallModuleWith("NativeProxyGameSystemHandler.getRoomMember", {}), onlyMe);
    // Who leaves isn't asked any more, nor who leaves before there is an answer.
    for (int times = 0; times < 2; times++) {
        world.shell.CallModuleWith("NativeProxyGameSystemHandler.onExit", {});
        EXPECT_TRUE(world.RunUntil([] { return Scene() == "home"; }));
        // Time in which a routine that was not stopped would show its question over the home
        // scene.
        world.Run(1);
        EXPECT_FALSE(Popup::ActivePopup());
        Links::OpenWithUrl("quvelo://gamesystem/lift?room=a", true);
        ASSERT_TRUE(world.RunUntil([] { return Scene() == "gamesystem"; }));
    }
    ASSERT_TRUE(world.RunUntil([] { return Popup::ActivePopup() != nullptr; }));
    // The back key says no to another try, not to the world.
    world.Run(1);
    engine::Input::PressBack();
    // The no ends the loop in FindRoom, which then gives a room of the user alone, and the world
    // opens with it.
    EXPECT_TRUE(world.RunUntil([] { return QuveloScriptContextComponent::Instance() != nullptr; }));
    world.Run(1);
    EXPECT_EQ(Scene(), "gamesystem");
    EXPECT_FALSE(IsWaiting());
}

TEST_F(GameSystemTest, WhoWaitsForASilentGatewaySeesItAndMayLeave) {
    // Takes the request and never answers, so joining neither succeeds nor fails while the test
    // looks on.
    const engine::HttpListener silent([](const auto&, const auto&) {});
    // Cuts the four letters of "http" and puts "ws" in front, so the rest of the address, from the
    // colon on, stays as it is.
    const std::string address = "ws" + silent.Address().substr(std::string("http").size());
    world.shell.CallModuleWith("service.NativeProxyServiceHandler.setMultiplayHost", {address});
    // Two ways out that both have to work under the cover: the back key and a touch on the icon.
    const std::function<void()> leave[] = {
        engine::Input::PressBack, [this] {
            world.Touch(engine::Vector2(engine::Scenes::Find("Leave")->Child("Icon")->Position()));
        }};
    for (const auto& each : leave) {
        Links::OpenWithUrl("quvelo://gamesystem/lift?room=a", true);
        ASSERT_TRUE(world.RunUntil([] { return Scene() == "gamesystem"; }));
        // More than the 0.7 seconds of patience in Open, so the cover must be there by now.
        world.Run(1);
        EXPECT_TRUE(IsWaiting());
        each();
        // The short limit shows that leaving doesn't wait for the gateway.
        EXPECT_TRUE(world.RunUntil([] { return Scene() == "home"; }, 3));
    }
}

TEST_F(GameSystemTest, WhoIsUnderAnAppleHasIt) {
    Links::OpenWithUrl("quvelo://gamesystem/apples", true);
    ASSERT_TRUE(world.RunUntil([] { return QuveloScriptContextComponent::Instance() != nullptr; }));
    world.Run(3);
    engine::ExpectPicture(world.Picture(), "module/app/game-system/pictures/Apples.png");
    auto& scene = QuveloScriptContextComponent::Instance()->Object();
    const auto find = [&scene](const char* path) { return scene.Child(path); };
    const auto& score = *find("Apples/Screen/Score")->Get<engine::Label>();
    // The two spaces belong to the test: a score of 10 also ends in 0, but not in "  0".
    EXPECT_TRUE(score.text.ends_with("  0")) << score.text;
    // All fall somewhere: who stands still gets some of them.
    auto& again = *find("Apples/Screen/Again");
    EXPECT_FALSE(again.Active());
    // The button appears when the round is over, and pressing it must set the score back to 0.
    EXPECT_TRUE(world.RunUntil([&] { return again.Active(); }, 60));
    EXPECT_FALSE(score.text.ends_with("  0")) << score.text;
    again.Get<engine::Button>()->clicked.Raise();
    world.Run(1);
    EXPECT_FALSE(again.Active());
    EXPECT_TRUE(score.text.ends_with("  0")) << score.text;

    // The way out lies above whatever a world puts over the screen.
    auto& cover = world.Create("Cover");
    // A very high order, to show that it doesn't count against the layer that OnStart gives to the
    // canvas with the way out.
    cover.Add<engine::Canvas>().order = 1000000;
    cover.Add<engine::Picture>();
    world.Step();
    world.Touch(engine::Vector2(engine::Scenes::Find("Leave")->Child("Icon")->Position()));
    EXPECT_TRUE(world.RunUntil([] { return Scene() == "home"; }));
}

/// Each stranger has an entry, and claims a round.
TEST_F(GameSystemTest, WhateverStrangersSayTheApplesGoOn) {
    Links::OpenWithUrl("quvelo://gamesystem/apples", true);
    ASSERT_TRUE(world.RunUntil([] { return QuveloScriptContextComponent::Instance() != nullptr; }));
    world.Run(1);
    auto& context = *QuveloScriptContextComponent::Instance();
    // Values of the wrong kind or size for each field: a lane that is a text, a fraction or out of
    // range, a round that is a text, false or huge, and names that are too long, of another type
    // or not there.
    const engine::Json said = *engine::Json::Parse(R"([
        {"name": "LONG", "lane": "push", "round": 1e9},
        {"name": "\u202eevE\n\n", "lane": 7, "round": "soon"},
        {"name": 5, "lane": -1, "round": false},
        {"lane": 1.5, "round": ""},
        {"lane": true, "round": 0}, {"lane": "length"}])");
    int number = 0;
    for (const engine::Json& stranger : said) {
        // The first stranger gets number 1 and part 101, the sixth number 6 and part 106, so that
        // no two share a part.
        const int part = 100 + ++number;
        engine::Json changes = engine::Json::List();
        const auto change = [&](int of, const engine::Json& place, const engine::Json& value) {
            constexpr int add = 128;
            // One change is a list of four: the part it belongs to, the operation, the place or
            // field in it, and the new value.
            changes.Add(engine::Json::List().Add(of).Add(add).Add(place).Add(value));
        };
        // Puts the new part into the list of players before its fields are set. Numbers begin at
        // 1, so place 0 stays as it was.
        change(1, number, engine::Json::List().Add(part).Add(false));
        change(part, "number", number);
        change(part, "here", true);
        change(part, "lane", stranger["lane"]);
        const bool isLong = stranger["name"].Text() == "LONG";
        change(part, "name", isLong ? engine::Json(std::string(1000, 'x')) : stranger["name"]);
        // The first stranger claims "round 2", the sixth "round 7", so that rounds still to come
        // are claimed beforehand.
        change(0, "round " + std::to_string(number + 1), stranger["round"]);
        const auto read = QUVELO::Multiplay::ReadChanges(changes);
        // The changes themselves must be accepted, so that it is the world's script that has to
        // cope with the values.
        ASSERT_TRUE(read && context.room->state.Decode(*read));
        world.Step();
    }

    const auto& score = *context.Object().Child("Apples/Screen/Score")->Get<engine::Label>();
    auto& again = *context.Object().Child("Apples/Screen/Again");
    // Nobody ends the others' round.
    EXPECT_FALSE(again.Active());
    // Goes through two rounds, since the claims above are for later rounds and might show their
    // effect only there.
    for (int round = 0; round < 2; round++) {
        EXPECT_TRUE(world.RunUntil([&] { return again.Active(); }, 60));
        again.Get<engine::Button>()->clicked.Raise();
        world.Run(1.5);
        EXPECT_FALSE(again.Active());
    }
    // The 1000 letters are cut to 40. The second name loses its mark for writing from right to
    // left, and its two line breaks become two spaces before the usual two.
    const std::string names = "\n" + std::string(40, 'x') + "  0\nevE    0\n";
    EXPECT_TRUE(score.text.contains(names)) << score.text;
    EXPECT_FALSE(Popup::ActivePopup());
}

TEST_F(GameSystemTest, AScriptThatOnlyFailsIsToldAndTheWorldMayBeginAnew) {
    Links::OpenWithUrl("quvelo://gamesystem/apples", true);
    ASSERT_TRUE(world.RunUntil([] { return QuveloScriptContextComponent::Instance() != nullptr; }));
    world.Run(1);
    const engine::Ref<QuveloScriptContextComponent> first(QuveloScriptContextComponent::Instance());
    // Takes away an object that the scripts use, so that from now on they fail again and again
    // until they are switched off.
    DestroyNow(*first->Object().Child("Apples/Tree"));
    ASSERT_TRUE(world.RunUntil([] { return Popup::ActivePopup() != nullptr; }, 12));
    world.Step();
    auto& box = dynamic_cast<MessageBox&>(*Popup::ActivePopup());
    EXPECT_EQ(box.descriptionTextUI->text, "This world has stopped working.");
    box.OnOk();
    // OK means another try here, so a new context must take the place of the first instead of the
    // way home.
    EXPECT_TRUE(world.RunUntil([&] { return !first && QuveloScriptContextComponent::Instance(); }));
    // About as long as a failing world was given above, so that the new one would have been
    // reported by now if it failed too.
    world.Run(11);
    EXPECT_FALSE(Popup::ActivePopup());
}

TEST_F(GameSystemTest, WhoFollowsALinkFromAWorldThatIsNotThereComesToTheOther) {
    Links::OpenWithUrl("quvelo://gamesystem/missing", true);
    ASSERT_TRUE(world.RunUntil([] { return Popup::ActivePopup() != nullptr; }));
    world.Step();
    Links::OpenWithUrl("quvelo://gamesystem/lift", true);
    EXPECT_TRUE(world.RunUntil([] { return QuveloScriptContextComponent::Instance() != nullptr; }));
    // Time for the first link's message to do harm: its box was closed by the second link, and
    // that must not lead home.
    world.Run(2);
    EXPECT_EQ(Scene(), "gamesystem");
    EXPECT_FALSE(Popup::ActivePopup());
}

TEST_F(GameSystemTest, SaysWhyAWorldCanNotBePlayedAndLeadsHome) {
    // "missing" is a proper name without a package. The other reads "../texts" once decoded and is
    // refused for its first character, before anything is loaded.
    for (const char* id : {"missing", "..%2Ftexts"}) {
        Links::OpenWithUrl(std::string("quvelo://gamesystem/") + id, true);
        ExpectWayHome("This world isn’t there any more.");
    }
    // The first script keeps its former list inside the new one, so each run holds 10,000 more
    // numbers. The second makes a list of 4,000,000,001 places and then walks through it.
    for (const char* source : {"var all = [globalThis.all, new Array(1e4).fill(1.5)]",
                               "var seen = []; seen[4000000000] = 1; seen.map(x => x)"}) {
        Links::OpenWithUrl("quvelo://gamesystem/lift", true);
        ASSERT_TRUE(
            world.RunUntil([] { return QuveloScriptContextComponent::Instance() != nullptr; }));
        auto& scripts = QuveloScriptContextComponent::Instance()->Environment();
        // Stops as soon as the environment has ended, and after 1000 runs at the latest, so the
        // test can't hang here. The results don't matter; the message does.
        for (int i = 0; i < 1000 && !scripts.Ended(); i++) (void)scripts.Run(source, "hostile");
        ExpectWayHome("This world has stopped working.");
    }
}

}  // namespace
