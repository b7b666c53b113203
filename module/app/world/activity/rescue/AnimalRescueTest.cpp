/*
 * Plays the animal rescue activity through in a test world with a scripted server: save points,
 * locked areas, rewards, riding and levels bought with coins. User info requests are answered from
 * `known`, which a test fills before Enter() or changes later to stand for what the server has
 * stored by the next reload. Requests to clear a section or raise a level are answered by hand
 * with Reply() or dropped with Lose(), so the state can be checked before, between and after. Who
 * rides what is told through pushed room events or set directly with RiddenAnimal::Ride().
 */
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/testing/Pictures.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/QUVELO.GUI/screen/QuveloScreen.h"
#include "module/app/master-data/testing/WithTables.h"
#include "module/app/orders/Orders.h"
#include "module/app/room-common/AvatarBody.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world-network/connection/Account.h"
#include "module/app/world/activity/rescue/AnimalRescue.h"
#include "module/app/world/activity/rescue/AnimalRescueAchievementPopup.h"
#include "module/app/world/activity/rescue/AnimalRescueAreas.h"
#include "module/app/world/activity/rescue/AnimalRescueManageConfirmPopup.h"
#include "module/app/world/activity/rescue/AnimalRescueRewardPopup.h"
#include "module/app/world/activity/rescue/CourseSky.h"
#include "module/app/world/activity/rescue/RiddenAnimal.h"
#include "module/app/world/area/zone/UIBlockArea.h"
#include "module/app/world/avatar/QuveloLoadingContainer.h"
#include "module/app/world/camera/ThirdPersonCamera.h"
#include "module/app/world/movement/CharacterMovementBase.h"
#include "module/app/world/ranking/RankingBoards.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/testing/Catalogue.h"
#include "module/app/world/testing/MapTest.h"
#include "module/app/world/vehicle/Vehicles.h"

namespace QuveloWorld {
namespace {

using Lines = std::vector<std::string>;
using ClearInfo = AnimalRescueUser::ClearInfo;

/// Two areas of five sections; the user has come to the second save point of the first.
class AnimalRescueTest : public MapTest {
protected:
    AnimalRescueTest() {
        OpenContent(world);
        Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        // The answer is read from `known` at the time of each request, so a change made in the
        // middle of a test shows only after the next reload.
        server.Answer(QWorld::GetRescueAnimalUserInfo, [this](const auto&) { return known; });
        *known.add_areainfo() = Info("Area_1", 2, 0);
        *known.add_areainfo() = Info("Area_2", 1, 0);
        // Sections 1 to 4 of the first area get a save point. The fifth has none, as it is
        // reported by a tap on the goal.
        for (int step = 1; step < 5; ++step) PlaceSavePoint(step);
        WorldFlags::Set(isAnimalRescue, true);
    }
    void Enter() {
        Begin();
        WorldFlags::Set(isAnimalRescue, true);
        scene.Get<WorldController>()->Tell(&RoomFeature::OnMapLoaded);
        Come("me");
        world.Run(0.5);
        // Names() hands out the requests heard so far and forgets them. Calling it here drops
        // those made on the way in, so each test sees just what it causes itself.
        server.Names();
    }
    /// The user has one at its first level.
    Game::AnimalRescueManageConfirmPopup* OfferGiraffe(int coins) {
        // The coins and the animal have to be in `known` before Enter(), because the user info is
        // fetched on the way in.
        known.set_coin(coins);
        known.add_animals()->set_id("animal_giraffe");
        known.mutable_animals(0)->set_level(1);
        Enter();
        Game::AnimalRescueManageConfirmPopup::Show(
            MasterData::AnimalRescueAnimal::Get("animal_giraffe"));
        world.Run(0.5);
        return WorldBasePopup::FindActive<Game::AnimalRescueManageConfirmPopup>();
    }
    static std::string Section(int step) { return "Section_" + std::to_string(step); }
    static ClearInfo Info(const std::string& area, int step, int clears) {
        ClearInfo info;
        info.set_area(area);
        info.set_section(Section(step));
        info.set_clearcnt(clears);
        return info;
    }
    // Section 1 lies at z = 4, section 4 at z = 16. The colliders are 2 deep, so the first spans 3
    // to 5 and the second 7 to 9, and no two overlap.
    static engine::Vector3 PlaceOf(int step) { return {0, 0, 4.0F * float(step)}; }
    static void PlaceSavePoint(int step) {
        auto& object = PlaceText(R"({"name": "Save", "components": [
            {"type": "Collider", "size": [2, 4, 2]}, {"type": "WorldConditionalActiveArea"}]})");
        object.SetPosition(PlaceOf(step));
        // The area comes first and the section second; Active() relies on this order when it reads
        // entry 1.
        object.Get<WorldConditionalActiveArea>()->conditions = {"Area_1", Section(step)};
    }
    static std::string Active() {
        auto* point =
            WorldConditionalActiveAreaRegistry::GetActive([](const auto&) { return true; });
        return point ? point->At(1) : "";
    }
    // The balance is told both as a total and as a change: 110 in all, of which 10 are new. An
    // empty animal stands for a clear that frees none.
    void AnswerClear(const ClearInfo& info, const std::string& animal = "") {
        qwpb::ResClearAnimalRescue told;
        *told.mutable_areainfo() = info;
        told.mutable_cash()->set_cashid("rescue_coin");
        told.mutable_cash()->set_cash(110);
        told.mutable_cash()->set_changedcash(10);
        told.mutable_item()->mutable_changed()->set_item(animal);
        Reply(told);
    }

