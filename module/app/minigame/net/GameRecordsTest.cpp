/*
 * Pins down two things: the exact bytes in which the servers' messages travel, and which parts of
 * a message survive when it becomes a record. Each message is written as protobuf text, which
 * `Make` parses. The schema test turns it into bytes and then into hex through `Bytes`, while the
 * other tests hand it to the `Read` functions or to the conversions of places. The cases share no
 * state, so their order doesn't matter.
 */
#include "module/app/minigame/net/GameRecords.h"

#include <google/protobuf/text_format.h>
#include <gtest/gtest.h>

#include "engine/base/Text.h"
#include "engine/testing/TestWorld.h"
#include "module/app/minigame/net/GameServices.h"
#include "module/app/world-protocol/Wire.h"

using engine::Vector3;
using namespace MiniGame;

namespace {

// Upper-case pairs with one space between them. The bytes are taken as unsigned, because a plain
// `char` may be negative from 0x80 on and would then index outside the digits: F1 gives 15 and 1,
// so "F1".
std::string Hex(std::string_view bytes) {
    std::string text;
    for (unsigned char byte : bytes) {
        if (!text.empty()) text += ' ';
        text += "0123456789ABCDEF"[byte >> 4];
        text += "0123456789ABCDEF"[byte & 15];
    }
    return text;
}

// Text that doesn't parse fails the test and is printed, but the test goes on with whatever the
// message then holds.
template <typename Message>
Message Make(const std::string& fields) {
    Message message;
    EXPECT_TRUE(google::protobuf::TextFormat::ParseFromString(fields, &message)) << fields;
    return message;
}

template <typename Message>
std::string Bytes(const std::string& fields) {
    return Hex(Wire::Encode(Make<Message>(fields)));
}

}  // namespace

TEST(ZombieSchema, IsThatOfTheServers) {
    // Field 16 is the first whose key needs two bytes: 16 * 8 + 0 = 128, which as a varint is 80
    // 01. The value follows.
    EXPECT_EQ(Bytes<Game4Pb::GameConfig>("faceCdTime: 1"), "80 01 01");
    // An empty message that is present is still written, with length 0, so that the reader can
    // tell it from an absent one.
    EXPECT_EQ(Bytes<Game4Pb::GameConfig>("mapSize {}"), "8A 01 00");
    // Negative zero counts as the default and leaves no bytes.
    EXPECT_EQ(Bytes<Game4Pb::GameConfig>("huamnSpeedInit: -0.0"), "");
    // Numbers in a list are packed behind one key and one length. A zero among them has to stay,
    // or later entries would move to another user.
    EXPECT_EQ(Bytes<Game4Pb::RoleHpInfo>("hpList: [100, 0]"), "0A 02 64 00");
    EXPECT_EQ(Bytes<Game4Pb::BattleResult>("followInfo: [true, false, true]"), "3A 03 01 00 01");
    // A negative int32 is widened to 64 bits first, so it takes ten bytes after the key.
    EXPECT_EQ(Bytes<Game4Pb::GameStart>("state: -1"), "08 FF FF FF FF FF FF FF FF FF 01");
    EXPECT_EQ(Bytes<Game4Pb::UseItemReq>("ddid: 'a' itemId: 'b'"), "0A 01 61 12 01 62");
    EXPECT_EQ(Bytes<hallPb::ComReqWithDdid>("ddid: 'a' again: false"), "0A 01 61");
    // The low seven bits of -9999 are 71, with the continuation bit F1. The next seven are 31,
    // thus B1, and the rest is sign.
    EXPECT_EQ(Bytes<Game4CommonPb::ComReqArg>("curVersion: -9999"),
              "08 F1 B1 FF FF FF FF FF FF FF 01");
    // The same kind of list with a key before each entry must be understood too. The length is
    // given because the text ends in a zero byte, at which a plain C string would stop.
    auto unpacked = Wire::Decode<Game4Pb::RoleHpInfo>(std::string("\x08\x64\x08\x00", 4));
    EXPECT_EQ(unpacked->hplist_size(), 2);

    // Whoever adds or removes a message or method in the schema has to change these counts as
    // well.
    const auto& game = *Game4Pb::GameStart::descriptor()->file();
    const auto& common = *Game4CommonPb::Vec3::descriptor()->file();
    const auto& hall = *hallPb::ComResult::descriptor()->file();
    EXPECT_EQ(game.message_type_count(), 13);
    EXPECT_EQ(common.message_type_count(), 18);
    EXPECT_EQ(hall.message_type_count(), 3);
    EXPECT_EQ(game.service(0)->method_count(), 15);
    EXPECT_EQ(hall.service(0)->full_name(), "hallPb.HallSrv");
}

