/*
 * Drives a simulated playground by touches, lets world time run, and checks what the user then has
 * or what the server was asked. The fixture builds a Walk with the map and scripted server
 * answers, then loads the catalogue and the owned items. Each test presses buttons or list cells
 * found by name or content, pushes server events where the room needs them, and reads the outcome
 * from the scene, the account or the server's recorded calls.
 */
#include "engine/graphics/Image.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/master-data/Quests.h"
#include "module/app/room-common/Misc.h"
#include "module/app/world/activity/shooting/WorldShootingCollectionPopup.h"
#include "module/app/world/activity/shooting/WorldShootingObjectArea.h"
#include "module/app/world/area/seat/WorldActionObjectArea.h"
#include "module/app/world/area/switch/WorldDoorObjectArea.h"
#include "module/app/world/avatar/AvatarHands.h"
#include "module/app/world/item/WorldInventoryPopup.h"
#include "module/app/world/movement/CharacterSeat.h"
#include "module/app/world/quest/WorldEventQuestRewardPopup.h"
#include "module/app/world/quest/WorldQuestManager.h"
#include "module/app/world/screen/TileView.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/shop/WorldShopPopup.h"
#include "module/app/world/testing/Walk.h"

namespace QuveloWorld {
namespace {

using engine::SceneObject;

// The cap's thumbnail is a full web address, which the last test answers with a picture of its
// own. The shirt and the glasses have relative paths, and the balloon has no thumbnail.
constexpr const char* catalogue = R"({"contents":[
    {"id":"item_balloon","title":"Balloon","price":30,"keywords":["worlditem"]},
    {"id":"TOP_00","title":"Shirt","thumbnail":"Item/shirt"},
    {"id":"GLS_00","title":"Glasses","thumbnail":"Item/glasses"},
    {"id":"HAT_01","title":"Cap","thumbnail":"https://pictures.test/cap.png","path":"x",
     "keywords":["pindlewick_clothes"]}]})";

/// In the playground: from a touch to what the user has then.
class Promises : public testing::Test {
protected:
    Promises() {
        // The member `walk` is built before this body runs, so the world is there to take the
        // catalogue.
        ShowCatalogue(walk.world, catalogue);
        QuveloAccountUser::Apply(R"({"hasItems":[{"id":"item_balloon","qty":2}]})");
        walk.visit.Turn(false);
    }
    static void Prepare(FakeGameServer& server) {
        // This answer holds one daily quest, "quest_stay", whose rows the quest test fills in, and
        // 15 event coins, which is more than the 10 shown on the reward that the event test picks.
        server.Answer(QWorld::GetQuest, [](const auto&) {
            qwpb::ResGetQuest day;
            day.set_timeexpire(Misc::ServerTime() + 3600);
            day.set_questgroupid("daily");
            day.add_quest()->set_questid("quest_stay");
            qwpb::EventCoin& coins = *day.add_eventcoin();
            coins.set_eventid("event_park");
            coins.set_coin(15);
            return day;
        });
    }
    void Press(const SceneObject& object) {
        walk.thumbs.Tap(Thumbs::MiddleOf(object));
        // What a tap starts needs world time, so the next check doesn't come before it.
        walk.world.Run(0.7);
    }
    static SceneObject* Button(const char* name) {
        auto all = engine::Scenes::All<WorldButtonBind>();
        // Compares the scene object's name and takes the first match. Null means that no such
        // button is there now, which the event test uses as its check.
        auto found = std::ranges::find(all, name, [](auto* each) { return each->Object().name; });
        return found == all.end() ? nullptr : &(*found)->Object();
    }
    void PressButton(const char* name) {
        SceneObject* button = Button(name);
        // A fatal failure ends only this helper. The calling test goes on with its next line.
        ASSERT_TRUE(button) << name;
        Press(*button);
    }
    /// The cell of a list that shows that.
    template <typename View>
    static SceneObject* Cell(const std::function<bool(const View&)>& shows) {
        // The view type must be named by the caller, because it can't be deduced from a lambda.
        for (View* cell : engine::Scenes::All<View>())
            if (shows(*cell)) return &cell->Object();
        return nullptr;
    }
    size_t Asked(const char* call) {
        auto names = walk.server.Names();
        return size_t(std::ranges::count(names, call));
    }

    Walk walk{"map/Playground",
              {"BackgroundEvent", "BackgroundLevel", "EventReward", "Item", "Shop", "QuestGroup",
               "ShootingItemEffect", "WorldLocalization"},
              Prepare};
};

