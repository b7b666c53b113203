/*
 * Walks a simulated user through the jump maps and checks how long it takes and what the server is
 * told at the end. Each test enters a map, pushes the event that begins a round or a practice,
 * lets the world run until the level is there and then has the thumbs walk its places in order.
 * Every level is walked in two manners, good and clumsy, and the time allowed may depend on which
 * it is.
 */
#include "engine/graphics/Particles.h"
#include "module/app/master-data/TowerOfTraining.h"
#include "module/app/room-common/Misc.h"
#include "module/app/world/area/TrackingObject.h"
#include "module/app/world/testing/Walk.h"

namespace QuveloWorld {
namespace {

using engine::SceneObject;
using Tables = std::vector<std::string>;

class JumpMapsTest : public testing::TestWithParam<std::tuple<std::string, Manner>> {
protected:
    static std::string Level() { return std::get<0>(GetParam()); }
    // A manner whose early is 0 counts as the good one; the limits on time go by this.
    static bool IsGood() { return std::get<1>(GetParam()).early == 0; }
    void Enter(const std::string& map) {
        walk.emplace(map, Tables{"BackgroundLevel", "TowerOfHellPlayReward", "TowerOfTraining"});
        walk->thumbs.manner = std::get<1>(GetParam());
    }
    /// What one steps on, in the order of the way.
    static std::vector<SceneObject*> PlacesOf(const std::string& level) {
        std::vector<SceneObject*> places;
        // Nothing is sorted here: the order of the objects in the level's tree is the order in
        // which they are walked to.
        engine::Scenes::Find(level)->Walk([&](SceneObject& object) {
            if (object.name == "Place" || object.name == "Landing" || object.name == "Goal")
                places.push_back(&object);
        });
        return places;
    }
    std::optional<Walk> walk;
};

class TowerRun : public JumpMapsTest {};

TEST_P(TowerRun, LeadsFromTheLawnToTheTopWithinARound) {
    Enter("map/Game_Jump");
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_TowerOfHell);
    auto& round = *event.mutable_towerofhell();
    round.set_starttime(Misc::ServerTime());
    round.set_playtime(240);
    round.set_savepointopen(1);
    // The test's parameter names an object of the scene, while the event wants a number: "Level
    // (1)" gives 1.
    round.set_level(Level() == "Level (0)" ? 0 : 1);
    walk->visit.Push(event);
    walk->world.Run(0.5);
    double begun = walk->thumbs.Run({engine::Scenes::Find("Start")}, 20);
    // Now the steps to the first place are there.
    walk->world.Run(0.3);
    auto places = PlacesOf(Level());
    // PlacesOf looks only inside the level, so the steps that lead to it and the roof above it are
    // added at both ends.
    places.insert(places.begin(), engine::Scenes::Find("elevator")->Child("Steps/Steps"));
    places.push_back(engine::Scenes::Find("Roof"));
    double seconds = begun + walk->thumbs.Run(places, 240);
    // Both limits lie within the round's 240 seconds, and the time includes the way from the lawn
    // to the start.
    EXPECT_LT(seconds, IsGood() ? 90 : 200) << "stuck behind " << walk->thumbs.reached;
    walk->world.Run(0.2);
    EXPECT_EQ(walk->server.Last(QWorld::ClearTowerOfHell).clearstep(), 3);
}

class PracticeRun : public JumpMapsTest {
protected:
    /// The lines that sparkle.
    static std::string Sparkling() {
        std::string lines;
        for (const char* line : {"effect_startpoint", "effect_finishpoint"}) {
            auto* place = TrackingObject::First(line);
            auto* sparks = place ? place->Object().GetBelow<engine::Particles>() : nullptr;
            // A line that is missing or has no particles counts as one that doesn't sparkle. If
            // both sparkled, the names would be joined and match neither expectation.
            if (sparks && sparks->Playing()) lines += line;
        }
        return lines;
    }
};

TEST_P(PracticeRun, LeadsToItsGoalAndGoldTakesAGoodOne) {
    Enter("map/Game_JumpTraining");
    qwpb::DivisionEvent event;
    event.set_eventtype(qwpb::ET_JumpPracticeMap);
    event.mutable_jumppractice()->set_maplevel(Level());
    walk->visit.Push(event);
    walk->world.Run(0.5);
    auto places = PlacesOf(Level());
    EXPECT_EQ(Sparkling(), "effect_startpoint");
    ASSERT_TRUE(walk->thumbs.Walk({engine::Scenes::Find(Level())->Child("Line")->Position()}));
    walk->world.Run(0.1);
    EXPECT_EQ(Sparkling(), "effect_finishpoint");
    // Taken after the line was crossed, so that the way to it doesn't count.
    double begun = engine::Time::Now();
    walk->thumbs.Run(places, 120);
    EXPECT_EQ(walk->thumbs.reached, places.size());
    walk->thumbs.Walk({places.back()->Position()});
    double seconds = engine::Time::Now() - begun;
    walk->world.Run(0.2);
    walk->server.Last(QWorld::EndJumpMapPractice);
    auto course = MasterData::TowerOfTraining::Get(Level());
    EXPECT_LT(seconds, course->value_silver);
    // Nobody gets all stars by walking there.
    if (IsGood()) EXPECT_NEAR(course->value_gold / seconds, 1.1, 0.07);
}

std::string NameOf(const testing::TestParamInfo<std::tuple<std::string, Manner>>& run) {
    std::string name = std::get<0>(run.param) + std::get<1>(run.param).name;
    // googletest takes only letters, digits and underscores in these names, so "Level (0)" becomes
    // "Level0" before the manner's name.
    std::erase_if(name, [](char letter) { return !std::isalnum(letter); });
    return name;
}
INSTANTIATE_TEST_SUITE_P(Runs, TowerRun,
                         testing::Combine(testing::Values("Level (0)", "Level (1)"),
                                          testing::Values(good, clumsy)),
                         NameOf);
INSTANTIATE_TEST_SUITE_P(Runs, PracticeRun,
                         testing::Combine(testing::Values("blue_1", "blue_2", "red_1"),
                                          testing::Values(good, clumsy)),
                         NameOf);

}  // namespace
}  // namespace QuveloWorld
