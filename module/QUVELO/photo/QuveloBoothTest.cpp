/*
 * Checks what QuveloBooth::Build makes of a template: its clips follow the booth's clock, things
 * move to the object named after the "@", things on a bone go with the avatar's bone, and screens
 * have a picture at once. The tests build a small scene by hand, turn it into a template and look
 * at the result by its paths. Where avatars take part, Dressed loads them before Build. The last
 * test stands apart and counts how often BoothOutcomes draws an outcome.
 */
#include "module/QUVELO/photo/QuveloBooth.h"

#include <gtest/gtest.h>

#include "engine/graphics/RenderTarget.h"
#include "engine/testing/TestWorld.h"

namespace Quvelo {
namespace {

using engine::SceneObject;

/// Moves what stands there up by a metre a second.
void Lift(SceneObject& base, const std::string& path, bool playsAtOnce = false) {
    base.Add<engine::ClipPlayer>([&path, playsAtOnce](engine::ClipPlayer& player) {
        auto clip = engine::Make<engine::Clip>();
        clip->name = "up";
        clip->length = 4;
        // Slope 1 from 0 to 4 over the clip's 4 seconds: the height in metres equals the second
        // shown, so the tests can compare the two directly.
        engine::Curve rises{{{0, 0, 1, 1}, {4, 4, 1, 1}}};
        clip->tracks = {{.path = path, .curves = {{}, rises, {}}}};
        player.clips = {clip};
        player.playsAtOnce = playsAtOnce;
    });
}

TEST(QuveloBooth, AllThatMovesGoesByItsClock) {
    engine::TestWorld world;
    auto& root = world.Create("BOOTH");
    auto& fan = SceneObject::Create("fan", root);
    // The root's clip waits to be played and the fan's starts at once; the booth's clock has to
    // rule both.
    for (SceneObject* base : {&root, &fan}) {
        SceneObject::Create("lift", *base);
        Lift(*base, "lift", base == &fan);
    }
    engine::Template content(root);
    auto& booth = QuveloBooth::Build(content, world.Create("Stage"), {});
    root.SetActive(false);
    auto heightOf = [&booth](const char* path) {
        return booth.Object().Child(path)->LocalPosition().y;
    };
    for (const char* lift : {"lift", "fan/lift"}) {
        // In the second round the booth is still playing from the first, so ShowAt must also bring
        // it to a halt for the next half second.
        booth.ShowAt(2);
        EXPECT_NEAR(heightOf(lift), 2, 1e-4) << lift;
        world.Run(0.5);
        EXPECT_NEAR(heightOf(lift), 2, 1e-4) << lift;
        booth.Play();
        // Half a second on from 2 gives 2.5, with some room for the length of the frames.
        world.Run(0.5);
        EXPECT_NEAR(heightOf(lift), 2.5, 0.05) << lift;
    }
    const float run = booth.Duration();
    // The end belongs to the round it closes. With a duration of 4, seconds 4 and 8 both show
    // height 4 and not 0, while second 9 is 1 second into the third round.
    for (auto [second, height] : {std::pair(run, run), {2 * run, run}, {2 * run + 1, 1.0F}}) {
        booth.ShowAt(double(second));
        EXPECT_NEAR(heightOf("lift"), height, 1e-3) << second;
    }
}

QuveloContext& Dressed(engine::TestWorld& world) {
    auto& avatar = QuveloContext::Create(nullptr);
    // The tests ask for the avatar's bones right after this, so its content has to be there first.
    EXPECT_TRUE(world.RunUntil([&] {
        world.Settle();
        return !avatar.IsContentLoading();
    }));
    return avatar;
}

TEST(QuveloBooth, ThingsGoWithWhatTheyAreNamedAfter) {
    engine::TestWorld world;
    auto& root = world.Create("BOOTH");
    auto& slot = SceneObject::Create("quvelo_slot_0", root);
    auto& figure = SceneObject::Create("figure", slot);
    auto& head = SceneObject::Create("head_0", figure);
    SceneObject::Create("balloon", head).SetPosition({0, 1, 0});
    // The number of the place makes no bone of it.
    SceneObject::Create("flag_0", head).SetPosition({0, 1, 0});
    // The list of bones, not the name, tells what is a bone: head_0 is in it, while balloon and
    // flag_0 are things that hang on it.
    figure.Add<engine::SkinnedModel>().bones = {head};
    // One is named after a place, one after a thing held by a bone, and one after something that
    // doesn't exist.
    for (const char* name : {"halo@quvelo_slot_0", "ribbon@balloon", "moon@nothing"})
        SceneObject::Create(name, root);
    engine::Template content(root);
    auto& avatar = Dressed(world);
    auto& booth =
        QuveloBooth::Build(content, world.Create("Stage"), {engine::Ref<QuveloContext>(avatar)});
    SceneObject& copy = booth.Object();
    EXPECT_TRUE(copy.Child("quvelo_slot_0")->Child("halo@quvelo_slot_0"));
    // Without a partner it stays where the template had it, directly under the root.
    EXPECT_TRUE(copy.Child("moon@nothing"));
    const SceneObject& held = *copy.Child("quvelo_slot_0/figure/head_0");
    EXPECT_TRUE(held.Child("balloon/ribbon@balloon"));
    // The flag is still a child of head_0, but it has to stand 1 above the avatar's own head bone,
    // wherever that is.
    const engine::Vector3 above = avatar.Bone("head")->PointToWorld({0, 1, 0});
    EXPECT_LT(glm::distance(held.Child("flag_0")->Position(), above), 1e-3F);
}

TEST(QuveloBooth, WhatIsHeldMovesByItselfAndGrowsWithItsHolder) {
    engine::TestWorld world;
    auto& root = world.Create("BOOTH");
    auto& figure = SceneObject::Create("figure", SceneObject::Create("quvelo_slot_0", root));
    auto& hand = SceneObject::Create("hand_R_0", figure);
    SceneObject::Create("balloon", hand);
    figure.Add<engine::SkinnedModel>().bones = {hand};
    const std::string path = "quvelo_slot_0/figure/hand_R_0/balloon";
    // The clip sits on the root and reaches the balloon through the whole path, so the balloon
    // must still be found there after Build.
    Lift(root, path);
    engine::Template content(root);
    auto& avatar = Dressed(world);
    auto& stage = world.Create("Stage");
    auto& booth = QuveloBooth::Build(content, stage, {engine::Ref<QuveloContext>(avatar)});
    // The stage grows after Build, so a size taken over once while building would be wrong here.
    stage.SetLocalScale(engine::Vector3(2));
    const SceneObject& balloon = *booth.Object().Child(path);
    const SceneObject& holder = *avatar.Bone("hand_R");
    // Going back from 3 to 1 shows that the place is worked out anew and not added to the last
    // one.
    for (float seconds : {3.0F, 1.0F}) {
        booth.ShowAt(double(seconds));
        // The clip's height counts in the holder's space: at second 3 the balloon is at (0, 3, 0)
        // of the hand, which the doubled stage stretches in the world.
        const engine::Vector3 there = holder.PointToWorld({0, seconds, 0});
        EXPECT_LT(glm::distance(balloon.Position(), there), 1e-3F) << seconds;
        EXPECT_NEAR(balloon.Scale().y, holder.Scale().y, 1e-3F) << seconds;
    }
}

TEST(QuveloBooth, ItsScreensShowSomethingFromTheFirstPictureOn) {
    engine::TestWorld world;
    auto& root = world.Create("BOOTH");
    // The red background is the mark by which the picture of the screen's camera is recognised.
    for (const char* name : {"main_camera", "spare", "rendertexture_tv_4_4"})
        SceneObject::Create(name, root).Add<engine::Camera>().background = {1, 0, 0, 1};
    SceneObject::Create("rendertexture_tv_screen", root).Add<engine::Model>().materials = {
        engine::Make<engine::Material>("Unlit")};
    engine::Template content(root);
    auto& booth = QuveloBooth::Build(content, world.Create("Stage"), {}).Object();
    auto seen = booth.Child("rendertexture_tv_screen")->Get<engine::Model>()->Common().Texture();
    // The cast gives null if the screen shows no picture that is drawn into, and the test ends
    // there.
    auto* picture = dynamic_cast<engine::RenderTarget*>(seen.Get());
    ASSERT_TRUE(picture);
    // No frame has run since Build, so a red of 255 means that the camera has already drawn.
    EXPECT_EQ(picture->Read().pixels[0], 255);
    EXPECT_FALSE(booth.Child("spare")->Get<engine::Camera>()->Enabled()) << "over the screen";
}

TEST(BoothOutcomes, ComeAsOftenAsTheySay) {
    engine::TestWorld world;
    auto& outcomes = world.Create().Add<BoothOutcomes>();
    EXPECT_EQ(outcomes.Draw(), "");
    // The first outcome gets one number more than its 30, the second is left with 69. Over 10000
    // draws the usual spread is about 46, so a margin of 250 is more than five times that.
    outcomes.outcomes = {{"a", 30}, {"b", 70}};
    int drawn = 0;
    for (int i = 0; i < 10000; ++i) drawn += outcomes.Draw() == "a";
    // Of a hundred numbers, 31.
    EXPECT_NEAR(drawn, 3100, 250);
}

}  // namespace
}  // namespace Quvelo
