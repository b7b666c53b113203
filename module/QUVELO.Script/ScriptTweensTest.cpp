/*
 * Runs short script sources that start tweens, and checks where the things they move end up. One
 * script environment lasts for a whole test, and its global `box` is the target; setBox points it
 * at another object, a light or a material. Time passes only through QuveloTweener::StepAll, which
 * is called on the class and not on the world, so a test decides the length of each step. Most
 * checks read the object in C++, while some sources check for themselves and throw, which Run
 * turns into text.
 */
#include <gtest/gtest.h>

#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "engine/scene/SceneObject.h"
#include "engine/script/ScriptEnvironment.h"
#include "engine/testing/TestWorld.h"
#include "engine/ui/Canvas.h"
#include "module/QUVELO.Script/ScriptClasses.h"
#include "module/QUVELO.Script/tweens/QuveloTweener.h"

namespace QUVELO::Script {
namespace {

using engine::Vector3;
using Quvelo::Utils::Eased;
using Quvelo::Utils::QuveloTweenEase;
using Quvelo::Utils::QuveloTweener;

class ScriptTweensTest : public testing::Test {
protected:
    ScriptTweensTest() {
        RegisterScriptClasses(scripts);
        // The source ends in a function, which is what Run hands back. As `var` at the top level,
        // `box` and the classes stay visible to the sources that follow.
        setBox =
            scripts
                .Run(
                    "var { Vector3, Vector4, QuveloTween, QuveloTweenEase, QuveloRotateMode } = "
                    "require('engine'); var box; to => { box = to; }",
                    "")
                ->As<engine::ScriptFunction>();
        setBox({ToScript(&box)});
    }
    std::string Run(std::string_view source) {
        const auto result = scripts.Run(source, "tween");
        return result ? "" : result.Error().text;
    }
    /// Where the box is after one second of all tweens, in ten steps.
    Vector3 After(std::string_view source) {
        box.SetLocalPosition({1, 0, 0});
        EXPECT_EQ(Run(source), "");
        // Ten steps of 0.1001 make 1.001 seconds, so rounding can't leave a tween of one second
        // unfinished. The count of 0 then also shows that nothing runs on into the next case.
        for (int i = 0; i < 10; i++) QuveloTweener::StepAll(0.1001F);
        EXPECT_EQ(QuveloTweener::Count(), 0U) << source;
        return box.LocalPosition();
    }

