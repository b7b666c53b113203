/*
 * Plays whole rounds of JumpTower in a test world with a server that the tests answer for. Events
 * are pushed as the server would send them, the user is walked about, time is run on, and then
 * state, map, coins and requests are checked. Enter joins the room, Announce begins a round, and
 * Climb goes on until the user is climbing. Names returns the requests since it was last called
 * and forgets them, so a call without a check clears the list for the next one. The last tests
 * cover the map's settings and the turning of the screen.
 */
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/master-data/testing/WithTables.h"
#include "module/app/room-common/Misc.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/lobby/WorldLobby.h"
#include "module/app/world/activity/CourseFall.h"
#include "module/app/world/activity/jump-tower/JumpGame.h"
#include "module/app/world/activity/jump-tower/JumpGameAreas.h"
#include "module/app/world/activity/jump-tower/JumpGameItem.h"
#include "module/app/world/activity/jump-tower/JumpGameSavePoints.h"
#include "module/app/world/activity/jump-tower/JumpGameSettings.h"
#include "module/app/world/activity/jump-tower/JumpTower.h"
#include "module/app/world/area/TrackingObject.h"
#include "module/app/world/area/coin/PickUps.h"
#include "module/app/world/area/travel/TravelAreas.h"
#include "module/app/world/chat/NameTags.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/testing/MapTest.h"

namespace QuveloWorld {
namespace {

using engine::SceneObject;
using engine::Vector3;
using Lines = std::vector<std::string>;
using STATE = JumpTower::STATE;

// One user, "me", with two levels and a start area at x = 8. Tests that need further places add
// them before Enter.
class JumpTowerTest : public MapTest {
protected:
    JumpTowerTest() {
        UseContainer<engine::Body, engine::Collider, PlainContainer, CharacterMovementController>();
        for (int i : {0, 1}) {
            auto& level = world.Create("Level (" + std::to_string(i) + ")");
            SceneObject::Create("Step", level).SetLayer(engine::Layer::Number("Environment"));
            // Level 0 alone is there at first, so that the usual round with level 1 shows whether
            // the levels are exchanged.
            level.SetActive(i == 0);
            levels.emplace_back(level);
        }
        Area<Game::JumpGameStartArea>("Start", {8, 0, 0});
    }
    // A place that Walk enters when it goes to `at`. The box is just 2 wide, so places a few units
    // apart don't touch.
    template <typename T>
    T& Area(const std::string& name, Vector3 at, const std::function<void(T&)>& setup = {}) {
        auto& area = world.Create(name);
        area.SetPosition(at);
        area.Add<engine::Collider>([](engine::Collider& shape) { shape.size = {2, 4, 2}; });
        return area.Add<T>(setup);
    }
    void Enter() {
        Begin();
        qwpb::DivisionEvent info;
        info.set_eventtype(qwpb::ET_RoomInfo);
        // The map code makes this a jump game, and it has to be known before the user comes.
        info.mutable_room()->set_mapcode("map/Game_Jump");
        Push(info);
        Come("me");
        server.Names();
    }
    /// It begins in so many seconds.
    void Announce(double in, std::vector<std::string> cleared = {}, int level = 1) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_TowerOfHell);
        auto& round = *event.mutable_towerofhell();
        // Both the start and the whole event are kept: `last` pushed unchanged is the same round
        // again, while another start time makes it a new one.
        round.set_starttime(start = Misc::ServerTime() + in);
        round.set_playtime(60);
        round.set_savepointopen(1);
        round.set_level(level);
        auto& clear = *round.add_clearinfo();
        clear.set_userid("me");
        for (const std::string& step : cleared) clear.add_clearlist(step);
        last = event;
        Push(event);
        // Lets Play get past its first frame, so that the level has been prepared when this
        // returns.
        world.Run(0.1);
    }
    /// From the announcement until the user climbs.
    void Climb() {
        // Begins at once, so touching the start counts immediately. The names are dropped because
        // the first announcement also asks what the user has.
        Announce(0);
        Walk("me", {8, 0, 0});
        world.Run(0.2);
        server.Names();
    }
    // Whether one can stand on the level. While it is closed it can be found, but its step isn't
    // on the environment's layer.
    bool IsCarrying(const std::string& level) {
        auto* object = engine::Scenes::Find(level);
        return object && object->Child("Step")->Layer() == engine::Layer::Number("Environment");
    }

    MasterData::WithTables tables{{"TowerOfHellPlayReward", "TowerOfHellItem", "TowerOfHellShop"}};
    std::vector<engine::Ref<SceneObject>> levels;
    JumpGame& game = scene.Add<JumpGame>();
    JumpTower& tower = scene.Add<JumpTower>();
    double start = 0;
    qwpb::DivisionEvent last;
};

