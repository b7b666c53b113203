/*
 * Tests the ranking, the pace of building and the search for a free place with a fake avatar
 * creator. `Creator` keeps each completion callback in the static `asked`, and `Asked` answers
 * them and returns the names in the order of asking. So a test decides when a round can finish.
 * Moving `world` on supplies the frames and seconds that the updater's loop waits for.
 */
#include "module/app/room-common/DetailUpdaterBase.h"

#include <gtest/gtest.h>

#include <map>

#include "engine/base/Record.h"
#include "engine/testing/TestWorld.h"
#include "module/app/world-network/connection/Account.h"

using namespace VezeZurozu::Net;
using engine::SceneObject;
using Levels = std::map<std::string, DETAIL>;

namespace {

/// Its avatars come when the test says so.
class Creator : public engine::Component, public IAvatarCreator {
public:
    // Shared by all instances, as the creators are made from a template and the test holds none of
    // them. The fixture empties it before each test.
    static inline std::vector<std::pair<std::string, Complete>> asked;
    void Inject(const Quvelo::QuveloMetadata&) override {}
    std::optional<DETAIL> detail() const override { return level_; }
    void Create(Complete complete, DETAIL level) override {
        // The level counts from the asking, not from the answer, so a later ranking doesn't ask
        // for it again.
        level_ = level;
        asked.emplace_back(Object().name, std::move(complete));
    }
    void Delete() override { DestroyNow(Object()); }

private:
    DETAIL level_ = DETAIL::NONE;
};

class DetailUpdaterTest : public testing::Test {
protected:
    DetailUpdaterTest() {
        Account::SetId("me");
        Creator::asked.clear();
        auto& shelf = world.Create("Shelf");
        shelf.SetActive(false);
        auto& player = SceneObject::Create("Player", shelf);
        player.Add<Creator>();
        players->localPlayerContainer = players->remotePlayerContainer =
            engine::Make<engine::Template>(player);
        // Room for four avatars: ranks 0 and 1 are high, 2 is intermediate, 3 is low, and a fifth
        // player gets none.
        players->highCount = 2;
        players->intermediateCount = players->lowCount = 1;
    }
    SceneObject& Come(const std::string& account, float x) {
        return *players->CreateContainer({.account = account, .position = {x, 0, 0}}, nullptr);
    }
    // Its template has no `Creator`, which is what makes the member a watcher.
    void Watch(const std::string& account, float x) {
        SceneObject& watcher = world.Create("Watcher");
        watcher.SetActive(false);
        players->CreateContainer({.account = account,
                                  .position = {x, 0, 0},
                                  .container = engine::Make<engine::Template>(watcher)},
                                 nullptr);
    }
    Levels LevelsNow() {
        Levels levels;
        for (const char* account : {"me", "a", "b", "c", "d"})
            levels[account] = players->DetailOf(account);
        return levels;
    }
    std::string Asked() {
        std::string names;
        // The list is emptied before the answers are given. Null stands for no avatar: it finishes
        // the share of the round without raising `built`.
        for (const auto& [name, complete] : std::exchange(Creator::asked, {})) {
            names += name;
            complete(nullptr);
        }
        return names;
    }

    engine::TestWorld world;
    engine::Shared<DetailUpdaterBase> players = engine::Make<DetailUpdaterBase>();
};

TEST_F(DetailUpdaterTest, TheNearerSomebodyIsTheMoreIsBuilt) {
    using enum DETAIL;
    // They come in another order than they rank. "a" stands where the user does, yet "me" must be
    // first.
    Come("me", 0);
    Come("d", 9);
    Come("b", 2);
    SceneObject& c = Come("c", 3);
    Come("a", 0);
    int refreshed = 0;
    players->Refresh([&refreshed] { ++refreshed; });
    // The first avatar is asked for within `Refresh` itself, the next one a frame later.
    EXPECT_EQ(Asked(), "me");
    world.Step();
    EXPECT_EQ(Asked(), "a");
    world.Run(0.1);
    // "b" and "c" have been asked for but not answered, so the round is still open; the `Asked`
    // below closes it. "d" has rank 4 and keeps `NONE`, so it is never asked for.
    EXPECT_EQ(refreshed, 0);
    EXPECT_EQ(Asked(), "bc");
    EXPECT_EQ(refreshed, 1);
    EXPECT_EQ(LevelsNow(),
              (Levels{{"me", HIGH}, {"a", HIGH}, {"b", INTERMEDIATE}, {"c", LOW}, {"d", NONE}}));

    // They are looked at again by and by; who leaves makes room for the next.
    c.SetPosition({-1, 0, 0});
    players->Unregister("a");
    world.Run(players->checkPeriod + 0.1);
    // Squared distances are now 1 for "c", 4 for "b" and 81 for "d". "c" moves up to high and "d"
    // to low, while "b" keeps rank 2 and is not built again.
    EXPECT_EQ(Asked(), "cd");
    EXPECT_EQ(LevelsNow(),
              (Levels{{"me", HIGH}, {"a", NONE}, {"b", INTERMEDIATE}, {"c", HIGH}, {"d", LOW}}));
    world.Run(10);
    EXPECT_EQ(Asked(), "");
    // With nothing to do the answer comes all the same.
    players->Refresh([&refreshed] { ++refreshed; });
    world.Step();
    EXPECT_EQ(refreshed, 2);
}

TEST_F(DetailUpdaterTest, WhoOnlyWatchesByTheTimeOfItsTurnGetsNone) {
    Come("me", 0);
    Come("a", 1);
    Come("b", 2);
    int refreshed = 0;
    players->Refresh([&refreshed] { ++refreshed; });
    // The round has already listed "a" when its object is replaced by one without a creator.
    // `Build` looks it up again and passes over it without counting, so the callback still comes.
    Watch("a", 1);
    world.Run(0.1);
    EXPECT_EQ(Asked(), "meb");
    EXPECT_EQ(refreshed, 1);
}

TEST_F(DetailUpdaterTest, APlaceIsFreeWithoutPlayersNear) {
    Come("me", 0);
    Come("a", 2);
    Watch("b", 5);
    // "a" is 0.3 away, which is less than 0.4.
    EXPECT_FALSE(players->IsEmptyPosition({1.7F, 0, 0}, 0.4F));
    EXPECT_TRUE(players->IsEmptyPosition({1.7F, 0, 0}, 0.4F, "a"));
    // Exactly 0.5 away, which no longer counts as near.
    EXPECT_TRUE(players->IsEmptyPosition({1.5F, 0, 0}, 0.5F));
    // "b" stands right there but only watches.
    EXPECT_TRUE(players->IsEmptyPosition({5, 0, 0}, 0.4F));
    EXPECT_EQ(players->TryGetTargetPosition("b"), engine::Vector3(5, 0, 0));
    players->Clear();
    EXPECT_FALSE(players->TryGetMyPosition());
    EXPECT_FALSE(engine::Scenes::Find("a"));
}

}  // namespace

ENGINE_TYPE(Creator, "Creator")
