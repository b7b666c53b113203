/*
 * Checks chat from the server's event to the bubble and the log, the writing of messages, and the
 * looks of names and bubbles. The ChatTest cases share a scene whose camera and features are made
 * in the constructor; Say pushes a chat event as the server would, and Seen and the kept log tell
 * what came of it. The OverHeads cases build a world of their own and hang tags and bubbles on
 * bare objects, without the room's features.
 */
#include "engine/assets/Resources.h"
#include "engine/device/Keyboard.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Texture.h"
#include "engine/scene/Scenes.h"
#include "engine/testing/Pictures.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Mask.h"
#include "engine/ui/UiRect.h"
#include "module/app/room-common/IChatLog.h"
#include "module/app/room-common/testing/Hanging.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/chat/ChatBubbles.h"
#include "module/app/world/chat/NameTags.h"
#include "module/app/world/chat/WorldChatInputController.h"
#include "module/app/world/room/IWorldHud.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {

namespace {

class KeptLog : public WorldFeature, public IChatLog {
public:
    std::string lines;
    void AddMessage(WorldChatLog line) override {
        // Joins are left out, so arrivals do not disturb the text that the tests compare.
        if (line.type != WorldChatLog::Type::Join)
            lines += line.userId + ": " + line.message + "\n";
    }
};

class FakeHud : public WorldFeature, public IWorldHud {
public:
    bool hasBar = true;
    bool Has(std::string_view /*element*/) const override { return hasBar; }
};

class ChatTest : public WorldTest {
protected:
    ChatTest() {
        auto& eye = world.Create("Eye");
        eye.tag = "MainCamera";
        eye.Add<engine::Camera>();
        eye.SetPosition({0, 1, -5});
        scene.Add<KeptLog>();
        scene.Add<FakeHud>();
        scene.Add<NameTags>();
        scene.Add<ChatBubbles>();
        scene.Add<WorldChatInputController>();
        Begin();
    }
    void Say(const std::string& user, const std::string& message) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Chat);
        event.set_sender(user);
        event.set_chat(message);
        Push(event);
    }
    /// The text of the one bubble that is seen.
    static std::string Seen() {
        // The texts are joined, so a second visible bubble would show up as a difference.
        std::string seen;
        for (ChatBubble* bubble : engine::Scenes::All<ChatBubble>()) {
            if (bubble->panel->Get<engine::Fade>()->alpha > 0) seen += bubble->text->text;
        }
        return seen;
    }
};

TEST_F(ChatTest, TheLastWordsStayForFiveSeconds) {
    Come("bob");
    Say("bob", "one");
    world.Run(3);
    Say("bob", "two");
    // 7.5 seconds in: the five of "one" ended at 5, those of "two" run from 3 to 8.
    world.Run(4.5);
    EXPECT_EQ(Seen(), "two");
    world.Run(1);
    EXPECT_EQ(Seen(), "");
    Say("bob", "three");
    world.Run(0.5);
    EXPECT_EQ(Seen(), "three");
    // Only half a second after "three", so it is the leaving that takes the bubble away, not the
    // time.
    Leave("bob");
    world.Run(0.5);
    EXPECT_EQ(Seen(), "");
    EXPECT_EQ(scene.Get<KeptLog>()->lines, "bob: one\nbob: two\nbob: three\n");
}

TEST_F(ChatTest, NobodyHearsABlockedUser) {
    Come("bob");
    BlockUserRegistry::Set({{.userId = "bob"}});
    Say("bob", "one");
    world.Run(0.5);
    EXPECT_EQ(Seen(), "");
    // ChatBubbles does not ask about blocks before it logs, so an empty log means that the message
    // was held back earlier.
    EXPECT_EQ(scene.Get<KeptLog>()->lines, "");
}