TEST_F(JumpTowerTest, TheClimbBeginsForWhoComesToTheStartAfterTheRoundHasBegun) {
    Enter();
    EXPECT_TRUE(WorldFlags::Is(isJumpGame));
    Announce(1, {"2", "x", "2"});
    // Of the three texts one is no number and two are the same, which leaves a single step.
    EXPECT_EQ(tower.ClearStep(), (std::set<int32_t>{2}));
    EXPECT_FALSE(engine::Scenes::Find("Level (0)"));
    EXPECT_FALSE(IsCarrying("Level (1)"));
    // A second too early: this touch must not begin the climb. The user then walks away first,
    // because it is entering the area that counts.
    Walk("me", {8, 0, 0});
    EXPECT_EQ(tower.State(), STATE::INTER_MISSION);
    Walk("me", {0, 0, 0});
    world.Run(1);
    Walk("me", {8, 0, 0});
    world.Run(0.2);
    EXPECT_EQ(tower.State(), STATE::STARTED);
    EXPECT_TRUE(WorldFlags::Is(isJumpGameRunning));
    EXPECT_TRUE(IsCarrying("Level (1)"));
    // The same round once more, after a broken connection.
    Push(last);
    EXPECT_EQ(tower.State(), STATE::STARTED);
    // The map has no level 7, yet a level must come up all the same; here it is level 0.
    Announce(5, {}, 7);
    EXPECT_EQ(tower.State(), STATE::INTER_MISSION);
    EXPECT_TRUE(tower.ClearStep().empty());
    EXPECT_TRUE(engine::Scenes::Find("Level (0)"));
}

// Gear and rank are told once, by events. Nothing repeats them when the user turns spectator and
// then player again, so the client has to keep them itself.
TEST_F(JumpTowerTest, WhoWatchesForAWhileComesBackWithGearAndMedal) {
    auto& names = scene.Add<NameTags>();
    Enter();
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_TowerOFHellChangeItem);
    event.set_sender("me");
    event.set_towerofhellchangeitem("tower_shoes_1");
    Push(event);
    EXPECT_EQ(JumpGame::Worn(), "tower_shoes_1");
    event.set_eventtype(qwpb::ET_TowerOfHellRank);
    event.set_towerofhellclearrank(2);
    Push(event);
    EXPECT_EQ(names.Get("me")->rank->text, "2");
    for (auto type :
         {qwcommonpb::RoomPlayType_Enum_Spectator, qwcommonpb::RoomPlayType_Enum_Player}) {
        event.set_eventtype(qwpb::ET_ChangePlayType);
        event.mutable_changeplaytype()->set_accountid("me");
        event.mutable_changeplaytype()->set_playtype(type);
        Push(event);
    }
    EXPECT_EQ(JumpGame::Worn(), "tower_shoes_1");
    EXPECT_EQ(names.Get("me")->rank->text, "2");
    EXPECT_TRUE(names.Get("me")->rank->Object().Parent()->Active());
}

TEST_F(JumpTowerTest, WhoDoesNotComeToTheStartClimbsAllTheSame) {
    Enter();
    Announce(0);
    // Together with the 0.1 seconds in Announce that makes 9.1, still within the 10 seconds of
    // patience. The 2 seconds after it bring 11.1, and the user is taken to the start.
    world.Run(9);
    EXPECT_EQ(tower.State(), STATE::INTER_MISSION);
    world.Run(2);
    EXPECT_EQ(tower.State(), STATE::STARTED);
}

TEST_F(JumpTowerTest, TheMapSaysWhereOneGoesOnWithoutASavePoint) {
    auto& place = world.Create("Again");
    place.SetPosition({-8, 0, 0});
    place.Add<WorldLocalSpawnPoint>();
    auto where = [] { return WorldPlayerRegistry::Local()->object->Position().x; };
    Enter();
    Announce(0);
    // Past the 10 seconds of patience, with some time left for being taken back.
    world.Run(11);
    EXPECT_NEAR(where(), -8, 0.1F) << "who doesn't come to the start";
    // Away from the spawn point, or the check after the fall would hold without any respawn.
    Walk("me", {0, 0, 0});
    JumpGame::JumpGameLocalRespawn("me");
    world.Run(1.2);
    EXPECT_NEAR(where(), -8, 0.1F) << "who falls";
}

TEST_F(JumpTowerTest, OnlyWhoLandsByThemselvesHasFallenDeep) {
    Enter();
    Climb();
    auto* user = WorldPlayerRegistry::Local<CharacterMovementController>();
    // A fall from 30 to 0 is deeper than the 10 allowed, but a teleport on the way makes it no
    // fall. That case goes first, as the real fall leaves a CourseFall on the user, which would
    // spoil the check.
    for (bool isPut : {true, false}) {
        user->Object().SetPosition({0, 30, 0});
        user->SetJumpState(JUMP_STATE::FALL);
        if (isPut) user->Teleport({0, 0, 0}, {0, 0, 0});
        user->Object().SetPosition({0, 0, 0});
        user->SetJumpState(JUMP_STATE::LAND);
        EXPECT_EQ(user->Object().Get<CourseFall>() == nullptr, isPut);
    }
}