// The first tap on the door comes with an empty hand and must send nothing. With the balloon taken
// from the inventory, and still held after a press on the same item in the shop, the second tap
// must send "opened".
TEST_F(Promises, WhatIsInTheHandStaysThereAfterTheShopAndOpensTheDoorThatAsksForIt) {
    Asked("");
    walk.TapThing("Doors/FestiveDoor");
    EXPECT_EQ(Asked("SetSharedObject"), 0U);

    PressButton("Inventory");
    auto* things = WorldBasePopup::FindActive<WorldInventoryPopup>();
    ASSERT_TRUE(things);
    Press(things->tabs[size_t(WorldInventoryPopup::TabType::Item)]->Object());
    auto* balloon = Cell<WorldInventoryCellView>(
        [](const auto& cell) { return cell.Data().key == "item_balloon"; });
    ASSERT_TRUE(balloon);
    Press(*balloon);
    walk.PutAway();
    auto* hands = WorldPlayerRegistry::Local<AvatarHands>();
    ASSERT_EQ(hands->AttachItem(), "item_balloon");

    PressButton("Shop");
    auto* shop = WorldBasePopup::FindActive<WorldShopPopup>();
    ASSERT_TRUE(shop);
    auto* sold = Cell<WorldShopPopupCellView>(
        [](const auto& cell) { return cell.Data().content.id == "item_balloon"; });
    ASSERT_TRUE(sold);
    Press(*sold);
    walk.PutAway();
    EXPECT_EQ(hands->AttachItem(), "item_balloon");

    walk.TapThing("Doors/FestiveDoor");
    EXPECT_EQ(walk.server.Last(QWorld::SetSharedObject).objectstate(), "opened");
}

TEST_F(Promises, AnEventsButtonIsThereWhileItsRewardIsToBeHad) {
    EXPECT_FALSE(Button("EventReward"));
    qwpb::DivisionEvent told;
    told.set_eventtype(qwpb::ET_RoomInfo);
    told.mutable_room()->set_id("park");
    told.mutable_room()->set_mapcode("map/Playground");
    // The reward can be had from 10 before the server's time until 60 after it. The later run of
    // 80 alone goes past that end, so the button must be gone by then.
    qwcommonpb::Event& event = *told.mutable_room()->add_eventlist();
    event.set_mapresid("map/Playground");
    event.set_rewardgetstart(Misc::ServerTime() - 10);
    event.set_rewardgetend(Misc::ServerTime() + 60);
    walk.visit.Push(told);
    walk.world.Run(0.5);
    PressButton("EventReward");
    auto* reward = Cell<WorldEventQuestRewardCellView>(
        [](const auto& cell) { return cell.coinText->text == "10"; });
    ASSERT_TRUE(reward);
    Press(*reward);
    EXPECT_EQ(QuveloAccountUser::GetItemQuantity("TOP_00"), 1);
    walk.PutAway();
    walk.world.Run(80);
    EXPECT_FALSE(Button("EventReward"));
}

/// To sit there for ten seconds, and then a picture.
TEST_F(Promises, QuestsOfSomethingThatLastsAndADeedCanBeDone) {
    auto quests = engine::Make<MasterData::Quest>();
    // The key is the quest id that the daily answer in `Prepare` names.
    quests->rows = {{.key = "quest_stay", .quest_count_type = "and", .count = 1}};
    quests->OnEnable();
    auto actions = engine::Make<MasterData::QuestAction>();
    actions->rows = {
        {.quest_id = "quest_stay", .quest_type = "actionobject"},
        {.quest_id = "quest_stay", .quest_type = "checkduration", .quest_parameter = "10"},
        {.quest_id = "quest_stay",
         .quest_type = "camera",
         .quest_type_detail = "people",
         .quest_parameter = "1"}};
    actions->OnEnable();
    VezeZurozu::Net::RoomController::Find<WorldQuestManager>()->LoadDaily();

    walk.TapThing("Benches/Left");
    // Sitting down takes the server's word: the event sends back the object id of the client's own
    // last request, with the user as its sender.
    qwpb::DivisionEvent told;
    told.set_eventtype(qwpb::ET_SetActionObject);
    told.set_sender("me");
    told.set_actionobjectid(walk.server.Last(QWorld::ActionObject).objectid());
    walk.visit.Push(told);
    ASSERT_TRUE(CharacterSeat::Of("me"));
    // Gives the count of quest reports seen once the picture is taken and the camera put away.
    auto takePicture = [this] {
        PressButton("Camera");
        Press(*engine::Scenes::Find("Shutter"));
        walk.PutAway();
        return Asked("SetQuest");
    };
    // Two presses of 0.7 are far less than the ten seconds of sitting, so this picture reports
    // nothing. After 12 more, a new picture must report once.
    EXPECT_EQ(takePicture(), 0U);
    walk.world.Run(12);
    EXPECT_EQ(takePicture(), 1U);
}

TEST_F(Promises, CostumesOfTheRangeShowPicturesFromTheWeb) {
    std::vector<uint8_t> file = engine::EncodePng(engine::Image(8, 8));
    walk.world.http.Answer("https://pictures.test/cap.png", std::string(file.begin(), file.end()));
    // The button is there for who is at the range.
    auto* booth = engine::Scenes::First<WorldShootingObjectArea>();
    // Half a unit in front of the booth and slightly above its position.
    Thumbs::User().Teleport(booth->Object().Position() + engine::Vector3(0, 0.1F, -0.5F), {});
    walk.world.Run(0.5);
    PressButton("ShootingCollection");
    auto* cap = Cell<WorldShootingCollectionCellView>([](const auto&) { return true; });
    ASSERT_TRUE(cap);
    auto& picture = *cap->Get<TileView>()->picture;
    // The texture is null until the download is done, so it is tested first. A width of 8 shows
    // that it is the picture encoded above.
    EXPECT_TRUE(walk.visit.Until([&] { return picture.texture && picture.texture->Width() == 8; }));
}

}  // namespace
}  // namespace QuveloWorld
