/*
 * Checks the private talk with a fake partner: which chat lines are kept, how the screen opens,
 * asks and closes with the talk, and what is blurred behind it. The fixture starts a talk in its
 * constructor, so its cases begin with the screen open. Say goes through the room's events and so
 * through the filter, while direct calls of Add pass it by.
 */
#include "module/app/world/chat/PrivateChat.h"

#include "engine/device/Keyboard.h"
#include "engine/graphics/Camera.h"
#include "engine/scene/Layer.h"
#include "module/app/master-data/WorldSetting.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/chat/BlurredWorld.h"
#include "module/app/world/chat/WorldChatOnoToOneController.h"
#include "module/app/world/room/IOneToOne.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/testing/ScreenTest.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {

namespace {

// Found by PrivateChat as the scene's IOneToOne. Its Quit only notes the call; the talk ends when
// a test raises onEnded.
class FakeTalk : public WorldFeature, public IOneToOne {
public:
    // The capital letter differs from the "bob" who speaks in the tests, so they also check that
    // letter case doesn't matter.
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
        // With listening switched off, the start of a talk brings up a question, which would lie
        // over the screen in every case.
        World::WorldSetting::SetVoiceListenEnabled(true);
        engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        // Has to be there before PrivateChat starts, whose Init subscribes to nothing when it
        // finds no talk.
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
    // "eve" is neither the partner nor the user, so two of the three lines remain.
    ASSERT_EQ(chat->Lines().size(), 2U);
    EXPECT_EQ(chat->Lines()[0]->message, "hello");
    EXPECT_TRUE(chat->Lines()[1]->isOwn);
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldChatOnoToOneController>());
    talk->onEnded.Raise();
    // The lines go at once, while the screen gets 0.4 seconds to close.
    EXPECT_TRUE(chat->Lines().empty());
    world.Run(0.4);
    EXPECT_FALSE(WorldBasePopup::FindActive<WorldChatOnoToOneController>());
}

TEST_F(PrivateChatTest, TheLastWordsStandAboveTheKeyboard) {
    for (int i = 0; i < 30; ++i) chat->Add({.userId = "bob", .message = std::to_string(i)});
    // The keyboard takes 45 percent of the screen's height, so the list has to move up for the
    // last of the 30 lines to be seen.
    engine::Keyboard::SetHeight(float(engine::Screen::Height()) * 0.45F);
    world.Run(0.1);
    const auto* screen = WorldBasePopup::FindActive<WorldChatOnoToOneController>();
    const engine::SceneObject& last = screen->collectionView->ActiveCells().back()->Object();
    EXPECT_EQ(last.GetBelow<engine::Label>()->text, "29");
    // Heights count from the bottom: the lower edge of the last line must not be below the
    // keyboard's upper edge.
    EXPECT_GE(engine::UiRect::Find(last)->Box().y, engine::Keyboard::Height());
}

TEST_F(PrivateChatTest, TheBackKeyAsksBeforeTheTalkEnds) {
    auto* screen = WorldBasePopup::FindActive<WorldChatOnoToOneController>();
    EXPECT_TRUE(screen->OnBackKeyDown());
    world.Run(0.4);
    auto* question = WorldBasePopup::FindActive("WorldSystemPopup");
    ASSERT_TRUE(question);
    // The key alone ends nothing; only the confirmed question calls Quit.
    EXPECT_FALSE(talk->hasQuit);
    question->OnConfirm();
    world.Run(0.4);
    EXPECT_TRUE(talk->hasQuit);
    // Until the room agrees.
    EXPECT_TRUE(WorldBasePopup::FindActive<WorldChatOnoToOneController>());
}

TEST_F(PrivateChatTest, NoQuestionOutlivesTheTalk) {
    // Ends the talk that the fixture began, so that the next one starts with listening switched
    // off and brings up the question.
    talk->onEnded.Raise();
    world.Run(0.4);
    World::WorldSetting::SetVoiceListenEnabled(false);
    talk->onStarted.Raise();
    world.Run(0.4);
    ASSERT_TRUE(WorldBasePopup::FindActive("WorldSystemPopup"));
    talk->onEnded.Raise();
    world.Run(0.4);
    EXPECT_FALSE(WorldBasePopup::FindActive("WorldSystemPopup"));
    // A question that went away unanswered must not have changed the setting.
    EXPECT_FALSE(World::WorldSetting::VoiceListenEnabled());
}

