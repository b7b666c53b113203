/*
 * Leads the user through the playground by simulated thumbs and checks that things can be reached,
 * used and left again. Paths works out where feet can get; the thumbs then have to walk it in the
 * running world, so a way that exists only on paper fails. Each test runs twice, with the screen
 * turned either way, and on a fixture of its own.
 */
#include "engine/audio/SoundSource.h"
#include "engine/device/Keyboard.h"
#include "engine/device/Screen.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Model.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/world/activity/Activity.h"
#include "module/app/world/area/motion/SyncAnimations.h"
#include "module/app/world/area/travel/WorldPortalObjectArea.h"
#include "module/app/world/testing/Paths.h"
#include "module/app/world/testing/Walk.h"

namespace QuveloWorld {
namespace {

/// The user in the playground, led by thumbs on a short phone: icons have the least room there.
class PlaygroundWalk : public testing::TestWithParam<bool> {
protected:
    PlaygroundWalk() {
        // The world is already there, since walk is built before this body runs.
        engine::Screen::SetSize(750, 1334);
        walk.visit.Turn(GetParam());
    }

    /// What the user may see, hear or be asked after a tap.
    std::string Noticed() const {
        // One string of everything that could change, made only to be compared with another. A
        // difference in any part counts, so a tap needn't say what it is going to do.
        std::string all;
        auto add = [&all](auto number) { all += std::to_string(number) + " "; };
        add(walk.server.calls.size());
        add(int(engine::Keyboard::Now()));
        add(std::ranges::count_if(engine::Scenes::All<engine::SoundSource>(),
                                  &engine::SoundSource::Playing));
        add(std::ranges::count_if(engine::Scenes::All<engine::ClipPlayer>(),
                                  &engine::ClipPlayer::Playing));
        for (const auto* label : engine::Scenes::All<engine::Label>()) all += label->text;
        add(engine::Scenes::All<engine::Model>().size());
        add(engine::Scenes::All<engine::Light>().size());
        add(engine::Scenes::All<WorldBasePopup>().size());
        all += Thumbs::User().Object().Get<VezeZurozu::Net::AvatarMotions>()->PlayingGesture();
        // Shaken, or somewhere else.
        add(std::lround(ThirdPersonCamera::instance()->Object().Angles().x * 10));
        // Rounded to whole units, so that a slight sway doesn't pass for an effect.
        add(std::lround(Thumbs::Here().y));
        return all;
    }
    /// From the lawn to it, on foot.
    void GoTo(WorldObjectArea& area, const Paths& paths, size_t steps) {
        // The way begins at the area and leads outward. Of 30 points with 9 steps, the nine
        // nearest are kept and turned round, so the user starts at the ninth and walks to the
        // first.
        auto way = paths.Into(*area.Object().Get<engine::Collider>());
        ASSERT_FALSE(way.empty());
        if (way.size() > steps) way.resize(steps);
        std::ranges::reverse(way);
        Thumbs::User().Teleport(way.front(), {});
        walk.world.Run(0.1);
        EXPECT_TRUE(thumbs.Walk(way)) << "stuck at " << Thumbs::Here().x << " " << Thumbs::Here().z;
        // Some go round.
        EXPECT_TRUE(thumbs.Catch(area));
    }
    /// Its icon, and what comes of that.
    void Tap(const WorldObjectArea& area) {
        auto icon = thumbs.FindIcon(area);
        // What goes round has gone on.
        if (!icon && thumbs.Catch(area)) icon = thumbs.FindIcon(area);
        ASSERT_TRUE(icon) << "no finger gets its icon: " << thumbs.hindrance;
        // Taken only once the icon is found, or what happens during the search would count as the
        // effect of the tap.
        std::string before = Noticed();
        thumbs.Tap(*icon);
        EXPECT_TRUE(walk.world.RunUntil([&] { return Noticed() != before; }, 1));
    }

