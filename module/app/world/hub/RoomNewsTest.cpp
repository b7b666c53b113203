/*
 * Tests the way of a gift notice from the catalogue to the message box and on to the server. Read
 * sets the notices, begins the room and returns the box that is shown; the test then presses one
 * of its buttons and looks at the calls that followed.
 */
#include "module/app/world/hub/RoomNews.h"

#include "engine/assets/Resources.h"
#include "module/QUVELO.API/catalogue/QuveloNotices.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/world/testing/Catalogue.h"
#include "module/app/world/testing/WorldTest.h"

namespace QuveloWorld {
namespace {

class RoomNewsTest : public WorldTest {
protected:
    RoomNewsTest() {
        OpenContent(world);
        engine::Instantiate(*engine::Resources::Load<engine::Template>("world/screen"));
        scene.Add<RoomNews>();
    }
    /// What somebody reads who comes in.
    MessageBox* Read(const std::string& notices) {
        // The notices are set before the room begins, because they are picked once the map is
        // loaded.
        QuveloNotices::SetNotices(R"({"World": [)" + notices + "]}");
        Begin();
        world.Run(0.5);
        // Null if no box came, so the tests assert it before they press anything.
        return engine::Scenes::First<MessageBox>();
    }
    bool WasAsked(const std::string& call) { return std::ranges::count(server.Names(), call) > 0; }
};

constexpr const char* gift = R"({"id": "1", "name": "item_gift_WorldMessages", "title": "For you",
    "description": "A balloon", "okButton": "Thanks", "cancelButton": "No",
    "okButtonURL": "https://gifts.test/a?b=1&WebFrame=true&c=2"})";

TEST_F(RoomNewsTest, AGiftIsClaimedByWhoSaysYesToIt) {
    auto* box = Read(gift);
    ASSERT_TRUE(box);
    box->OnOk();
    world.Run(0.5);
    EXPECT_TRUE(WasAsked("EventReward"));
    EXPECT_EQ(server.Last(QWorld::EventReward).eventcode(), "item_gift_WorldMessages");
    // The address is cut where WebFrame begins: "?b=1&WebFrame=true&c=2" is opened as "?b=1", and
    // the flag goes along as the second argument, true.
    EXPECT_EQ(std::ranges::count(world.shell.Calls(),
                                 "service.NativeProxyService.onOpenWithUrl("
                                 "\"https://gifts.test/a?b=1\",true)"),
              1);
}

TEST_F(RoomNewsTest, ARefusedGiftStaysWhereItIs) {
    auto* box = Read(gift);
    ASSERT_TRUE(box);
    box->OnCancel();
    world.Run(0.5);
    EXPECT_FALSE(WasAsked("EventReward"));
}

}  // namespace
}  // namespace QuveloWorld
