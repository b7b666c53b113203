/*
 * Checks the spotlights' game from single lights on their paths up to whole rounds with two
 * players, "me" and "ann". The fixture loads a round or brings it as far as play, and the tests
 * then move avatars, let time pass or raise events, and look at positions, points and what was
 * sent to the server. Waiting goes by conditions with a limit of time, since the phases before
 * play take a while.
 */
#include "engine/device/Screen.h"
#include "engine/graphics/Camera.h"
#include "module/app/party/game/spotlight/PartyGameSpotlights.h"
#include "module/app/party/game/spotlight/SpotlightPreview.h"
#include "module/app/party/testing/GameStage.h"

using namespace QuveloParty;
using State = PartyGameSpotlights::State;

namespace {

class Spotlights : public GameStage {
protected:
    PartyGameSpotlights& Load(int64_t seed = 0) {
        auto& game = Enter<PartyGameSpotlights>(qwpb::PGT_Spotlight, {"me", "ann"}, seed);
        EXPECT_TRUE(world.RunUntil([this] { return !server.Names().empty(); }));
        return game;
    }
    // GamePlayTime is negative until play begins. The extra step lets the game act on the first
    // positive time before a test looks at it.
    PartyGameSpotlights& Play(int64_t seed = 0) {
        auto& game = Load(seed);
        StartGame();
        EXPECT_TRUE(world.RunUntil([&game] { return game.GamePlayTime() > 0; }, 20));
        world.Step();
        return game;
    }
    engine::SceneObject& Avatar(const char* user) const {
        return PartyGamePlayerRegistry::Get(user)->container->Object();
    }
    static std::vector<Spotlight*> Lights(const PartyGameSpotlights& game) {
        return game.spotlightRoot->GetAllBelow<Spotlight>();
    }
    /// Where the boxes stand and the lights come in.
    static std::vector<engine::Vector3> Course(const PartyGameSpotlights& game) {
        std::vector<engine::Vector3> course;
        for (const auto& place : game.boxRoot->Children())
            if (place->ChildCount() > 0) course.push_back(place->Position());
        // The lights' positions are added after the boxes, so two courses can be compared entry by
        // entry only if both rounds have the same number of each.
        for (Spotlight* light : Lights(game)) course.push_back(light->Object().Position());
        return course;
    }
};

TEST(SpotlightPaths, LightsFollowTheirPathsCellByCell) {
    engine::TestWorld world;
    auto& light = world.Create("Light").Add<Spotlight>();
    light.Init(1, 0.05F);
    light.SetPath({{{{0, 0}, {1, 0}, {1, 1}}}, {{{1, 1}, {1, 2}, {1, 3}}}});
    light.UpdatePosition(1);
    EXPECT_EQ(light.Object().Position(), engine::Vector3()) << "hidden ones aren't moved";
    light.SetIsShow(true);
    light.UpdatePosition(2);
    // Cell (1, 1) lies at x = (1 - 2) * 2.3 = -2.3 and z = (3.5 - 1) * 2.3 = 5.75, so z falls as
    // the row grows. Two steps of a second each lead there.
    EXPECT_NEAR(light.Object().Position().x, -2.3, 1e-4);
    EXPECT_NEAR(light.Object().Position().z, 5.75, 1e-4);
    light.UpdatePosition(4);
    // The second path begins in the cell where the first ends, and that costs no time: after 4
    // steps the light is in (1, 3), at z = 0.5 * 2.3 = 1.15.
    EXPECT_NEAR(light.Object().Position().z, 1.15, 1e-4);
    // A diagonal step takes longer.
    light.SetPath({{{{1, 1}, {2, 2}}}});
    light.UpdatePosition(1.414F / 2);
    EXPECT_NEAR(light.Object().Position().x, -1.15, 0.01);
}

TEST(SpotlightPaths, APreviewRunsAlongThemUntilItIsStopped) {
    engine::TestWorld world;
    auto& light = world.Create("Light").Add<Spotlight>();
    auto& preview = world.Create("Preview").Add<SpotlightPreview>();
    preview.setting = engine::Make<SpotlightSetting>();
    preview.spotlight = light;
    preview.targetPath = {{{{0, 0}, {4, 0}}}};
    preview.Play();
    world.Run(2);
    // The path is 4 cells long at a second each, so after 2 seconds the light is over the middle
    // column, where x is 0. The tolerance leaves room for a frame or two.
    EXPECT_NEAR(light.Object().Position().x, 0, 0.1);
    preview.Stop();
    world.Run(1);
    EXPECT_FALSE(light.Object().Active());
    EXPECT_NEAR(light.Object().Position().x, 0, 0.1);
}

TEST_F(Spotlights, WhoStandsAtTheFloorsEdgeIsInThePicture) {
    auto& game = Play();
    auto& camera = *game.view->GetBelow<engine::Camera>();
    for (engine::Vector2 size :
         {engine::Vector2(750, 1334), engine::Vector2(750, 1624), engine::Vector2(1624, 750)}) {
        engine::Screen::SetSize(int(size.x), int(size.y));
        world.Step();
        // The camera has the screen's shape once that is drawn.
        EXPECT_FALSE(world.Picture().pixels.empty());
        // The floor is 5 * 2.3 = 11.5 wide and 8 * 2.3 = 18.4 deep, so its edges are at 5.75 and
        // 9.2 from the middle.
        for (float x : {-5.8F, 5.8F}) {
            for (float z : {-9.0F, 9.0F}) {
                for (float y : {0.0F, 1.3F}) {
                    auto at = camera.ToViewport({x, y, z});
                    // In the viewport the picture goes from 0 to 1 on both axes. The smaller
                    // coordinate is held against 0 and the larger against 1, which covers all four
                    // sides.
                    EXPECT_GT(std::min(at.x, at.y), 0)
                        << size.x << ", " << x << " " << y << " " << z;
                    EXPECT_LT(std::max(at.x, at.y), 1)
                        << size.x << ", " << x << " " << y << " " << z;
                }
            }
        }
    }
}

TEST_F(Spotlights, TheSameSeedMakesTheSameStageAndLightsNeverGetStuck) {
    auto& game = Play(7);
    EXPECT_TRUE(SpotlightSetting::IsValidAllPoint(game.setting->pathList));
    auto course = Course(game);
    EXPECT_GT(course.size(), size_t(game.setting->NumberOfBox));
    // The first game ends here and its reference must not be used any more; what is compared later
    // was copied into the course before.
    round.reset();
    PartyGamePlayerRegistry::Clear();
    // This seed differs from 7 only above the lower 32 bits, and the stage is expected to be the
    // same.
    auto same = Course(Play((int64_t(3) << 32) + 7));
    ASSERT_EQ(same.size(), course.size());
    for (size_t i = 0; i < course.size(); ++i) EXPECT_LT(glm::distance(same[i], course[i]), 0.1F);
}

TEST_F(Spotlights, WhoFloatsDownThrowsTheShadowOnTheStage) {
    hasLooks = true;
    Load();
    // Its own one, below the shoes.
    auto shade = [] {
        const auto* avatar = PartyGamePlayerRegistry::Get("me")->container->context();
        // Without an avatar the result is -1, which is neither of the two strengths expected
        // below, so a missing look can't pass for a right one.
        return avatar ? avatar->Renderer()->materials.back()->Number("_Strength") : -1;
    };
    const engine::SceneObject& shadow = *Avatar("me").Child("Shadow");
    StartGame();
    // One step after falling below 2 the avatar must still be more than 1 above the stage, so the
    // shadow is measured clearly in the air.
    ASSERT_TRUE(world.RunUntil([&] { return Avatar("me").LocalPosition().y < 2; }, 20));
    world.Step();
    const float stage = Avatar("me").Parent()->Position().y;
    EXPECT_GT(Avatar("me").Position().y, stage + 1);
    EXPECT_NEAR(shadow.Position().y, stage, 0.05);
    EXPECT_EQ(shade(), 0);
    float high = shadow.LocalScale().x;
    ASSERT_TRUE(world.RunUntil([&] { return Avatar("me").LocalPosition().y < 0.1F; }, 20));
    world.Step();
    EXPECT_GT(shadow.LocalScale().x, high);
    EXPECT_EQ(shade(), 1);
}

TEST_F(Spotlights, AThumbFindsTheJoystickBeforeTheLightsComeOn) {
    auto& game = Load();
    StartGame();
    ASSERT_TRUE(world.RunUntil([&game] { return game.joystick->Object().InScene(); }, 20));
    // More than a second is left before play at this moment, and the joystick is already there but
    // takes no input.
    EXPECT_LT(game.GamePlayTime(), -1);
    EXPECT_TRUE(game.joystick->blockInput);
    ASSERT_TRUE(world.RunUntil([&game] { return game.GamePlayTime() > 0; }));
    world.Step();
    EXPECT_FALSE(game.joystick->blockInput);
}

TEST_F(Spotlights, WhoStandsInALightIsOutInTheEnd) {
    auto& game = Load();
    Avatar("me").GetOrAdd<engine::Collider>().trigger = true;
    StartGame();
    ASSERT_TRUE(world.RunUntil([&game] { return game.GamePlayTime() > 1; }, 20));
    ASSERT_TRUE(Lights(game).front()->IsShow());
    EXPECT_EQ(game.Score(0), game.setting->startScore);
    // The light moves on, so the avatar is put under it again whenever the condition is asked. 30
    // points at one per 0.05 seconds last 1.5 seconds, well within the limit of 6.
    EXPECT_TRUE(world.RunUntil(
        [&] {
            Avatar("me").SetPosition(Lights(game).front()->Object().Position());
            return game.Score(0) == 0;
        },
        6));
    world.Step();
    // At the latest the points are gone about 7 seconds into a game of 30, which leaves some 23.
    EXPECT_GT(Sent().spotlightinfo().remaintime(), 20);
    EXPECT_FALSE(Sent().isplay());
    // And isn't told of a second time.
    (void)server.Names();
    world.Run(game.setting->playTime);
    EXPECT_EQ(std::ranges::count(server.Names(), "EndPartyGame"), 0);
    Finish({"ann", "me"});
    EXPECT_TRUE(world.RunUntil([this] { return isShown; }));
}

TEST_F(Spotlights, TimeAwayCostsPointsOnlyWhileItIsPlayed) {
    auto& game = Load();
    StartGame();
    // Of this time only the last second falls into play. At a point per 0.05 seconds it costs 20
    // of the 30 points, so about 10 are left.
    world.Away(PartyGameSpotlights::FORCE_START_TIME + 1);
    world.Step();
    // A slow device plays at once, too: one second counts.
    EXPECT_NEAR(game.Score(0), game.setting->startScore - 1 / game.setting->penaltyTick, 1);
    EXPECT_TRUE(game.joystick->Object().InScene());
    world.Run(game.setting->playTime);
    // Lights may have taken points as well, so the report is compared with what is left and not
    // with a fixed number.
    int left = game.Score(0);
    EXPECT_EQ(Sent().spotlightinfo().remainhp(), left);
    EXPECT_EQ(Sent().bonusscore(), game.GetBonuseScore(left));
    // The round is over for this user, so being away must cost nothing now.
    world.Away(10);
    EXPECT_EQ(game.Score(0), left);
}

TEST_F(Spotlights, OthersGoWhereTheyWere) {
    dispatcher->OnEnable();
    auto& game = Play();
    auto* ann = Avatar("ann").Get<SpotlightCharacterMoveListener>();
    ASSERT_TRUE(ann && ann->evt);
    // Raises a move of "ann" as if it had come from her device, stamped with the server's present
    // time and lasting 0.1 seconds.
    auto move = [&](float x, int state) {
        qwpb::DivisionEvent event;
        event.set_eventtype(qwpb::ET_Move);
        event.set_sender("ann");
        event.set_ts(dispatcher->serverTime().Now());
        event.mutable_movedata()->mutable_local()->set_x(x);
        event.mutable_movedata()->set_period(0.1F);
        event.mutable_movedata()->set_jumpstate(state);
        ann->evt->Raise(event);
    };
    move(1, 0);
    move(2, int(SpotlightCharacterMovementBase::PLAY_STATE::FAIL));
    // 99 is no PLAY_STATE, so the state of the move before, FAIL, has to stay.
    move(3, 99);
    world.Run(0.18);
    float x = Avatar("ann").LocalPosition().x;
    // The three moves came at once but are played one after another: after 0.18 seconds the avatar
    // is still short of 2 instead of having jumped to 3.
    EXPECT_TRUE(x > 0 && x < 2) << x;
    world.Run(0.5);
    EXPECT_EQ(Avatar("ann").LocalPosition().x, 3);
    EXPECT_EQ(ann->PlayState(), SpotlightCharacterMovementBase::PLAY_STATE::FAIL);
    EXPECT_EQ(game.Score(1), game.setting->startScore);
}

TEST_F(Spotlights, EarlyRanksEndItInEveryPhase) {
    engine::Color ambient = engine::Light::Ambient();
    // The ranks come at four different moments after the start, and each time the round must still
    // reach its result.
    for (double seconds : {0.1, 4.0, 6.2, 12.0}) {
        // Left over from the pass before, this would end the wait for the result at once.
        isShown = false;
        PartyGamePlayerRegistry::Clear();
        Load();
        StartGame();
        world.Run(seconds);
        Leave("ann");
        Finish({"me"});
        EXPECT_TRUE(world.RunUntil([this] { return isShown; })) << seconds;
        round.reset();
        // With the round gone, nothing that it put on the avatar may stay, and the ambient light
        // must be as it was before the first round.
        EXPECT_FALSE(Avatar("me").Get<SpotlightCharacterMovementBase>());
        EXPECT_FALSE(Avatar("me").Get<engine::Body>());
        EXPECT_EQ(engine::Light::Ambient(), ambient);
    }
}

}  // namespace
