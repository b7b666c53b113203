#include <benchmark/benchmark.h>

#include <ctime>

#include "engine/world/World.h"
#include "module/app/world/people/WorldFollowsPopup.h"

namespace QuveloWorld {

namespace {

/// 5,000 friends, of whom each third can come at once. Bound: 5 ms.
void SortingFriends(benchmark::State& state) {
    engine::WorldOptions options;
    options.draws = false;
    engine::World world(options);
    FriendsInfoRegistry::Users friends(5000);
    for (size_t i = 0; i < friends.size(); ++i) {
        friends[i].userId = "0123456789abcdef-" + std::to_string(i);
        friends[i].name = "Somebody with a name " + std::to_string(i);
        friends[i].profilePic = "https://pictures.test/somebody/" + std::to_string(i) + ".png";
        if (i % 3 == 0) FriendsInfoRegistry::Instance().AddInviteTime(friends[i].userId);
    }
    // Of the processor: others work on the same machine.
    std::clock_t began = std::clock();
    for (auto _ : state) benchmark::DoNotOptimize(WorldFollowsPopup::RowsOf(friends));
    double took = 1000 * double(std::clock() - began) / CLOCKS_PER_SEC;
    if (took / double(state.iterations()) > 5) state.SkipWithError("more than 5 ms");
}
BENCHMARK(SortingFriends)->Unit(benchmark::kMicrosecond)->Iterations(100);

}  // namespace

}  // namespace QuveloWorld
