#include "engine/scene/Scenes.h"
#include "engine/ui/Mask.h"
#include "module/app/room-common/RoomUserList.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/hub/WorldController.h"
#include "module/app/world/hud/HudRows.h"
#include "module/app/world/hud/WorldHud.h"
#include "module/app/world/hud/WorldSettingPopup.h"
#include "module/app/world/room/IWorldRoom.h"
#include "module/app/world/screen/WorldButtonBind.h"
#include "module/app/world/testing/ScreenTest.h"

namespace QuveloWorld {
namespace {

TEST(HudRows, TellWhereAnElementStands) {
    using enum HudCorner;
    struct Case {
        const char* element;
        bool isUpright;
        WorldFlagSet now;
        HudCorner corner;
    };
    const WorldFlagSet usual = isCameraOff | isObservationNone | isJumpEnabled;
    const Case cases[] = {
        {"Joystick", false, usual, BottomLeft},
        {"Joystick", true, usual, BottomLeft},
        {"Joystick", false, usual | isFishingMode, None},
        {"Jump", false, usual, BottomRight},
        {"Jump", true, usual, BottomRight},
        {"Observation", false, usual, None},
        {"Observation", false, isCameraOff | isObservationDrone, BottomCenter},
        {"Jump", false, usual | isVehicle, None},
        // The second row of it: some vehicles jump.
        {"Jump", false, usual | isVehicle | isVehicleJump, BottomRight},
        // The corner's own rule.
        {"Menu", false, usual, TopRight},
        {"Menu", false, usual | isSkiJumpMode, None},
        {"ChatLog", false, usual | isSkiJumpMode, CenterLeft},
        {"ChatLog", false, usual | isShooting, None},
        // Upright there is no room for it beside the title.
        {"Treasure", true, usual, BottomCenter},
        // Nobody would hear it.
        {"ChatInput", false, usual, BottomLeft},
        {"ChatInput", false, usual | isSingleMode, None},
        {"Unknown", false, usual, None},
    };
    for (const Case& row : cases) {
        EXPECT_EQ(FindHudCorner(row.element, row.isUpright, row.now), row.corner)
            << row.element << (row.isUpright ? " upright" : " wide");
    }
}

/// A room with a long name, into which not everybody may come.
class NamedRoom : public WorldFeature, public IWorldRoom, public RoomUserList {
public:
    NamedRoom() {
        room_.set_title("Sunset picnic at the beach 해변 소풍 with everybody");
        room_.set_type(qwcommonpb::Secret);
        room_.set_maxusercount(30);
    }
    int Count(PlayType) const override { return 12; }
    engine::SceneObject* Figure(const std::string&) const override { return nullptr; }
    const qwcommonpb::RoomInfo* roomInfo() const override { return &room_; }
    void ExitRoom(std::function<void()> /*next*/) override {}

private:
    qwcommonpb::RoomInfo room_;
};

/// Listens to all buttons.
class Busybody : public WorldFeature {
public:
    void Init() override {
        for (const HudRow& row : HudRows()) Listen(row.element);
        Listen("ObserveNext");
    }

private:
    void Listen(std::string_view button) {
        WorldButtonBind::Pressed(button).Add(*this, [] {});
    }
};

TEST_F(ScreenTest, WhoTapsAPanelsButtonTwiceHasMeantItOnce) {
    auto& inventory = world.Create("Inventory").Add<WorldButtonBind>();
    auto& gestures = world.Create("Gestures").Add<WorldButtonBind>();
    int toggled = 0;
    for (const char* button : {"Inventory", "Gestures"}) {
        WorldButtonBind::Pressed(button).Add(*screen, [&] { ++toggled; });
    }
    inventory.Press();
    inventory.Press();
    gestures.Press();
    EXPECT_EQ(toggled, 1);
    world.Run(0.6);
    inventory.Press();
    EXPECT_EQ(toggled, 2);
}

TEST_F(ScreenTest, ButtonsWithoutAFeatureAreNotThere) {
    auto& scene = world.Create("World");
    scene.Add<WorldHud>();
    scene.Add<WorldController>();
    WorldButtonBind::Pressed("Menu").Add(*screen, [] {});
    world.Step();
    const engine::SceneObject& corner = *screen->Child("Hud/TopRight");
    EXPECT_NE(corner.Child("Menu"), nullptr);
    EXPECT_EQ(corner.Child("Settings"), nullptr);
}

TEST_F(ScreenTest, NothingOfACornerPeepsOutBelowAPanel) {
    auto& scene = world.Create("World");
    scene.Add<Busybody>();
    scene.Add<WorldHud>();
    scene.Add<WorldController>();
    Turn(false);
    auto seen = [this](const std::string& corner) {
        return screen->Child("Hud/" + corner)->GetOrAdd<engine::Fade>().alpha > 0;
    };
    ASSERT_TRUE(seen("TopRight"));
    auto* panel = WorldBasePopup::Create<WorldSettingPopup>();
    panel->Open();
    world.Run(1);
    EXPECT_FALSE(seen("TopRight"));
    EXPECT_FALSE(seen("BottomRight"));
    EXPECT_TRUE(seen("BottomLeft"));
    Turn(true);
    world.Run(0.1);
    EXPECT_TRUE(seen("TopRight"));
    EXPECT_FALSE(seen("BottomLeft"));
    panel->Close();
    world.Run(1);
    EXPECT_TRUE(seen("BottomLeft"));
}

TEST_F(ScreenTest, TheHudLooksAsItShould) {
    auto& scene = world.Create("World");
    scene.Add<NamedRoom>();
    scene.Add<Busybody>();
    scene.Add<WorldHud>();
    scene.Add<WorldController>();
    world.Step();
    ExpectLook("module/app/world/hud", "Hud");
}

}  // namespace
}  // namespace QuveloWorld