TEST(GameRecords, PlacesAreCutToHundredths) {
    // 1.999 m is 199.9 hundredths and becomes 199. Below zero the cut goes toward zero too: -1.5
    // becomes -1, not -2.
    auto there = FromVector3({1.999F, -0.015F, 0.019F});
    EXPECT_EQ(there.x(), 199);
    EXPECT_EQ(there.y(), -1);
    EXPECT_EQ(there.z(), 1);
    // Too large a number ends at the limit of int32, since C++ leaves the plain conversion
    // undefined there.
    EXPECT_EQ(FromVector3({1e30F, -1e30F, NAN}).x(), std::numeric_limits<int32_t>::max());
    EXPECT_EQ(FromVec3(Make<Game4CommonPb::Vec3>("x: 150 z: -25")), Vector3(1.5F, 0, -0.25F));
}

TEST(GameRecords, WhatNamesNobodyOrHasNoPlaceIsLeftOut) {
    engine::TestWorld world;
    // With two users, indices 2 and -1 name nobody, and the entry for 0 has no place. The last
    // entry names no index, which reads as 0, so it stays beside that of user 1.
    auto moves = Make<Game4CommonPb::SyncMoveInfo>(R"(
        moveDatas { userIndex: 2 pos { x: 100 } } moveDatas { userIndex: 1 pos { x: 200 } }
        moveDatas { userIndex: -1 pos {} } moveDatas { userIndex: 0 } moveDatas { pos {} angle: 7 })");
    auto read = Read(moves, 2);
    ASSERT_EQ(read.size(), 2);
    EXPECT_EQ(read[0].userIndex, 1);
    EXPECT_EQ(read[1].angle, 7);
    // In an answer to a heartbeat the entry's place tells whose it is.
    read = ReadInOrder(moves, 2);
    // The first two entries are taken for users 0 and 1, although the first one names 2. The
    // others are beyond the users.
    ASSERT_EQ(read.size(), 2);
    EXPECT_EQ(read[0].pos.x, 1);
    EXPECT_EQ(read[1].userIndex, 1);

    EXPECT_EQ(Read(Make<Game4Pb::RoleHpInfo>("hpList: [1]"), 2), std::vector{1});
    EXPECT_EQ(Read(Make<Game4Pb::RoleHpInfo>("hpList: [1, 2, 3]"), 2), (std::vector{1, 2}));
    // Buffs and items for one player but coins for two: the lists don't cover both users, so the
    // whole message is refused.
    EXPECT_FALSE(Read(Make<Game4Pb::RoleInfo>("buffInfo {} items {} coins {} coins {}"), 2));
    EXPECT_EQ(Read(Make<Game4CommonPb::MapInfo>("coinInfo {} coinInfo { pos {} }")).coins.size(),
              1);
    EXPECT_FALSE(Read(Make<Game4Pb::GameConfig>("")).mapSize);

    struct Case {
        const char* event;
        bool stays;
    };
    // A transfer needs a known user and a number. A coin may name user 9, an abort may carry text
    // and a time check nothing at all, but an emoji needs somebody who shows it. 7 is no type of
    // event.
    for (const Case& each : {Case{"eventType: 1 userIndex: 1 param: '3'", true},
                             {"eventType: 1 userIndex: 2 param: '3'", false},
                             {"eventType: 1 userIndex: 1 param: 'x'", false},
                             {"eventType: 4 userIndex: 9 param: '3'", true},
                             {"eventType: 5 param: 'because'", true},
                             {"eventType: 6", true},
                             {"eventType: 7 param: '3'", false},
                             {"eventType: 9 userIndex: -1 param: '3'", false}}) {
        EXPECT_EQ(Read(Make<Game4CommonPb::GameEvent>(each.event), 2).has_value(), each.stays)
            << each.event;
    }
    EXPECT_FALSE(Read(Make<Game4Pb::GameStart>("state: 2 zombieIndex: 2"), 2));
    EXPECT_FALSE(Read(Make<Game4Pb::GameStart>("state: 3"), 2));

    // One result for two users is refused as a whole. With two, the list of follows is cut from
    // three or filled up from none to the number of users.
    EXPECT_FALSE(Read(Make<Game4Pb::GameOverResponse>("result {}"), 2));
    auto results = Read(Make<Game4Pb::GameOverResponse>(
                            "result { campId: 1 followInfo: [true, true, true] } result {}"),
                        2);
    EXPECT_TRUE(results->at(0).isZombie);
    EXPECT_EQ(results->at(0).followInfo.size(), 2);
    EXPECT_EQ(results->at(1).followInfo.size(), 2);
}
