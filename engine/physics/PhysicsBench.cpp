#include <benchmark/benchmark.h>

#include "engine/base/Random.h"
#include "engine/base/Time.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/world/World.h"

namespace engine {
namespace {

/// A square of 200 metres with areas of 6 metres, and players who walk about on it.
class Square {
public:
    explicit Square(int areas, int players) : world_({.draws = false}) {
        Add({0, -0.5F, 0}).size = {200, 1, 200};
        for (int i = 0; i < areas; ++i) {
            Collider& area = Add(Place());
            area.size = {6, 3, 6};
            area.trigger = true;
        }
        for (int i = 0; i < players; ++i) {
            Collider& capsule = Add(Place());
            capsule.kind = Collider::Kind::Capsule;
            capsule.center = {0, 0.9F, 0};
            capsule.radius = 0.3F;
            capsule.height = 1.8F;
            Body& body = capsule.Object().Add<Body>();
            body.frozen = Body::Rotation;
            players_.push_back(&body);
        }
        Step();
    }
    /// Everybody goes on, and turns at times.
    void Step() {
        for (Body* player : players_) {
            Vector3 way = player->Velocity();
            if (++steps_ % 100 == 0) way = {random_.Range(-4.0F, 4.0F), way.y, 4};
            way.z = player->Object().Position().z > 90 ? -4 : way.z;
            player->SetVelocity(way);
        }
        detail::RunBodies();
    }
    Vector3 Place() { return {random_.Range(-90.0F, 90.0F), 0, random_.Range(-90.0F, 90.0F)}; }

private:
    static Collider& Add(Vector3 at) {
        SceneObject& object = SceneObject::Create("Thing");
        object.SetPosition(at);
        return object.Add<Collider>();
    }

    World world_;
    SeededRandom random_{7};
    std::vector<Body*> players_;
    int steps_ = 0;
};

/// Bound: 300 µs with 100 players, nothing without any.
void StepAmongAreas(benchmark::State& state) {
    Square square(2000, int(state.range(0)));
    for (auto _ : state) square.Step();
}
BENCHMARK(StepAmongAreas)->Arg(0)->Arg(100)->Unit(benchmark::kMicrosecond);

/// Down to the ground, as characters look for it. Bound: 2 µs, however many shapes there are.
void CastAmongShapes(benchmark::State& state) {
    Square square(int(state.range(0)), 0);
    Vector3 from = square.Place() + Vector3(0, 2, 0);
    for (auto _ : state) benchmark::DoNotOptimize(Physics::Ray({from, {0, -1, 0}}, 5));
}
BENCHMARK(CastAmongShapes)->Arg(100)->Arg(5000)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace engine
