/*
 * Checks the helpers for received records at their edges: nearly equal map names, unknown
 * currencies, the first and last moment of an event and answers that hold several rewards. The
 * reward test builds up a single answer, so its steps depend on their order.
 */
#include "module/app/world-protocol/Records.h"

#include <gtest/gtest.h>

#include "module/app/world-protocol/qw.pb.h"

TEST(Records, JumpMapsCannotBeWatched) {
    struct Case {
        std::string map;
        bool game, practice, rescue, observable;
    };
    // The names match exactly: another case or a blank at the end makes it a different map, which
    // can be watched.
    const Case cases[] = {
        {"map/Game_Jump", true, false, false, false},
        {"map/Game_JumpTraining", false, true, false, false},
        {"map/AnimalRescue_001", false, false, true, true},
        {"map/game_jump", false, false, false, true},
        {"map/Game_Jump ", false, false, false, true},
        {"", false, false, false, true},
    };
    for (const Case& one : cases) {
        qwcommonpb::RoomInfo room;
        room.set_mapcode(one.map);
        // A room that doesn't allow spectators can't be watched, whatever its map.
        EXPECT_FALSE(IsEnableObservation(room)) << one.map;
        room.set_enablespectator(true);
        EXPECT_EQ(IsEnableObservation(room), one.observable) << one.map;
        EXPECT_EQ(IsJumpGameMap(room), one.game) << one.map;
        EXPECT_EQ(IsJumpGamePracticeMap(room), one.practice) << one.map;
        EXPECT_EQ(IsAnimalRescueMap(room), one.rescue) << one.map;
    }
}

TEST(Records, AnUnknownCurrencyIsCalledCoins) {
    // "Vokk" with a capital is not recognized and falls back to coins, as an empty id does.
    for (auto [id, name] : {std::pair{"vokk", "COMMON_VOKK"},
                            {"Vokk", "COMMON_COIN"},
                            {"rescue_coin", "Rescue_coin"},
                            {"", "COMMON_COIN"}}) {
        qwpb::CashItem cash;
        cash.set_cashid(id);
        EXPECT_EQ(CashName(cash), name) << id;  // the bare key, as no texts are loaded
    }
}

TEST(Records, AnEventIsValidFromItsFirstToItsLastMoment) {
    qwcommonpb::Event event;
    event.set_rewardgetstart(10);
    event.set_rewardgetend(20);
    for (auto [time, valid] : {std::pair{9.9, false}, {10.0, true}, {20.0, true}, {20.1, false}}) {
        EXPECT_EQ(IsValid(event, time), valid) << time;
    }
    // Any comparison with NaN is false, so an event with such an end is never valid.
    event.set_rewardgetend(std::nan(""));
    EXPECT_FALSE(IsValid(event, 15));
}

TEST(Records, OneRewardCounts) {
    qwpb::ResGetReward answer;
    EXPECT_EQ(GetTypeAndId(answer).count, -1);

    answer.mutable_coin()->mutable_coin()->set_eventid("snow");
    answer.mutable_coin()->mutable_coin()->set_coin(40);
    // The change of 10 must not show up: the count expected below is 40.
    answer.mutable_coin()->set_changecoin(10);
    EXPECT_EQ(GetTypeAndId(answer).type, "event");
    EXPECT_EQ(GetTypeAndId(answer).count, 40);

    // The item part is present but empty and must not win, so the cash does, ahead of the event
    // coins. Its id comes out in lower case.
    answer.mutable_item()->mutable_changed();  // names no item
    answer.mutable_cash()->set_cashid("COIN");
    answer.mutable_cash()->set_changedcash(5);
    EXPECT_EQ(GetTypeAndId(answer).type, "asset");
    EXPECT_EQ(GetTypeAndId(answer).id, "coin");

    // With a name the item beats both others, which are still in the answer.
    answer.mutable_item()->mutable_changed()->set_item("Hat");
    EXPECT_EQ(GetTypeAndId(answer).id, "Hat");
}
