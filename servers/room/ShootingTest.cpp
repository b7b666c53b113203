/*
 * Plays two games at one booth and checks that a shot's answer compares the whole game with the
 * best one before it.
 */
#include "servers/room/RoomVisitors.h"

namespace {

TEST(Shooting, TheBestGameIsARecordAlsoWhenItsLastShotMisses) {
    engine::TestWorld world;
    RoomServer server;
    Visitor ann(world, server, "ann");
    ann.Enter(Requests::Enter({}, "park", qwcommonpb::RoomPlayType_Enum_Player));
    ann.Heard(2);
    qwpb::ReqSetShootingRange booth;
    booth.set_objectid("/Booth");
    EXPECT_TRUE(ann.Call(QWorld::SetShootingRange, booth));
    auto isRecord = [&ann](int64_t points) {
        qwpb::ReqShooting shot;
        shot.set_shotscore(points);
        return ann.Call(QWorld::Shooting, shot)->rankupworld();
    };
    EXPECT_TRUE(isRecord(50));
    EXPECT_TRUE(isRecord(0));
    EXPECT_TRUE(ann.Call(QWorld::ReTryShooting, {}));
    // The repeat made 50 the score to beat: this only equals it, and one more point makes 51.
    EXPECT_FALSE(isRecord(50));
    EXPECT_TRUE(isRecord(1));
}

}  // namespace
