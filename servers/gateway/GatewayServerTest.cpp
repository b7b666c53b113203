/*
 * Runs a real GatewayServer and its clients in one process, joined by WebSockets on this machine,
 * and checks what players see of each other when lines break, seats change hands or strangers make
 * noise. Players go through QuveloMultiplay, while strangers write frames by hand to say what a
 * proper client wouldn't. Server and clients both move on only when the world is stepped, so a
 * test acts, waits with Until for a visible result and then compares. world.Run is for the longer
 * times, such as the server's patience. The last tests need no server: they try RoomBook and
 * GatewayFrame by themselves.
 */
#include "servers/gateway/GatewayServer.h"

#include <gtest/gtest.h>

#include "engine/net/Url.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Multiplay/Gateway.h"
#include "module/QUVELO.Multiplay/GatewayFrame.h"

namespace {

using engine::Json;
using namespace QUVELO::Multiplay;

class GatewayServerTest : public testing::Test {
protected:
    struct Player {
        Player(const std::string& server, const std::string& room, const Json& who)
            : stay(std::make_unique<Gateway>(server), "apples", {}),
              joining(stay.Join(room, who)) {}
        // Only for somebody who got in: without a room there is nothing to refer to.
        Room& Place() const { return *stay.room; }

        // Declared before the answer, since joining is made by calling Join on it.
        QuveloMultiplay stay;
        engine::Answer<engine::Shared<Room>> joining;
    };
    std::unique_ptr<Player> Join(const std::string& name,
                                 const std::string& room = "apples/garden") {
        auto player =
            std::make_unique<Player>(server->Address(), room, Json::Object().Set("name", name));
        // Being refused ends the wait too: the answer is there but holds no room. Tests of a full
        // room rely on this and read the error from the player they get back.
        EXPECT_TRUE(Until([&] {
            return player->stay.room || (player->joining.Ready() && !player->joining.Get());
        }));
        return player;
    }
    /// With real time for the network.
    bool Until(const std::function<bool()>& test) {
        // At most 2000 rounds with 2 ms of sleep each, so a failing test gives up after a little
        // more than 4 seconds. The condition is asked once more at the end and must still hold
        // then.
        for (int i = 0; i < 2000 && !test(); i++) {
            world.Step();
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
        }
        return test();
    }
    // Makes values easy to compare: a text stays as it is, 3.0 becomes "3", and whatever else
    // there is, a missing field too, becomes "-".
    static std::string Text(const SchemaValue& value) {
        if (const auto* text = std::get_if<std::string>(&value)) return *text;
        const auto* number = std::get_if<double>(&value);
        return number ? std::to_string(int(*number)) : "-";
    }
    // The player's entry in the room's list, or null when there is no list or nobody has that
    // number.
    static SchemaBase* Entry(const Room& room, int32_t number) {
        auto* players = dynamic_cast<ArraySchema*>(ChildIn(room.state.Root().Get("players")));
        return players ? ChildIn(players->At(number)) : nullptr;
    }