TEST_F(JumpTowerTest, EachStepIsRewardedOnceAndALostAnswerCanBeHadLater) {
    Area<Game::JumpGameRewardPointArea>(
        "First", {0, 0, 8},
        [](Game::JumpGameRewardPointArea& area) { area.playRewardKey = "step_1"; });
    Enter();
    Walk("me", {0, 0, 8});
    // Before the climb a touched step asks the server nothing.
    EXPECT_EQ(server.Names(), Lines());
    Climb();
    JumpGameUser::SetCoins(5);
    // The first lost answer leads to a second request by itself; after the second loss nothing
    // more is sent, and the step stays open.
    Walk("me", {0, 0, 8});
    Lose();
    EXPECT_EQ(server.Names(), (Lines{"ClearTowerOfHell", "ClearTowerOfHell"}));
    Lose();
    // The first return to the step sends one request, which is answered. The second sends none, as
    // the step is now cleared. So the 5 coins become 15, not 25.
    for (int time : {0, 1}) {
        Walk("me", {0, 0, 0});
        Walk("me", {0, 0, 8});
        EXPECT_EQ(server.Names().size(), time == 0 ? 1 : 0);
        if (time > 0) break;
        qwpb::ResClearTowerOfHell reward;
        reward.set_rewardcoin(10);
        reward.set_eventcoin(1);
        Reply(reward);
    }
    EXPECT_EQ(JumpGameUser::Coins(), 15);
    EXPECT_EQ(game.user.eventCoins, 1);
}

TEST_F(JumpTowerTest, ALostStepDoesNotCountInTheNextRound) {
    Area<Game::JumpGameRewardPointArea>(
        "First", {0, 0, 8},
        [](Game::JumpGameRewardPointArea& area) { area.playRewardKey = "step_1"; });
    Enter();
    Climb();
    Walk("me", {0, 0, 8});
    // Kept so that this request can fail later, when the next round has been announced.
    auto lost = server.calls.back().promise;
    Announce(5);
    server.Names();
    lost.Give(engine::RpcReply{{engine::RpcStatus::Unavailable, "", {}}, {}});
    world.Step();
    // The repeated try finds another round and doesn't send the step. It asks what the user has
    // instead, in case the lost request was counted after all.
    EXPECT_EQ(server.Names(), Lines{"GetTowerOfHellInfo"});
}

TEST_F(JumpTowerTest, AFallLeadsBackToTheHighestSavePointThatWasTouched) {
    std::map<int, Game::JumpGameSaveObjectArea*> saves;
    std::map<int, Game::JumpGameDeadZoneArea*> zones;
    for (int priority : {1, 2, 3}) {
        // The save points stand at x = -4, 0 and 4, apart from each other and from the start. The
        // zones lie more than 20 below, where the walk doesn't touch them.
        auto& save = Area<Game::JumpGameSaveObjectArea>(
            "Save", {float(priority) * 4 - 8, 0, 8},
            [&](Game::JumpGameSaveObjectArea& area) { area.priority = priority; });
        auto& point = SceneObject::Create("Point", save.Object());
        save.point = point;
        saves[priority] = &save;
        auto& zone = Plate("Zone", {0, -20 - float(priority), 0}, {4, 0.2F, 4});
        zones[priority] = &zone.Add<Game::JumpGameDeadZoneArea>(
            [&](Game::JumpGameDeadZoneArea& area) { area.priority = priority; });
    }
    Enter();
    Climb();
    // Number 2 is touched last but must not replace 3, the higher one.
    for (int priority : {1, 3, 2}) Walk("me", saves[priority]->Object().Position());
    EXPECT_EQ(Game::JumpGameSaveObjectAreaRegistry::GetActivated(), saves[3]);
    EXPECT_FALSE(zones[3]->Object().Active());
    EXPECT_TRUE(zones[2]->Object().Active());
    JumpGame::JumpGameLocalRespawn("me");
    world.Run(1.2);
    Vector3 there = WorldPlayerRegistry::Get("me")->object->Position();
    EXPECT_NEAR(there.x, saves[3]->Object().Position().x, 0.1F);

    // A new round forgets the save points touched before, and the dead zones that came with them
    // go as well.
    Announce(5);
    EXPECT_FALSE(Game::JumpGameSaveObjectAreaRegistry::GetActivated());
    EXPECT_FALSE(zones[2]->Object().Active());
    // With the old start time the event would be taken for the same round and ignored.
    last.mutable_towerofhell()->set_starttime(start + 100);
    last.mutable_towerofhell()->set_savepointopen(2);
    Push(last);
    world.Run(0.1);
    EXPECT_FALSE(saves[1]->Object().Active());
}

