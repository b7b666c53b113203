/*
 * Claims the reward of one daily quest again and again while it progresses, then once more from
 * another room, to show that it is paid a single time.
 */
#include "servers/room/RoomVisitors.h"

namespace {

TEST(RoomQuests, AreRewardedOnceAndOnlyWhenTheyAreDone) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    ann.Enter(Requests::Enter({}, "park", qwcommonpb::RoomPlayType_Enum_Player));
    ann.Heard(2);
    EXPECT_EQ(ann.Call(QWorld::GetQuest, {})->quest_size(), 4);
    qwpb::ReqSetQuest progress;
    progress.set_questid("quest_hello");
    qwpb::ReqGetReward claim;
    claim.set_questid("quest_hello");
    std::string rewards;
    for (int i = 0; i < 4; ++i) {
        // Each claim comes before the next step, so the four claims see counts of 0, 1, 2 and 3;
        // only the last one pays.
        rewards += ann.Call(QWorld::GetReward, claim)->has_cash() ? "+" : "-";
        EXPECT_TRUE(ann.Call(QWorld::SetQuest, progress));
    }
    rewards += ann.Call(QWorld::GetReward, claim)->has_cash() ? "+" : "-";
    EXPECT_EQ(rewards, "---+-");
    // Also for who comes back.
    EXPECT_TRUE(ann.Call(QCommon::Exit, {}));
    ann.Enter(Requests::Enter({}, "elsewhere", qwcommonpb::RoomPlayType_Enum_Player));
    EXPECT_TRUE(Until(world, [&] { return bool(ann.Call(QWorld::GetQuest, {})); }));
    EXPECT_FALSE(ann.Call(QWorld::GetReward, claim)->has_cash());
    // 500 at first and 50 for quest_hello; a second payment would make it 600.
    EXPECT_EQ(server.Earn("ann", {}).coins, 550);
    progress.set_questid("unheard of");
    EXPECT_FALSE(ann.Call(QWorld::SetQuest, progress)->has_quest());
}

}  // namespace
