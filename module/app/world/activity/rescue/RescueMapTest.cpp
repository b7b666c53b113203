#include <algorithm>

#include "engine/scene/Template.h"
#include "module/app/master-data/testing/WithTables.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/activity/CourseFall.h"
#include "module/app/world/activity/rescue/AnimalRescue.h"
#include "module/app/world/testing/Climber.h"

namespace QuveloWorld {
namespace {

using engine::SceneObject;
using engine::Vector3;

/// Jumps over the beams that turn, and begins again where a fall has brought him.
class Runner : public Climber {
public:
    std::vector<SceneObject*> beams;
    int falls = 0;

    void OnFrame() override {
        auto* user = WorldPlayerRegistry::Local<CharacterMovementController>();
        if (!user) return;
        Vector3 here = user->Object().Position();
        bool lies = user->Object().Get<CourseFall>() != nullptr;
        if (std::exchange(lies_, lies) && !lies) GoBackTo(here);
        if (lies) return;
        Climber::OnFrame();
        for (const SceneObject* beam : beams) {
            Vector3 there = glm::abs(beam->PointToLocal(here));
            bool comes = there.x < 2.7F && there.y < 1 && there.z < 0.75F;
            if (comes && user->JumpState() == JUMP_STATE::NONE) user->TryJumpAction();
        }
    }

private:
    void GoBackTo(Vector3 here) {
        ++falls;
        while (next > 1 && glm::distance(places[next - 1]->Position(), here) > 1.5F) --next;
    }
    bool lies_ = false;
};

/// Both areas were cleared once before.
class RescueMapTest : public WorldTest, public testing::WithParamInterface<const char*> {
protected:
    RescueMapTest() {
        server.Answer(QWorld::GetRescueAnimalUserInfo, [](const auto&) {
            qwpb::ResGetAnimalRescueUserInfo told;
            *told.add_areainfo() = Info("Area_1", "Section_1");
            *told.add_areainfo() = Info("Area_2", "Section_1");
            return told;
        });
        server.Answer(QWorld::ClearRescueAnimal, [this](const qwpb::ReqClearAnimalRescue& request) {
            cleared.push_back(request.section());
            qwpb::ResClearAnimalRescue told;
            *told.mutable_areainfo() = Info(request.area(), request.section());
            return told;
        });
    }
    static qwpb::AnimalRescueClearInfo Info(const std::string& area, const std::string& section) {
        qwpb::AnimalRescueClearInfo info;
        info.set_area(area);
        info.set_section(section);
        info.set_clearcnt(1);
        return info;
    }
    /// What one steps on, from the beginning to the goal.
    static std::vector<SceneObject*> PlacesOf(const SceneObject& map, const std::string& area) {
        constexpr std::string_view names[] = {"Landing", "Stone", "Plate", "Beam", "Swing", "Goal"};
        std::vector<SceneObject*> places;
        for (const auto& child : map.Children()) {
            if (child->name == "Goal of " + area) break;
            if (child->name.starts_with("Goal of ")) places.clear();
            if (std::ranges::count(names, child->name) == 0) continue;
            bool moves = child->name == "Swing";
            SceneObject* place = moves ? child->Child("Plate")->Child("Board") : child.Get();
            // Of two at one place the upper one.
            bool isAbove = !places.empty() &&
                           glm::distance(places.back()->Position(), place->Position()) < 0.1F;
            if (isAbove) places.pop_back();
            places.push_back(place);
        }
        return places;
    }

    MasterData::WithTables tables{{"AnimalRescueMap", "WorldLocalization"}};
    std::vector<std::string> cleared;
};

TEST_P(RescueMapTest, CanBeRunToItsGoalAndWhoFallsBeginsAtTheLastSavePoint) {
    auto map = engine::Resources::Load<engine::Template>("maps/animalRescue");
    ASSERT_TRUE(map);
    SceneObject& all = *Instantiate(*map).Child("Rescue");
    auto& rescue = scene.Add<AnimalRescue>();
    auto& runner = scene.Add<Runner>();
    runner.places = PlacesOf(all, GetParam());
    for (const auto& child : all.Children()) {
        if (child->name == "Whirl") runner.beams.push_back(child->Child("Body"));
    }
    UseContainer<engine::Body, engine::Collider, PlainContainer, CharacterMovementController>();
    Begin();
    WorldFlags::Set(isAnimalRescue, true);
    scene.Get<WorldController>()->Tell(&RoomFeature::OnMapLoaded);
    PlayerInfo& me = Come("me", runner.places[0]->PointToWorld({0, 1.5F, 0}));
    me.Get<engine::Body>()->frozen = engine::Body::Rotation;
    auto& shape = *me.Get<engine::Collider>();
    shape.kind = engine::Collider::Kind::Capsule;
    shape.center = {0, 0.6F, 0};
    shape.height = 1.2F;
    shape.radius = 0.1F;

    auto runs = [&](size_t places) {
        for (int i = 0; i < 120 && runner.next < places; ++i) world.Run(1);
        return runner.next >= places;
    };
    constexpr size_t beyondTheSecond = 7;
    ASSERT_TRUE(runs(beyondTheSecond));
    int falls = runner.falls;
    // Beside the course there is water.
    me.object->SetPosition(me.object->Position() * Vector3(1.15F, 0, 1.15F));
    world.RunUntil([&] { return runner.falls > falls; }, 5);
    ASSERT_EQ(runner.falls, falls + 1);
    EXPECT_GT(runner.next, 4U);
    EXPECT_TRUE(runs(runner.places.size())) << "stuck at " << me.object->Position().y;
    rescue.OnClickAnimalRescueGoal(GetParam());
    world.Run(0.5);
    EXPECT_EQ(cleared,
              (std::vector<std::string>{"Section_2", "Section_3", "Section_4", "Section_5"}));
}

INSTANTIATE_TEST_SUITE_P(Areas, RescueMapTest, testing::Values("Area_1", "Area_2"),
                         [](const auto& param) { return std::string(param.param); });

}  // namespace
}  // namespace QuveloWorld
