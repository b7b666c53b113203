/*
 * Walks the rescue course of an area from the square to its goal with simulated input, and falls
 * off it once to see where the player comes back. Both tests run for two areas and two manners of
 * playing. A fake server says that the first section of either area is cleared and notes in
 * cleared what is reported after that. PlacesOf turns the map's children into the list of things
 * to step on, which the tests hand to thumbs.
 */
#include "module/app/world/activity/CourseFall.h"
#include "module/app/world/activity/rescue/AnimalRescueAreas.h"
#include "module/app/world/testing/Walk.h"

namespace QuveloWorld {
namespace {

using engine::SceneObject;
using Lines = std::vector<std::string>;

/// Both areas were cleared once before.
class RescueRun : public testing::TestWithParam<std::tuple<std::string, Manner>> {
protected:
    RescueRun() { walk.thumbs.manner = std::get<1>(GetParam()); }

    static const std::string& Area() { return std::get<0>(GetParam()); }
    static qwpb::AnimalRescueClearInfo Info(const std::string& area, const std::string& section) {
        qwpb::AnimalRescueClearInfo info;
        info.set_area(area);
        info.set_section(section);
        info.set_clearcnt(1);
        return info;
    }
    void Prepare(FakeGameServer& server) {
        server.Answer(QWorld::GetRescueAnimalUserInfo, [](const auto&) {
            qwpb::ResGetAnimalRescueUserInfo told;
            *told.add_areainfo() = Info("Area_1", "Section_1");
            *told.add_areainfo() = Info("Area_2", "Section_1");
            return told;
        });
        // Answers with the very section that was reported, and keeps the order of the reports for
        // the tests to compare.
        server.Answer(QWorld::ClearRescueAnimal, [this](const qwpb::ReqClearAnimalRescue& request) {
            cleared.push_back(request.section());
            qwpb::ResClearAnimalRescue told;
            *told.mutable_areainfo() = Info(request.area(), request.section());
            return told;
        });
    }
    /// What one steps on, from the square's bridge to the goal.
    static std::vector<SceneObject*> PlacesOf(const SceneObject& map) {
        constexpr std::string_view names[] = {"Landing", "Stone", "Plate", "Beam", "Swing", "Goal"};
        std::vector<SceneObject*> places;
        // Relies on the order of the map's children: an area's pieces stand before its goal, its
        // bridge after it. For Area_2 the pieces of Area_1 are gathered first and thrown away at
        // "Goal of Area_1"; those that follow stay, and the first Bridge behind "Goal of Area_2"
        // goes to the front and ends the search.
        bool isBehind = false;
        for (const auto& child : map.Children()) {
            isBehind |= child->name == "Goal of " + Area();
            if (isBehind && child->name == "Bridge") {
                places.insert(places.begin(), child.Get());
                break;
            }
            if (child->name.starts_with("Goal of ") && !isBehind) places.clear();
            if (isBehind || std::ranges::count(names, child->name) == 0) continue;
            bool moves = child->name == "Swing";
            // A swing's board hangs two levels down, so its place is taken from there and not from
            // the swing's root.
            SceneObject* place = moves ? child->Child("Plate")->Child("Board") : child.Get();
            // Of two at one place the upper one.
            bool isAbove = !places.empty() &&
                           glm::distance(places.back()->Position(), place->Position()) < 0.1F;
            if (isAbove) places.pop_back();
            places.push_back(place);
        }
        return places;
    }

    // Stands before walk, whose server handler writes into it: members are destroyed in reverse
    // order, so it outlives the handler.
    Lines cleared;
    Walk walk{"map/AnimalRescue_001",
              {"BackgroundLevel", "AnimalRescueMap", "AnimalRescuePlayReward", "AnimalRescueAnimal",
               "AnimalRescueMileageReward"},
              [this](FakeGameServer& server) { Prepare(server); }};
    Thumbs& thumbs = walk.thumbs;
    // Has to stay behind walk, since the scene is looked up and dereferenced while the members are
    // being built.
    const SceneObject& map = *engine::Scenes::Find("Rescue");
};

TEST_P(RescueRun, LeadsFromTheSquareToTheAnimalWhichIsOnlyToBeHadUpThere) {
    auto& goal = *map.Child("Goal of " + Area())->Get<Game::AnimalRescueGoalArea>();
    engine::Vector3 square = Thumbs::Here();
    // On the ground and 8 % farther from the origin than the goal: one at (50, 20, 0) gives (54,
    // 0, 0). From down there the goal must not count as near.
    engine::Vector3 lawn = goal.Object().Position() * engine::Vector3(1.08F, 0, 1.08F);
    Thumbs::User().Teleport(lawn, {});
    walk.world.Run(0.3);
    EXPECT_FALSE(goal.IsNear());
    Thumbs::User().Teleport(square, {});

    for (const auto& child : map.Children()) {
        if (child->name == "Whirl") thumbs.whirls.push_back(child->Child("Body"));
    }
    auto places = PlacesOf(map);
    constexpr double longest = 240;
    EXPECT_LT(thumbs.Run(places, longest), longest) << "stuck behind " << thumbs.reached;
    // Section_1 isn't among them because the server told of it as cleared; Section_5 follows only
    // with the tap on the icon.
    EXPECT_EQ(cleared, (Lines{"Section_2", "Section_3", "Section_4"}));
    EXPECT_TRUE(thumbs.Catch(goal));
    auto icon = thumbs.FindIcon(goal);
    ASSERT_TRUE(icon) << thumbs.hindrance;
    thumbs.Tap(*icon);
    walk.world.Run(0.3);
    EXPECT_EQ(cleared.back(), "Section_5");
}

TEST_P(RescueRun, WhoFallsBeginsAtTheLastSavePoint) {
    auto places = PlacesOf(map);
    // Counts the bridge, which PlacesOf puts first, so five pieces of the course follow it.
    constexpr size_t toTheSecondLanding = 6;
    places.resize(toTheSecondLanding);
    thumbs.Run(places, 120);
    ASSERT_EQ(thumbs.reached, places.size());
    const SceneObject& me = Thumbs::User().Object();
    engine::Vector3 before = me.Position();
    // Off the course, and back through the water below it.
    engine::Vector3 out(before.x, 0, before.z);
    // The position without its height serves as the direction away from the origin: at (30, 12,
    // 40) one steers towards (30, 0, 40).
    thumbs.Steer(out);
    walk.world.Run(1.2);
    thumbs.Steer(-out);
    // CourseFall sits on the player's object only during the fall, so its coming and going mark
    // the beginning and the end.
    ASSERT_TRUE(walk.world.RunUntil([&] { return me.Get<CourseFall>(); }, 5));
    thumbs.Rest();
    ASSERT_TRUE(walk.world.RunUntil([&] { return !me.Get<CourseFall>(); }, 5));
    EXPECT_NEAR(me.Position().y, before.y, 1);
}

INSTANTIATE_TEST_SUITE_P(Areas, RescueRun,
                         testing::Combine(testing::Values("Area_1", "Area_2"),
                                          testing::Values(good, clumsy)),
                         [](const auto& run) {
                             // Test names may hold only letters, digits and underscores and must
                             // differ, so a manner's name has to keep to that.
                             return std::get<0>(run.param) + std::get<1>(run.param).name;
                         });

}  // namespace
}  // namespace QuveloWorld