    MasterData::WithTables tables{{"AnimalRescueAnimal", "AnimalRescueAnimalManage",
                                   "AnimalRescueMap", "AnimalRescueMileageReward",
                                   "AnimalRescuePlayReward", "WorldLocalization"}};
    qwpb::ResGetAnimalRescueUserInfo known;
    Vehicles& vehicles = scene.Add<Vehicles>();
    AnimalRescue& rescue = scene.Add<AnimalRescue>();
};

TEST_F(AnimalRescueTest, TheBoardTellsHowItGoesAndMarksTheUser) {
    QuveloScreen::SetOrientation(engine::Orientation::LandscapeLeft);
    auto english = engine::Resources::Load<Localization::LocalizationSet>("texts/English");
    Localization::Initialize(SystemLanguage::English, {&english, 1});
    server.Answer(QWorld::GetRescueAnimalWorldRank, [](const auto&) {
        qwpb::ResGetAnimalRescueWorldRanking told;
        for (const char* name : {"ann", "me", "bob"}) {
            auto& rank = *told.add_worldrank();
            rank.set_id(name);
            rank.set_name(name);
            // The row is already added when the size is read, so ann gets 9 - 1 = 8, me 7 and bob
            // 6. That puts the user in the middle, with a neighbour on either side of the marked
            // row.
            rank.set_score(9 - told.worldrank_size());
        }
        return told;
    });
    scene.Add<RankingBoards>();
    auto& place = world.Create("BOARD_WORLD");
    place.tag = "RankingBoard";
    auto& eye = world.Create("Eye");
    eye.SetPosition({0.9F, 0, -3.4F});
    eye.Add<engine::Camera>().background = {0.55F, 0.73F, 0.91F, 1};
    world.Create("Sun").Add<engine::Light>();
    Enter();
    world.Run(1);
    world.Settle();
    engine::ExpectPicture(world.Picture(), "module/app/world/activity/rescue/pictures/Board.png");
}

TEST_F(AnimalRescueTest, TheCoursesHaveASkyOfTheirOwnThatEndsWithTheRoom) {
    auto& eye = world.Create("Eye");
    auto& camera = eye.Add<engine::Camera>();
    eye.Add<ThirdPersonCamera>();
    camera.far = 1000;
    Enter();
    float far = camera.far;
    // 300 is what the best grade of device gets from CourseSky::CAMERA_FAR(); lower grades get
    // less, so the bound holds whatever device the test runs as.
    EXPECT_LE(far, 300);
    auto* sky = engine::Scenes::First<CourseSky>();
    ASSERT_TRUE(sky);
    EXPECT_EQ(sky->Object().Position(), eye.Position());
    // The room tells of itself again after an outage.
    scene.Get<WorldController>()->Tell(&RoomFeature::OnMapLoaded);
    EXPECT_EQ(camera.far, far);
    rescue.Term();
    world.Run(0.1);
    // The camera must get back its own 1000. Had the second OnMapLoaded made the sky store the
    // range once more, it would have kept the shortened one and restored that instead.
    EXPECT_EQ(camera.far, 1000);
}

