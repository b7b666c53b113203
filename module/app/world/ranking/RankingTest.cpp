/*
 * Checks the rankings from the texts of single scores up to whole boards in a map. Plain tests
 * cover the sums behind places and times, ScreenTest compares popups with pictures, and BoardsTest
 * runs RankingBoards with two small games and a server whose answers the tests decide. Board tests
 * set up the games, places and answers first and then call Begin, because loading the map is what
 * asks for rankings. After that they move time on, mostly by the eight seconds of a turn.
 */
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "module/QUVELO.API/QuveloServiceManager.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/room-common/Misc.h"
#include "module/app/world/ranking/RankingBoards.h"
#include "module/app/world/ranking/WorldRankingController.h"
#include "module/app/world/ranking/WorldRankingRewardController.h"
#include "module/app/world/testing/Complaints.h"
#include "module/app/world/testing/MapTest.h"
#include "module/app/world/testing/ScreenTest.h"

namespace QuveloWorld {
namespace {

constexpr const char* folder = "module/app/world/ranking";

// The id is the name as well, so the ranker "me" is taken for the user and gets the mark of the
// own row.
Ranks RanksOf(const std::vector<std::pair<std::string, double>>& rankers) {
    Ranks ranks;
    for (const auto& [name, score] : rankers) {
        qwcommonpb::Rank& rank = ranks.emplace_back();
        rank.set_id(name);
        rank.set_name(name);
        rank.set_score(score);
    }
    return ranks;
}

TEST(RankingText, WritesPlacesAndScoresAsTheGameCountsThem) {
    engine::TestWorld world;
    EXPECT_EQ(RankingText::Score(60, SCORE_TYPE::SCORE), "60");
    // 75.456 seconds are one minute and 15.456 seconds. Fractions are cut and not rounded, so the
    // hundredths below are 45 and not 46.
    EXPECT_EQ(RankingText::Score(75.456, SCORE_TYPE::TIMER_MM_SS), "01:15");
    EXPECT_EQ(RankingText::Score(75.456, SCORE_TYPE::TIMER_MM_SS_FF), "01:15.45");
    // A negative time is written as zero.
    EXPECT_EQ(RankingText::Score(-1, SCORE_TYPE::TIMER_MM_SS_FF), "00:00.00");
    std::string keys;
    // The ranks lie on both sides of each border: 4 and 1000 share a text, 1001 is out, and -1 is
    // for who didn't take part.
    for (int rank : {-1, 0, 3, 4, 1000, 1001}) {
        std::string key = RankingText::Rank(rank);
        // What follows the last underscore is enough to tell the keys apart.
        keys += key.substr(key.rfind('_') + 1) + " ";
    }
    EXPECT_EQ(keys, "NoAttendance 0 3 4to1000 4to1000 1000out ");
}

TEST(WorldRankingController, TellsWhichPlacesGetWhatAndHowLongTheSeasonLasts) {
    engine::TestWorld world;
    std::string places;
    // From 3 to 10 is a gap, so that line starts at 4; from 1 to 2 there is none, and the place
    // stands alone.
    for (const auto& line : WorldRankingController::Lines(
             {{1, "", 5}, {2, "", 4}, {3, "", 3}, {10, "", 2}, {50, "", 1}})) {
        places += line.places + " ";
    }
    EXPECT_EQ(places, "1 2 3 4~10 11~50 ");
    double now = Misc::ServerTime();
    // Zero and infinity stand for a season without an end, which has no text at all, unlike one
    // that is over.
    for (double never : {0.0, double(INFINITY)}) {
        EXPECT_EQ(WorldRankingController::RemainTime(never), "");
    }
    EXPECT_EQ(WorldRankingController::RemainTime(now - 5), "00:00");
    // 3661 seconds are one hour, one minute and a second. The second to spare keeps the minute
    // from changing while the test runs.
    EXPECT_EQ(WorldRankingController::RemainTime(now + 3661), "01:01");
    // 7501 seconds beyond the day are 2 hours, 5 minutes and a second. Only the end is compared,
    // as the text for the days comes before it.
    EXPECT_TRUE(WorldRankingController::RemainTime(now + 86400 + 7501).ends_with(" 02:05"));
}

TEST_F(ScreenTest, TheSeasonsRankingShowsTheBestAndTheUsersOwnPlace) {
    QuveloUserInfo::Instance().name = "Mina";
    // Rank 1204 is far below the four rankers, so the user's own row has to appear. The names try
    // a text that is too long and other scripts, one of them written from right to left.
    WorldRankingObjectArea::ResRanking ranking{
        .myRank = 1204,
        .myScore = 96.5,
        .seasonEndTime = Misc::ServerTime() + 200000,
        .ranking = RanksOf({{"Ben with a name that is far too long", 1234.5},
                            {"은지", 990},
                            {"Ann", 871},
                            {"مريم", 400}}),
        .rewards = {{1, "coin", 1000}, {2, "coin", 500}, {3, "coin", 300}, {100, "coin", 20}}};
    // The ranking is handed over directly, so no server has a part in this.
    WorldRankingController::ShowWorldRanking(ranking, SCORE_TYPE::SCORE);
    world.Run(0.5);
    ExpectLook(folder, "Season");
    auto* popup = WorldBasePopup::FindActive<WorldRankingController>();
    // The tabs are there because the ranking has rewards; without them Fill hides the tabs.
    Tap(*popup->tabs->Child("Rewards"));
    world.Run(0.3);
    ExpectLook(folder, "Rewards");
}

TEST_F(ScreenTest, ARewardSaysWhatItIsAndWhatFor) {
    // Filled by hand and not through ShowSeason, so only the look is tested, here without the text
    // for the rank.
    auto* popup = WorldBasePopup::Create<WorldRankingRewardController>();
    popup->picture->Show({"coin", "", "", ""});
    popup->textReward->text = "1,000 coins";
    popup->descReward->text = "You were number 3 last season.";
    popup->textRank->Object().SetActive(false);
    popup->Open();
    world.Run(0.5);
    ExpectLook(folder, "Reward");
}

/// A game that is ranked in the room only.
class Races : public WorldFeature, public IRankings {
public:
    // Answers before it returns, so ShowRoom runs while RefreshRoomRanking is still asking. The
    // title stays the usual one, by which the tests know this board.
    bool AskRoomRanking(Show show) override {
        ++asked;
        show(SCORE_TYPE::TIMER_MM_SS_FF, RanksOf({{"ann", 61.5}, {"me", 75.456}}));
        return true;
    }
    int asked = 0;
};

class Jumps : public WorldFeature, public IRankings {
public:
    bool AskRoomRanking(Show show) override {
        // Silent, it still says that it is ranked here but never answers, just as when an answer
        // gets lost. With empty `ranks` it does answer, with nobody.
        if (!isSilent) show(SCORE_TYPE::SCORE, ranks);
        return true;
    }
    std::string RoomTitle() const override { return "Jumps"; }
    Ranks ranks;
    bool isSilent = false;
};

class BoardsTest : public MapTest {
protected:
    // Writes the rows of the boards whose title ends with `board` as "name score ", with "!" after
    // the user's own score. No texts are loaded in most of these tests, so a title is its key and
    // "Room" finds "QW_Ranking_Room".
    static std::string Read(const std::string& board) {
        std::string text;
        for (auto* view : engine::Scenes::All<WorldRankingRankerView>()) {
            const auto* above = view->Object().GetAbove<WorldRankingBoardController>();
            if (!above || !above->title->text.ends_with(board)) continue;
            text += view->nickname->text + " " + view->score->text +
                    (view->me->Object().Active() ? "! " : " ");
        }
        return text;
    }
    // Joins the titles of the boards in the scene, so two seen at once would not equal a single
    // title.
    static std::string Seen() {
        std::string titles;
        for (auto* board : engine::Scenes::All<WorldRankingBoardController>())
            if (board->Object().InScene()) titles += board->title->text;
        return titles;
    }
};

TEST_F(BoardsTest, TheRoomsBoardShowsWhatIsPlayedHereAndTheWorldsTheLastSeason) {
    auto& races = scene.Add<Races>();
    auto& boards = scene.Add<RankingBoards>();
    // "WORLD" in the name makes the first place the world's; the other becomes the room's.
    for (const char* name : {"BOARD_WORLD", "Board"}) {
        auto& place = world.Create(name);
        place.tag = "RankingBoard";
        place.SetPosition({0, 2, 5});
    }
    auto& area = world.Create("Ranking");
    area.Add<engine::Collider>();
    area.Add<WorldMermaidRankingObjectArea>();
    // Nothing here has a world ranking of its own among the games, so the board falls back on the
    // area's last season.
    server.Answer(QWorld::GetMermaidUnderwaterCaveWorldRankingPrev, [](const auto&) {
        qwpb::ResGetMermaidUnderwaterCaveWorldRankingPrev told;
        auto& best = *told.add_prevworldrank();
        best.set_name("bob");
        best.set_score(40);
        return told;
    });
    server.Answer(QWorld::GetMermaidUnderwaterCaveWorldRankingReward, [](const auto&) {
        qwpb::ResGetMermaidUnderwaterCaveWorldRankingReward told;
        told.set_premyrank(3);
        told.mutable_cash()->set_cashid("coin");
        // The user's coins are expected to be 500 afterwards, so `cash` is what counts for them
        // and not the 20.
        told.mutable_cash()->set_cash(500);
        told.mutable_cash()->set_changedcash(20);
        return told;
    });
    Begin();
    world.Run(0.2);
    // "- -- " is a free place, which the room's board shows and the world's leaves out.
    EXPECT_TRUE(Read("Room").starts_with("ann 01:01.50 me 01:15.45! - -- ")) << Read("Room");
    EXPECT_EQ(Read("World"), "bob 40 ");
    // It is the user's also when nothing can show it.
    EXPECT_EQ(QuveloUserInfo::Instance().coin, 500);
    boards.RefreshRoomRanking(races);
    // Once when the map was loaded and once just now. The timer hasn't run yet in 0.2 seconds.
    EXPECT_EQ(races.asked, 2);
}

TEST_F(BoardsTest, GamesWithResultsTakeTurnsBelowTheirNames) {
    auto& jumps = scene.Add<Jumps>();
    auto& races = scene.Add<Races>();
    auto& boards = scene.Add<RankingBoards>();
    world.Create("Board").tag = "RankingBoard";
    Begin();
    // Nobody has jumped yet.
    for (int i = 0; i < 2; ++i) {
        // The jumps have answered with nobody, so the races are the only ones with results and
        // stay through two turns.
        EXPECT_EQ(Seen(), "QW_Ranking_Room");
        world.Run(8);
    }
    jumps.ranks = RanksOf({{"bob", 12}});
    boards.RefreshRoomRanking(jumps);
    // The jumps have results now, but so has the board that is seen, and it keeps its time.
    EXPECT_EQ(Seen(), "QW_Ranking_Room");
    world.Run(8);
    EXPECT_EQ(Seen(), "Jumps");
    EXPECT_EQ(Read("Jumps").substr(0, 7), "bob 12 ");
    // Somebody else's result changes the ranking, not what the board is about.
    boards.RefreshRoomRanking(races);
    // New results for the races must not bring their board back before its turn.
    EXPECT_EQ(Seen(), "Jumps");
    world.Run(8);
    EXPECT_EQ(Seen(), "QW_Ranking_Room");
}

TEST_F(BoardsTest, ResultsThatCouldntBeHadComeLater) {
    auto& jumps = scene.Add<Jumps>();
    scene.Add<RankingBoards>();
    world.Create("Board").tag = "RankingBoard";
    // The board is put up but never told, which is what makes the timer ask again.
    jumps.isSilent = true;
    jumps.ranks = RanksOf({{"bob", 12}});
    Begin();
    world.Run(1);
    EXPECT_FALSE(Read("Jumps").contains("bob"));
    jumps.isSilent = false;
    // Nine seconds in all, so the timer has run once, with the game answering this time.
    world.Run(8);
    EXPECT_TRUE(Read("Jumps").starts_with("bob 12 "));
}

TEST_F(BoardsTest, WhoGetsNoRewardHearsWhyButNothingOfALostQuestion) {
    auto& complaints = scene.Add<Complaints>();
    auto& station = world.Create("Station").Add<WorldRankingObjectArea>();
    auto& tower = world.Create("Tower").Add<Game::JumpGameRankingObjectArea>();
    Begin();
    // Asks as RankingBoards does, without a touch, so only a refusal may be heard.
    auto ask = [&] { station.RequestReward(station, [](const auto&) {}); };
    ask();
    Lose();
    EXPECT_EQ(complaints.heard, std::vector<std::string>());
    ask();
    Refuse("10326");
    // A click asks for the running season, where the handler passes the status on without sorting
    // out lost calls first.
    tower.OnClick();
    Refuse("10001");
    EXPECT_EQ(complaints.heard, (std::vector<std::string>{"GetSkiJumpReward", "GetJumpGameRank"}));
}

TEST_F(BoardsTest, ThePlaygroundHasBoards) {
    QuveloScreen::SetOrientation(engine::Orientation::LandscapeLeft);
    // Here real texts are loaded, since the picture shows words and not keys.
    auto english = engine::Resources::Load<Localization::LocalizationSet>("texts/English");
    Localization::Initialize(SystemLanguage::English, {&english, 1});
    scene.Add<Races>();
    scene.Add<RankingBoards>();
    // Turned to no angle, so that it stands straight to the camera, which looks from in front.
    Place("Rankings")->SetAngles({});
    auto& eye = world.Create("Eye");
    eye.SetPosition({0, 2.2F, -4.5F});
    eye.Add<engine::Camera>().background = {0.55F, 0.73F, 0.91F, 1};
    world.Create("Sun").Add<engine::Light>();
    Begin();
    world.Run(1);
    engine::ExpectPicture(world.Picture(), std::string(folder) + "/pictures/Boards.png");
}

}  // namespace
}  // namespace QuveloWorld
