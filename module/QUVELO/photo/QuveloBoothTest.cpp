#include "module/QUVELO/photo/QuveloBooth.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"

namespace Quvelo {
namespace {

using engine::SceneObject;

/// Moves "lift" up by a metre a second.
void Lift(SceneObject& base, bool playsAtOnce) {
    SceneObject::Create("lift", base);
    base.Add<engine::ClipPlayer>([playsAtOnce](engine::ClipPlayer& player) {
        auto clip = engine::Make<engine::Clip>();
        clip->name = "up";
        clip->length = 4;
        engine::Curve rises{{{0, 0, 1, 1}, {4, 4, 1, 1}}};
        clip->tracks = {{.path = "lift", .curves = {{}, rises, {}}}};
        player.clips = {clip};
        player.playsAtOnce = playsAtOnce;
    });
}

TEST(QuveloBooth, AllThatMovesGoesByItsClock) {
    engine::TestWorld world;
    auto& root = world.Create("BOOTH");
    Lift(root, false);
    Lift(SceneObject::Create("fan", root), true);
    engine::Template content(root);
    auto& booth = QuveloBooth::Build(content, world.Create("Stage"), {});
    root.SetActive(false);
    auto heightOf = [&booth](const char* path) {
        return booth.Object().Child(path)->LocalPosition().y;
    };
    for (const char* lift : {"lift", "fan/lift"}) {
        booth.ShowAt(2);
        EXPECT_NEAR(heightOf(lift), 2, 1e-4) << lift;
        world.Run(0.5);
        EXPECT_NEAR(heightOf(lift), 2, 1e-4) << lift;
        booth.Play();
        world.Run(0.5);
        EXPECT_NEAR(heightOf(lift), 2.5, 0.05) << lift;
    }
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
    figure.Add<engine::SkinnedModel>().bones = {head};
    for (const char* name : {"halo@quvelo_slot_0", "ribbon@balloon", "moon@nothing"})
        SceneObject::Create(name, root);
    engine::Template content(root);
    auto& avatar = QuveloContext::Create(nullptr);
    ASSERT_TRUE(world.RunUntil([&] {
        world.Settle();
        return !avatar.IsContentLoading();
    }));
    auto& booth =
        QuveloBooth::Build(content, world.Create("Stage"), {engine::Ref<QuveloContext>(avatar)});
    SceneObject& copy = booth.Object();
    EXPECT_TRUE(copy.Child("quvelo_slot_0")->Child("halo@quvelo_slot_0"));
    EXPECT_TRUE(copy.Child("balloon")->Child("ribbon@balloon"));
    EXPECT_TRUE(copy.Child("moon@nothing"));
    EXPECT_TRUE(copy.Child("flag_0"));
}

TEST(BoothOutcomes, ComeAsOftenAsTheySay) {
    engine::TestWorld world;
    auto& outcomes = world.Create().Add<BoothOutcomes>();
    EXPECT_EQ(outcomes.Draw(), "");
    outcomes.outcomes = {{"a", 30}, {"b", 70}};
    int drawn = 0;
    for (int i = 0; i < 10000; ++i) drawn += outcomes.Draw() == "a";
    // Of a hundred numbers, 31.
    EXPECT_NEAR(drawn, 3100, 250);
}

}  // namespace
}  // namespace Quvelo
