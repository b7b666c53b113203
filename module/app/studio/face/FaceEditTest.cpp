/*
 * Tests face editing and the making of an avatar from a photo, both on a real avatar in a test
 * world. The editing tests open the popup through Edit, drag handles or a slider, and compare
 * pictures, camera angles, blend shapes and the calls that the shell received. The photo tests
 * check how an answer becomes a description, then run the whole way with a planted face and a
 * planted answer.
 */
#include "engine/base/Record.h"
#include "engine/device/Sight.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/app/studio/face/CharacterGenerator.h"
#include "module/app/studio/face/FaceEditController.h"
#include "module/app/studio/preview/QuveloCamera.h"
#include "module/app/studio/testing/AvatarTest.h"

namespace {

using Quvelo::QuveloMetadata;

class FaceEditTest : public AvatarTest {
protected:
    // Opens the editor as the shell does and gives it a second to open and settle. The idle
    // animation is started anew so that pictures are taken in the same pose. The popup on top has
    // to be a FaceEditController, since the cast is dereferenced unchecked.
    FaceEditController& Edit(const char* part) {
        MainAvatar::MainQuveloCamera()->SetPosition(QuveloCamera::PositionType::FaceDetail);
        NativeProxyFaceEditor::Open(part);
        Avatar().Animator()->Play("idle");
        world.Run(1);
        return *dynamic_cast<FaceEditController*>(Popup::ActivePopup());
    }
    // The name has to be one that the description lists, in lower case: the found place is read
    // without a check.
    float Form(const char* name) {
        auto& forms = Avatar().Metadata.BlendShapes;
        return std::ranges::find(forms, name, &QuveloMetadata::BlendShapeItem::name)->value;
    }
};

TEST_F(FaceEditTest, HandlesSitOnTheFaceAndFormIt) {
    for (const char* part : {"Eye", "Eyebrow", "Face", "Mouth", "Nose"}) {
        Edit(part);
        engine::ExpectPicture(world.Picture(),
                              std::string("module/app/studio/face/pictures/") + part + ".png");
    }
    // The loop ends with the nose, so the wide picture shows that part's handles.
    Turn(false);
    Avatar().Animator()->Play("idle");
    world.Run(0.5);
    engine::ExpectPicture(world.Picture(), "module/app/studio/face/pictures/Wide.png");
    Turn(true);
    Edit("Mouth");
    // Turned to the side, the face shows whether the handles follow it in depth and not just as
    // seen from the front.
    Avatar().Object().SetLocalAngles({0, 55, 0});
    // Until the hair hangs again.
    world.Run(2);
    engine::ExpectPicture(world.Picture(), "module/app/studio/face/pictures/Side.png");
    engine::ExpectFitsEveryPhone(world, "FaceEditController", [this](bool up) { Turn(up); });
}

TEST_F(FaceEditTest, AFingerGetsEachHandleOnATabletToo) {
    // What the shell's buttons take, in pixels of both arrangements.
    constexpr float shell = 207;
    for (bool isUpright : {true, false}) {
        // Three to four, the shape of a tablet, once upright and once lying.
        engine::Screen::SetSize(isUpright ? 750 : 1000, isUpright ? 1000 : 750);
        Turn(isUpright);
        for (const char* part : {"Eye", "Eyebrow", "Face", "Mouth", "Nose"}) {
            auto& editor = *Edit(part).landmarkController;
            // As the shell places it, on every phone alike.
            world.shell.CallModule("character.NativeProxyCharacterHandler.setCameraLocalPosition",
                                   0.0F, 0.966F, 1.086F);
            world.Run(0.1);
            for (const auto& handle : editor.Object().Children()) {
                auto hits = engine::Pointer::HitAll({engine::Vector2(handle->Position())});
                ASSERT_FALSE(hits.empty());
                // The topmost hit may be a neighbour's box, as boxes can overlap and OnPress takes
                // the nearest handle anyway. What matters is that it belongs to a handle and that
                // nothing else lies above.
                EXPECT_EQ(hits[0]->Object().Parent(), &editor.Object()) << part;
                // Screen positions grow upwards, so this keeps the handles above the shell's strip
                // at the bottom.
                EXPECT_GT(handle->Position().y, shell) << part;
            }
        }
    }
}

TEST_F(FaceEditTest, EyesAndBrowsAreSeenFromNearerAndOnlyThey) {
    auto angle = [] { return MainAvatar::MainCamera()->angle; };
    const float usual = angle();
    // The eye comes back after the nose to show that the view narrows again after it was normal.
    // It also leaves a narrowed camera for the closing below to restore.
    for (const char* part : {"Eye", "Eyebrow", "Nose", "Eye"}) {
        Edit(part);
        // Both "Eye" and "Eyebrow" start with "Eye", so one comparison covers the near parts and
        // the others.
        EXPECT_EQ(angle() < usual, std::string(part).starts_with("Eye")) << part;
    }
    Popup::CloseAll();
    world.Run(1);
    // Exact equality is right here, because the stored angle is put back and not calculated again.
    EXPECT_EQ(angle(), usual);
}

TEST_F(FaceEditTest, AHandleFollowsTheFinger) {
    for (const char* part : {"Eye", "Eyebrow", "Face", "Mouth", "Nose"}) {
        auto& editor = *Edit(part).landmarkController;
        // With the animation stopped, it is the finger that moves the handle and not the idle
        // pose.
        Avatar().Animator()->SetEnabled(false);
        for (const auto& handle : editor.Object().Children()) {
            float most = 0;
            for (engine::Vector2 way : {engine::Vector2(50, 0), {0, 50}, {-50, 0}, {0, -50}}) {
                // Brings the face back to the same state, so that one direction doesn't start
                // where the last one ended.
                editor.Reset(false);
                world.Run(0.05);
                engine::Vector2 at(handle->Position());
                world.Drag(at, at + way, 0.05);
                world.Run(0.05);
                engine::Vector2 moved = engine::Vector2(handle->Position()) - at;
                // The part of the movement that goes the finger's way, in pixels: moved (30, 5)
                // for way (50, 0) gives 1500 / 50 = 30.
                float along = glm::dot(moved, way) / 50;
                EXPECT_GT(along, -0.1F) << part << " " << way.x << " " << way.y;
                most = std::max(most, along);
            }
            // A handle needn't follow in all four directions, as a form may work along one axis,
            // but at least one has to move it visibly.
            EXPECT_GT(most, 0.5F) << part;
        }
    }
}

TEST_F(FaceEditTest, TheShellHearsTheDescriptionBeforeAndAfterAChange) {
    std::string before = Avatar().Metadata.ToJSON();
    // Capitals on purpose: the part's name is understood in another case than the other tests use.
    auto& editor = Edit("EYE");
    // Opening the editor must leave the description as it was.
    EXPECT_EQ(Avatar().Metadata.ToJSON(), before);
    auto drag = [this](engine::SceneObject& what) {
        // Takes the calls made so far out of the record, so that those of this drag are counted
        // alone.
        world.shell.Calls();
        engine::Vector2 at(what.Position());
        world.Drag(at, at + engine::Vector2(60, 0));
        EXPECT_GT(Form("eyeoutside"), 0.05F);
        EXPECT_EQ(Form("eyeinside"), 0);
        std::vector<std::string> told;
        for (const std::string& call : world.shell.Calls()) {
            if (call.contains("BlendShapeChanged")) told.push_back(call);
        }
        ASSERT_EQ(told.size(), 2U);
        EXPECT_TRUE(told[0].contains("onBegin") && told[1].contains("onEnd"));
        // Compares what follows the bracket, the description. The names before it differ in any
        // case and would hide two equal descriptions.
        EXPECT_NE(told[0].substr(told[0].find('(')), told[1].substr(told[1].find('(')));
    };
    // The first handle, which moves the whole eye, then the slider that does the same.
    drag(*editor.landmarkController->Object().Children().front());
    drag(editor.landmarkController->horizontalSlider->Object());
    // The shell's own call leads to the same description.
    std::string formed = Avatar().Metadata.ToJSON();
    float value = Form("eyeoutside");
    // Back to the unformed face, so that the equality below can come from the shell's call alone.
    editor.landmarkController->Reset(false);
    world.shell.CallModule("character.NativeProxyCharacterHandler.applyBlendShape", "eyeoutside",
                           value, world.shell.Callback("c"));
    EXPECT_EQ(Avatar().Metadata.ToJSON(), formed);
    EXPECT_TRUE(editor.landmarkController->horizontalSlider->Active());
    NativeProxyFaceEditor::DeactiveSlider();
    EXPECT_FALSE(editor.landmarkController->horizontalSlider->Active());
}

TEST_F(FaceEditTest, WhatTheServiceSeesInAPhotoBecomesADescription) {
    auto made = [](const char* json) {
        return CharacterGenerator::CreateMetadata(*engine::Json::Parse(json));
    };
    EXPECT_FALSE(made("{}"));
    EXPECT_FALSE(made(R"({"error":"busy"})"));
    auto form = [](const QuveloMetadata& description, const char* name) {
        return std::ranges::find(description.BlendShapes, name,
                                 &QuveloMetadata::BlendShapeItem::name)
            ->value;
    };
    auto strong = made(R"({"blendShape":{"EyeBig":40,"NoseBig":40},"feature":{"gender":"MALE"},
        "character":{"features":["EyeBig","nosebig"],"bestStrength":0.5}})");
    ASSERT_TRUE(strong);
    // EyeBig is listed as strong: 40 * 0.01 * 0.5 * 0.5 = 0.1. The other is listed as "nosebig",
    // which doesn't match "NoseBig", and so stays at 0.4.
    EXPECT_FLOAT_EQ(form(*strong, "eyebig"), 0.1F);
    EXPECT_FLOAT_EQ(form(*strong, "nosebig"), 0.4F);
    EXPECT_TRUE(strong->IsMale);