    engine::TestWorld world;
    // Declared after the world, so it is gone before the world is: its timers and sockets need the
    // engine.
    std::unique_ptr<GatewayServer> server = std::make_unique<GatewayServer>();
};

TEST_F(GatewayServerTest, PlayersSeeEachOtherAndWhoIsFirstHasIt) {
    auto ann = Join("Ann");
    auto bob = Join("Bob");
    Room& hers = ann->Place();
    Room& his = bob->Place();
    EXPECT_EQ(his.player, 1);
    EXPECT_TRUE(Until([&] { return Entry(hers, 1) != nullptr; }));
    EXPECT_EQ(Text(Entry(hers, 1)->Get("name")), "Bob");
    his.Send("lane", 3);
    // Refused, as the last check shows: the name given on joining stays.
    his.Send("name", "Ann");
    his.Claim("apple", "bob");
    EXPECT_TRUE(Until([&] { return Text(hers.state.Root().Get("apple")) == "bob"; }));
    hers.Claim("apple", "ann");
    // The list of players lies beside the claimed things in the root. Were this let through, Entry
    // would find nobody any more.
    hers.Claim("players", 1);
    // Said after both claims. Its arrival at Bob's is what the test waits for before it looks at
    // what became of them.
    hers.Send("lane", 1);
    EXPECT_TRUE(Until([&] { return Text(Entry(his, 0)->Get("lane")) == "1"; }));
    EXPECT_EQ(Text(his.state.Root().Get("apple")), "bob");
    EXPECT_EQ(Text(Entry(hers, 1)->Get("lane")), "3");
    EXPECT_EQ(Text(Entry(hers, 1)->Get("name")), "Bob") << "nobody writes another's name";
}

TEST_F(GatewayServerTest, ABrokenLineIsMendedAndNothingIsMissed) {
    auto ann = Join("Ann");
    auto bob = Join("Bob");
    Room& hers = ann->Place();
    std::vector<std::string> heard;
    // Notes each change of a field in the root. If "first" were told again after the lines are
    // mended, it would stand here twice.
    hers.state.Root().onChange.Add(engine::Always(), [&](const std::string& field, const auto&,
                                                         const auto&) { heard.push_back(field); });
    bob->Place().Claim("first", 1);
    EXPECT_TRUE(Until([&] { return heard.size() == 1; }));
    int back = 0;
    for (Player* each : {ann.get(), bob.get()})
        each->stay.roomReconnected.Add(engine::Always(), [&] { back++; });
    server->CutLines();
    EXPECT_TRUE(Until([&] { return back == 2; }));
    EXPECT_EQ(&ann->Place(), &hers) << "scripts go on with the same room";
    EXPECT_EQ(heard, std::vector<std::string>{"first"}) << "what they know isn't told again";
    bob->Place().Claim("second", 1);
    EXPECT_TRUE(Until([&] { return heard.size() == 2; }));
    EXPECT_EQ(hers.player, 0);

    // Who doesn't come back has half a minute.
    bob.reset();
    // Waits until the server has noticed that he is gone, for his patience is counted from then
    // on. His entry stays meanwhile, with "here" set to false.
    EXPECT_TRUE(Until([&] {
        const auto* here = std::get_if<bool>(&Entry(hers, 1)->Get("here"));
        return here && !*here;
    }));
    world.Run(GatewayServer::patience + 1);
    EXPECT_TRUE(Until([&] { return Entry(hers, 1) == nullptr; }));
}

TEST_F(GatewayServerTest, NoiseHarmsNobodyAndRoomsHaveAnEnd) {
    std::vector<std::unique_ptr<Player>> all;
    for (size_t i = 0; i < RoomBook::mostPlayers; i++) all.push_back(Join("Player"));
    auto late = Join("Late");
    EXPECT_EQ(late->joining.Get().Error().text, "the room is full");
    engine::WebSocket stranger(server->Address());
    bool isGone = false;
    stranger.ended = [&](const std::string&) { isGone = true; };
    // None of these can be read as a message, so the server passes over them. The third announces
    // far more than follows it.
    for (std::string noise :
         {"", "$GATEWAY$", "$GATEWAY$\xDD\xFF\xFF\xFF\xFF", "$GATEWAY$\xC1", "hello"})
        stranger.Send(noise);
    // These are readable but make no sense: a seat that doesn't exist, words from somebody without
    // a seat, an empty list, a path that is no method and a room without a name. At most an error
    // comes back, and the line stays.
    for (const char* text : {R"({"take":"x"})", R"({"send":["lane",1]})", R"([])", R"({"path":5})",
                             R"({"path":"/matchmake/joinById/","body":[]})"})
        stranger.Send(GatewayFrame::Write(*Json::Parse(text)));
    // 2 MiB, where a line without a seat may say 32 KiB at once: this is what ends it.
    stranger.Send(std::string(2 << 20, 'x'));
    EXPECT_TRUE(Until([&] { return isGone; }));
    all[0]->Place().Claim("still", "here");
    EXPECT_TRUE(Until([&] { return Text(all[7]->Place().state.Root().Get("still")) == "here"; }));
}

TEST_F(GatewayServerTest, ALineHasOneSeat) {
    std::vector<std::unique_ptr<engine::WebSocket>> strangers;
    size_t entered = 0;
    for (size_t i = 0; i < RoomBook::mostPlayers; i++) {
        // Refers to the socket itself, which stays where it is when the vector grows. The handler
        // below can therefore keep using it after this round.
        auto& line =
            *strangers.emplace_back(std::make_unique<engine::WebSocket>(server->Address()));
        line.received = [&](const std::string& frame) {
            const auto message = GatewayFrame::Read(frame);
            const Json take = Json::Object().Set("take", (*message)["seat"]["sessionId"]);
            if (message->Has("seat")) {
                // Taking a seat twice must do no harm: the same line stays in it and is told the
                // room again. That makes two rooms for each line in the count below.
                for (int times = 0; times < 2; times++) line.Send(GatewayFrame::Write(take));
            }
            entered += message->Has("room");
        };
        // Only the last one counts.
        for (int times = 0; times < 3; times++) {
            // Without a sessionId each of the three asks for a new seat, and the server first
            // takes back the one before. Taking an earlier one gives an error, so each line ends
            // up with one seat and together they just fill the room. The %2F becomes a slash,
            // which makes it the room that Late asks for.
            line.Send(GatewayFrame::Write(
                *Json::Parse(R"({"path":"/matchmake/joinById/apples%2Fgarden","body":{}})")));
        }
    }
    EXPECT_TRUE(Until([&] { return entered >= 2 * RoomBook::mostPlayers; }));
    EXPECT_EQ(Join("Late")->joining.Get().Error().text, "the room is full");
    strangers.clear();
    bool isIn = false;
    // The server may hear late that they have gone.
    for (int i = 0; i < 10 && !isIn; i++) {
        // Patience begins when the server notices the closed line, so one round may be too short.
        world.Run(GatewayServer::patience + 1);
        isIn = bool(Join("Late")->stay.room);
    }
    EXPECT_TRUE(isIn);
}

TEST_F(GatewayServerTest, WhoComesBackHasTheSameSeat) {
    auto ann = Join("Ann");
    auto bob = Join("Bob");
    // The sessionId asks for the old seat. The name is what lets her in as somebody new once that
    // seat is gone: without it the server would refuse.
    const Json who = Json::Object().Set("name", "Ann").Set("sessionId", ann->Place().SessionId);
    ann.reset();
    // 15 of the 30 seconds: the seat is still kept.
    world.Run(GatewayServer::patience / 2);
    ann = std::make_unique<Player>(server->Address(), "apples/garden", who);
    EXPECT_TRUE(Until([&] { return bool(ann->stay.room); }));
    EXPECT_EQ(ann->Place().player, 0);
    EXPECT_EQ(Text(Entry(bob->Place(), 0)->Get("name")), "Ann");
    // She got her old seat back, not a third one beside it.
    EXPECT_FALSE(Entry(bob->Place(), 2));
    ann.reset();
    world.Run(GatewayServer::patience + 1);
    ann = std::make_unique<Player>(server->Address(), "apples/garden", who);
    EXPECT_TRUE(Until([&] { return bool(ann->stay.room); })) << "as somebody new";
}

/// Both arrive in one frame, in either order.
TEST_F(GatewayServerTest, ASeatChangesLinesWhileTheOldOneCloses) {
    const auto ann = Join("Ann");
    auto bob = Join("Bob");
    const Json take = Json::Object().Set("take", bob->Place().SessionId);
    // Else he comes back by himself, and has the last line.
    bob.reset();
    std::unique_ptr<engine::WebSocket> sitting;
    constexpr int changes = 100;
    for (int times = 0; times < changes; times++) {
        auto next = std::make_unique<engine::WebSocket>(server->Address());
        bool isOpen = false;
        bool isIn = false;
        next->opened = [&] { isOpen = true; };
        next->received = [&](const std::string& frame) {
            isIn |= GatewayFrame::Read(frame)->Has("room");
        };
        ASSERT_TRUE(Until([&] { return isOpen; }));
        next->Send(GatewayFrame::Write(take));
        // Closed right after the other line has asked for the seat. The sleep lets both reach the
        // server without a step in between, so it finds them together in its next frame. If the
        // end of the old line comes last, it must not take the seat from the new one.
        sitting.reset();
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        ASSERT_TRUE(Until([&] { return isIn; }));
        // The handler refers to isIn, which ends with this round, while the line lives on.
        next->received = nullptr;
        sitting = std::move(next);
    }
    const Json said = *Json::Parse(R"({"send":["lane",3]})");
    // The server only listens to the line it has down for the seat, so this arrives only if the
    // last change counted.
    sitting->Send(GatewayFrame::Write(said));
    EXPECT_TRUE(Until([&] { return Text(Entry(ann->Place(), 1)->Get("lane")) == "3"; }));
}

TEST_F(GatewayServerTest, PlayersGoOnTogetherWhenTheServerBeginsAnew) {
    const auto ann = Join("Ann");
    const auto bob = Join("Bob");
    const Room& hers = ann->Place();
    ann->Place().Send("lane", 1);
    ann->Place().Send("lane", 3);
    ann->Place().Claim("apple", "ann");
    EXPECT_TRUE(Until([&] { return Text(bob->Place().state.Root().Get("apple")) == "ann"; }));
    int back = 0;
    for (Player* each : {ann.get(), bob.get()}) {
        each->stay.roomReconnected.Add(engine::Always(), [&] { back++; });
        each->stay.roomError.Add(engine::Always(), [](const auto& why) { ADD_FAILURE() << why; });
    }
    const auto port = engine::Url::Parse(server->Address())->Port();
    // Gone before the next one is made, as both use the same port: the players know no other
    // address.
    server.reset();
    world.Run(GatewayServer::patience / 2);
    server = std::make_unique<GatewayServer>(port);
    ASSERT_TRUE(Until([&] { return back == 2; }));
    EXPECT_EQ(&ann->Place(), &hers) << "scripts go on with the same room";
    // Who comes back first gets the first number, so Ann may now be 1. Her entry is therefore
    // looked up by the number she has now.
    EXPECT_NE(hers.player, bob->Place().player);
    EXPECT_TRUE(Until([&] {
        const SchemaBase* entry = Entry(bob->Place(), hers.player);
        return entry && Text(entry->Get("name")) == "Ann" && Text(entry->Get("lane")) == "3";
    })) << "what she had sent is told again";
    // Claims were known to the old server's room only and aren't made again.
    EXPECT_EQ(Text(hers.state.Root().Get("apple")), "-");
}

TEST_F(GatewayServerTest, WhoStaysTooLoudOrTalksTooLongIsCut) {
    // A long picture's address is none of it.
    Player ann(server->Address(), "apples/garden",
               Json::Object().Set("profilePic", "https://" + std::string(8000, 'p')));
    // Her address has 8008 letters, more than the 4 KiB for players but less than the 32 KiB for
    // those who have no seat yet.
    ASSERT_TRUE(Until([&] { return bool(ann.stay.room); }));
    // Size and number in each round. One message of 40,000 bytes is over 32 KiB and ends the line
    // at once. A hundred short ones are over the 60 a second, which is borne until five seconds in
    // a row were too loud. That they can't be read doesn't matter: they are counted before.
    const std::pair<size_t, int> cases[] = {{40'000, 1}, {10, 100}};
    for (const auto& [size, times] : cases) {
        engine::WebSocket stranger(server->Address());
        bool isGone = false;
        stranger.ended = [&](const std::string&) { isGone = true; };
        EXPECT_TRUE(Until([&] {
            for (int i = 0; i < times; i++) stranger.Send(std::string(size, 'x'));
            return isGone;
        })) << size;
    }
    ann.Place().Claim("still", "here");
    EXPECT_TRUE(Until([&] { return Text(ann.Place().state.Root().Get("still")) == "here"; }));
    bool isCut = false;
    ann.stay.lineLost.Add(engine::Always(), [&] { isCut = true; });
    // Shorter than what she said on joining, but now she has a seat and only 4 KiB are allowed.
    ann.Place().tell(std::string(5000, 'x'));
    EXPECT_TRUE(Until([&] { return isCut; }));
}

TEST_F(GatewayServerTest, RoomsInWhichNobodySitsGiveWay) {
    constexpr size_t most = 3;
    // Port 0 takes any free one, so it doesn't matter that the fixture's first server still runs
    // while this one is made.
    server = std::make_unique<GatewayServer>(0, most);
    const auto ann = Join("Ann", "apples/hers");
    std::vector<std::unique_ptr<engine::WebSocket>> strangers;
    size_t answered = 0;
    // With Ann's room there is space for two more, yet six are asked for. From the third on, the
    // oldest room in which nobody has sat down makes way. Hers can't, as she sits in it.
    for (size_t i = 0; i < 2 * most; i++) {
        auto& line =
            *strangers.emplace_back(std::make_unique<engine::WebSocket>(server->Address()));
        line.received = [&](const std::string&) { answered++; };
        const std::string path = "/matchmake/joinById/" + std::to_string(i);
        line.Send(GatewayFrame::Write(
            Json::Object().Set("path", path).Set("body", Json::Object().Set("name", "x"))));
    }
    EXPECT_TRUE(Until([&] { return answered == strangers.size(); }));
    // As long as a name may be: its letters count.
    std::string korean = "apples/";
    // 7 + 40 = 47 units of the 100 allowed. Counted in bytes it would be 7 + 120 = 127, and Bob
    // would be refused.
    for (int i = 0; i < 40; i++) korean += "방";
    const auto bob = Join("Bob", korean);
    ASSERT_TRUE(bob->stay.room);
    const auto carl = Join("Carl", "apples/hers");
    ASSERT_TRUE(carl->stay.room);
    EXPECT_EQ(Text(Entry(carl->Place(), 0)->Get("name")), "Ann");
}

TEST_F(GatewayServerTest, ASeatThatWasOfferedAgainIsThereToBeTaken) {
    auto ann = Join("Ann");
    const auto bob = Join("Bob");
    const std::string session = ann->Place().SessionId;
    ann.reset();
    EXPECT_TRUE(Until([&] {
        const auto* here = std::get_if<bool>(&Entry(bob->Place(), 0)->Get("here"));
        return here && !*here;
    }));
    // 27 of the 30 seconds are over when the seat is asked for again, which starts its time anew.
    world.Run(GatewayServer::patience * 0.9);
    engine::WebSocket line(server->Address());
    Json answer;
    line.received = [&](const std::string& frame) { answer = *GatewayFrame::Read(frame); };
    line.Send(GatewayFrame::Write(Json::Object()
                                      .Set("path", "/matchmake/joinById/apples%2Fgarden")
                                      .Set("body", Json::Object().Set("sessionId", session))));
    EXPECT_TRUE(Until([&] { return answer.Has("seat"); }));
    // 6 more make 33 since Ann was lost. The first timer has run out by then, but it finds a seat
    // that was renewed only some 3 seconds before it and leaves it alone.
    world.Run(GatewayServer::patience * 0.2);
    line.Send(GatewayFrame::Write(Json::Object().Set("take", session)));
    EXPECT_TRUE(Until([&] { return answer.Has("room"); }));
}

TEST_F(GatewayServerTest, AGatewayThatSaysNothingIsAnError) {
    std::vector<std::unique_ptr<engine::WebSocket>> lines;
    // Keeps each line open without a word. Were the sockets let go, the player would see a broken
    // line instead of silence.
    const engine::WebSocketListener silent([&](auto line) { lines.push_back(std::move(line)); });
    const auto address = "ws://127.0.0.1:" + std::to_string(silent.Port());
    QuveloMultiplay stay(std::make_unique<Gateway>(address), "apples", {});
    const auto joining = stay.Join("garden", Json::Object());
    EXPECT_TRUE(Until([&] { return !lines.empty(); }));
    // Still waiting after 18 seconds, given up after 21: the limit lies between them.
    world.Run(18);
    EXPECT_FALSE(joining.Ready());
    world.Run(3);
    ASSERT_TRUE(joining.Ready());
    EXPECT_EQ(joining.Get().Error().text, "the gateway doesn't answer");
}

/// Else nobody gets in any more.
TEST(RoomBook, AllThatPlayersWriteFitsIntoOneMessage) {
    RoomBook book;
    const std::string longest(1000, 'x');
    size_t fewest = SIZE_MAX;
    for (size_t i = 0; i < RoomBook::mostPlayers; i++) {
        const auto player = book.Join(
            Json::Object().Set("name", longest).Set("userId", longest).Set("profilePic", longest));
        ASSERT_TRUE(player);
        size_t taken = 0;
        // Each player claims names of their own, "0.0", "0.1" and so on. With shared names the
        // second player would be refused at the first one, and the count would say nothing about
        // space.
        const std::string own = std::to_string(i) + ".";
        while (book.Claim(*player, own + std::to_string(taken), longest)) taken++;
        fewest = std::min(fewest, taken);
        for (int field = 0; field < 100; field++)
            book.Send(*player, std::to_string(field), longest);
    }
    constexpr size_t usual = 20;
    EXPECT_GT(fewest, usual) << "something is left for everybody";
    const Json whole = Json::Object().Set("whole", ToJson(book.Whole()));
    EXPECT_LT(GatewayFrame::Write(whole).size(), 1U << 20);
    // Makes sure that the book was really filled, else the upper limit above would prove little.
    EXPECT_GT(GatewayFrame::Write(whole).size(), RoomBook::mostClaimed);
    // The newcomer gets number 0 again, and what the one before had written no longer counts
    // against it.
    book.Leave(0);
    ASSERT_TRUE(book.Join(Json::Object())) << "a newcomer gets in";
    EXPECT_TRUE(book.Send(0, "lane", longest)) << "and says something";
}

TEST_F(GatewayServerTest, OfAFloodTheLastWordArrives) {
    auto ann = Join("Ann");
    auto bob = Join("Bob");
    constexpr int last = 20'000;
    // 60,003 calls without a step between them, while the server leaves out what goes beyond 60
    // messages in a second. Sent one by one, the last values would be lost, so the client has to
    // put them together.
    for (int i = 0; i <= last; i++) {
        bob->Place().Send("lane", i);
        bob->Place().Send("field " + std::to_string(i % 20), i);
        bob->Place().Claim("apple", i);
    }
    bob->Place().Send("still", "here");
    EXPECT_TRUE(Until([&] {
        const SchemaBase* entry = Entry(ann->Place(), 1);
        return entry && Text(entry->Get("still")) == "here";
    }));
    EXPECT_EQ(Text(Entry(ann->Place(), 1)->Get("lane")), std::to_string(last));
    // A claim goes to whoever is first, even against one's own later ones, while of what is sent
    // the last value counts.
    EXPECT_EQ(Text(ann->Place().state.Root().Get("apple")), "0");
}

TEST_F(GatewayServerTest, WithoutItsServerARoomIsAnError) {
    server.reset();
    // Nothing is expected to listen on this port, so the line can't even be opened, unlike with
    // the silent gateway above.
    QuveloMultiplay stay(std::make_unique<Gateway>("ws://127.0.0.1:1"), "apples", {});
    const auto joining = stay.Join("garden", Json::Object());
    EXPECT_TRUE(Until([&] { return joining.Ready(); }));
    EXPECT_FALSE(joining.Get());
}

TEST(GatewayFrame, CarriesATree) {
    const char* text =
        R"({"a":[1,-5,300,-70000,1.5,true,false,null,"text",{"b":[]}],"c":9007199254740993})";
    // The numbers need different widths, and the last is 2^53 + 1, which a double can't hold: it
    // only comes back unchanged if whole numbers stay whole.
    const Json tree = *Json::Parse(text);
    EXPECT_EQ(GatewayFrame::Read(GatewayFrame::Write(tree))->Write(), text);
    // Written by hand, so that Read is also tried on bytes that Write didn't make. The text is
    // split before "a" and "b" because these letters would otherwise be read as part of the hex
    // number before them. The length is 9 for the mark and 15 for the tree.
    const std::string_view small(
        "$GATEWAY$\x82\xA1"
        "a\x93\x05\xFB\xCD\x01\x2C\xA1"
        "b\xD9\x02hi",
        24);
    EXPECT_EQ(GatewayFrame::Read(small)->Write(), R"({"a":[5,-5,300],"b":"hi"})");
    // As \x93 above opens a list of three, \x91 opens a list of one. A thousand of them lie inside
    // each other and the innermost has no value, so Read gives nothing back.
    EXPECT_FALSE(GatewayFrame::Read(std::string("$GATEWAY$") + std::string(1000, '\x91')));
}

}  // namespace
