#include "module/app/world/chat/PrivateChat.h"

#include "module/app/master-data/WorldSetting.h"
#include "module/app/world/chat/WorldChatOnoToOneController.h"
#include "module/app/world/people/IOneToOne.h"
#include "module/app/world/testing/ScreenTest.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {

namespace {

class FakeTalk : public WorldFeature, public IOneToOne {
public:
    std::string partner = "Bob";
    bool hasQuit = false;
    void Request(const std::string&) override {}
    const std::string& Partner() const override { return partner; }
    void Quit() override { hasQuit = true; }
};

class PrivateChatTest : public WorldTest {
protected:
    PrivateChatTest() {
        auto english = engine::Resources::Load<Localization::LocalizationSet>("texts/English");
        Localization::Initialize(SystemLanguage::English, {&english, 1});
        World::WorldSetting::SetVoiceListenEnabled(true);
        engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        talk = scene.Add<FakeTalk>();
        chat = scene.Add<PrivateChat>();
        Begin();
        talk->onStarted.Raise();
        world.Run(0.4);
    }
    void Say(const std::string& user, const std::string& message) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Chat);
        event.set_sender(user);
        event.set_chat(message);
        Push(event);
    }

    engine::Ref<FakeTalk> talk;
    engine::Ref<PrivateChat> chat;
};

TEST_F(PrivateChatTest, OnlyTheTwoAreHeardAndNothingStays) {
    Say("bob", "hello");
    Say("eve", "me too");
    Say("me", "hi");
    ASSERT_EQ(chat->Lines().size(), 2U);
    EXPECT_EQ(chat->Lines()[0]->message, "hello");
    EXPECT_TRUE(chat->Lines()[1]->isOwn);
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldChatOnoToOneController>());
    talk->onEnded.Raise();
    EXPECT_TRUE(chat->Lines().empty());
    world.Run(0.4);
    EXPECT_FALSE(WorldBasePopup::FindActive<WorldChatOnoToOneController>());
}

TEST_F(PrivateChatTest, TheBackKeyAsksBeforeTheTalkEnds) {
    auto* screen = WorldBasePopup::FindActive<WorldChatOnoToOneController>();
    EXPECT_TRUE(screen->OnBackKeyDown());
    world.Run(0.4);
    auto* question = WorldBasePopup::FindActive("WorldSystemPopup");
    ASSERT_TRUE(question);
    EXPECT_FALSE(talk->hasQuit);
    question->OnConfirm();
    world.Run(0.4);
    EXPECT_TRUE(talk->hasQuit);
    // Until the room agrees.
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldChatOnoToOneController>());
}

TEST_F(ScreenTest, APrivateTalkLooksAsItShould) {
    World::WorldSetting::SetVoiceListenEnabled(true);
    auto& scene = world.Create("World");
    auto& talk = scene.Add<FakeTalk>();
    auto& chat = scene.Add<PrivateChat>();
    scene.Add<WorldController>();
    world.Step();
    talk.onStarted.Raise();
    chat.Add({.userId = "bob", .message = "Hi!"});
    chat.Add({.userId = "me", .message = "안녕하세요! 오늘 날씨가 정말 좋네요 ☀️", .isOwn = true});
    chat.Add({.userId = "bob",
              .message = "Who comes along to the beach? We still need two for the boat."});
    chat.AddNews("Bob's dice show 6");
    chat.Add({.userId = "me", .message = "مرحبا بالجميع", .isOwn = true});
    world.Run(0.4);
    ExpectLook("module/app/world/chat", "Private");
}

}  // namespace

}  // namespace QuveloWorld
