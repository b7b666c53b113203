/*
 * Drives the log and its view on a test screen, with fakes in place of reports and error popups.
 * Enter builds the scene and has to come first in a test, since it fills the references the
 * helpers use. Say adds a line from Bob and steps once, so that the list has taken it in before
 * Last reads the lowest row.
 */
#include "engine/base/Preferences.h"
#include "engine/device/Input.h"
#include "engine/scene/Scenes.h"
#include "module/app/world-network/errors/NetworkErrorsBase.h"
#include "module/app/world/chat/WorldChatLogController.h"
#include "module/app/world/hub/WorldController.h"
#include "module/app/world/hud/WorldHud.h"
#include "module/app/world/hud/WorldSettingPopup.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/testing/ScreenTest.h"

namespace QuveloWorld {

namespace {

using Type = WorldChatLog::Type;
using Color = WorldChatLog::MessageColor;

/// Keeps what it is told.
class FakeReports : public WorldFeature, public IReports {
public:
    std::vector<UserReportData> reports;
    void Report(UserReportData report, std::function<void(bool)> done) override {
        reports.push_back(std::move(report));
        // Answers at once with "not blocked", which makes the log mark the line as reported.
        done(false);
    }
};

/// Keeps the last popup's text.
class FakeErrors : public WorldFeature, public VezeZurozu::Net::NetworkErrorsBase::IHandlers {
public:
    std::string text;
    void OnSystemPopup(Popup popup) override { text = popup.text; }
    std::string GetUserName(const std::string& /*userId*/, bool, int) override { return "Bob"; }
};

class ChatLogTest : public ScreenTest {
protected:
    void Enter() {
        auto& scene = world.Create("World");
        log = scene.Add<ChatLog>();
        reports = scene.Add<FakeReports>();
        errors = scene.Add<FakeErrors>();
        scene.Add<WorldHud>();
        scene.Add<WorldController>();
        world.Run(0.4);
        view = *engine::Scenes::First<WorldChatLogController>();
    }
    void Say(const std::string& message) {
        log->AddMessage({.type = Type::OtherChat,
                         .colorType = Color::Message,
                         .message = message,
                         .userId = "bob",
                         .name = "Bob"});
        world.Step();
    }
    /// The text of the lowest row that is seen.
    std::string Last() const {
        const auto& cells = view->list->ActiveCells();
        return cells.empty() ? "" : cells.back()->Object().Get<engine::Label>()->text;
    }

