/*
 * Runs whole parties against a test server, with visitors who enter, report results and leave, and
 * checks which events they hear and when. The waits are shortened by `pace`, which the `hurry`
 * feature writes into the server's notes, so several tests judge by elapsed time whether a player
 * was waited for or an old timer fired. The last test needs no server and plays the ring game with
 * a `PartyMate` alone.
 */
#include "servers/room/Party.h"

#include "servers/room/PartyMate.h"
#include "servers/room/RoomVisitors.h"
#include "servers/room/Rooms.h"

namespace {

// With 0.01 the 180 seconds of a game become 1.8. A test that needs another pace sets it before
// making its server and puts it back at the end, as the variable is shared by all tests.
double pace = 0.01;
const ServerFeature hurry([](Rooms& rooms) { rooms.notes.Note<PartyPace>().factor = pace; });

/// Whatever else is heard is passed over.
void Await(Visitor& visitor, std::initializer_list<const char*> kinds) {
    // Local, so lines that came together with the last awaited one are lost to the next call.
    std::vector<std::string> heard;
    for (const char* kind : kinds) {
        // The space makes the whole name match, not just its beginning.
        std::string line = std::string(kind) + " ";
        auto has = [&] {
            auto found = std::ranges::find_if(
                heard, [&](const std::string& each) { return each.starts_with(line); });
            if (found == heard.end()) return false;
            // Drops everything up to the match, so the kinds must be heard in the order given.
            heard.erase(heard.begin(), found + 1);
            return true;
        };
        while (!has()) {
            auto more = visitor.Heard(1);
            // Leaves only this function; the calling test goes on after the failure.
            ASSERT_FALSE(more.empty()) << "never heard " << kind;
            heard.insert(heard.end(), more.begin(), more.end());
        }
    }
}

void Come(Visitor& visitor, const std::string& room) {
    visitor.Enter(Requests::Enter({}, room, qwcommonpb::RoomPlayType_Enum_NoneType));
    // Waits until the visitor is really inside, so that the next step finds them there.
    Await(visitor, {"Enter"});
}

void Meet(std::initializer_list<Visitor*> visitors) {
    for (Visitor* visitor : visitors) {
        // One after the other: the second search starts when the first visitor already waits in a
        // room, and so leads to the same one.
        Come(*visitor, visitor->Call(QParty::SearchGameRoom, {})->gameroom().id());
    }
}

TEST(Party, TwoPlayersAreLedThroughThreeRoundsAndMayGoOn) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    Visitor bob(world, server, "bob");
    Meet({&ann, &bob});
    EXPECT_EQ(bob.before.players(0).partygameslot(), 0);
    for (int round = 1; round <= 3; ++round) {
        Await(ann, {"WaitingForPartyGameStart"});
        // Once both are ready the game starts without the loading limit.
        EXPECT_TRUE(ann.Call(QParty::PartyGameResourceReady, {}));
        EXPECT_TRUE(bob.Call(QParty::PartyGameResourceReady, {}));
        Await(ann, {"StartPartyGame"});
        qwpb::ReqEndPartyGame end;
        end.mutable_gameresult()->set_isplay(true);
        EXPECT_TRUE(ann.Call(QParty::EndPartyGame, end));
        // Ann has 0 and Bob 7, so he gains 100 points a round and she 70: 300 to 210 after three.
        end.mutable_gameresult()->set_score(7);
        EXPECT_TRUE(bob.Call(QParty::EndPartyGame, end));
        Await(ann, {"PartyGameResult"});
    }
    // Includes the 12 coins for the first rank, paid once after the third round.
    EXPECT_EQ(server.Earn("bob", {}).coins, 512) << "what the last result told is his";
    // Nobody answers the replay question, so the party searches again by itself, and with both
    // still there the countdown follows at once.
    Await(ann,
          {"WaitingForReplayPartyGame", "WaitingForPartyGamePlayer", "PartyGameStartCountdown"});
    // Nothing may be told to who is gone.
    for (Visitor* visitor : {&ann, &bob}) {
        EXPECT_TRUE(visitor->Call(QCommon::Exit, {}));
        EXPECT_TRUE(Until(world, [visitor] { return visitor->left; }));
    }
}

TEST(Party, NobodyComesToWatch) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    Visitor bob(world, server, "bob");
    Come(ann, "party-6");
    bob.Enter(Requests::Enter({}, "party-6", qwcommonpb::RoomPlayType_Enum_Spectator));
    EXPECT_TRUE(Until(world, [&bob] { return bob.left; }));
    // Somebody already playing in the room can't turn into a spectator either.
    qwpb::ReqChangeRoomPlayType watch;
    watch.set_changeplaytype(qwcommonpb::RoomPlayType_Enum_Spectator);
    EXPECT_EQ(ann.Call(QWorld::ChangeRoomPlayType, watch).Error().text, "10060");
}

TEST(Party, FriendsComeWhereSomebodyWaits) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    Visitor bob(world, server, "bob");
    // "party1" is empty and would be the first by number; the occupied room has to win.
    Come(ann, "party2");
    Meet({&bob});
    EXPECT_EQ(bob.room.id(), "party2");
}