TEST_F(PrivateChatTest, OnlyThoseOnTheStageAreSharp) {
    auto& eye = world.Create("Eye");
    eye.tag = "MainCamera";
    eye.SetPosition({0, 1, -4});
    auto& camera = eye.Add<engine::Camera>();
    camera.background = {0.55F, 0.73F, 0.91F, 1};
    // Present but switched off, so that the eye stays where the test has put it.
    eye.Add<ThirdPersonCamera>().SetEnabled(false);
    auto box = engine::Resources::Load<engine::Template>("maps/Block");
    auto place = [&](const char* layer, engine::Vector3 at, engine::Vector3 size) {
        auto& copy = engine::Instantiate(*box);
        copy.SetPosition(at);
        copy.SetLocalScale(size);
        copy.SetLayers(engine::Layer::Number(layer));
    };
    // Nine pillars from x = -4.8 to 4.8, behind the two blocks as seen from the eye.
    for (int i = -4; i <= 4; ++i) place("Environment", {float(i) * 1.2F, 0, 4}, {0.6F, 3, 0.6F});
    place("Default", {1, 0, 0}, {0.5F, 1.5F, 0.5F});
    place("Room", {-1, 0, 0}, {0.5F, 1.5F, 0.5F});
    // Noted before the first BlurredWorld exists, to compare with at the very end.
    int layers = camera.layers;
    auto& blur = world.Create("Blur");
    blur.Add<BlurredWorld>();
    world.Run(0.1);
    engine::ExpectPicture(world.Picture(), "module/app/world/chat/pictures/Stage.png");
    // Another talk begins before the screen of this one is gone.
    auto& next = world.Create("Next");
    next.Add<BlurredWorld>();
    world.Run(0.1);
    // The first one goes while the second still needs the blur, so the picture must stay the same.
    DestroyNow(blur);
    engine::ExpectPicture(world.Picture(), "module/app/world/chat/pictures/Stage.png");
    DestroyNow(next);
    // If the second had noted the layers as the first had left them, it would bring back the wrong
    // ones here.
    EXPECT_EQ(camera.layers, layers);
}

TEST_F(ScreenTest, APrivateTalkLooksAsItShould) {
    World::WorldSetting::SetVoiceListenEnabled(true);
    auto& scene = world.Create("World");
    auto& talk = scene.Add<FakeTalk>();
    auto& chat = scene.Add<PrivateChat>();
    scene.Add<WorldController>();
    // onStarted is heard only once PrivateChat has subscribed, so the world takes a step before it
    // is raised.
    world.Step();
    talk.onStarted.Raise();
    chat.Add({.userId = "bob", .message = "Hi!"});
    // Add doesn't work out whose line it is, so isOwn is given by hand. The lines mix Korean, an
    // emoji, a long sentence, news and Arabic, which runs from right to left.
    chat.Add({.userId = "me", .message = "안녕하세요! 오늘 날씨가 정말 좋네요 ☀️", .isOwn = true});
    chat.Add({.userId = "bob",
              .message = "Who comes along to the beach? We still need two for the boat."});
    chat.AddNews("Bob's dice show 6");
    chat.Add({.userId = "me", .message = "مرحبا بالجميع", .isOwn = true});
    world.Run(0.4);
    ExpectLook("module/app/world/chat", "Private");

    // A toast lies above the first words.
    Turn(false);
    WorldToast::Show(TOAST_PRESET::NORMAL,
                     "The quest is done. A reward waits for you, and some more.");
    world.Run(1);
    auto boxOf = [](const engine::Component& part) {
        return engine::UiRect::Find(part.Object())->Box();
    };
    engine::Rect toast = boxOf(*WorldBasePopup::FindActive<WorldToast>()->tweenAnimation);
    engine::Rect lines =
        boxOf(*WorldBasePopup::FindActive<WorldChatOnoToOneController>()->collectionView);
    // The upper edge of the list against the lower edge of the toast, with less than 2 units of
    // overlap allowed: for a toast at 700 the list may reach 701 but not 702.
    EXPECT_LT(lines.y + lines.height, toast.y + 2);
}

}  // namespace

}  // namespace QuveloWorld