    // A face goes nowhere in the open.
    QuveloRuntimeSettings::Active().faceToAvatarHost = "http://face";
    std::string told;
    (*NativeProxyCharacterGenerator::OnGenerate)(engine::Image(64, 64), true,
                                                 [&told](bool isSuccess, const std::string& json) {
                                                     // The plus binds before the question mark, so the
                                                     // JSON is added to "no". A plain "no" thus also
                                                     // proves that the text was empty and that the call
                                                     // came once.
                                                     told += isSuccess ? "yes" : "no" + json;
                                                 });
    world.Run(1);
    EXPECT_EQ(told, "no");
}

TEST_F(FaceEditTest, APhotoBecomesAnAvatarWhoseFaceIsSeen) {
    QuveloRuntimeSettings::Active().faceToAvatarHost = "https://face";
    // One face with default values, enough for the search to succeed.
    engine::Sight::Faces() = {{}};
    std::string sent;
    world.http.Answer("https://face/v2/avatar", [&sent](const engine::HttpRequest& request) {
        sent = request.body;
        // The empty feature object names no contents, so nothing has to be fetched from the
        // catalogue, and the blend shape alone makes the answer usable.
        return engine::HttpResponse{
            .status = 200, .body = R"({"isSuccess":true,"blendShape":{"EyeBig":40},"feature":{}})"};
    });
    std::string told;
    (*NativeProxyCharacterGenerator::OnGenerate)(
        engine::Image(400, 500), false,
        [&told](bool isSuccess, const std::string& json) { told += isSuccess ? json : "no"; });
    // Waits for the answer and not for a fixed time, since the encoding runs as a job.
    Until([&told] { return !told.empty(); });
    EXPECT_TRUE(sent.contains("female") && sent.contains("\"visibilities\":["));
    auto description = QuveloMetadata::Parse(told);
    ASSERT_TRUE(description);
    EXPECT_FALSE(description->IsMale);
    // The answer keeps the description's own dress while the avatar wears the transparent one: the
    // two come from separate copies.
    EXPECT_NE(description->Get(QuveloPropertyFlag::ClothesDress), "@TRANSPARENT_1");
    EXPECT_EQ(Avatar().Metadata.Get(QuveloPropertyFlag::ClothesDress), "@TRANSPARENT_1");
    EXPECT_FLOAT_EQ(Form("eyebig"), 0.4F);
}

}  // namespace
