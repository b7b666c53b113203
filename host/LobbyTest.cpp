/*
 * Puts invitations and questions to a lobby through the shell, presses the buttons of the boxes
 * that come up, and compares what the listeners were told. `Ask` calls the shell with a listener
 * among the values, `Press` touches a button by its caption, and both let some frames pass so that
 * it takes effect. Each answer goes through `Note` into `told`, whose text shows which question
 * got which answer and in what order.
 */
#include "host/Lobby.h"

#include <gtest/gtest.h>

#include "engine/device/Input.h"
#include "engine/world/World.h"
#include "host/Buttons.h"

namespace {

using engine::Shell;

/// A shell at home while a game server runs, and a module that is nothing but its lobby.
class LobbyTest : public testing::Test {
protected:
    void Ask(const std::string& method, std::vector<engine::ShellValue> values, size_t listener) {
        auto hears = std::make_shared<engine::ShellListener>(
            "com.ostrelvo.engine.world.NativeProxyWorldCallbackListener");
        hears->On("onInviteAcceptCallback",
                  [this, values](int32_t answer) { Note(values, std::to_string(answer)); });
        hears->On("onSystemPopupConfirmCallback",
                  [this, values](bool isYes) { Note(values, isYes ? "yes" : "no"); });
        // With 4 an invitation becomes id, name, 0, 0, listener, map, 30. The callbacks above took
        // their copies of the values before this, so the listener does not hold itself.
        values.insert(values.begin() + long(listener),
                      std::shared_ptr<engine::ShellHandler>(hears));
        shell.Call("com.ostrelvo.engine.world.NativeProxyWorld", method, values);
        Run();
    }
    void Invite(const char* name) { Ask("onInvite", {"id", name, 0, 0, "map/Park", 30}, 4); }
    void Press(const char* button) {
        auto place = FindButton(button);
        ASSERT_TRUE(place) << button;
        engine::Input::Press(0, *place);
        engine::Input::Release(0);
        Run();
    }
    void Run() {
        for (int i = 0; i < 4; ++i) world.Step();
    }
    void Note(const std::vector<engine::ShellValue>& asked, const std::string& answer) {
        // The second value tells questions apart: the name in an invitation, the text in a popup.
        // Bob's refusal becomes "Bob 1;".
        told += asked[1].To<std::string>() + " " + answer + ";";
    }

    std::string told;
    engine::ShellRecord shell;
    PhoneBoxes boxes;
    // The world and the lobby refer to the shell and the boxes, so they are declared after them
    // and go before them.
    engine::World world{{.shell = &shell, .draws = false}};
    Lobby lobby{shell, boxes, [] { return true; }, [](bool) {}};
};

TEST_F(LobbyTest, EachAnswerCountsForItsOwnQuestion) {
    Invite("Ann");
    Invite("Bob");
    // Both boxes have this button, and the one on top, Bob's, is found first.
    Press("Not now");
    EXPECT_EQ(told, "Bob 1;");
    Press("Join");
    EXPECT_EQ(told, "Bob 1;Ann 0;");
    EXPECT_FALSE(FindButton("Join"));
}

TEST_F(LobbyTest, TheBackKeyRefusesOrTakesNote) {
    EXPECT_FALSE(boxes.TakeBack());
    Ask("onSystemPopup", {"Wait", "It is full.", "OK", ""}, 4);
    Ask("onSystemPopup", {"Wait", "Watch?", "Yes", "No"}, 4);
    // The last question has a "No" and gets it. The one below has an empty one, so there the back
    // key counts as yes.
    EXPECT_TRUE(boxes.TakeBack());
    EXPECT_TRUE(boxes.TakeBack());
    Run();
    EXPECT_EQ(told, "Watch? no;It is full. yes;");
}

TEST_F(LobbyTest, WhoIsntInTheLobbyIsBroughtThere) {
    int32_t status = 0;
    int asked = 0;
    auto module =
        std::make_shared<engine::ShellHandler>("com.ostrelvo.engine.world.NativeProxyWorldHandler");
    module->On("connectorStatus", [&status] { return status; });
    module->On("connection", [&asked](std::shared_ptr<engine::ShellTarget>) { ++asked; });
    Shell::Call("com.ostrelvo.engine.world.NativeProxyWorld", "setEngineHandler", module);
    // None, connecting, connected, an old application, no network.
    for (int32_t now : {0, 1, 2, 5, 8}) {
        status = now;
        lobby.Begin();
        lobby.Update();
        lobby.Update();
    }
    // Ten updates over five states make two requests in all.
    EXPECT_EQ(asked, 2);
}

}  // namespace
