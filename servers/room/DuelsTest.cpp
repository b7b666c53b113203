/*
 * Plays duels at one table through a RoomServer with three visitors and checks what the room is
 * told. Two get ready and a third is refused; both play and end, and the winner is read from the
 * events that the third visitor hears. A second test cancels before anybody plays.
 */
#include "servers/room/RoomVisitors.h"

namespace {

qwpb::Variant Taps(int count) {
    qwpb::Variant taps;
    taps.set_key("totalTouch");
    taps.set_nvalue(count);
    return taps;
}

class DuelServer : public testing::Test {
protected:
    DuelServer() {
        for (Visitor* visitor : {&ann, &bob, &carl}) {
            visitor->Enter(Requests::Enter({}, "park", qwcommonpb::RoomPlayType_Enum_Player));
        }
        carl.Heard(3);
    }
    static void Ready(Visitor& visitor, bool works = true) {
        qwpb::ReqReadyGame request;
        request.set_gameid("duel");
        request.set_gameobjectid("/Table");
        EXPECT_EQ(bool(visitor.Call(QWorld::ReadyGame, request)), works);
    }

    // Members are built top down and destroyed in reverse, so the visitors refer to a world and a
    // server that outlive them.
    engine::TestWorld world;
    RoomServer server;
    Visitor ann{world, server, "ann"};
    Visitor bob{world, server, "bob"};
    Visitor carl{world, server, "carl"};
};

TEST_F(DuelServer, WhoTapsMoreWinsButNobodyMoreOftenThanHeCan) {
    Ready(ann);
    Ready(bob);
    Ready(carl, false);
    qwpb::ReqPlayGame few;
    qwpb::ReqPlayGame tooMany;
    *few.mutable_gameplaydata() = Taps(0);
    *tooMany.mutable_gameplaydata() = Taps(1'000'000);
    // Long enough for some taps.
    std::this_thread::sleep_for(std::chrono::milliseconds(200));
    EXPECT_TRUE(ann.Call(QWorld::PlayGame, few));
    EXPECT_TRUE(bob.Call(QWorld::PlayGame, tooMany));
    Until(world, [this] {
        return bob.Last().playgame().player_size() == 1 &&
               bob.Last().playgame().player(0).playerid() == "bob";
    });
    // A million taps were claimed after about 200 milliseconds; the server must tell fewer than a
    // thousand.
    EXPECT_LT(bob.Last().playgame().player(0).gameplaydata().nvalue(), 1000);
    EXPECT_TRUE(ann.Call(QWorld::EndGame, {}));
    EXPECT_TRUE(bob.Call(QWorld::EndGame, {}));
    Until(world, [this] { return carl.Last().playgame().player_size() == 2; });
    const qwpb::DEGame told = carl.Last().playgame();
    // Stops the test on failure, since the lines below index both players.
    ASSERT_EQ(told.player_size(), 2);
    EXPECT_EQ(told.player(0).ge(), qwpb::GE_End);
    EXPECT_EQ(told.player(0).playerid(), "bob");
    EXPECT_EQ(told.player(0).rt(), qwpb::GR_WIN);
    EXPECT_EQ(told.player(1).rt(), qwpb::GR_LOSE);
    // The table is free once both have ended, so carl, refused before, can now get ready.
    Ready(carl);
}

TEST_F(DuelServer, WhoLeavesFreesHisOpponent) {
    Ready(ann);
    Ready(bob);
    EXPECT_TRUE(ann.Call(QWorld::CancelGame, {}));
    // Who is ready is told alone, too.
    Until(world, [this] {
        const qwpb::DEGame told = carl.Last().playgame();
        return told.player_size() == 1 && told.player(0).ge() == qwpb::GE_None;
    });
    Ready(bob);
}

}  // namespace