TEST_F(AnimalRescueTest, AnAnimalKeepsItsNewLevelWhenItsRiderWatchesForAWhile) {
    Enter();
    RiddenAnimal::Ride("me", "animal_giraffe", 1);
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_LevelUpAnimalRescueAnimal);
    event.set_sender("me");
    event.mutable_levelupequipanimal()->set_animalid("animal_giraffe");
    event.mutable_levelupequipanimal()->set_level(2);
    Push(event);
    // The ride began at level 1, so a 2 here can only come from the event.
    EXPECT_EQ(WorldPlayerRegistry::Local()->member.animalRescueLevel, 2);
}

TEST_F(AnimalRescueTest, WhoWatchesHasNoAnimalUntilHePlays) {
    known.mutable_equipanimal()->set_animalid("animal_turtle");
    known.mutable_equipanimal()->set_level(1);
    Enter();
    auto change = [this](qwcommonpb::RoomPlayType_Enum type) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_ChangePlayType);
        event.set_sender("me");
        event.mutable_changeplaytype()->set_accountid("me");
        event.mutable_changeplaytype()->set_playtype(type);
        Push(event);
    };
    change(qwcommonpb::RoomPlayType_Enum_Spectator);
    // The server still names the turtle as equipped. A reload must not seat a spectator on it.
    rescue.Reload();
    world.Run(0.5);
    EXPECT_EQ(RiddenAnimal::Of("me"), "");
    change(qwcommonpb::RoomPlayType_Enum_Player);
    // No reload comes in between: the change back to player is enough to bring the turtle back.
    EXPECT_EQ(RiddenAnimal::Of("me"), "animal_turtle");
}

TEST_F(AnimalRescueTest, OnlySavePointsAheadCount) {
    Enter();
    EXPECT_EQ(Active(), "Section_2");
    // The user already stands at section 2, so touching points 1 and 2 is no progress and must
    // send nothing.
    Walk("me", PlaceOf(1));
    Walk("me", PlaceOf(2));
    EXPECT_EQ(server.Names(), Lines());
    Walk("me", PlaceOf(4));
    EXPECT_EQ(server.Names(), Lines{"ClearRescueAnimal"});
    // The point moves on with the server's answer, not with the request, so it is still the old
    // one here.
    EXPECT_EQ(Active(), "Section_2");
    AnswerClear(Info("Area_1", 4, 0));
    EXPECT_EQ(Active(), "Section_4");
    EXPECT_EQ(AnimalRescueUser::Coins(), 110);
}

TEST_F(AnimalRescueTest, AnAreaOpensAfterTheOneBeforeAndByATapOnItsLock) {
    Enter();
    // The area before Area_1 would be Area_0, which has no record, and "Area_X" has no number to
    // count back from. Without a record for the area before, nothing is locked.
    EXPECT_FALSE(rescue.user.IsLockedArea("Area_1"));
    EXPECT_FALSE(rescue.user.IsLockedArea("Area_X"));
    EXPECT_TRUE(rescue.user.IsLockedArea("Area_2"));
    // Area_1 has no clears yet, so the tap is refused and the lock stays.
    EXPECT_FALSE(rescue.OnClickAnimalRescueLockArea("Area_2"));
    rescue.user.AddClearInfo(Info("Area_1", 1, 1));
    // A clear of Area_1 alone doesn't open Area_2, since the user is at its first section and
    // hasn't tapped the lock. The tap then stores the opening, and a second tap finds nothing left
    // to unlock.
    EXPECT_TRUE(rescue.user.IsLockedArea("Area_2"));
    EXPECT_TRUE(rescue.OnClickAnimalRescueLockArea("Area_2"));
    EXPECT_FALSE(rescue.user.IsLockedArea("Area_2"));
    EXPECT_FALSE(rescue.OnClickAnimalRescueLockArea("Area_2"));
}