TEST_F(ChatTest, ABubbleStandsOnTheNameHoweverHighThatIs) {
    Come("bob");
    Say("bob", "one");
    world.Run(0.5);
    NameTag* tag = scene.Get<NameTags>()->Get("bob");
    ASSERT_TRUE(tag);
    auto between = [tag] {
        engine::Rect name = PixelsOf(*tag);
        // From the top edge of the name to the lower edge of the bubble, in pixels; above 0 they
        // do not overlap.
        return PixelsOf(*engine::Scenes::First<ChatBubble>()).y - name.y - name.height;
    };
    EXPECT_GT(between(), 0);
    tag->SetNickName("the builder");
    // The nickname makes the tag higher, and the bubble has to follow.
    world.Run(0.1);
    EXPECT_GT(between(), 0);
}

TEST_F(ChatTest, WhatTheUserWritesGoesToTheRoomWithoutBlanksAround) {
    auto write = [this](const std::string& text) {
        // Calls from before do not count, so the size is what this one writing has sent.
        server.calls.clear();
        WorldButtonBind::Pressed("ChatInput").Raise();
        engine::Keyboard::Type(text);
        engine::Keyboard::End(engine::Keyboard::State::Done);
        world.Run(0.1);
        return server.calls.size();
    };
    EXPECT_EQ(write("   "), 0U);
    ASSERT_EQ(write(" hello "), 1U);
    EXPECT_EQ(Wire::Decode<qwpb::ReqChat>(server.calls[0].request)->msg(), "hello");
}

TEST_F(ChatTest, WhatIsMeantForOneIsNotSaidToAll) {
    WorldFlags::Set(isOneToOne, true);
    world.Step();
    WorldButtonBind::Pressed("ChatInput").Raise();
    engine::Keyboard::Type("only for you");
    // The other one leaves.
    WorldFlags::Set(isOneToOne, false);
    // Nobody presses Done here: the change of the flag alone has to close the keyboard.
    world.Run(0.1);
    EXPECT_EQ(engine::Keyboard::Now(), engine::Keyboard::State::Hidden);
}

TEST_F(ChatTest, TheKeyboardGoesWithTheBar) {
    WorldButtonBind::Pressed("ChatInput").Raise();
    world.Run(0.1);
    EXPECT_EQ(engine::Keyboard::Now(), engine::Keyboard::State::Visible);
    // Somebody has come to the user's duel.
    scene.Get<FakeHud>()->hasBar = false;
    world.Run(0.1);
    EXPECT_EQ(engine::Keyboard::Now(), engine::Keyboard::State::Hidden);
}

TEST_F(ChatTest, NobodyFloodsTheOthersWithOneMessage) {
    Come("bob");
    // A million letters: the bubble and the log must each keep fewer than 5000, the sender and
    // line end included in the log's.
    Say("bob", std::string(1'000'000, 'x'));
    EXPECT_LT(Seen().size(), 5000U);
    EXPECT_LT(scene.Get<KeptLog>()->lines.size(), 5000U);
}

TEST(OverHeads, NamesAndBubblesLookAsTheyShould) {
    engine::TestWorld world;
    auto& eye = world.Create("Eye");
    eye.tag = "MainCamera";
    eye.Add<engine::Camera>().background = {0.55F, 0.73F, 0.91F, 1};
    eye.SetPosition({0, 1.6F, -4});
    struct Person {
        const char* name;
        const char* nick;
        const char* says;
        engine::Vector3 place;
        int rank;
    };
    // From near to far: the camera is at z = -4, so Ann is 4 away in depth and Bob 18. The texts
    // mix several scripts, emoji, a shortened name and a sentence long enough to need more than
    // one line's room.
    const Person people[] = {
        {"Ann", "", "Hi!", {-0.7F, 0.4F, 0}, 0},
        {"은지 해변 소풍", "Captain", "안녕하세요! 오늘 날씨가 정말 좋네요 ☀️", {0.6F, 1.2F, 1}, 1},
        {"Maximilian A…", "", "", {-1.4F, 3, 5}, 12},
        {"مريم", "", "مرحبا بالجميع", {1.5F, 4.5F, 6}, 0},
        {"Zoë 🎈",
         "",
         "Who comes along to the beach? We still need two for the boat.",
         {0, 2, 9},
         0},
        {"Bob", "", "", {3, 1.6F, 14}, 0},
    };
    for (const Person& person : people) {
        auto& object = world.Create(person.name);
        object.SetPosition(person.place);
        auto* tag = Hovering::Add<NameTag>("world/over/Name", object, HoverKind::Name);
        ASSERT_TRUE(tag);
        tag->name->text = person.name;
        tag->SetNickName(person.nick);
        // 0 stands for no rank; NameTags uses the same value to take ranks back.
        tag->SetRank(person.rank);
        if (!*person.says) continue;
        auto* bubble = Hovering::Add<ChatBubble>("world/over/Bubble", object, HoverKind::Bubble);
        ASSERT_TRUE(bubble);
        bubble->Say(person.says);
    }
    world.Run(0.5);
    EXPECT_EQ(VezeZurozu::Net::HangingFaults(), "");
    engine::ExpectPicture(world.Picture(), "module/app/world/chat/pictures/OverHeads.png");
}

