/*
 * Checks the gesture lists by themselves against small catalogues, and then the popup in a scene
 * whose slot editor is a fake. The list tests cover what is left out, the order, and the limit on
 * favourites while contents go and come back. The popup test taps the same tile with the editor on
 * and its star with the editor off, since the editor's state decides what a tile's tap does.
 */
#include "engine/scene/Waits.h"
#include "module/QUVELO.API/catalogue/QuveloInventory.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/world/gesture/GestureLists.h"
#include "module/app/world/gesture/Gestures.h"
#include "module/app/world/gesture/WorldGesturesPopup.h"
#include "module/app/world/hub/WorldController.h"
#include "module/app/world/item/Shortcut.h"
#include "module/app/world/testing/Catalogue.h"
#include "module/app/world/testing/ScreenTest.h"

namespace QuveloWorld {
namespace {

using Lines = std::vector<std::string>;

class GestureListsTest : public testing::Test {
protected:
    // Can be called again within a test: lists stays the same object and reads its stored
    // favourites anew.
    void Load(const std::string& contents) {
        ShowCatalogue(world, R"({"contents":[)" + contents + "]}");
        auto loaded = engine::Dispatcher::Start(lists.Load());
        ASSERT_TRUE(world.RunUntil([&] { return loaded.Done(); }));
    }
    Lines Ids(bool isSelfie = false, VIEW_OPTION option = VIEW_OPTION::ALL) const {
        Lines ids;
        for (const auto& entry : lists.Get(isSelfie, option)) ids.push_back(entry.content.id);
        return ids;
    }

    engine::TestWorld world;
    GestureLists lists;
};

TEST_F(GestureListsTest, HaveWhatTheUserMayPlayInTheirOrder) {
    // The inventory is a pair of functions here, one answering for a single id and one listing the
    // ids. Both know only "mine", so "dear" with the same price stays out.
    QuveloInventory::Now() = {[](std::string_view asked) {
                                  return asked == "mine" ? std::optional<int64_t>(0) : std::nullopt;
                              },
                              [] { return Lines{"mine"}; }};
    Load(R"({"id":"b","title":"b","path":"x","keywords":["worldgesture","gesture_dancing"]},
            {"id":"a","title":"a","path":"x","keywords":["worldgesture"]},
            {"id":"new","title":"z","path":"x","startDate":5,"keywords":["worldgesture"]},
            {"id":"over","path":"x","endDate":5,"keywords":["worldgesture"]},
            {"id":"locked","path":"x","isLock":true,"keywords":["worldgesture"]},
            {"id":"dear","path":"x","price":5,"keywords":["worldgesture"]},
            {"id":"mine","path":"x","price":5,"keywords":["worldpose"]},
            {"id":"promoted","path":"x","isPromotion":true,"keywords":["worldpose"]},
            {"id":"selfie","path":"x","keywords":["worldselfie"]})");
    // "over" has expired, "locked" is locked and "dear" isn't owned. Of the rest "promoted" leads,
    // "new" follows for its start date of 5, "mine" for its price of 5, and "a" and "b" go by
    // title.
    EXPECT_EQ(Ids(), (Lines{"promoted", "new", "mine", "a", "b"}));
    EXPECT_EQ(Ids(true), Lines{"selfie"});
    EXPECT_EQ(Ids(false, VIEW_OPTION::DANCING), Lines{"b"});
    // POSE_ALL looks for the keyword of the pose search itself, so poses without a finer keyword
    // pass too.
    EXPECT_EQ(Ids(false, VIEW_OPTION::POSE_ALL), (Lines{"promoted", "mine"}));

    lists.SetFavorite("a", true);
    lists.SetFavorite("b", true);
    // "b" was added last and has rank 2, "a" has rank 1. Promotion still beats both, and "new" and
    // "mine" keep their order behind them.
    EXPECT_EQ(Ids(), (Lines{"promoted", "b", "a", "new", "mine"}));
}

TEST_F(GestureListsTest, FavouritesThatAreNotToBeHadAreKept) {
    std::string all;
    // Twelve contents, two more than the limit.
    for (char id = 'a'; id <= 'l'; ++id) {
        all += std::string(all.empty() ? "" : ",") + R"({"id":")" + id +
               R"(","path":"x","keywords":["worldgesture"]})";
    }
    Load(all);
    for (char id = 'a'; id <= 'j'; ++id) EXPECT_TRUE(lists.SetFavorite({id}, true));
    // The ten from "a" to "j" are all loaded and fill the limit.
    EXPECT_FALSE(lists.SetFavorite("k", true));
    // The catalogue has only these today: there is room for others beside them.
    Load(R"({"id":"a","path":"x","keywords":["worldgesture"]},
            {"id":"k","path":"x","keywords":["worldgesture"]})");
    // Only "a" is both loaded and a favourite now, so one of ten places is taken, though ten ids
    // are stored.
    EXPECT_TRUE(lists.SetFavorite("k", true));
    EXPECT_EQ(Ids(), (Lines{"k", "a"}));
    Load(all);
    // Eleven ids are stored, "a" to "j" and then "k". The latest comes first: "k" at 0, "j" at 1,
    // and so on down to "b" at 9.
    EXPECT_EQ(Ids().at(9), "b");
}

/// While slots are filled.
class FakeSlots : public WorldFeature, public IShortcutEditor {
public:
    // On from the start, so that the first tap fills a slot.
    bool isEditing = true;
    Lines taken;

    bool IsEditing() const override { return isEditing; }
    void Take(const Shortcut& shortcut) override { taken.push_back(shortcut.Text()); }
    void Open(int /*slot*/) override { isEditing = true; }
};

TEST_F(ScreenTest, GesturesArePlayedOrPutIntoSlots) {
    ShowCatalogue(world, R"({"contents":[
        {"id":"ANI_1","title":"A wave with a very long name","path":"x","keywords":["worldgesture"]},
        {"id":"ANI_2","title":"인사","path":"x","isPromotion":true,"badge":"new","keywords":["worldgesture"]},
        {"id":"QW_POSE_1","title":"Victory","path":"x","keywords":["worldpose"]}]})");
    auto& scene = world.Create("World");
    auto& slots = scene.Add<FakeSlots>();
    scene.Add<Gestures>();
    scene.Add<WorldController>();
    world.Step();
    WorldGesturesPopup::Toggle();
    world.Run(0.5);
    auto* popup = WorldBasePopup::FindActive<WorldGesturesPopup>();
    ASSERT_EQ(popup->list->Count(), 3);
    auto& view = *popup->list->Object().Get<Quvelo::UI::CollectionView>();
    // The third cell is the pose: "ANI_2" is promoted, and of the other two "A wave" comes before
    // "Victory" by title.
    Tap(view.ActiveCells().at(2)->Object());
    // A slot's text is the kind and the id with a bar between them.
    EXPECT_EQ(slots.taken, Lines{"pose|QW_POSE_1"});
    slots.isEditing = false;
    // The second tap takes back the first, which leaves the stored poses empty again. The cell is
    // looked up anew for each tap.
    for (int i = 0; i < 2; ++i) Tap(*view.ActiveCells().at(2)->Object().Get<TileView>()->star);
    EXPECT_EQ(VezeZurozu::Net::Utils::GetFavoriteData("FAVORITE_POSE_KEY"), Lines());
    ExpectLook("module/app/world/gesture", "Gestures");
}

}  // namespace
}  // namespace QuveloWorld