TEST_F(AnimalRescueTest, TheGoalBringsTheAnimalThenTheCoins) {
    Enter();
    rescue.OnClickAnimalRescueGoal("Area_1");
    // A second tap while the first request is still unanswered must not send another.
    rescue.OnClickAnimalRescueGoal("Area_1");
    EXPECT_EQ(server.Names(), Lines{"ClearRescueAnimal"});
    // The goal reports the last section of the area, though the user's record is still at section
    // 2.
    EXPECT_EQ(server.Last(QWorld::ClearRescueAnimal).section(), "Section_5");
    AnswerClear(Info("Area_1", 1, 1), "animal_giraffe");
    auto popup = [] { return WorldBasePopup::FindActive<Game::AnimalRescueRewardPopup>(); };
    // One popup shows both parts in turn: the rescued animal first, the coins after OnConfirm().
    // Another OnConfirm() closes it.
    for (auto section :
         {&Game::AnimalRescueRewardPopup::goRescue, &Game::AnimalRescueRewardPopup::goClear}) {
        world.Run(0.5);
        ASSERT_TRUE(popup());
        EXPECT_TRUE((popup()->*section)->Active());
        popup()->OnConfirm();
    }
    world.Run(0.5);
    EXPECT_FALSE(popup());
    // The answer names the animal but no level, so a newly rescued one has to start at 1.
    EXPECT_EQ(rescue.user.GetAnimalInfo("animal_giraffe")->level(), 1);
    // Area_1 now has one clear, and its record lists no reward step as taken.
    EXPECT_TRUE(rescue.user.HasAchievementReward());
}

TEST_F(AnimalRescueTest, OpenRewardsFollowWhatIsHeardLater) {
    Enter();
    Game::AnimalRescueAchievementPopup::Show();
    world.Run(0.5);
    auto* popup = WorldBasePopup::FindActive<Game::AnimalRescueAchievementPopup>();
    ASSERT_TRUE(popup);
    EXPECT_EQ(popup->coinText->text, "0");
    *known.mutable_areainfo(0) = Info("Area_1", 1, 1);
    rescue.Reload();
    world.Run(0.5);
    EXPECT_EQ(popup->coinText->text, "1");
    // The same cell is looked at before and after the next reload, so the popup has to update its
    // cells in place rather than build new ones.
    auto* first = popup->parentCells->GetBelow<WorldEventQuestRewardCellView>();
    ASSERT_TRUE(first);
    EXPECT_FALSE(first->getMarkObject->Active());
    // Its reward was given, but the answer got lost.
    known.mutable_areainfo(0)->add_mileagestep(1);
    rescue.Reload();
    world.Run(0.5);
    EXPECT_TRUE(first->getMarkObject->Active());
}

TEST_F(AnimalRescueTest, WhatALostAnswerHasBroughtIsThereAllTheSame) {
    Enter();
    rescue.OnClickAnimalRescueGoal("Area_1");
    Lose();
    // The request is sent again after the loss, so the server may get to see the same clear twice.
    EXPECT_EQ(server.Names(), (Lines{"ClearRescueAnimal", "ClearRescueAnimal"}));
    // The server has counted the first one.
    known.set_coin(100);
    *known.mutable_areainfo(0) = Info("Area_1", 1, 1);
    known.add_animals()->set_id("animal_giraffe");
    qwpb::ResClearAnimalRescue told;
    *told.mutable_areainfo() = known.areainfo(0);
    // This answer carries the clear count but neither coins nor an animal. The 100 coins and the
    // giraffe checked below can therefore only come from user info fetched anew.
    Reply(told);
    world.Run(0.5);
    EXPECT_EQ(AnimalRescueUser::Coins(), 100);
    EXPECT_TRUE(rescue.user.GetAnimalInfo("animal_giraffe"));
    auto* popup = WorldBasePopup::FindActive<Game::AnimalRescueRewardPopup>();
    ASSERT_TRUE(popup);
    // The giraffe is still presented as rescued, although the answer didn't name it.
    EXPECT_TRUE(popup->goRescue->Active());
}

