/*
 * Tests how messages are read, which addresses may get the token, and whole talks with a service
 * whose answers are set beforehand. The talks run in a test world: the fixture opens the screen,
 * then a test lets time pass until a panel or popup shows, chooses something and looks at the
 * request that went out. Answers have to be set before the step that asks for them.
 */
#include "engine/graphics/Image.h"
#include "module/app/world-network/connection/KnownServers.h"
#include "module/app/world/chat/bot/ViverAveController.h"
#include "module/app/world/chat/bot/ViverAveTalk.h"
#include "module/app/world/hub/WorldController.h"
#include "module/app/world/testing/ScreenTest.h"

namespace QuveloWorld {

namespace {

// Takes valid JSON only, since the result is used without a check.
engine::Json Read(const std::string& text) { return *engine::Json::Parse(text); }

// The tags for gesture and delay move into their fields, [birthday] becomes what the user told,
// and [x], which nobody told, leaves nothing.
TEST(BotMessage, TagsAreNeverShown) {
    BotMessage::Attributes told{{"birthday", "3 May"}};
    auto all = BotMessage::ReadAll(
        Read(R"([{"type":"text","text":"Hi[NpcGesture:wave], born on [birthday][Delay:1.5]?[x]"},
                 {"type":"unknown"},
                 {"type":"quick reply","replies":[{"text":"Love[menu:love]"},{"text":"menu"}]}])"),
        told);
    // Three messages go in and two come out, as the unknown kind is passed over.
    ASSERT_EQ(all.size(), 2U);
    EXPECT_EQ(all[0].text, "Hi, born on 3 May?");
    EXPECT_EQ(all[0].npcGesture, "wave");
    EXPECT_EQ(all[0].delay, 1.5F);
    EXPECT_TRUE(all[1].IsMenu());
    EXPECT_EQ(all[1].replies[0].text, "Love");
    // The tag is gone from the shown text but stays here, because this is what goes back to the
    // service.
    EXPECT_EQ(all[1].replies[0].originText, "Love[menu:love]");
    EXPECT_EQ(all[1].replies[0].ferrowValue, "love");
    // The image alone would be readable; the {} after it, without a kind, empties the whole
    // answer.
    EXPECT_TRUE(BotMessage::ReadAll(Read(R"([{"type":"image"},{}])"), told).empty());
}

TEST(BotService, TheTokenGoesToKnownServersOnly) {
    engine::TestWorld world;
    EXPECT_FALSE(BotService::MayAsk("https://bot.stranger.test/"));
    EXPECT_FALSE(BotService::MayAsk("nonsense"));
    VezeZurozu::Net::KnownServers::Learn("bot.friend.test");
    EXPECT_TRUE(BotService::MayAsk("https://bot.friend.test/"));
    // The same host was accepted a line earlier, so here it is the missing https that counts.
    EXPECT_FALSE(BotService::MayAsk("http://bot.friend.test/"));
}

// Opens the screen directly, without the controller's question, token or check of the address. No
// stage is built either, so the controller has nothing to clear away when a talk ends.
class BotTalkTest : public ScreenTest {
protected:
    void Begin() {
        auto& scene = world.Create("World");
        scene.Add<ViverAveController>();
        scene.Add<WorldController>();
        auto& place = world.Create("Tovira");
        auto& area = place.Add<WorldViverAveObjectArea>();
        world.Step();
        talk = WorldBasePopup::Create<ViverAveTalk>(WorldBasePopup::LAYER::CONTENTS);
        talk->SetBot(area, {"http://127.0.0.1/bot/", "token"});
        talk->Open();
    }
    // Wraps the messages as a successful answer to chatroom/send, which serves the opening menu
    // and the later answers alike.
    void Answer(const std::string& messages) {
        world.http.Answer("http://127.0.0.1/bot/chatroom/send",
                          R"({"message":"success","messages":)" + messages + "}");
    }
    /// The body of the last question.
    engine::Json Asked() { return Read(world.http.Requests().back().body); }