TEST_F(JumpTowerTest, WhatStandsInALevelThatComesLaterIsReadyWithIt) {
    scene.Add<PickUps>();
    std::map<std::string, SceneObject*> coins;
    for (const char* group : {"even", "odd"}) {
        // Built into level 1, which isn't there until the round shows it. What is told or
        // registered before that must still hold when it comes.
        coins[group] = &SceneObject::Create(group, *levels[1]);
        coins[group]->Add<WorldPickUpObjectGroup>(
            [&](WorldPickUpObjectGroup& added) { added.key = group; });
    }
    auto& save = SceneObject::Create("Save", *levels[1]);
    save.SetPosition({0, 0, 8});
    save.Add<engine::Collider>([](engine::Collider& shape) { shape.size = {2, 4, 2}; });
    save.Add<Game::JumpGameSaveObjectArea>();
    // The other level has one of the same priority.
    SceneObject::Create("Pond", *levels[0]).Add<Game::JumpGameDeadZoneArea>();
    auto& pond = SceneObject::Create("Pond", *levels[1]);
    pond.Add<Game::JumpGameDeadZoneArea>();
    Enter();
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_RefreshCoinSpawn);
    // Told while the level is still hidden, so the choice of the group has to be remembered until
    // the coins appear.
    event.mutable_coinspawngroup()->set_coinspawngroup("odd");
    Push(event);
    Climb();
    EXPECT_TRUE(coins["odd"]->InScene());
    EXPECT_FALSE(coins["even"]->InScene());
    // The pond stays away until the save point is touched, though its level is there already.
    EXPECT_FALSE(pond.InScene());
    Walk("me", {0, 0, 8});
    EXPECT_TRUE(pond.InScene());
}

TEST_F(JumpTowerTest, WhatSomebodyWearsChangesTheJumps) {
    Enter();
    // Tells that "me" changes gear, as the server would, and returns how the user moves from then
    // on.
    auto wear = [this](const std::string& item) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_TowerOFHellChangeItem);
        event.set_sender("me");
        event.set_towerofhellchangeitem(item);
        Push(event);
        return WorldPlayerRegistry::Local<CharacterMovementController>()->Modifier();
    };
    MovementModifier shoes = wear("tower_shoes_1");
    EXPECT_NEAR(shoes.jump, 1.1F, 0.001F);
    EXPECT_NE(shoes.drag, 1);
    EXPECT_EQ(wear("").jump, 1);
}

TEST(JumpGameSettings, HoldAsLongAsTheirMap) {
    engine::TestWorld world;
    // Gravity is shared by the whole world, so the value from before both maps is what must be
    // there again at the end.
    Vector3 usual = engine::Body::Gravity();
    auto settings = engine::Make<Game::JumpGameEnvironmentSettings>();
    settings->gravityModifier = 0.5F;
    settings->jumpModifier = 1;
    auto load = [&]() -> SceneObject& {
        auto& map = world.Create("Map");
        map.Add<Game::JumpGameSettingLoader>(
            [&](Game::JumpGameSettingLoader& loader) { loader.environment = settings; });
        return map;
    };
    // The next map comes before the former one goes.
    SceneObject& first = load();
    SceneObject& second = load();
    DestroyNow(first);
    // Half, not a quarter: the second map starts from the usual gravity, not from the first one's.
    // Nor may the first map, as it goes, undo what the second has set.
    EXPECT_FLOAT_EQ(engine::Body::Gravity().y, usual.y / 2);
    DestroyNow(second);
    EXPECT_FLOAT_EQ(engine::Body::Gravity().y, usual.y);
}

// Loading the map turns the screen to landscape. Term goes by the orientation that the lobby holds
// at that moment, not by the one from loading, as a portal may have changed it in between; both
// outcomes are tried.
TEST_F(JumpTowerTest, APhoneHeldUprightIsTurnedForTheGameAndLeavesItAsItGoesOn) {
    for (bool isUpright : {true, false}) {
        WorldLobby::SetLastOrientation(true);
        WorldFlags::Set(isJumpGame, true);
        game.OnMapLoaded();
        world.Run(0.5);
        EXPECT_EQ(QuveloScreen::orientation(), engine::Orientation::LandscapeLeft);
        // What a portal does.
        WorldLobby::SetLastOrientation(isUpright);
        game.Term();
        world.Run(0.1);
        EXPECT_EQ(QuveloScreen::orientation(), WorldLobby::LastOrientation());
    }
}

}  // namespace
}  // namespace QuveloWorld