TEST_F(AnimalRescueTest, WhoPassesASavePointWithoutALineHasItWhenThereIsOne) {
    Enter();
    // The room's stream breaks before the walk, so the save point is reached while the user is out
    // of the room.
    server.Stream(QCommon::Enter).End({engine::RpcStatus::Unavailable, "", {}});
    world.Step();
    Walk("me", PlaceOf(4));
    Lose();
    EXPECT_EQ(server.Names(), Lines{"ClearRescueAnimal"});
    dispatcher->EnterRoom("", "room", qwcommonpb::RoomPlayType_Enum_Player, {.avatar = "{}"},
                          [](const engine::RpcStatus&) {});
    world.Run(0.5);
    Welcome();
    // The first report was taken out of the list above, so the one counted here was sent after the
    // return to the room. Other requests made on entering don't matter, hence a count instead of a
    // comparison of the whole list.
    EXPECT_EQ(std::ranges::count(server.Names(), "ClearRescueAnimal"), 1);
}

TEST_F(AnimalRescueTest, EverybodySeesWhoRidesWhatAndHowGoodItIs) {
    Enter();
    auto ride = [this](const std::string& user, const std::string& animal, int level) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_ChangeAnimalRescueEquip);
        event.set_sender(user);
        event.mutable_equipanimal()->mutable_equipanimal()->set_animalid(animal);
        event.mutable_equipanimal()->mutable_equipanimal()->set_level(level);
        Push(event);
    };
    Come("ann");
    ride("ann", "animal_giraffe", 1);
    ride("me", "animal_giraffe", 2);
    world.Run(0.5);
    EXPECT_EQ(RiddenAnimal::Of("ann"), "animal_giraffe");
    auto modifier = [](const std::string& user) {
        return WorldPlayerRegistry::Get<CharacterMovementBase>(user)->Modifier();
    };
    if (WorldPlayerRegistry::Get<CharacterMovementBase>("me")) {
        // The giraffe's jump bonus at level 2, the level the event gave.
        EXPECT_FLOAT_EQ(modifier("me").jump, 1.2F);
    }
    // An empty animal id means getting off.
    ride("ann", "", 0);
    ride("me", "animal_turtle", 1);
    EXPECT_EQ(RiddenAnimal::Of("ann"), "");
    EXPECT_EQ(RiddenAnimal::Of("me"), "animal_turtle");
    // Meanwhile the user's gestures rest.
    auto rests = [] { return UIBlockArea::Message(UIBlockSetting::UIType::Gesture).has_value(); };
    // Gestures are blocked while the user sits on an animal and free again once he is off.
    EXPECT_TRUE(rests());
    ride("me", "", 0);
    EXPECT_FALSE(rests());
}

TEST_F(AnimalRescueTest, ASeatFitsItsRiderWhoseAvatarComesLater) {
    UseContainer<QuveloLoadingContainer, AvatarMotions, AvatarBody>();
    Enter();
    PlayerInfo& ann = Come("ann");
    RiddenAnimal::Ride("ann", "animal_giraffe", 1);
    const auto& body = *ann.Get<AvatarBody>();
    // The ride starts before the avatar is there, when the body still has its default height.
    // Waiting until it is smaller shows that the real avatar has come; the step after it lets the
    // seat follow.
    ASSERT_TRUE(world.RunUntil([&] { return body.Height() < AvatarBody::DefaultHeight; }, 10));
    world.Step();
    auto* model = ann.Get<DrivenVehicle>()->controller();
    ASSERT_TRUE(model);
    // 1.12 for who is as tall as usual.
    EXPECT_NEAR(model->Seat().LocalPosition().y, 1, 0.04F);
}

