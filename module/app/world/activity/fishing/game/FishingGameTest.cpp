#include "module/app/master-data/testing/WithTables.h"
#include "module/app/world-protocol/qw.pb.h"
#include "module/app/world/activity/fishing/game/WorldFishingController.h"
#include "module/app/world/testing/OwnContent.h"
#include "module/app/world/testing/ScreenTest.h"

namespace QuveloWorld {
namespace {

using RESULT = WorldFishingNote::RESULT;

WorldFishingPatternSetting& Pattern(std::vector<float> turnRates, float speed) {
    static engine::Shared<WorldFishingPatternSetting> kept;
    kept = engine::Make<WorldFishingPatternSetting>();
    kept->turnRates = std::move(turnRates);
    kept->speed.keys = {{0, speed}};
    return *kept;
}

TEST(WorldFishingNote, TurnsAtItsEndsAndWhereItHasAnnouncedIt) {
    engine::TestWorld world;
    struct Case {
        std::string_view what;
        std::vector<float> turnRates;
        int start;
        /// Of a fish that does two of ten parts a second, in steps of half a second: one part each.
        std::vector<int> tenths;
    };
    const Case cases[] = {
        {"only at the ends", {1, 1}, 0, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 9, 8}},
        // Crosses the first line, and turns at the fourth.
        {"three lines ahead", {0, 0, 0, 0, 2, 0, 0, 0, 0, 0, 0}, 0, {1, 2, 3, 4, 3, 2, 1, 0, 1, 2}},
        // Crosses the eighth, which leads to the ninth by way of the end.
        {"on the way back", {0, 0, 0, 0, 0, 0, 0, 0, 0, 2, 0}, 7, {8, 9, 10, 9, 10, 9, 8}},
    };
    for (const Case& each : cases) {
        WorldFishingNote note;
        // A little further than to each line, so that none is missed by rounding.
        note.currPosition = note.prevPosition = float(each.start) / 10 + 0.001F;
        auto& pattern = Pattern(each.turnRates, 0.2F);
        std::vector<int> tenths;
        for (size_t i = 0; i < each.tenths.size(); ++i) {
            note.Simulate(pattern, 0.5F);
            tenths.push_back(int(std::round(note.currPosition * 10)));
        }
        EXPECT_EQ(tenths, each.tenths) << each.what;
    }
}

class FishingGameTest : public testing::Test {
protected:
    FishingGameTest() {
        game.rarity = engine::Make<WorldFishingRaritySetting>();
        game.rarity->goodMinimumValue = game.rarity->perfectMinimumValue = 0;
        game.rarity->goodMaximumValue = 0.6F;
        game.rarity->perfectMaximumValue = 0.3F;
        game.pattern = engine::Shared(&Pattern({1, 1}, 0.5F));
        game.onFishing.Add(owner, [this](RESULT result) { taps.push_back(result); });
        game.onEndGame.Add(owner, [this](bool isLanded) { ends.push_back(isLanded); });
    }

    engine::TestWorld world;
    engine::Scope owner;
    WorldFishingController& game = world.Create("Game").Add<WorldFishingController>();
    std::vector<RESULT> taps;
    std::vector<bool> ends;
};

TEST_F(FishingGameTest, WhoDoesNothingLosesAPointOrThreeEachSecondUntilLuckDecides) {
    game.successScore = 100;
    game.fishingTimeOverRateMin = game.fishingTimeOverRateMax = 2;
    game.StartGame();
    EXPECT_EQ(game.CurrentScore(), 97);
    // Fifteen seconds in steps that end with whole frames.
    world.Run(14.9);
    EXPECT_TRUE(ends.empty());
    world.Run(0.2);
    EXPECT_EQ(game.CurrentScore(), 52);
    EXPECT_EQ(ends, std::vector{true});
    EXPECT_TRUE(game.IsLuckySuccess());
    world.Run(5);
    EXPECT_EQ(ends.size(), 1U);
}

TEST_F(FishingGameTest, ATapCountsWhereTheFishIsAndOnlyTwoASecond) {
    game.successScore = 200;
    game.StartGame();
    game.OnClickFishing();
    world.Run(0.3);
    game.OnClickFishing();
    EXPECT_TRUE(taps.empty()) << "too soon";
    auto tapAt = [this](double seconds) {
        world.Run(seconds);
        game.OnClickFishing();
        game.OnClickFishing();
        world.Run(0.1);
    };
    // At about 0.3, 0.55 and 0.85 of the bar.
    tapAt(0.2);
    EXPECT_EQ(game.CurrentScore(), 97 + 70);
    tapAt(0.45);
    tapAt(0.5);
    EXPECT_EQ(taps, (std::vector{RESULT::PERFECT, RESULT::GOOD, RESULT::MISS}));
    EXPECT_TRUE(ends.empty());
    game.successScore = 150;
    world.Run(0.1);
    EXPECT_EQ(ends, std::vector{true});
    EXPECT_FALSE(game.IsLuckySuccess());
}

TEST_F(ScreenTest, AFishPullsAndSwimsToAndFro) {
    UseOwnContent(world);
    MasterData::WithTables tables({"Fish", "FishingGauge", "Constants"});
    // One that never turns by chance.
    qwpb::FishSpecies minnow;
    minnow.set_species("fish_minnow");
    minnow.set_grade("silver");
    minnow.set_size(10);
    auto* game = WorldFishingController::Catch(minnow);
    ASSERT_TRUE(game);
    // One thing loads after the other; the clock stands still meanwhile.
    auto load = [this] {
        for (int i = 0; i < 5; ++i) world.Settle();
    };
    load();
    world.Run(1.2);
    game->OnClickFishing();
    // What a tap was worth is shown by an effect, which is loaded then.
    for (int i = 0; i < 12; ++i) {
        world.Step();
        load();
    }
    ExpectLook("module/app/world/activity/fishing/game", "Fight");
}

}  // namespace
}  // namespace QuveloWorld
