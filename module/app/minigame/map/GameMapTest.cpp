/*
 * Plays the server for a match of two and checks what the map and the players' data make of its
 * messages. The tests raise the server's events directly and then compare what is there as text:
 * the things lying on the map, the effects on a player or what the server was asked. The first
 * three are about GameMap, the last two about PlayerData. Within a test each message builds on the
 * state that the earlier ones left, so their order matters.
 */
#include "module/app/minigame/map/GameMap.h"

#include "engine/ui/Canvas.h"
#include "module/app/minigame/flow/MiniGameObjectPoolManager.h"
#include "module/app/minigame/flow/MsConfigData.h"
#include "module/app/minigame/map/UIObstacle.h"
#include "module/app/minigame/screen/UICoin.h"
#include "module/app/minigame/testing/ZombieTest.h"

using namespace MiniGame;
using engine::Vector3;

namespace {

class GameMapTest : public ZombieTest {
protected:
    // "me" is the user here, with index 0; "ann" has index 1 and is not local.
    GameMapTest() { Begin({"me", "ann"}); }

    /// What lies there, by its template, in the order of the names.
    std::string Lying() const {
        Lines names;
        for (const auto& child : Find<GameMap>()->Object().Children()) {
            // Labels hang beside the bodies but have other names, and the effect of a taken coin
            // has no parent here, so neither is counted.
            if (child->Active() && child->name.starts_with("Fx/"))
                names.push_back(child->name.substr(3));
        }
        std::ranges::sort(names);
        return engine::Text::Join(names, " ");
    }
    void Tell(MapInfo info) { server.onMapInfo.Raise(info); }
    // The first state is the user's own and stays empty.
    void TellAnn(const RoleState& state) { server.onPlayerInfo.Raise({{}, state}); }
};

TEST_F(GameMapTest, ThingsLieWhereTheTableSaysUntilTheyAreTakenOrToldNoMore) {
    // Uuid, model and place: "a" is model 1 at place 2, which the table has at (0, 0, 15).
    Tell({.items = {{"a", 1, 2}, {"b", 2, 4}}});
    EXPECT_EQ(Lying(), "Item_Heal Item_SpeedUp");
    EXPECT_EQ(engine::Scenes::Find("Fx/Item_Heal")->Position(), Vector3(0, 0, 15));
    // Nothing told is not "nothing there".
    Tell({});
    EXPECT_EQ(Lying(), "Item_Heal Item_SpeedUp");
    // "a" is told no more and goes, "b" stays and "c" is new.
    Tell({.items = {{"b", 2, 4}, {"c", 4, 5}}});
    EXPECT_EQ(Lying(), "Item_Invincible Item_SpeedUp");
    // The user's own state holds "b", which takes it off the map without a new map info.
    server.onPlayerInfo.Raise({{.items = {{"b", 2, 4}}}, {}});
    EXPECT_EQ(Lying(), "Item_Invincible");
    world.Expect("数据错误!");
    // Neither model 99 nor place 999 is in the tables. Both entries are skipped, and "c" stays.
    Tell({.items = {{"c", 4, 5}, {"d", 99, 5}, {"e", 4, 999}}});
    EXPECT_EQ(Lying(), "Item_Invincible");
}

TEST_F(GameMapTest, CoinsOfTheStartLieThereForEverybodyAndAreTakenOneByOne) {
    server.onGameStart.Raise({GameStart::Start, 1, {{1, 5, {1, 0, 0}}, {2, 9, {2, 0, 0}, true}}});
    EXPECT_EQ(Lying(), "EFF_Gold_diaoluo EFF_Gold_diaoluo");
    Lines labels;
    for (auto* label : engine::Scenes::All<UICoin>()) labels.push_back(label->numberText->text);
    EXPECT_EQ(labels, Lines({"X 5", "X 9"}));
    // No coin has the index 7, so this takes nothing; the next event takes coin 1.
    server.onGameEvent.Raise({GameEvent::Coin, 1, 7});
    server.onGameEvent.Raise({GameEvent::Coin, 1, 1});
    EXPECT_EQ(Lying(), "EFF_Gold_diaoluo");
    // The one left is coin 2, the big one.
    EXPECT_EQ(engine::Scenes::Find("Fx/EFF_Gold_diaoluo")->LocalScale(), Vector3(1.5F));
    server.onGameStart.Raise({GameStart::Start, 1, {}});
    EXPECT_EQ(Lying(), "EFF_Gold_diaoluo");
    // A start without coins left the coin there; a map info without coins removes it.
    Tell({});
    EXPECT_EQ(Lying(), "");
}

TEST_F(GameMapTest, ObstaclesKeepTheirPlaceAndLoseStrength) {
    Tell({.obstacles = {{7, 5, 100, 90, {3, 0, 4}}}});
    // Of the new values only the strength counts: 25 of 100 fill 0.25, while place and angle stay
    // as they were first told.
    Tell({.obstacles = {{7, 5, 25, 0, {0, 0, 0}}}});
    EXPECT_EQ(Lying(), "Item_Barrier_obstacle");
    auto* barrier = engine::Scenes::Find("Fx/Item_Barrier_obstacle");
    EXPECT_EQ(barrier->Position(), Vector3(3, 0, 4));
    EXPECT_NEAR(barrier->Angles().y, 90, 0.01);
    EXPECT_EQ(engine::Scenes::First<UIObstacle>()->HP->filled, 0.25F);
    // Without a model, like one that isn't there.
    world.Expect("no model for the obstacle 8");
    // Model 1 has a row but no obstacle model. Obstacle 7 isn't told any more and goes too.
    Tell({.obstacles = {{8, 1, 100, 0, {}}}});
    EXPECT_EQ(Lying(), "");
}

TEST_F(GameMapTest, EffectsWorkWhileTheyLastAndBeginAnewWithAnotherEnd) {
    auto* things = Player(1).Object().Get<PlayerData>();
    auto effects = [&] {
        Lines names;
        for (const auto& child : Player(1).Object().Children()) {
            // "Fx/Buff_" has 8 characters, so "Fx/Buff_Heal" becomes "Heal".
            if (child->name.starts_with("Fx/Buff"))
                names.push_back(child->name.substr(8) + (child->Active() ? "" : " (hidden)"));
        }
        return engine::Text::Join(names, ", ");
    };
    TellAnn({.buffs = {{1, 0}}});
    EXPECT_EQ(effects(), "Heal") << "0 is an end like any other";
    // 99 has no row: it shows no effect but still takes a place in GetAllBuff, as null.
    TellAnn({.buffs = {{2, 1}, {99, 1}}});
    EXPECT_EQ(effects(), "SpeedUp");
    EXPECT_EQ(things->GetAllBuff().size(), 2);
    EXPECT_FALSE(things->GetAllBuff()[1]);
    world.Run(4);
    // The same end doesn't start the time anew: 4 s and 1.1 s add up and the effect is over, which
    // 1.1 s alone would not show.
    TellAnn({.buffs = {{2, 1}, {99, 1}}});
    world.Run(1.1);
    EXPECT_EQ(effects(), "");
    // The server hasn't noticed yet.
    TellAnn({.buffs = {{2, 1}}});
    EXPECT_EQ(effects(), "");
    TellAnn({.buffs = {{2, 2}}});
    EXPECT_EQ(effects(), "SpeedUp");
    // Whoever can't be seen isn't betrayed by what works on them.
    TellAnn({.buffs = {{2, 2}, {3, 1}}});
    EXPECT_EQ(effects(), "SpeedUp (hidden), Cloaking");
    TellAnn({.buffs = {{2, 2}}});
    EXPECT_EQ(effects(), "SpeedUp");
    // Remembers the end 2, so being told of it once more brings nothing back.
    things->ClearAllBuf();
    TellAnn({.buffs = {{2, 2}}});
    EXPECT_EQ(effects(), "");
    // Some servers set the same end each time.
    TellAnn({});
    TellAnn({.buffs = {{2, 2}}});
    EXPECT_EQ(effects(), "SpeedUp");
}

TEST_F(GameMapTest, WhatThePlayerHoldsStaysUntilItWasUsed) {
    auto* things = Player(0).Object().Get<PlayerData>();
    int changes = 0;
    things->changed.Add(*things, [&changes] { ++changes; });
    auto tell = [&](std::vector<ItemInfo> items) {
        server.onPlayerInfo.Raise({{.items = std::move(items), .coins = 3}, {}});
        return things->pickUpItem() ? things->pickUpItem()->uuid : "";
    };
    EXPECT_EQ(tell({{"a", 1, 1}, {"b", 1, 1}}), "a");
    EXPECT_EQ(tell({}), "a");
    // Item and coins came in one state and raised one event; the second state changed neither.
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(things->CoinNumber(), 3);
    // Empties the list of requests, so that only the use of the item is in it below.
    server.Asked();
    things->UseItem();
    EXPECT_EQ(server.Asked(), Lines{"use a"});
    world.Step();
    EXPECT_FALSE(things->pickUpItem());
}

}  // namespace