TEST_F(AnimalRescueTest, WhoComesBackRidesTheAnimalHeLeftOn) {
    known.mutable_equipanimal()->set_animalid("animal_turtle");
    known.mutable_equipanimal()->set_level(1);
    Enter();
    // No event was pushed: the equipped animal in the user info is enough to seat the user.
    EXPECT_EQ(RiddenAnimal::Of("me"), "animal_turtle");
    Leave("me");
}

TEST_F(AnimalRescueTest, AnAnimalGetsBetterForCoins) {
    auto* popup = OfferGiraffe(150);
    ASSERT_TRUE(popup);
    popup->OnConfirm();
    EXPECT_TRUE(popup->levelUp->Active());
    // The first OnConfirm() only opened the level-up view; this one orders. The third comes while
    // the order is still unanswered and must not buy a second level.
    popup->OnConfirm();
    popup->OnConfirm();
    world.Run(0.1);
    EXPECT_EQ(server.Names(), Lines{"LevelUpRescueAnimal"});
    qwpb::ResLevelUpAnimalRescue told;
    told.set_animalid("animal_giraffe");
    told.set_level(2);
    // 150 coins less 100 for level 2. The 50 left are too few for the next level, so the
    // OnConfirm() below sends nothing.
    told.set_coin(50);
    Reply(told);
    // The next one costs 200.
    popup->OnConfirm();
    EXPECT_EQ(server.Names(), Lines());
    popup->OnCancel();
    world.Run(0.5);
    EXPECT_TRUE(popup->buttonToggle->Active());
    EXPECT_EQ(rescue.user.GetAnimalInfo("animal_giraffe")->level(), 2);
}

TEST_F(AnimalRescueTest, WhoLeavesTheMapBeforeTheAnswerIsToldAtTheNextVisit) {
    auto* popup = OfferGiraffe(150);
    popup->OnConfirm();
    // The order is named by the level it starts from, so user info is enough to tell whether it
    // was carried out.
    const std::string order = "animal_giraffe above 1";
    // Both ways a lost order can end: the server still has level 1, so nothing was bought, or it
    // has level 2, so it was. Either one must settle the order.
    for (int level : {1, 2}) {
        popup->OnConfirm();
        world.Run(0.1);
        WorldFlags::Set(isAnimalRescue, false);
        Lose();
        known.mutable_animals(0)->set_level(level);
        // Far longer than the 25 seconds that are enough on the rescue map, so the order stays
        // open because of the map and not for lack of time.
        world.Run(70);
        EXPECT_TRUE(Orders::MayBePaid(order)) << "no other map is asked";
        WorldFlags::Set(isAnimalRescue, true);
        EXPECT_TRUE(world.RunUntil([&] { return !Orders::MayBePaid(order); }, 25)) << level;
    }
}

TEST_F(AnimalRescueTest, AnAnswerBetweenTwoTapsSellsNoFurtherLevel) {
    engine::Ref popup = OfferGiraffe(1000);
    auto tap = [&] {
        // A real touch on the middle of the button is needed, because calling OnConfirm() directly
        // would pass by the button's own handling of taps.
        const auto& rect = *engine::UiRect::Find(*popup->buttonLevelup);
        world.Touch(
            engine::Vector2(popup->buttonLevelup->PointToWorld({rect.Local().Center(), 0})));
    };
    tap();
    world.Run(0.6);
    tap();
    world.Run(0.1);
    EXPECT_EQ(server.Names(), Lines{"LevelUpRescueAnimal"});
    qwpb::ResLevelUpAnimalRescue told;
    told.set_animalid("animal_giraffe");
    told.set_level(2);
    told.set_coin(900);
    Reply(told);
    // This tap follows the answer at once, as the second half of a double tap would. The 900 coins
    // would pay for another level, so it is the timing that has to hold it back.
    tap();
    EXPECT_EQ(server.Names(), Lines());
    world.Run(0.6);
    tap();
    world.Run(0.1);
    // After a pause the button sells again. A single entry also shows that the early tap didn't
    // send its request late.
    EXPECT_EQ(server.Names(), Lines{"LevelUpRescueAnimal"});
}

}  // namespace
}  // namespace QuveloWorld
