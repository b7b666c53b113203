/*
 * Tests the icons over tappable things as a user meets them: a finger touches the screen where the
 * icon should hang, and the thing counts how often it was tapped. The fixture builds a camera, a
 * thing with a round zone and a user inside it, then lets the world run until the icon is up. The
 * tests then change flags, seats or places and tap again.
 */
#include "engine/graphics/Camera.h"
#include "engine/scene/Scenes.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/area/icon/ObjectIcons.h"
#include "module/app/world/movement/CharacterSeat.h"
#include "module/app/world/testing/MapTest.h"

namespace QuveloWorld {
namespace {

class Bell : public WorldObjectArea {
public:
    void OnClick() override { ++rung; }
    int rung = 0;

protected:
    bool TakesPassengers() const override { return true; }
};

class IconTest : public MapTest {
protected:
    IconTest() {
        auto& eye = world.Create("Eye");
        eye.tag = "MainCamera";
        eye.SetPosition({0, 1, -6});
        camera = &eye.Add<engine::Camera>();
        auto& object = world.Create("Bell");
        object.Add<engine::Collider>([](engine::Collider& zone) {
            zone.kind = engine::Collider::Kind::Sphere;
            zone.radius = 2;
        });
        bell = &object.Add<Bell>([](Bell& added) { added.iconOffset = {0, 1, 0}; });
        scene.Add<ObjectIcons>();
        Begin();
        // One metre from the middle, so inside the zone's radius of 2. The 9 metres in the first
        // test are outside it.
        Come("me", {1, 0, 0});
        world.Run(0.2);
    }
    /// A finger in the middle of where the icon hangs; how often it rang.
    int TapBell() {
        // The world point is turned into a screen point, so the tap follows the camera. A count
        // other than 0 means that the icon was there and passed the tap on.
        world.Touch(engine::Vector2(camera->ToScreen({0, 1.1F, 0})));
        world.Run(0.1);
        // Sets the count back, so the next call reports its own taps alone.
        return std::exchange(bell->rung, 0);
    }
    engine::Camera* camera = nullptr;
    Bell* bell = nullptr;
};

TEST_F(IconTest, AFingerOnTheIconTapsTheThing) {
    EXPECT_EQ(TapBell(), 1);
    WorldFlags::Set(isGameMode, true);
    EXPECT_EQ(TapBell(), 0);
    WorldFlags::Set(isGameMode, false);
    bell->SetIconEnabled(false);
    EXPECT_EQ(TapBell(), 0);
    bell->SetIconEnabled(true);
    // Disabling took the view away, so a new one has to come up before the finger does.
    world.Run(0.1);
    EXPECT_EQ(TapBell(), 1);
    Walk("me", {9, 0, 0});
    EXPECT_EQ(TapBell(), 0);
}

TEST_F(IconTest, NobodySeesIconsWhoDrivesUnlessItIsAsAPassenger) {
    WorldFlags::Set(isVehicle, true);
    world.Run(0.1);
    EXPECT_EQ(TapBell(), 0);
    WorldFlags::Set(isVehicle, false);
    world.Run(0.1);
    EXPECT_EQ(TapBell(), 1);
    DestroyNow(bell->Object());
    world.Run(0.1);
    // The icon goes with its thing, and no view is left behind in the scene.
    EXPECT_EQ(engine::Scenes::All<WorldObjectIconView>().size(), 0U);
}

TEST_F(IconTest, WhoSitsSeesNoneUnlessItIsBesideADriver) {
    world.Create("Seat").Add<CharacterSeat>([](CharacterSeat& added) { added.user = "me"; });
    world.Run(0.1);
    EXPECT_EQ(TapBell(), 0);
    Come("ann", {-1, 0, 1});
    world.Run(0.2);
    // The user still has the seat. Following a driver is what brings the icons back.
    WorldObjectArea::FollowDriver("ann");
    world.Run(0.1);
    EXPECT_EQ(TapBell(), 1);
}

}  // namespace
}  // namespace QuveloWorld
