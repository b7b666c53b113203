/*
 * Checks how a booth's url becomes a picture, and the helpers used on the way. TestBooth replaces
 * RenderContent, the last step of RenderWithURL, so that the lookup of the template can be watched
 * without drawing anything. One test sends a booth built by hand through QuveloPhotoBooth and
 * judges it by its pixels; the others call LoadOverrideMetadatas and FindBestFitScale directly.
 * RenderWithURL answers later, so the world has to run until the answer is ready.
 */
#include "module/QUVELO/photo/QuveloBoothRenderer.h"

#include <gtest/gtest.h>

#include "engine/base/Record.h"
#include "engine/graphics/SkinnedModel.h"
#include "engine/scene/Scenes.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO/photo/QuveloPhotoBooth.h"

namespace {

using engine::Vector3;
using Quvelo::QuveloBoothRenderer;

class TestBooth : public QuveloBoothRenderer {
public:
    std::string content;

protected:
    engine::RoutineOf<Picture> RenderContent(engine::Shared<engine::Template> booth,
                                             RenderOptions options) override {
        // The name left here proves that this step was reached; it stays empty when no template
        // was found.
        content = booth->Root().name;
        co_return engine::Make<engine::RenderTarget>(options.size, options.size);
    }
};

}  // namespace

ENGINE_COMPONENT(TestBooth, "TestBooth")

namespace {

struct QuveloBoothRendererTest : testing::Test {
    engine::TestWorld world;
    // Members are made in the order of their declaration, so the world has to stand before the
    // camera that is created in it.
    engine::Camera& camera = world.Create("Camera").Add<engine::Camera>();
};

TEST_F(QuveloBoothRendererTest, RendersTemplatesOnly) {
    auto& booth = world.Create("Booth").Add<TestBooth>();
    for (const auto& [url, name] : {std::pair("quvelo/TOP_00", "TOP_00"), {"quvelo/none", ""}}) {
        booth.content = "";
        auto answer = booth.RenderWithURL(url, {.size = 64});
        EXPECT_TRUE(world.RunUntil([&] { return answer.Ready(); }));
        EXPECT_EQ(booth.content, name);
        // The first character decides: "TOP_00" must give a picture, and the empty name of the
        // unknown url none.
        EXPECT_EQ(bool(answer.Get()->picture), *name != 0);
    }
}

TEST_F(QuveloBoothRendererTest, ReadsDescriptionsUntilABrokenOne) {
    auto count = [](const char* text) {
        return QuveloBoothRenderer::LoadOverrideMetadatas(text).size();
    };
    EXPECT_EQ(count(R"([{"Properties":[],"BlendShapes":[]}])"), 1U);
    // Reading stops at the 7, so "b" is lost although it is well formed: 1 of 3.
    EXPECT_EQ(count(R"([{"Name":"a"}, 7, {"Name":"b"}])"), 1U);
    // Descriptions are taken from an array; an object around them gives none.
    EXPECT_EQ(count(R"({"first":{"Name":"a"}})"), 0U);
    EXPECT_EQ(count("["), 0U);
    EXPECT_EQ(count(""), 0U);
}

TEST_F(QuveloBoothRendererTest, AnOverrideChangesWhatItSaysAndNoMore) {
    using enum QuveloPropertyFlag;
    auto overrides = QuveloBoothRenderer::LoadOverrideMetadatas(
        R"([{"Properties":[],"BlendShapes":[]},
            {"Properties":[{"name":"ClothesTop","color":"112233"},{"name":"Hair","value":"@HAR_01"}]}])");
    Quvelo::QuveloMetadata avatar;
    avatar.Name = "Ann";
    avatar.IsMale = false;
    avatar.Set(ClothesDress, "@DRS_00");
    avatar.SetColor(Hair, "445566");
    avatar.BlendShapes[3].value = 1;
    std::string before = avatar.ToJSON();
    // Empty lists in an override change nothing, down to the same JSON.
    avatar.Apply(overrides.at(0));
    EXPECT_EQ(avatar.ToJSON(), before);
    avatar.Apply(overrides.at(1));
    // The override named just a colour for the top, so the dress isn't driven out by it.
    EXPECT_EQ(avatar.Get(ClothesDress), "@DRS_00");
    EXPECT_EQ(avatar.GetProperty(ClothesTop).color, "112233");
    // Value and colour are replaced separately: the hair takes "@HAR_01" from the override and
    // keeps its own 445566.
    EXPECT_EQ(avatar.Get(Hair) + avatar.GetProperty(Hair).color, "@HAR_01445566");
}

