/*
 * Puts small messages and raw bytes through `Wire` and checks what a receiver or a reader of the
 * log would see. The cases are negative zeros, broken texts, malformed bytes, unknown fields and
 * tokens.
 */
#include "module/app/world-protocol/Wire.h"

#include <gtest/gtest.h>

#include "module/app/world-protocol/qw.pb.h"

TEST(Wire, LeavesNegativeZeroOut) {
    qwpb::ReqMove request;
    request.mutable_movedata()->mutable_velocity()->set_x(-0.0F);
    request.mutable_movedata()->mutable_velocity()->set_y(2);
    auto read = Wire::Decode<qwpb::ReqMove>(Wire::Encode(request));
    ASSERT_TRUE(read);
    // Comparing with 0 would accept -0.0 too; only the sign bit shows the difference.
    EXPECT_FALSE(std::signbit(read->movedata().velocity().x()));
    EXPECT_EQ(read->movedata().velocity().y(), 2);
    // The request still has its -0.0, because `Encode` changes the bytes and not the message.
    EXPECT_FALSE(Wire::Equal(*read, request));
}

// One name cut inside an emoji would otherwise cost the whole list of players.
TEST(Wire, MendsBrokenTextsDeepInside) {
    qwpb::DivisionEvent event;
    event.set_ts(5);
    auto& list = *event.mutable_roomplayerlist();
    list.add_players()->set_nickname("ab\xF0\x9F\x98");
    list.add_players()->set_accountid("u2");
    // The first bytes are still broken, so `Decode` must mend them; the second were mended by
    // `Encode`.
    for (const std::string& bytes : {event.SerializeAsString(), Wire::Encode(event)}) {
        auto read = Wire::Decode<qwpb::DivisionEvent>(bytes);
        ASSERT_TRUE(read);
        // Only the beginning is compared, so it doesn't matter how many U+FFFD replace the three
        // bytes.
        EXPECT_TRUE(read->roomplayerlist().players(0).nickname().starts_with("ab\xEF\xBF\xBD"));
        EXPECT_EQ(read->roomplayerlist().players(1).accountid(), "u2");
        EXPECT_EQ(read->ts(), 5);
    }
}

TEST(Wire, RefusesBrokenBytesWhole) {
    qwpb::ReqChat chat;
    EXPECT_FALSE(Wire::Decode(std::string_view("\xA2\x01\x02h", 4), chat));  // ends too early
    EXPECT_FALSE(Wire::Decode(std::string_view("\xA2\x01\x01h\x00\x01", 6), chat));  // field 0
    // The second input has a whole field before its broken end, so this also shows that `Decode`
    // clears what it had read.
    EXPECT_EQ(chat.msg(), "");
}

TEST(Wire, KeepsWhatItDoesNotKnow) {
    // The tags are 7994 = 999 * 8 + 2, a value with a length, and 0x50 = 10 * 8 + 0, a varint.
    std::string bytes("\xBA\x3E\x02hi\x50\x07", 7);  // field 999, then a known one as a number
    auto read = Wire::Decode<qwpb::BlockUser>(bytes);
    ASSERT_TRUE(read);
    // A known field of the wrong wire type is kept among the unknown ones, so the bytes come back
    // in their old order.
    EXPECT_EQ(Wire::Encode(*read), bytes);
    EXPECT_FALSE(Wire::Equal(*read, qwpb::BlockUser()));
    EXPECT_EQ(Wire::Hash(*read), Wire::Hash(qwpb::BlockUser(*read)));
}

TEST(Wire, LogsNoTokens) {
    qwpb::ReqServerToken request;
    request.set_token("geheim");
    request.set_accountid("u1");
    EXPECT_EQ(Wire::LogText(request), R"({"Token":"***","AccountId":"u1"})");
    qwpb::ResJwtViverAve answer;
    answer.set_token("geheim");
    EXPECT_EQ(Wire::LogText(answer), R"({"Token":"***"})");

    qwpb::ResShooting shot;
    shot.set_remain_shooting_coin(2);
    shot.set_total_score(3);
    // Protobuf's JSON puts 64-bit numbers in quotes and leaves 32-bit ones bare.
    EXPECT_EQ(Wire::LogText(shot), R"({"RemainShootingCoin":2,"TotalScore":"3"})");
}