    engine::Ref<ViverAveTalk> talk;
};

// Follows a talk through a menu and a card, and checks at each step what was sent.
TEST_F(BotTalkTest, TheUsersChoicesGoBackAsTheServiceWroteThem) {
    world.http.Answer("http://127.0.0.1/bot/chatroom", R"({"message":"success"})");
    world.http.Answer("http://127.0.0.1/bot/fixedmenu",
                      R"({"message":"success","fixedMenus":[{"id":7}]})");
    Answer(R"([{"type":"text","text":"Hello! I have waited for you. What shall I tell you about?"},
               {"type":"quick reply","replies":[{"text":"Love[menu:love]"},{"text":"Work"},
                                                {"text":"친구들과의 우정 이야기"}]}])");
    Begin();
    auto writes = [this] {
        return talk->collectionView->Object().GetBelow<ViverAveMessageDotView>() != nullptr;
    };
    ASSERT_TRUE(world.RunUntil(writes));
    ASSERT_TRUE(world.RunUntil([this] { return talk->repliesPanel->Active(); }));
    // The dots stand for a message being written, and have to be gone once it is the user's turn.
    EXPECT_FALSE(writes());
    // The first menu entry is sent back as a whole object, not just its text.
    EXPECT_EQ(Asked()["text"]["id"].AsInt(), 7);
    EXPECT_EQ(Asked()["type"].Text(), "fixed menu");
    world.Run(0.5);
    ExpectLook("module/app/world/chat/bot", "Replies");
    // Set before the choice, because choosing is what sends the next question.
    Answer(R"([{"type":"text","text":"Then draw a card."},{"type":"tarot","count":22}])");
    talk->replies->Choose(0);
    ASSERT_TRUE(world.RunUntil([this] { return talk->tarotPanel->Active(); }));
    EXPECT_EQ(Asked()["text"].Text(), "Love[menu:love]");
    world.Run(0.5);
    ExpectLook("module/app/world/chat/bot", "Tarot");
    Answer("[]");
    talk->tarot->Choose(2);
    // Places count from 0 and cards from 1, so place 2 is sent as the number 3.
    ASSERT_TRUE(world.RunUntil([this] { return Asked()["text"].AsInt() == 3; }));
}

// The area has neither a setting nor a figure, so the click ends in an error in the log and a
// toast, before the popup that would ask the user to wait.
TEST_F(BotTalkTest, WhereTheBotIsNoneOfOursNobodyIsAskedToTalk) {
    auto& scene = world.Create("World");
    world.Expect("the bot's address");
    auto& talks = scene.Add<ViverAveController>();
    scene.Add<WorldController>();
    auto& area = world.Create("Tovira").Add<WorldViverAveObjectArea>();
    world.Step();
    talks.OnClickViverAve(area);
    world.Run(0.5);
    EXPECT_FALSE(WorldBasePopup::FindActive("WorldSystemPopup"));
    EXPECT_TRUE(WorldBasePopup::FindActive("WorldToast"));
}

// The back shows as soon as the card is in the list. By the time the replies come, Play has waited
// 1.2 seconds and the front is up.
TEST_F(BotTalkTest, ACardTurnsOverAsItComes) {
    std::vector<uint8_t> file = engine::EncodePng(engine::Image(4, 4));
    world.http.Answer("http://127.0.0.1/sun.png", std::string(file.begin(), file.end()));
    world.http.Answer("http://127.0.0.1/bot/chatroom", R"({"message":"success"})");
    world.http.Answer("http://127.0.0.1/bot/fixedmenu",
                      R"({"message":"success","fixedMenus":[{"id":7}]})");
    Answer(R"([{"type":"image","imageUrl":"http://127.0.0.1/sun.png"},
               {"type":"quick reply","replies":[{"text":"Thanks"}]}])");
    Begin();
    auto card = [this] {
        return talk->collectionView->Object().GetBelow<ViverAveMessageImageView>();
    };
    ASSERT_TRUE(world.RunUntil([&] { return card() != nullptr; }));
    EXPECT_TRUE(card()->cardBack->Active());
    EXPECT_FALSE(card()->taroImage->Object().Active());
    ASSERT_TRUE(world.RunUntil([this] { return talk->repliesPanel->Active(); }));
    EXPECT_FALSE(card()->cardBack->Active());
    EXPECT_TRUE(card()->taroImage->Object().Active());
}

// Even the first request, which forgets the old conversation, shows the dots while it waits.
TEST_F(BotTalkTest, TheBotIsSeenToThinkWhileItsServiceIsSilent) {
    world.http.Hold();
    Begin();
    world.Run(1);
    EXPECT_TRUE(talk->collectionView->Object().GetBelow<ViverAveMessageDotView>());
}

TEST_F(BotTalkTest, AServiceThatAlwaysBeginsAnewIsLeftAfterThreeTimes) {
    world.http.Answer("http://127.0.0.1/bot/chatroom", R"({"message":"success"})");
    world.http.Answer("http://127.0.0.1/bot/fixedmenu", R"({"message":"no","code":"AE008"})");
    Begin();
    ASSERT_TRUE(world.RunUntil([] { return WorldBasePopup::FindActive("WorldSystemPopup"); }, 20));
    // One request to forget, one for the menu, and one more menu for each of the three restarts: 1
    // + 1 + 3 = 5. The code AE008 restarts without entering a room, which would add requests.
    EXPECT_EQ(world.http.Requests().size(), 5U);
}

}  // namespace

}  // namespace QuveloWorld