TEST(OverHeads, LettersAsWideAsASentenceMakeNoNameWiderThanOthers) {
    engine::TestWorld world;
    auto* tag = Hovering::Add<NameTag>("world/over/Name", world.Create("Player"), HoverKind::Name);
    ASSERT_TRUE(tag);
    // Seven of a sign that is one character but as wide as a whole phrase: a limit on the number
    // of letters would not hold the width, so the panel itself is measured.
    tag->SetNickName("﷽﷽﷽﷽﷽﷽﷽");
    world.Run(0.1);
    EXPECT_LT(engine::UiRect::Find(*tag->panel)->Width(), 460);
}

TEST(OverHeads, ABadgeTakesRoomOnceItHasCome) {
    engine::TestWorld world;
    auto* tag = Hovering::Add<NameTag>("world/over/Name", world.Create("Player"), HoverKind::Name);
    VezeZurozu::Net::RoomMember member;
    member.id = "bob";
    member.badge = "icons/none";
    tag->Show(member);
    world.Run(0.5);
    // Half a second after Show there is still no texture, and the badge takes no room.
    EXPECT_FALSE(tag->badge->Object().Active());
    tag->badge->texture = engine::Resources::Load<engine::Texture>("icons/heart");
    world.Run(0.1);
    EXPECT_TRUE(tag->badge->Object().Active());
}

TEST(OverHeads, ACrowdAtNightStaysReadable) {
    engine::TestWorld world;
    auto& eye = world.Create("Eye");
    eye.tag = "MainCamera";
    eye.Add<engine::Camera>().background = {0.09F, 0.1F, 0.18F, 1};
    eye.SetPosition({0, 1.8F, -3});
    for (int i = 0; i < 40; ++i) {
        auto& object = world.Create("Player");
        // Whole-number division gives eight rows of five, which widen with distance. For i = 13:
        // row 2 is 3.2 away, and column 3 - 2 = 1 stands at x = 0.9 + 3.2 * 0.12 = 1.284.
        float away = float(i / 5) * 1.6F;
        object.SetPosition({float(i % 5 - 2) * (0.9F + away * 0.12F), 1.2F, away});
        auto* tag = Hovering::Add<NameTag>("world/over/Name", object, HoverKind::Name);
        tag->name->text = i % 3 == 0 ? "은지 해변" : "Player " + std::to_string(i);
        tag->SetNickName("");
        tag->SetRank(0);
        // Every fourth player speaks, ten in all: 1, 9, 17, 25 and 33 say the short line, the
        // other five the long one.
        if (i % 4 != 1) continue;
        auto* bubble = Hovering::Add<ChatBubble>("world/over/Bubble", object, HoverKind::Bubble);
        bubble->Say(i % 8 == 1 ? "Hello everybody!" : "Who comes along to the beach?");
    }
    world.Run(0.5);
    EXPECT_EQ(VezeZurozu::Net::HangingFaults(), "");
    engine::ExpectPicture(world.Picture(), "module/app/world/chat/pictures/Crowd.png");
}

}  // namespace

}  // namespace QuveloWorld
