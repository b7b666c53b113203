/*
 * Checks who counts as being inside a zone and when the user can tap a thing. Zones are spheres,
 * by default of radius 2, and users are walked in and out, seated, hidden or made spectators. Lamp
 * records the calls it gets, so the tests can compare their order as well as the result.
 */
#include "module/app/world/area/WorldObjectArea.h"
#include "module/app/world/area/WorldObjectRegistry.h"
#include "module/app/world/area/seat/TakenPlace.h"
#include "module/app/world/testing/MapTest.h"

namespace QuveloWorld {
namespace {

using Users = std::set<std::string, std::less<>>;

/// Writes down what it is told.
class Lamp : public WorldObjectArea {
public:
    void OnClick() override { told += "click "; }
    void OnActive(bool active) override {
        told += active ? "near " : "gone ";
        WorldObjectArea::OnActive(active);
    }
    // Empties the record, so each check sees only what has happened since the one before.
    std::string Told() { return std::exchange(told, {}); }

    std::string told;
    bool takesPassengers = false;

protected:
    bool TakesPassengers() const override { return takesPassengers; }
};

class AreaTest : public MapTest {
protected:
    // The collider goes on first, so that the area finds its shape when it is added.
    template <typename T>
    T& AddZone(const std::string& name, engine::Vector3 at, float radius = 2) {
        auto& object = world.Create(name);
        object.SetPosition(at);
        object.Add<engine::Collider>([radius](engine::Collider& zone) {
            zone.kind = engine::Collider::Kind::Sphere;
            zone.radius = radius;
        });
        return object.Add<T>();
    }
};

TEST_F(AreaTest, AZoneKnowsWhoIsInItHoweverTheyCameAndWent) {
    auto& zone = AddZone<WorldTriggerArea>("Plaza", {0, 0, 0});
    Begin();
    Come("me", {9, 0, 0});
    Come("ann", {0, 0, 0});
    world.Run(0.1);
    EXPECT_EQ(zone.Users(), Users{"ann"});
    Walk("me", {1, 0, 0});
    EXPECT_EQ(zone.Users(), (Users{"ann", "me"}));
    Leave("ann");
    EXPECT_EQ(zone.Users(), Users{"me"});
    // Hiding the zone must empty it at once. When it is back, whoever still stands there is
    // counted again without having moved.
    zone.Object().SetActive(false);
    EXPECT_EQ(zone.Users(), Users());
    world.Run(0.1);
    zone.Object().SetActive(true);
    world.Run(0.1);
    EXPECT_EQ(zone.Users(), Users{"me"});
    EXPECT_EQ(WorldTriggerArea::Find("Plaza"), &zone);
}

TEST_F(AreaTest, AThingIsTappedByWhoIsNearWhileItIsFree) {
    auto& lamp = AddZone<Lamp>("Lamp", {0, 0, 0});
    Begin();
    Come("me", {9, 0, 0});
    Come("ann");
    world.Run(0.1);
    // Ann stands right at the lamp, but only the user's own coming is told to it.
    EXPECT_EQ(lamp.Told(), "");
    EXPECT_FALSE(Tap(lamp.Object()));
    Walk("me", {1, 0, 0});
    EXPECT_TRUE(Tap(lamp.Object()));
    EXPECT_EQ(lamp.Told(), "near click ");
    // Being taken counts as going away and being freed as coming near, though the user stays at
    // the same spot.
    lamp.SetFree(false);
    EXPECT_FALSE(Tap(lamp.Object()));
    lamp.SetFree(true);
    EXPECT_EQ(lamp.Told(), "gone near ");
    // Without an icon there is nothing to tap, so walking up to it is itself the click.
    lamp.showIcon = false;
    Walk("me", {9, 0, 0});
    Walk("me", {1, 0, 0});
    EXPECT_EQ(lamp.Told(), "gone near click ");
}

TEST_F(AreaTest, WithoutAnIconOnlyWhoComesWhileItIsFreeTapsIt) {
    auto& slide = AddZone<Lamp>("Slide", {0, 0, 0});
    slide.showIcon = false;
    Begin();
    Come("me", {1, 0, 0});
    world.Run(0.1);
    EXPECT_EQ(slide.Told(), "near click ");
    // The user slides, and gets up beside it.
    slide.SetFree(false);
    // Becoming free under a user who already stands there must not click, or whoever gets up from
    // the slide would be sent down again.
    slide.SetFree(true);
    EXPECT_EQ(slide.Told(), "");
    Walk("me", {9, 0, 0});
    slide.SetFree(false);
    // The user comes near while it is taken, so the approach is told but no click follows.
    Walk("me", {1, 0, 0});
    EXPECT_EQ(slide.Told(), "gone near ");
}

TEST_F(AreaTest, WhoRidesAlongReachesWhatTheDriverReachesIfItTakesPassengers) {
    auto& lamp = AddZone<Lamp>("Lamp", {0, 0, 0});
    auto& bench = AddZone<Lamp>("Bench", {0, 0, 0});
    bench.takesPassengers = true;
    Begin();
    Come("me", {9, 0, 0});
    Come("ann", {0, 0, 0});
    world.Run(0.1);
    // The user is still 9 away. Ann's position counts instead, and only for things that take
    // passengers. The empty name ends the ride.
    WorldObjectArea::FollowDriver("ann");
    EXPECT_FALSE(lamp.IsNear());
    EXPECT_TRUE(bench.IsNear());
    WorldObjectArea::FollowDriver("");
    EXPECT_FALSE(bench.IsNear());
}

TEST_F(AreaTest, WhoChangesToWatchingIsInNoZone) {
    auto& zone = AddZone<WorldTriggerArea>("Plaza", {0, 0, 0});
    Begin();
    Come("ann");
    world.Run(0.1);
    EXPECT_EQ(zone.Users(), Users{"ann"});
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_ChangePlayType);
    event.set_sender("ann");
    event.mutable_changeplaytype()->set_accountid("ann");
    event.mutable_changeplaytype()->set_playtype(qwcommonpb::RoomPlayType_Enum_Spectator);
    // Ann has not moved. The change of play type alone takes her out.
    Push(event);
    EXPECT_EQ(zone.Users(), Users());
}

TEST_F(AreaTest, AFixedZoneStaysWhileItsObjectWandersAndIsOutOfReachOnceThatIsFar) {
    auto& object = world.Create("Boat");
    object.Add<engine::Collider>([](engine::Collider& zone) {
        zone.kind = engine::Collider::Kind::Sphere;
        zone.radius = 2;
    });
    auto& boat = object.Add<Lamp>([](Lamp& added) { added.fixArea = true; });
    Begin();
    Come("me", {-1, 0, 0});
    world.Run(0.1);
    // The user stands 1 from where the boat was placed. With the boat at 1.9 the zone still
    // reaches it, though the user is 2.9 from the boat. At 2.1 the boat is beyond the radius of 2
    // and out of reach, and back at 1 it can be reached again.
    for (auto [x, isNear] : {std::pair(1.9F, true), {2.1F, false}, {9.0F, false}, {1.0F, true}}) {
        object.SetPosition({x, 0, 0});
        world.Run(0.1);
        EXPECT_EQ(boat.IsNear(), isNear) << x;
    }
    // Only 1.5 from the boat, which is at 1, but 2.5 from the zone's fixed centre.
    Walk("me", {2.5F, 0, 0});
    EXPECT_FALSE(boat.IsNear());
}

TEST_F(AreaTest, NobodyElseReachesAPlaceWhileSomebodySitsThere) {
    auto& bench = AddZone<Lamp>("Bench", {0, 0, 0});
    Begin();
    auto sit = [&](const std::string& user) {
        return engine::Ref(Come(user).object->Add<TakenPlace>([&](TakenPlace& seat) {
            seat.user = user;
            seat.place = bench.Object();
            seat.area = &bench;
        }));
    };
    Come("me", {1, 0, 0});
    world.Run(0.1);
    auto ann = sit("ann");
    EXPECT_FALSE(bench.IsNear());
    sit("bob");
    // Bob has taken the place too, so it must stay closed when Ann's hold on it ends. Only when
    // the last one leaves is it free.
    DestroyNow(*ann);
    EXPECT_FALSE(bench.IsNear());
    Leave("bob");
    EXPECT_TRUE(bench.IsNear());
}

TEST(PickByRate, ChoosesByWeightAndTakesTheFirstWhenNoneHasAny) {
    engine::TestWorld world;
    std::vector<float> weights{0, 1, 3};
    int last = 0;
    for (int i = 0; i < 4000; ++i) {
        float* picked = PickByRate(weights, [](float weight) { return weight; });
        ASSERT_NE(picked, &weights[0]);
        last += picked == &weights[2];
    }
    // A weight of 3 out of 4 gives 3000 of 4000 draws. The spread is about 27, so 150 leaves ample
    // room for chance.
    EXPECT_NEAR(last, 3000, 150);
    std::vector<float> none{0, 0};
    EXPECT_EQ(PickByRate(none, [](float weight) { return weight; }), &none[0]);
    none.clear();
    EXPECT_EQ(PickByRate(none, [](float weight) { return weight; }), nullptr);
}

}  // namespace
}  // namespace QuveloWorld