TEST(Party, NobodyWaitsForWhoIsAway) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    Visitor bob(world, server, "bob");
    Meet({&ann, &bob});
    // Nobody reports ready, so the loading limit starts the game.
    Await(ann, {"StartPartyGame"});
    // Bob stays silent throughout. Ann's report starts the short wait after which the round is
    // told without him, and her end of the game does the same for the result.
    EXPECT_TRUE(ann.Call(QParty::EndPartyGameInGameRound, {}));
    Await(ann, {"PartyGameEndOfInGameRound"});
    EXPECT_TRUE(ann.Call(QParty::EndPartyGame, {}));
    Await(ann, {"PartyGameResult"});
}

TEST(Party, WhoComesDuringARoundPlaysInTheNextOne) {
    // Time to come while the others see how the game has ended.
    pace = 0.05;
    // If Zoe is there before Bob leaves, the result already counts on a next round. If she comes
    // after, Ann was alone at the end and `AskForMore` has to notice the newcomer.
    for (bool isBefore : {true, false}) {
        engine::TestWorld world;
        RoomServer server;
        Visitor ann(world, server, "ann");
        Visitor bob(world, server, "bob");
        Visitor zoe(world, server, "zoe");
        Meet({&ann, &bob});
        Await(ann, {"StartPartyGame"});
        if (isBefore) Come(zoe, ann.room.id());
        EXPECT_TRUE(bob.Call(QCommon::Exit, {}));
        if (!isBefore) Come(zoe, ann.room.id());
        std::string next;
        while (next.empty()) {
            auto heard = zoe.Heard(1);
            ASSERT_FALSE(heard.empty());
            for (const std::string& line : heard) {
                // The start, replay and search events all begin like this, so the first of them
                // shows which way the party went.
                if (next.empty() && line.starts_with("WaitingFor")) next = line;
            }
        }
        EXPECT_EQ(next, "WaitingForPartyGameStart ") << "before the other has gone: " << isBefore;
    }
    pace = 0.01;
}

TEST(Party, NobodyWaitsForWhoHasLeftTheGameAndIsBack) {
    pace = 0.05;
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    Visitor bob(world, server, "bob");
    Meet({&ann, &bob});
    Await(ann, {"WaitingForPartyGameStart"});
    // Leaves while the game is loading, which takes him out of it; coming back doesn't put him in
    // again.
    EXPECT_TRUE(bob.Call(QCommon::Exit, {}));
    Come(bob, ann.room.id());
    auto began = std::chrono::steady_clock::now();
    // Ann is the only one in the game now, so her being ready starts it and it ends at once for
    // want of a second player.
    EXPECT_TRUE(ann.Call(QParty::PartyGameResourceReady, {}));
    Await(ann, {"PartyGameResult"});
    // A game lasts 9 s at most here.
    EXPECT_LT(std::chrono::steady_clock::now() - began, std::chrono::seconds(6));
    pace = 0.01;
}

TEST(Party, WhatAFormerPartyHadPlannedDoesNothingInTheNextOne) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    Visitor bob(world, server, "bob");
    auto play = [&] {
        Meet({&ann, &bob});
        Await(ann, {"WaitingForPartyGameStart"});
        EXPECT_TRUE(ann.Call(QParty::PartyGameResourceReady, {}));
        EXPECT_TRUE(bob.Call(QParty::PartyGameResourceReady, {}));
        Await(ann, {"StartPartyGame"});
    };
    play();
    for (Visitor* visitor : {&ann, &bob}) {
        EXPECT_TRUE(visitor->Call(QCommon::Exit, {}));
        ASSERT_TRUE(Until(world, [visitor] { return visitor->left; }));
    }
    // A game lasts 1.8 s at most here.
    std::this_thread::sleep_for(std::chrono::seconds(1));
    play();
    // Nobody reports a result this time, so only the second game's own limit may end it.
    auto began = std::chrono::steady_clock::now();
    Await(ann, {"PartyGameResult"});
    EXPECT_GT(std::chrono::steady_clock::now() - began, std::chrono::milliseconds(1200));
}

TEST(Party, AFriendsRingCountsWhereNobodyElsesIs) {
    PartyMate leo("leo");
    qwpb::DEPartyGameInfo game;
    game.set_gametype(qwpb::PGT_SenseGame);
    leo.Begin(game);
    auto tell = [&](bool isAlone) {
        qwpb::DEPartyGameInGameRoundInfo told;
        auto& all = *told.mutable_gameresults();
        all["zoe"] = all["leo"] = leo.Choice();
        // Takes Zoe's stick away, so that Leo's is chosen by him alone.
        if (isAlone) all["zoe"].mutable_sensegameinfo()->set_selectedstick(-1);
        return leo.Count(told).score();
    };
    // Both chose the same stick, so the first round gives nothing and the next check sees the
    // second round's points alone.
    EXPECT_EQ(tell(false), 0);
    EXPECT_GE(tell(true), 2) << "the least of the second round";
    while (leo.Chooses()) tell(true);
    EXPECT_LE(leo.Result().score(), 46);
}

}  // namespace
