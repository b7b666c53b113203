/*
 * Feeds messages with overlong texts, broken numbers and endless lists to CutForeign and checks
 * what is left of them. The cutting works in place, so references taken into a message before the
 * call show the result after it. Fields without a limit must come through whole, which is checked
 * beside the cuts.
 */
#include "module/app/world-protocol/ForeignMessage.h"

#include <gtest/gtest.h>

#include "module/app/world-protocol/qw.pb.h"

namespace {

TEST(ForeignMessage, TextsOfOthersAreCutWhereverTheyStand) {
    qwpb::DivisionEvent event;
    auto& room = *event.mutable_room();
    room.set_title(std::string(300, 'W'));
    room.add_tags("beach");
    room.add_tags(std::string(300, '#'));
    room.set_mapcode(std::string(300, 'm'));
    room.mutable_divisionnotice()->set_message("Two\n" + std::string(9000, '.'));
    qwpb::DivisionEvent list;
    auto& player = *list.mutable_roomplayerlist()->add_players();
    player.set_nickname("a long nickname");
    player.set_quvelometa(std::string(30'000, ' '));
    qwpb::DivisionEvent shots;
    shots.mutable_exitshooting()->set_nickname("Alexander");
    for (qwpb::DivisionEvent* each : {&event, &list, &shots}) CutForeign(*each);
    EXPECT_LT(room.title().size(), 100U);
    EXPECT_EQ(room.tags(0), "beach");
    EXPECT_LT(room.tags(1).size(), 50U);
    EXPECT_EQ(room.mapcode().size(), 300U) << "nobody reads it";
    EXPECT_TRUE(room.divisionnotice().message().starts_with("Two\n..."));
    // The limit counts the whole text: "Two\n" takes 4 characters and leaves room for 496 dots.
    EXPECT_EQ(room.divisionnotice().message().size(), 500U);
    EXPECT_EQ(player.nickname(), "a long ");
    // Nine letters pass here, though the listed player's name above was cut to seven characters.
    EXPECT_EQ(shots.exitshooting().nickname(), "Alexander");
    EXPECT_EQ(player.quvelometa().size(), 30'000U);
}

TEST(ForeignMessage, NumbersAreFiniteAndListsEnd) {
    constexpr float none = std::numeric_limits<float>::quiet_NaN();
    qwpb::DivisionEvent event;
    auto& move = *event.mutable_movedata();
    move.mutable_global()->set_x(3);
    move.mutable_global()->set_y(none);
    move.mutable_local()->set_z(-1e7F);
    move.set_angle(std::numeric_limits<float>::infinity());
    move.set_period(0.5F);
    CutForeign(event);
    // Bad fields are dropped one by one: X stays beside the lost Y, and Local stays present though
    // nothing is left in it. The -1e7 is finite but goes as well.
    EXPECT_EQ(event.ShortDebugString(), "MoveData { Global { X: 3 } Local { } Period: 0.5 }");

    qwpb::DEPartyGameInGameRoundInfo round;
    (*round.mutable_gameresults())["bob"].set_score(1e300);
    (*round.mutable_gameresults())["bob"].mutable_stopwatchinfo()->set_timer(none);
    // Values inside a map are reached too, and so are messages nested in them.
    CutForeign(round);
    EXPECT_EQ(round.gameresults().at("bob").score(), 0);
    EXPECT_EQ(round.gameresults().at("bob").stopwatchinfo().timer(), 0);

    qwpb::DivisionEvent room;
    for (int i = 0; i < 1000; ++i) room.mutable_room()->add_tags("beach");
    CutForeign(room);
    EXPECT_EQ(room.room().tags_size(), 10);
}

}  // namespace