    engine::Ref<ChatLog> log;
    engine::Ref<FakeReports> reports;
    engine::Ref<FakeErrors> errors;
    engine::Ref<WorldChatLogController> view;
};

TEST_F(ChatLogTest, FollowsTheNewestLineUnlessTheUserReads) {
    Enter();
    for (int i = 0; i < 30; ++i) Say("line " + std::to_string(i));
    EXPECT_EQ(Last(), "[Bob] line 29");
    // A finger holds a line.
    auto& held = view->list->ActiveCells()[1]->Object();
    engine::Rect rect = engine::UiRect::Find(held)->Local();
    engine::Vector2 place(held.PointToWorld({rect.x + 20, rect.y + 10, 0}));
    engine::Input::Press(1, place);
    world.Run(0.1);
    Say("new");
    // The line is in the log, but the list waits for the finger to go.
    EXPECT_EQ(Last(), "[Bob] line 29");
    engine::Input::Release(1);
    world.Run(0.1);
    EXPECT_EQ(Last(), "[Bob] new");
    // Older lines are on the screen.
    view->list->SetScrollPosition(0);
    world.Run(0.1);
    // The position counts here, not the newest text: the lowest row must stay the same when Bob
    // speaks.
    const std::string read = Last();
    Say("newer");
    EXPECT_EQ(Last(), read);
    // An own line brings the list to its end even from far up.
    log->AddMessage({.type = Type::MyChat, .message = "mine", .isLocal = true});
    world.Step();
    EXPECT_EQ(Last(), "mine");
}

TEST_F(ChatLogTest, FollowsAgainWhileItSpringsBackAtItsEnd) {
    Enter();
    for (int i = 0; i < 30; ++i) Say("line " + std::to_string(i));
    // 100 short of the end at 2000 a second: 0.15 seconds would cover 300, so the list runs past
    // its end and is still moving when the next line comes.
    view->list->SetScrollPosition(view->list->ScrollSize() - 100);
    view->list->SetLinearVelocity(2000);
    world.Run(0.15);
    // Without this the test could pass on a list that already rests.
    ASSERT_TRUE(view->list->IsScrolling());
    Say("A longer one: with it the log, which shows whole lines only, gets another height.");
    world.Run(1);
    Say("new");
    EXPECT_EQ(Last(), "[Bob] new");
}

TEST_F(ChatLogTest, WhatOthersSaidIsReportedOnceWithWhatWasSaidAround) {
    Enter();
    for (int i = 0; i < 30; ++i) {
        Say(std::to_string(i));
        log->AddMessage({.type = Type::System, .message = "news"});
    }
    // Each round adds two lines, so index 30 is the message "15" and index 31 the news after it.
    ChatLog::Line line = log->Lines()[30];
    log->Report(line);
    log->Report(log->Lines()[31]);
    ASSERT_EQ(reports->reports.size(), 1U);
    const auto& chats = reports->reports[0].chats;
    // Ten said lines on either side and the line itself, 5 to 25; the news between them does not
    // count.
    ASSERT_EQ(chats.size(), 21U);
    EXPECT_EQ(chats.front().message + " " + chats[10].message + " " + chats.back().message,
              "5 15 25");
    log->Report(line);
    EXPECT_EQ(reports->reports.size(), 1U);
    EXPECT_EQ(errors->text, "QW_Popup_AlreadyBanned");
}

TEST_F(ChatLogTest, ForgetsWhatABlockedUserSaid) {
    Enter();
    Say("hello");
    log->AddMessage({.type = Type::Join, .message = "Bob is here."});
    // Capitals against the "bob" of the line: ids match in any letter case.
    BlockUserRegistry::Add({.userId = "BOB"});
    world.Step();
    EXPECT_EQ(log->Lines().size(), 1U);
    EXPECT_EQ(Last(), "Bob is here.");
    // The registry is not part of this scene, so the block is taken back by hand.
    BlockUserRegistry::Set({});
}

TEST_F(ChatLogTest, IsFoundAgainAsTheUserLeftIt) {
    Enter();
    EXPECT_TRUE(view->panel->Object().Active());
    EXPECT_TRUE(view->OnBackKeyDown());
    // The first press closes the log and is used up; the second finds nothing to close.
    EXPECT_FALSE(view->OnBackKeyDown());
    world.Run(0.4);
    EXPECT_FALSE(view->panel->Object().Active());
    EXPECT_FALSE(view->dot->Active());
    log->AddMessage({.type = Type::MyChat, .message = "mine", .isLocal = true});
    // Own lines do not light the dot; what Bob says next does.
    EXPECT_FALSE(view->dot->Active());
    Say("hello");
    EXPECT_TRUE(view->dot->Active());
    // The 1 is for a missing entry, so 0 means that the closing was stored.
    EXPECT_EQ(engine::Preferences::Int("WORLD_CHAT_LOG_OPEN", 1), 0);
    Tap(*view->opener);
    world.Run(0.4);
    EXPECT_EQ(Last(), "[Bob] hello");
    EXPECT_FALSE(view->dot->Active());
}

TEST_F(ChatLogTest, MakesRoomForTheAvatarWhileAPanelIsOpenUpright) {
    Enter();
    auto* panel = WorldBasePopup::Create<WorldSettingPopup>();
    panel->Open();
    world.Run(0.5);
    EXPECT_FALSE(view->panel->Object().Active());
    // Hidden for the panel, yet still stored as open, so it can return by itself.
    EXPECT_EQ(engine::Preferences::Int("WORLD_CHAT_LOG_OPEN", 1), 1);
    Turn(false);
    world.Run(0.5);
    EXPECT_TRUE(view->panel->Object().Active());
    Turn(true);
    world.Run(0.5);
    // Who opens it there wants to read.
    Tap(*view->opener);
    world.Run(0.5);
    EXPECT_TRUE(view->panel->Object().Active());
    // Closed by the user: the end of the panels must not bring it back.
    view->Close();
    WorldPopupUIController::ClosePanels();
    world.Run(0.5);
    EXPECT_FALSE(view->panel->Object().Active());
}

TEST_F(ChatLogTest, LooksAsItShould) {
    Enter();
    // What else stands at the bottom is kept out of the picture.
    for (const char* other : {"BottomLeft", "BottomCenter", "BottomRight"}) {
        screen->Child(std::string("Hud/") + other)->SetActive(false);
    }
    auto add = [this](Type type, Color color, const char* name, const char* message) {
        log->AddMessage({.type = type, .colorType = color, .message = message, .name = name});
    };
    add(Type::Join, Color::Join, "", "Ann has joined the room");
    add(Type::OtherChat, Color::Message, "Maximilian A…",
        "Who comes along to the beach? We still need two for the boat.");
    add(Type::FollowingChat, Color::Message, "은지 해변 소풍",
        "안녕하세요! 오늘 날씨가 정말 좋네요 ☀️");
    add(Type::System, Color::Treasure, "", "A treasure chest has appeared");
    add(Type::OtherChat, Color::Message, "مريم", "مرحبا بالجميع");
    add(Type::MyChat, Color::Message, "Me", "I am coming, <b>wait</b> for me!");
    ExpectLook("module/app/world/chat", "Log");
    view->Close();
    // A line that comes while the log is closed lights the dot for the second picture.
    Say("hello");
    world.Run(0.4);
    ExpectLook("module/app/world/chat", "LogClosed");
}

}  // namespace

}  // namespace QuveloWorld