    // Has to stay above thumbs, which refers into it.
    Walk walk{"playground"};
    Thumbs& thumbs = walk.thumbs;
};

TEST_P(PlaygroundWalk, EachThingIsReachedWithoutAJumpAndDoesSomething) {
    Paths paths(Thumbs::Here());
    // References instead of pointers, because a tap may remove areas that are still to come; the
    // loop checks each one before it is used.
    std::vector<engine::Ref<WorldObjectArea>> areas;
    for (WorldObjectArea* area : engine::Scenes::All<WorldObjectArea>()) areas.emplace_back(*area);
    int reached = 0;
    for (const auto& area : areas) {
        bool isThere = area && area->showIcon && area->Active() && area->IsFree() &&
                       area->Object().Get<engine::Collider>() &&
                       !area->Object().GetAbove<NetworkSyncAnimation>();  // onto the lift one hops
        if (!isThere) continue;
        SCOPED_TRACE(area->Object().Path());
        constexpr size_t fromTheLawn = 9;
        GoTo(*area, paths, fromTheLawn);
        // The keeper, who would dance, and the dance that one pays for come from the service.
        bool isOfTheService = area->Object().name == "Music" || area->Object().name == "Dance";
        // These two are still walked to, only not tapped.
        if (!isOfTheService) Tap(*area);
        // A silent server is waited for.
        if (area->Icon() == ICON_TYPE::FISHING) walk.world.Run(Activity::Patience);
        walk.PutAway();
        ++reached;
    }
    // Areas that aren't there are skipped silently, so without this the test would pass on an
    // empty map.
    EXPECT_GT(reached, 30);
}

TEST_P(PlaygroundWalk, WhoSwimsInThePoolGetsOutAgainWithoutAJump) {
    const engine::SceneObject& pool = *engine::Scenes::Find("Pool");
    // Places are given in the pool's own space, so they hold wherever the pool stands on the map.
    auto at = [&](float x, float z) { return pool.PointToWorld({x, 0, z}); };
    for (float x : {-2.5F, 2.5F}) {
        Thumbs::User().Teleport(pool.PointToWorld({x, 1.4F, 3.5F}), {});
        walk.world.Run(2);
        // Dropped in from 1.4, the user has to have sunk first, or the way out would prove
        // nothing.
        EXPECT_LT(Thumbs::Here().y, 1) << "in the water";
        EXPECT_TRUE(thumbs.Walk({at(0, 2), at(0, -2.2F), at(0, -6)}))
            << "stuck at " << pool.PointToLocal(Thumbs::Here()).z;
        EXPECT_NEAR(Thumbs::Here().y, 0, 0.2F);
    }
    // And in again.
    EXPECT_TRUE(thumbs.Walk({at(0, -2.2F), at(0, 2)}));
}

TEST_P(PlaygroundWalk, WhereverOneGetsInOneGetsOutAgain) {
    Paths onFoot(Thumbs::Here());
    // Goes up higher steps and down almost any drop. What it reaches and onFoot doesn't are the
    // places where somebody could be caught.
    Paths byJumps(Thumbs::Here(), {.up = 0.75F, .down = 100});
    for (engine::Vector3 place : byJumps.CaughtOutside(onFoot)) {
        bool isOut = false;
        // Up to eight directions, 45 degrees apart, until one leads out. Each try starts from the
        // place again, as a failed jump may have moved the user.
        for (float turn = 0; !isOut && turn < 360; turn += 45) {
            Thumbs::User().Teleport(place + engine::Vector3(0, 0.1F, 0), {});
            walk.world.Run(0.3);
            isOut = thumbs.JumpOut(engine::FromAngles({0, turn, 0}) * engine::Vector3(0, 0, 1),
                                   [&] { return onFoot.Has(Thumbs::Here()); });
        }
        EXPECT_TRUE(isOut) << place.x << " " << place.y << " " << place.z;
    }
}

TEST_P(PlaygroundWalk, TheBridgeIsWalkedOnceItsLeverIsPulled) {
    const engine::SceneObject& bridge = *engine::Scenes::Find("Bridge");
    // Stands in for the lever, so that only the walk is tried here.
    bridge.Child("Planks")->SetActive(true);
    Thumbs::User().Teleport(bridge.PointToWorld({-6.5F, 0.1F, 0}), {});
    walk.world.Run(0.3);
    EXPECT_TRUE(thumbs.Walk({bridge.PointToWorld({0, 0, 0}), bridge.PointToWorld({6.5F, 0, 0})}))
        << "stuck at " << bridge.PointToLocal(Thumbs::Here()).x;
}

TEST_P(PlaygroundWalk, ACartGetsToTheGatesAsWell) {
    Paths paths(Thumbs::Here());
    for (WorldObjectArea* gate : engine::Scenes::All<WorldPortalObjectArea>()) {
        SCOPED_TRACE(gate->Object().Path());
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_CreateVehicle);
        event.set_sender("me");
        // The path of the gate serves as id, so each gate gets a cart of its own.
        event.mutable_vehiclecreate()->set_vehicleid(gate->Object().Path());
        event.mutable_vehiclecreate()->set_vehicle("cart");
        event.mutable_vehiclecreate()->set_ownerid("me");
        walk.visit.Push(event);
        // The cart comes by an event, so the user has to be mounted before being put on the way.
        ASSERT_TRUE(walk.visit.Until([] { return Thumbs::User().Object().Get<IMount>(); }));
        auto way = paths.Into(*gate->Object().Get<engine::Collider>());
        constexpr size_t runUp = 16;
        // A way of 40 points starts at index 15, one of 10 at its far end, index 9.
        Thumbs::User().Teleport(way[std::min(way.size(), runUp) - 1], {});
        walk.world.Run(0.5);
        EXPECT_TRUE(thumbs.Catch(*gate))
            << "stuck at " << Thumbs::Here().x << " " << Thumbs::Here().z;
        Tap(*gate);
        walk.PutAway();
    }
}

// The value becomes the end of the test's name, so a failure shows how the phone was held.
INSTANTIATE_TEST_SUITE_P(Held, PlaygroundWalk, testing::Bool(), [](const auto& held) {
    return std::string(held.param ? "Upright" : "Lying");
});

}  // namespace
}  // namespace QuveloWorld
