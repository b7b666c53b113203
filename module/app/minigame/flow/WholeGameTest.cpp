/*
 * Plays the game from its first scene against a server on this machine, while web requests get
 * prepared answers. The fixture points the settings at that server, Match brings the user and a
 * second player into a round, and Until moves server and world forward together until a condition
 * holds. One test plays a round to its end and starts another. The parameterized one makes the
 * server refuse or drop a call and expects a message and the way out.
 */
#include <thread>

#include "engine/base/Text.h"
#include "engine/device/Input.h"
#include "engine/scene/Scenes.h"
#include "module/app/application/SceneChange.h"
#include "module/app/minigame/net/Settings.h"
#include "module/app/minigame/screen/UIGameResult.h"
#include "module/app/minigame/screen/UIMain.h"
#include "module/app/minigame/testing/ZombieTest.h"
#include "module/app/popup/MessageBox.h"
#include "module/app/world/movement/QuveloWorldJoystick.h"
#include "servers/zombie/ZombieServer.h"

using namespace MiniGame;
using Phase = GameRoad::Phase;

namespace {

/// All of the game as it is, with a server that plays by the rules. Only avatars are plain.
class WholeGameTest : public testing::Test {
protected:
    WholeGameTest() {
        QuveloUserInfo::Instance().hashCode = "me";
        QuveloService::hosts().API = "https://api.test";
        auto settings = engine::Make<Settings>();
        settings->GLOBAL_BETA_SERVER = "127.0.0.1";
        std::string address = server.Address();
        settings->GLOBAL_PORT = std::stoi(address.substr(address.find(':') + 1));
        settings->GlobalConfigAPI = "https://tables.test/";
        Settings::SetInstance(settings);
        // This list of versions is empty, so it names no table to fetch.
        world.http.Answer("https://tables.test", R"({"zombie_version": []})");
        world.http.Answer("https://api.test", R"({"isSuccess": true, "users": []})");
    }
    ~WholeGameTest() override {
        // This body runs before the members are destroyed, so the controller goes while world and
        // server still stand.
        if (auto* game = engine::Scenes::First<MiniGame4Controller>()) game->Destroy();
    }

    /// Real time passes too, and the server's.
    bool Until(const std::function<bool()>& test) {
        // Gives up after 5000 rounds, which is 100 seconds of game time and at least 5 of real
        // time.
        for (int i = 0; i < 5000 && !test(); ++i) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            server.Advance(0.02);
            world.Step(0.02);
        }
        return test();
    }
    bool Reaches(Phase phase) {
        // The road is looked up anew on each try, as it may not exist yet or may be replaced
        // between rounds; a missing one counts as not reached.
        return Until([phase] { return Find<GameRoad>() && Find<GameRoad>()->phase() == phase; });
    }
    bool IsAsked(const std::string& call) {
        bool heard = false;
        // Until asks its test once more before it returns, so a call that was heard once has to
        // stay heard, whatever the server's list holds by then.
        return Until([&] { return heard |= std::ranges::count(server.Heard(), call) > 0; });
    }
    template <typename T>
    static T* Find() {
        return VezeZurozu::Net::RoomController::Find<T>();
    }
    /// The user comes to the hall, then somebody else.
    void Match() {
        ASSERT_TRUE(Reaches(Phase::Matching));
        // Players can be reached only once the room exists, hence the wait for Matching first.
        // Both plain players are in place before "ann" joins and the round begins.
        Find<Players>()->localPlayer = PlainLocalPlayer(world);
        Find<Players>()->remotePlayer = PlainPlayer<PlainLoader, MiniGame4RemotePlayer>(world);
        ASSERT_TRUE(IsAsked("MatchRoom"));
        server.Join("ann");
        ASSERT_TRUE(Reaches(Phase::Playing));
    }

    engine::TestWorld world;
    ZombieServer server{{.zombie = 1, .damage = 400}};
};

}  // namespace

TEST_F(WholeGameTest, TheUserRunsIsCaughtAndPlaysAgain) {
    engine::Scenes::Load("minigamemain");
    Match();
    auto* stick = engine::Scenes::First<QuveloWorld::QuveloWorldJoystick>();
    ASSERT_TRUE(stick);
    engine::Vector2 thumb(200, 500);
    engine::Input::Press(0, thumb);
    world.Step();
    // The stick's base has moved under the thumb, give or take 2.
    EXPECT_LT(glm::distance(engine::Vector2(stick->base->Object().Position()), thumb), 2);
    engine::Input::Release(0);
    world.Step();
    stick->SetInput({0, 1});
    ASSERT_TRUE(Until([this] { return server.Position("me").z > 10; })) << "the server sees it run";
    stick->SetInput({0, 0});
    // The next step reads the user's position just once to put "ann" there, so the user has to
    // stand still by then.
    ASSERT_TRUE(Until([] { return Find<Players>()->GetMainPlayer()->Moving().action == 0; }));

    server.Move("ann", server.Position("me"));
    ASSERT_TRUE(Reaches(Phase::Over));
    // A round begins with one zombie; the caught user makes it two.
    EXPECT_TRUE(Until([] { return Find<Players>()->zombieCount() == 2; }));
    auto* result = engine::Scenes::First<UIGameResult>();
    ASSERT_TRUE(result);
    EXPECT_FALSE(engine::Scenes::First<UIMain>()) << "the result stands alone";
    result->PlayAgainEvent.Raise();
    // The old road is in phase Over. Either it is gone already or a new one is matching; Match
    // copes with both, since it waits for Matching itself.
    ASSERT_TRUE(
        Until([] { return !Find<GameRoad>() || Find<GameRoad>()->phase() == Phase::Matching; }));
    Match();
    // Back from two to one: the new round has taken nothing over from the last.
    EXPECT_EQ(Find<Players>()->zombieCount(), 1);
}

class WayIntoTheGameTest : public WholeGameTest, public testing::WithParamInterface<const char*> {};

/// Whatever fails on the way, the user reads it once, and comes home.
TEST_P(WayIntoTheGameTest, EndsInOneMessage) {
    world.Expect("出现异常");
    // The order is given before the scene loads, so it is in force from the game's first call on.
    server.Obey(GetParam());
    engine::Scenes::Load("minigamemain");
    ASSERT_TRUE(Reaches(Phase::Matching));
    Find<Players>()->localPlayer = PlainLocalPlayer(world);
    Find<Players>()->remotePlayer = PlainPlayer<PlainLoader, MiniGame4RemotePlayer>(world);
    ASSERT_TRUE(IsAsked("MatchRoom"));
    server.Join("ann");
    ASSERT_TRUE(Until([] { return engine::Scenes::First<MessageBox>(); }));
    // Some read slowly.
    world.Run(5);
    // The box must have outlasted the five seconds, or there would be nothing to press here.
    engine::Scenes::First<MessageBox>()->OnOk();
    EXPECT_TRUE(Until([] { return SceneChange::Next() == "minigameunload"; }));
}

INSTANTIATE_TEST_SUITE_P(Fails, WayIntoTheGameTest,
                         testing::Values("refuse MatchRoom", "refuse GetConfig times=2",
                                         "refuse StartListener", "drop StartListener"),
                         [](const auto& info) {
                             // Test names may hold only letters, digits and underscores, so
                             // "refuse GetConfig times=2" becomes "refuse_GetConfig_times2".
                             return engine::Text::Replace(
                                 engine::Text::Replace(info.param, " ", "_"), "=", "");
                         });
