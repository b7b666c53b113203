/*
 * Tests the animations frame by frame, and also the map's lifts and its transfer effect. Frames
 * steps the world by a tenth of a second at a time and joins what each frame shows into one
 * string, so a whole course can be compared at once. Intervals are set a little below a multiple
 * of the frame time, because the timers must exceed them and rounding could otherwise shift a
 * change by a frame.
 */
#include "module/app/minigame/map/EffectAnimations.h"

#include <gtest/gtest.h>

#include "engine/scene/Scenes.h"
#include "engine/testing/TestWorld.h"
#include "module/app/minigame/map/MiniGame4MapController.h"

namespace {

using engine::Vector3;

class EffectAnimationsTest : public testing::Test {
protected:
    /// What a frame of a tenth of a second shows, one after the other.
    template <typename Show>
    std::string Frames(int count, Show show) {
        std::string shown;
        for (int i = 0; i < count; ++i) {
            world.Step(0.1);
            shown += show();
        }
        return shown;
    }
    engine::TestWorld world;
};

TEST_F(EffectAnimationsTest, ASequenceGoesRoundOrForthAndBackAndRestsAtItsEnds) {
    struct {
        bool pingPong;
        float sleep;
        bool hides;
        // The expected course over nine frames: a digit is the index of the picture shown, a dash
        // a hidden picture.
        const char* shown;
    } const cases[] = {{false, 0, false, "012301230"},
                       {true, 0, false, "012321012"},
                       {false, 0.2F, false, "012333012"},
                       {false, 0.2F, true, "012---012"}};
    for (const auto& test : cases) {
        auto& object = world.Create();
        // The picture has to come before the tween, which throws when it is created without one.
        auto& picture = object.Add<engine::Picture>();
        auto& tween = object.Add<MsEffectTween>([&](MsEffectTween& made) {
            made.mIsSequence = true;
            made.mPingPong = test.pingPong;
            // Every frame of 0.1 passes this gap and leaves 0.001 over. In the fourth frame the
            // timer stands at 0.004 and the pause of 0.2 takes it to -0.196; it then reads -0.096,
            // 0.004 and 0.104, so the last picture stays for three frames and the seventh shows
            // picture 0.
            made.mSeqGap = 0.099F;
            made.mSeqSleep = test.sleep;
            made.mHideInSleep = test.hides;
            for (int i = 0; i < 4; ++i)
                made.mSeqSprites.push_back(engine::Make<engine::Texture>(1, 1));
        });
        EXPECT_EQ(Frames(9,
                         [&] {
                             auto found = std::ranges::find(tween.mSeqSprites, picture.texture);
                             return picture.Enabled()
                                        ? std::to_string(found - tween.mSeqSprites.begin())
                                        : "-";
                         }),
                  test.shown);
        tween.SetIsSequence(false);
        // The picture had no texture when the tween was created, so it goes back to none.
        EXPECT_FALSE(picture.texture);
        DestroyNow(object);
    }
}

TEST_F(EffectAnimationsTest, RectanglesGoFromOnePlaceToAnotherAndBack) {
    for (auto type : {MsEffectType::Loop, MsEffectType::PingPong}) {
        auto& object = world.Create();
        object.Add<MsEffectMoveTo>([&](MsEffectMoveTo& made) {
            made.mType = type;
            made.mTo = {4, 0, 0};
            made.mDuration = 0.4F;
            made.mFPS = 10;
        });
        std::string places = Frames(8, [&] {
            return std::to_string(int(std::round(engine::UiRect::Of(object).Position().x)));
        });
        // A step covers 0.1 of 0.4 seconds, a quarter of the way, or 1 of 4. The fourth step ends
        // the course: Loop is back at 0 without ever showing 4, while PingPong shows 4 and
        // returns.
        EXPECT_EQ(places, type == MsEffectType::Loop ? "12301230" : "12343210");
        DestroyNow(object);
    }
}

TEST_F(EffectAnimationsTest, ChildrenAreLitInTurn) {
    auto& chain = world.Create();
    for (int i = 0; i < 3; ++i) engine::SceneObject::Create("", chain).SetActive(false);
    // The timer reads 0.1, then 0.2, which exceeds 0.19 and leaves 0.01. So the first child is
    // seen for one frame, the later ones for two each.
    chain.Add<MsEfectTurboLight>([](auto& made) { made.mCD = 0.19F; });
    EXPECT_EQ(Frames(8,
                     [&] {
                         std::string lit;
                         for (const auto& child : chain.Children())
                             lit += child->Active() ? "*" : ".";
                         return lit + " ";
                     }),
              "*.. .*. .*. ..* ..* *.. *.. .*. ");
}

TEST_F(EffectAnimationsTest, SomethingTurnsForAWhile) {
    auto& object = world.Create();
    object.Add<MsEffectRotate>([](MsEffectRotate& made) {
        made.mSpeed = 90;
        // Nine frames make 0.9 seconds and 9 * 9 = 81 degrees, still within the time; the tenth
        // reaches 1.0 and hides the object.
        made.mDuration = 0.95F;
    });
    Frames(9, [] { return ""; });
    EXPECT_TRUE(object.Active());
    EXPECT_NEAR(object.LocalAngles().z, 81, 0.1);
    world.Step(0.1);
    EXPECT_FALSE(object.Active());
}

TEST_F(EffectAnimationsTest, ALiftGoesStepByStepOrJumpsFarWays) {
    using MiniGame::MiniGame4MapController;
    auto& map = world.Create("Map");
    auto& low = engine::SceneObject::Create("Low", map);
    auto& high = engine::SceneObject::Create("High", map);
    low.SetPosition({3, 0, 0});
    auto& controller = map.Add<MiniGame4MapController>(
        [&](MiniGame4MapController& made) { made.gears = {low, high}; });
    controller.OnReceivePos(100);
    controller.UpdateGears();
    // One call lifts the second gear twice as far as the first.
    EXPECT_NEAR(low.Position().y, 0.004, 1e-5);
    EXPECT_NEAR(high.Position().y, 0.008, 1e-5);
    for (int i = 0; i < 200; ++i) controller.UpdateGears();
    // At 0.008 a call, 201 calls would make 1.608, so the gear has come to rest at its goal: 100
    // received is a height of 1.
    EXPECT_NEAR(high.Position().y, 1, 0.01);
    controller.OnReceivePos(500);
    // From about 1 to 5 is far enough for a jump: the height is there without any call of
    // UpdateGears, and x keeps its 3.
    EXPECT_EQ(low.Position(), Vector3(3, 5, 0));
}

TEST_F(EffectAnimationsTest, WhoGoesByMagicIsGoneForASecond) {
    auto told = std::make_shared<std::string>();
    // Both callbacks hold the string by shared pointer, so it stays valid for as long as the
    // routine keeps them.
    engine::Dispatcher::Start(MiniGame::MiniGame4MapController::GenerateTransferEffect(
        {0, 1, 0}, {5, 1, 0}, [told] { *told += "gone "; }, [told] { *told += "there"; }));
    world.Run(0.65);
    EXPECT_EQ(*told, "");
    world.Run(0.95);
    // The checks stand at 0.65, 1.6 and 1.8 seconds: the first callback comes between the first
    // two, the second between the last two.
    EXPECT_EQ(*told, "gone ");
    world.Run(0.2);
    EXPECT_EQ(*told, "gone there");
}

}  // namespace