TEST_F(QuveloBoothRendererTest, AvatarsStandInTheBoothsPlaces) {
    auto& root = world.Create("BOOTH");
    auto& slot = engine::SceneObject::Create("quvelo_slot_7", root);
    auto& figure = engine::SceneObject::Create("figure", slot);
    auto& head = engine::SceneObject::Create("head_7", figure);
    // The avatar's head has to take over this size, which is why the upper pixel is expected to be
    // empty below.
    head.SetLocalScale(Vector3(0.01F));
    figure.Add<engine::SkinnedModel>().bones = {head};
    auto& eye = engine::SceneObject::Create("main_camera", root);
    eye.SetPosition({0, 0.6F, 4});
    eye.SetAngles({0, 180, 0});
    eye.Add<engine::Camera>().angle = 20;
    QuveloAssetCache::Set("booth", engine::Make<engine::Template>(root));
    // The original is switched off once the template is made, so that it doesn't stand in the
    // scene itself.
    root.SetActive(false);

    auto& booth = world.Create("Booth").Add<Quvelo::QuveloPhotoBooth>();
    auto isDrawn = [&](std::vector<Quvelo::QuveloMetadata> characters) {
        auto answer = booth.RenderWithURL(
            "$booth", {.characters = std::move(characters), .size = 64, .height = 128});
        EXPECT_TRUE(world.RunUntil([&] { return answer.Ready(); }, 60));
        engine::Image picture = answer.Get()->picture->Read();
        EXPECT_EQ(picture.height, 128);
        // Column 32 is the middle of a picture 64 wide; with four bytes a pixel this reads the red
        // one, and below 250 it isn't the bright background.
        auto isInk = [&](int y) { return picture.pixels[size_t(y * 64 + 32) * 4] < 250; };
        // The body, and the head if it hasn't shrunk.
        return std::pair(isInk(56), isInk(98));
    };
    EXPECT_EQ(isDrawn({}), std::pair(false, false));
    EXPECT_EQ(isDrawn({Quvelo::QuveloMetadata()}), std::pair(true, false));
    // One more frame, so that a stage given up at the end of a picture can be gone.
    world.Step();
    EXPECT_FALSE(engine::Scenes::Find("BOOTH_BASE"));
}

TEST_F(QuveloBoothRendererTest, FindsTheAngleThatJustFits) {
    // With an aspect of 1 the square fills width and height alike, so one angle settles both.
    camera.forcedAspect = 1;
    camera.Object().SetPosition({0, 0, -10});
    auto& target = world.Create("Target");
    auto& figure = target.Add<engine::SkinnedModel>();
    auto fit = [&](float half, float angle) {
        engine::Geometry box;
        box.positions = {{-half, -half, 0}, {half, half, 0}, {half, -half, 0}, {-half, half, 0}};
        figure.mesh = engine::Make<engine::Mesh>(std::move(box));
        camera.angle = angle;
        return QuveloBoothRenderer::FindBestFitScale(target, camera);
    };
    // 1 unit at a distance of 10: about 11.4 degrees.
    EXPECT_NEAR(fit(1, 40), 11.45F / 40, 0.01F);
    // The result is a factor for the camera's angle, above 1 when it must widen. 1.95 * 6 is 11.7
    // degrees, slightly more than the 11.42 that the square takes up.
    EXPECT_NEAR(fit(1, 6), 1.95F, 0.01F);
    // 11.5 degrees is already just enough, and then the factor is exactly 1.
    EXPECT_EQ(fit(1, 11.5F), 1);
}

}  // namespace