    // The order matters: `box` is made by `world`, and at the end setBox goes before the
    // environment it came from, and both before the world.
    engine::TestWorld world;
    engine::SceneObject& box = world.Create("Box");
    engine::ScriptEnvironment scripts;
    engine::ScriptFunction setBox;
};

TEST_F(ScriptTweensTest, MovesEndWhereTheyShall) {
    // Each case starts at (1, 0, 0). In the second, `true` makes y land on a whole number, 2.6
    // becoming 3. Blended moves add up: (1, 0, 0) + (1, 2, 0) + (0, 1, 1) = (2, 3, 1).
    // TweenKill(true) jumps to the end of a tween that has 5 seconds to go, while Kill by id
    // leaves the box where it was. In the last, 0.5 and 0.2 seconds follow each other within the
    // one second.
    const std::pair<const char*, Vector3> cases[] = {
        {"box.TweenMove(new Vector3(3, 4, 5), 1)", {3, 4, 5}},
        {"box.TweenLocalMoveY(2.6, 1, true, QuveloTweenEase.OutBounce); box.TweenMoveZ(5, 0.5)",
         {1, 3, 5}},
        {"box.TweenBlendableMoveBy(new Vector3(1, 2, 0), 1);"
         "box.TweenBlendableLocalMoveBy(new Vector3(0, 1, 1), 0.7)",
         {2, 3, 1}},
        {"box.TweenJump(new Vector3(4, 1, 0), 2, 0, 1)", {4, 1, 0}},
        {"box.TweenMove(new Vector3(9, 9, 9), 5); box.TweenKill(true)", {9, 9, 9}},
        {"box.TweenMove(new Vector3(9, 9, 9), 5).SetId('a'); QuveloTween.Kill('a')", {1, 0, 0}},
        {"box.TweenMoveX(5, 0.5).OnComplete(() => box.TweenMoveX(7, 0.2))", {7, 0, 0}},
    };
    for (const auto& [source, end] : cases) {
        const Vector3 at = After(source);
        EXPECT_LT(glm::distance(at, end), 1e-4F)
            << source << ": " << at.x << " " << at.y << " " << at.z;
    }
    EXPECT_EQ(After("box.TweenScale(3, 1); 1"), Vector3(1, 0, 0));
    EXPECT_EQ(box.LocalScale(), Vector3(3));
}

TEST_F(ScriptTweensTest, AJumpWithoutANumberIsOneArc) {
    Run("box.TweenJump(new Vector3(4, 0, 0), 2, 0, 1).SetEase(QuveloTweenEase.Linear)");
    std::vector<int> heights;
    for (int i = 0; i < 4; i++) {
        QuveloTweener::StepAll(0.25F);
        heights.push_back(int(std::round(box.Position().y * 10)));
    }
    // Tenths of the height 8t(1 - t), whose top is 2: at t = 0.25 it is 1.5, at 0.5 it is 2, at
    // 0.75 again 1.5. Linear easing makes a quarter of the time a quarter of the way.
    EXPECT_EQ(heights, (std::vector<int>{15, 20, 15, 0}));
}

TEST_F(ScriptTweensTest, BlendedChangesAddUpAndTurnsMayGoAround) {
    auto& light = box.Add<engine::Light>([](auto& added) { added.color = {0, 0, 0, 1}; });
    setBox({ToScript(&light)});
    Run("box.TweenBlendableColor(new Vector4(1, 0, 0, 1), 1)");
    // Changed from elsewhere while the tween runs: a blended tween adds its own share only, so
    // this green must survive beside the red.
    light.color.g = 0.5F;
    QuveloTweener::StepAll(2);
    EXPECT_EQ(light.color, (engine::Color{1, 0.5F, 0, 1}));

    setBox({ToScript(&box)});
    Run("box.TweenBlendableRotateBy(new Vector3(0, 90, 0), 1);"
        "box.TweenBlendablePunchRotation(new Vector3(0, 30, 0), 1)");
    // Eleven steps pass the full second. The punch has swung back to nothing by then, so 90
    // degrees are left and not 120.
    for (int i = 0; i < 11; i++) QuveloTweener::StepAll(0.1F);
    EXPECT_NEAR(engine::AngleBetween(box.Rotation(), engine::FromAngles({0, 90, 0})), 0, 0.1);
    box.SetRotation({1, 0, 0, 0});
    Run("box.TweenRotate(new Vector3(0, 360, 0), 1, QuveloRotateMode.FastBeyond360, "
        "QuveloTweenEase.Linear)");
    QuveloTweener::StepAll(0.5F);
    // 360 degrees ends where it began, so the shortest way would be to stand still; 180 at half
    // time proves the full turn.
    EXPECT_NEAR(box.Angles().y, 180, 0.1);
    EXPECT_EQ(Run("if (box.TweenBlendablePunchRotation(new Vector3(), 0)) throw 1"), "");
}

TEST_F(ScriptTweensTest, WhoIsKilledStaysOnItsCanvas) {
    auto& canvas = world.Create("Canvas").Add<engine::Canvas>().Object();
    auto& rect = engine::UiRect::Of(engine::SceneObject::Create("Button", canvas));
    setBox({ToScript(&rect.Object())});
    // TweenKill tells how many tweens it ended, and `true` puts the target at its end value first,
    // hence 10 without a step.
    EXPECT_EQ(Run("box.TweenAnchorPosY(10, 1); if (box.TweenKill(true) !== 1) throw 'runs on'"),
              "");
    EXPECT_EQ(rect.Position().y, 10);
    EXPECT_EQ(Run("require('engine').QuveloTweenModuleUI.TweenAnchorPosY(box, 20, 1)"), "");
    QuveloTweener::StepAll(1);
    EXPECT_EQ(rect.Position().y, 20);
}

TEST_F(ScriptTweensTest, AMaterialWithoutThePropertyIsLeftAlone) {
    auto material = engine::Make<engine::Material>("Lit");
    setBox({ToScript(material.Get())});
    for (const char* place : {"'_Missing'", "7"}) {
        EXPECT_EQ(Run("if (box.TweenBlendableColor(new Vector4(1, 0, 0, 1), " + std::string(place) +
                      ", 1)) throw 1"),
                  "")
            << place;
    }
    // The counterpart to the refusals above: without a property named, the same call does give a
    // tween.
    EXPECT_EQ(Run("if (!box.TweenBlendableColor(new Vector4(1, 0, 0, 1), 1)) throw 1"), "");
}

TEST_F(ScriptTweensTest, EndWithTheirTarget) {
    EXPECT_EQ(Run("var tween = box.TweenMoveX(1, 1)"), "");
    QuveloTweener::StepAll(0.1F);
    DestroyNow(box);
    QuveloTweener::StepAll(0.1F);
    EXPECT_EQ(QuveloTweener::Count(), 0U);
    // The script still holds the tween of a destroyed target; telling it more must do no harm and
    // give back the same tween for chaining.
    EXPECT_EQ(Run("if (tween.SetEase(1).OnComplete(() => 1) !== tween) throw 'another'"), "");
}

TEST(QuveloTweenEase, EveryCurveLeadsFromTheStartToTheEnd) {
    for (int i = 0; i <= int(QuveloTweenEase::Default); i++) {
        const auto ease = static_cast<QuveloTweenEase>(i);
        EXPECT_EQ(Eased(ease, 0), 0);
        EXPECT_EQ(Eased(ease, 1), 1);
        // Just before the end a curve must already be close to 1, so that the exact 1 at the end
        // is no visible jump.
        EXPECT_NEAR(Eased(ease, 0.999F), 1, 0.05) << i;
    }
    EXPECT_FLOAT_EQ(Eased(QuveloTweenEase::Default, 0.5F), 0.75F);
    EXPECT_FLOAT_EQ(Eased(QuveloTweenEase::InQuad, 0.5F), 0.25F);
}

}  // namespace
}  // namespace QUVELO::Script
