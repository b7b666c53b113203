/*
 * Puts the local player in front of six things of the playground and checks that the icon over
 * each one lies within the screen and is what a touch there meets. The test finds a thing by the
 * end of its path, moves the player to it, lets the world run, and hands the icon views that
 * belong to it to `FaultOf`. Faults are gathered as text over both ways of holding the phone and
 * compared once at the end, so one bad icon doesn't hide the rest.
 */
#include "engine/graphics/Camera.h"
#include "engine/testing/EveryPhone.h"
#include "engine/ui/Pointer.h"
#include "module/app/room-common/testing/Hanging.h"
#include "module/app/world/area/icon/ObjectIcons.h"
#include "module/app/world/testing/Visit.h"

namespace QuveloWorld {
namespace {

/// What is wrong with the icon over a thing; "" when a finger reaches it, whole.
std::string FaultOf(const WorldObjectIconView& view) {
    const engine::Camera* camera = engine::Camera::Main();
    engine::Rect local = engine::UiRect::Find(view.Object())->Local();
    auto pixel = [&](float x, float y) {
        return engine::Vector2(camera->ToScreen(view.Object().PointToWorld(
            {local.x + x * local.width, local.y + y * local.height, 0})));
    };
    engine::Rect screen = engine::Screen::SafeArea();
    // Opposite corners are enough, as a box that holds both also holds the upright rectangle
    // between them.
    for (engine::Vector2 corner : {pixel(0, 0), pixel(1, 1)})
        if (!screen.Contains(corner)) return "hangs outside of the screen";
    // Three points on the middle line, at 20, 50 and 80 percent of the width, so that something
    // lying over one end is noticed too.
    for (float share : {0.2F, 0.5F, 0.8F}) {
        auto hits = engine::Pointer::HitAll({pixel(share, 0.5F)});
        // The first hit decides: an icon further down the list counts as covered, and the path of
        // the first one goes into the fault.
        if (hits.empty() || hits[0]->Object().GetAbove<WorldObjectIconView>() != &view)
            return "is covered by " + (hits.empty() ? "nothing" : hits[0]->Object().Path());
    }
    return "";
}

TEST(Playground, WhoStandsBeforeAThingSeesItsIconAndCanTouchIt) {
    Visit visit;
    // The map has a button whose picture isn't to be had here.
    visit.world.Expect("Item/park_trophy");
    visit.TellOfRoom("playground");
    visit.Appear();
    ASSERT_TRUE(visit.Until([&] { return visit.IsInRoom(); }));
    visit.world.Run(1);
    std::string faults;
    int seen = 0;
    for (bool isUpright : {false, true}) {
        visit.Turn(isUpright);
        for (const char* thing : {"Gates/TowerGate", "Gates/Lift", "Bridge/Lever", "Duel/Table",
                                  "Fishing/Left", "Doors/SecretDoor"}) {
            auto areas = engine::Scenes::All<WorldObjectArea>();
            auto area = std::ranges::find_if(areas, [thing](const WorldObjectArea* each) {
                return each->Object().Path().ends_with(thing);
            });
            ASSERT_NE(area, areas.end()) << thing;
            engine::SceneObject* object = &(*area)->Object();
            engine::SceneObject& me = *WorldPlayerRegistry::Local()->object;
            me.SetPosition(object->Position() + engine::Vector3(0, 0.2F, 1.2F));
            visit.world.Run(0.7);
            for (auto* view : engine::Scenes::All<WorldObjectIconView>()) {
                if (view->over.Get() != object) continue;
                ++seen;
                std::string fault = FaultOf(*view) + VezeZurozu::Net::HangingFaults();
                engine::KeepLook(visit.world,
                                 "Icon of " + object->name + (isUpright ? ", upright" : ", lying"));
                if (!fault.empty())
                    faults += std::string(thing) + (isUpright ? ", upright, " : ", lying, ") +
                              fault + "\n";
            }
        }
    }
    EXPECT_EQ(faults, "");
    // Six things in two orientations make 12. A thing without an icon adds no fault above, so this
    // count is what notices it.
    EXPECT_EQ(seen, 12);
}

}  // namespace
}  // namespace QuveloWorld
