/*
 * Tests the shared parts from "world/parts" on a panel written here as JSON, and the answer of the
 * room's menu. `Open` reads the JSON, instantiates it in the menu layer and opens it; `WorldList`
 * then fills `TestPersonRow` cells with guests. World time has to run between an action and the
 * check of what it led to.
 */
#include <gtest/gtest.h>

#include "engine/base/Record.h"
#include "engine/ui/Button.h"
#include "module/app/world/lobby/WorldMenuPopup.h"
#include "module/app/world/screen/PopupWidgets.h"
#include "module/app/world/screen/WorldList.h"
#include "module/app/world/screen/WorldPopupUIController.h"
#include "module/app/world/testing/ScreenTest.h"

using Guest = std::pair<std::string, std::string>;

/// Somebody's name and a line below it.
class TestPersonRow : public Quvelo::UI::CollectionViewCellOf<Guest> {
public:
    // Set from the template's "person" entry, and used without a check, so a row template must
    // name one.
    engine::Ref<QuveloWorld::PersonView> person;
    void RefreshCellView() override { person->Show(Data().first, Data().second, ""); }
};
// Gives the test typed access to the list inside; everything else comes from the popup's base
// class.
class TestPanel : public QuveloWorld::WorldBasePopup {
public:
    engine::Ref<QuveloWorld::WorldList> list;
};
ENGINE_COMPONENT(TestPersonRow, "TestPersonRow", person)
ENGINE_COMPONENT(TestPanel, "TestPanel", list)

namespace QuveloWorld {
namespace {

// Lets `Template::Read` resolve the assets that the JSON names through the ordinary resources, so
// that the real parts are tested.
struct Content : engine::AssetSource {
    engine::Shared<engine::Asset> Find(std::string_view path, const std::type_info& type) override {
        return engine::Resources::Load(path, type);
    }
};

// The list finds its row by "../../Row", up from Panel/List to the root. That row is inactive, as
// it is a pattern and not a guest.
constexpr const char* panel = R"({
    "name": "TestPanel", "rect": {"fill": [0, 0, 0, 0]},
    "components": [
        {"type": "SafeAreaFitter"},
        {"type": "TestPanel", "list": "Panel/List", "dims": false, "isPanel": true}
    ],
    "children": [
        {"from": "world/parts/SidePanel", "name": "Panel", "set": {"Heading/Title#Label.text": "In this room"},
         "children": [
            {"from": "world/parts/Tabs", "children": [
                {"from": "world/parts/Tab", "set": {"Text#Label.text": "Players", "Toggle.group": "..#ToggleGroup", "Toggle.isOn": true}},
                {"from": "world/parts/Tab", "set": {"Text#Label.text": "Watching", "Toggle.group": "..#ToggleGroup"}}]},
            {"from": "world/parts/SwitchRow", "set": {"Text#Label.text": "Show me to others"}},
            {"from": "world/parts/List", "set": {"Quvelo.UI.CollectionView.cellSize": [0, 104], "WorldList.row": "../../Row"}}]},
        {"name": "Row", "active": false,
         "components": [{"type": "Picture", "color": "#FFFFFF00"}, {"type": "LineLayout", "spacing": 16, "align": [0, 0.5]},
                        {"type": "TestPersonRow", "person": "Person"}],
         "children": [{"from": "world/parts/Person"}, {"from": "world/parts/FollowButton"}]}]
})";

class PartsTest : public ScreenTest {
protected:
    // Gives back a reference into the menu layer, which owns the popup. A template that can't be
    // read is reported with its error text.
    TestPanel& Open() {
        Content content;
        auto made = engine::Template::Read(panel, content);
        EXPECT_TRUE(made) << made.Error().text;
        auto* menu = WorldPopupUIController::Instance()->GetLayer(WorldBasePopup::LAYER::MENU);
        auto* popup = engine::Instantiate(**made, menu).Get<TestPanel>();
        popup->Open();
        return *popup;
    }
};

TEST_F(PartsTest, APanelShowsPeople) {
    std::vector<Guest> guests{{"Mina", ""},
                              {"Ben with a name that is far too long for one row", "Captain"},
                              {"은지", "친구"}};
    // Twelve guests in all. The first three bring an empty line, a name too long for its row and
    // Korean letters.
    for (int i = 0; i < 9; ++i) guests.emplace_back("Guest " + std::to_string(i), "");
    TestPanel& popup = Open();
    popup.list->Show(guests);
    world.Run(0.5);
    ExpectLook("module/app/world/screen", "Panel");
    // One at a time.
    Open();
    world.Run(0.5);
    // The second `Open` replaces the first panel, since both lie in the menu layer with "isPanel"
    // set.
    EXPECT_EQ(WorldPopupUIController::Instance()->Open().size(), 1U);
}

TEST_F(PartsTest, TheRoomsMenuTellsTheWay) {
    auto* menu = WorldBasePopup::Create<WorldMenuPopup>(WorldBasePopup::LAYER::MENU);
    // Asked before the tap, so that `way` is there to receive the choice; it is taken after the
    // menu had time to close.
    auto way = menu->Ask();
    world.Run(0.5);
    ExpectLook("module/app/world/screen", "Exit");
    Tap(*menu->globalMove);
    world.Run(0.5);
    EXPECT_EQ(way.Take(), RoomChoice::AnotherRoom);
}

}  // namespace
}  // namespace QuveloWorld
