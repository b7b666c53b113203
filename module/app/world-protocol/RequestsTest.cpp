/*
 * Checks the built requests mostly by their logged or encoded form, so a field that is set without
 * need shows up as well as one that is missing. Covered are the visitor's description, the cutting
 * of tags, movement, voice targets and chat.
 */
#include "module/app/world-protocol/Requests.h"

#include <gtest/gtest.h>

#include "module/app/world-protocol/Wire.h"
#include "module/app/world-protocol/qw.pb.h"

TEST(Requests, DescribeTheVisitorAlike) {
    RoomVisitor visitor{.avatar = "{}", .name = "Mina", .code = "@m1", .badge = "old"};
    auto entry = Requests::Enter(visitor, "r1", qwcommonpb::RoomPlayType_Enum_Spectator).enter();
    // The badge "old" is absent, as the visitor is not official yet.
    EXPECT_EQ(
        Wire::LogText(entry),
        R"({"DivisionId":"r1","QuveloMeta":"{}","QuveloCode":"@m1","QuveloName":"Mina","PlayType":"Spectator"})");

    // An official account always shows a badge.
    visitor.official = true;
    EXPECT_EQ(Requests::EnterInvited(visitor, "r", {}).enterinvited().badge(), "old");
    visitor.badge.clear();
    auto random = Requests::EnterRandom(visitor, Requests::Lobby());
    EXPECT_EQ(random.rt(), qwpb::RT_EnterRandom);
    EXPECT_EQ(random.enterrandom().badge(), "$OFFICIAL_ACCOUNT_BADGE");
    EXPECT_EQ(random.enterrandom().option().access(), qwcommonpb::RA_Lobby);
}

TEST(Requests, CutTagsAtBlanksAndSigns) {
    qwcommonpb::RoomOption option;
    Requests::AddTags(option, "#a #b");
    // The leading sign leaves an empty tag at the front, and the blank before "#b" another in the
    // middle.
    EXPECT_EQ(std::vector<std::string>(option.tags().begin(), option.tags().end()),
              (std::vector<std::string>{"", "a", "", "b"}));
}

// A receiver reads the three vectors; a player standing still at the origin has them too.
TEST(Requests, MoveWithAllVectors) {
    // The length is given because the bytes contain zeros, at which a plain literal would end.
    EXPECT_EQ(Wire::Encode(Requests::Move({})),
              std::string("\xA2\x01\x07\x52\x00\x7A\x00\xA2\x01\x00", 10));
    EXPECT_EQ(Requests::Teleport({.jumpState = 300}).type(), qwpb::MRT_Teleport);
    EXPECT_EQ(Requests::SwitchItem("hat", "u2", false).type(), qwpb::MRT_DeactivateItem);
}

TEST(Requests, AddressVoiceAndTrimChat) {
    // The speaker "u1" is named only in the second case, where there is no partner.
    EXPECT_EQ(Wire::LogText(Requests::Voice("", false, "u2", "u1")),
              R"({"TT":"TT_To","To":["u2"]})");
    EXPECT_EQ(Wire::LogText(Requests::Voice("", true, "", "u1")),
              R"({"TT":"TT_Except","Except":["u1"],"Control":true})");
    EXPECT_EQ(Requests::Chat(" hi ")->msg(), "hi");
    EXPECT_FALSE(Requests::Chat(" \n"));
}
