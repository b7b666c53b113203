#include "servers/room/Party.h"

#include "servers/room/PartyMate.h"
#include "servers/room/RoomVisitors.h"
#include "servers/room/Rooms.h"

namespace {

const ServerFeature hurry([](Rooms& rooms) { rooms.notes.Note<PartyPace>().factor = 0.01; });

/// Whatever else is heard is passed over.
void Await(Visitor& visitor, std::initializer_list<const char*> kinds) {
    std::vector<std::string> heard;
    for (const char* kind : kinds) {
        std::string line = std::string(kind) + " ";
        auto has = [&] {
            auto found = std::ranges::find_if(
                heard, [&](const std::string& each) { return each.starts_with(line); });
            if (found == heard.end()) return false;
            heard.erase(heard.begin(), found + 1);
            return true;
        };
        while (!has()) {
            auto more = visitor.Heard(1);
            ASSERT_FALSE(more.empty()) << "never heard " << kind;
            heard.insert(heard.end(), more.begin(), more.end());
        }
    }
}

void Meet(std::initializer_list<Visitor*> visitors) {
    for (Visitor* visitor : visitors) {
        auto found = visitor->Call(QParty::SearchGameRoom, {});
        visitor->Enter(
            Requests::Enter({}, found->gameroom().id(), qwcommonpb::RoomPlayType_Enum_NoneType));
        Await(*visitor, {"Enter"});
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
        EXPECT_TRUE(ann.Call(QParty::PartyGameResourceReady, {}));
        EXPECT_TRUE(bob.Call(QParty::PartyGameResourceReady, {}));
        Await(ann, {"StartPartyGame"});
        qwpb::ReqEndPartyGame end;
        end.mutable_gameresult()->set_isplay(true);
        EXPECT_TRUE(ann.Call(QParty::EndPartyGame, end));
        end.mutable_gameresult()->set_score(7);
        EXPECT_TRUE(bob.Call(QParty::EndPartyGame, end));
        Await(ann, {"PartyGameResult"});
    }
    EXPECT_EQ(server.Earn("bob", {}).coins, 512) << "what the last result told is his";
    Await(ann,
          {"WaitingForReplayPartyGame", "WaitingForPartyGamePlayer", "PartyGameStartCountdown"});
    // Nothing may be told to who is gone.
    for (Visitor* visitor : {&ann, &bob}) {
        EXPECT_TRUE(visitor->Call(QCommon::Exit, {}));
        EXPECT_TRUE(Until(world, [visitor] { return visitor->left; }));
    }
}

TEST(Party, NobodyWaitsForWhoIsAway) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    Visitor bob(world, server, "bob");
    Meet({&ann, &bob});
    Await(ann, {"StartPartyGame"});
    EXPECT_TRUE(ann.Call(QParty::EndPartyGameInGameRound, {}));
    Await(ann, {"PartyGameEndOfInGameRound"});
    EXPECT_TRUE(ann.Call(QParty::EndPartyGame, {}));
    Await(ann, {"PartyGameResult"});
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
        if (isAlone) all["zoe"].mutable_sensegameinfo()->set_selectedstick(-1);
        return leo.Count(told).score();
    };
    EXPECT_EQ(tell(false), 0);
    EXPECT_GE(tell(true), 2) << "the least of the second round";
    while (leo.Chooses()) tell(true);
    EXPECT_LE(leo.Result().score(), 46);
}

}  // namespace
