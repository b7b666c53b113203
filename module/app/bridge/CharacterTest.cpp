/*
 * Drives the user's avatar as the shell does, by method names and loose values, and checks the
 * description, the animation, the room and the pictures that result. The fixture starts the whole
 * application and waits until the avatar has its clothes, so tests begin from a finished one.
 * Methods that answer at once go through Call; those that answer by a callback go through Apply,
 * which runs the world until the answer has come.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "engine/base/Files.h"
#include "engine/testing/Pictures.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/QUVELO/photo/QuveloRoomRenderer.h"
#include "module/app/application/MainAvatar.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/shell/Module.h"

namespace {

using Quvelo::QuveloMetadata;

/// The shell talks to the user's avatar.
class CharacterTest : public testing::Test {
protected:
    CharacterTest() {
        EXPECT_TRUE(world.RunUntil(
            [] {
                // Instance() may still be null in the first steps, so it is asked for anew in each
                // check.
                auto* application = QuveloApplication::Instance();
                return application && application->IsInitialized();
            },
            60));
        // The start doesn't wait for clothes for ever.
        EXPECT_TRUE(
            world.RunUntil([] { return !MainAvatar::MainContext()->IsContentLoading(); }, 60));
        world.shell.Calls();
    }
    template <typename... Values>
    engine::ShellValue Call(const std::string& method, Values&&... values) {
        return world.shell.CallModule(handler + method, std::forward<Values>(values)...);
    }
    /// Calls and waits for the one answer.
    template <typename... Values>
    std::string Apply(const std::string& method, Values&&... values) {
        // Entries before this index belong to earlier calls and must not count as answers to this
        // one.
        size_t from = world.shell.Entries().size();
        Call(method, std::forward<Values>(values)..., world.shell.Callback("c"));
        auto answers = [&] {
            std::vector<std::string> lines;
            for (const auto& entry : world.shell.Entries(from)) {
                if (entry.to == "callback") lines.push_back(entry.Line());
            }
            return lines;
        };
        EXPECT_TRUE(world.RunUntil([&] { return !answers().empty(); }));
        // Runs on for a moment so that a second answer would show up and break the count below.
        world.Run(0.1);
        EXPECT_EQ(answers().size(), 1U);
        // Without an answer an empty text comes back, so the caller's comparison fails instead of
        // reading an entry that isn't there.
        return answers().empty() ? "" : answers()[0];
    }
    /// Nobody needs the avatar to be awake.
    void PutToSleep() { MainAvatar::MainContext()->Object().SetActive(false); }
    QuveloMetadata& Description() { return MainAvatar::MainContext()->Metadata; }
    const std::string handler = "character.NativeProxyCharacterHandler.";
    // The test framework makes a new fixture for each test, so no avatar is shared between them.
    engine::TestWorld world{ModuleOptions()};
    const std::string yes = "c.onApplyMetadataCompleted(true)";
    const std::string no = "c.onApplyMetadataCompleted(false)";
};

// The avatar sleeps from the start, so these changes have to be applied and answered without
// anybody waking it first.
TEST_F(CharacterTest, ChangesClothesColoursAndTheFace) {
    PutToSleep();
    using enum QuveloPropertyFlag;
    EXPECT_EQ(Apply("applyMetadata", int(Hair), ""), yes);
    EXPECT_EQ(Description().Get(Hair), "");
    EXPECT_FALSE(MainAvatar::MainContext()->IsContentLoading());
    EXPECT_EQ(Apply("applyMetadataColor", int(Skin), "FF0000"), yes);
    // Six digits are completed with FF for full opacity.
    EXPECT_EQ(Description().GetProperty(Skin).color, "FF0000FF");
    // A colour that can't be read is still answered with true, but the old one stays.
    EXPECT_EQ(Apply("applyMetadataColor", int(Skin), "nonsense"), yes);
    EXPECT_EQ(Description().GetProperty(Skin).color, "FF0000FF");

    EXPECT_EQ(Apply("applyBlendShape", "eyebig", 0.7F), yes);
    // The preset counts in percent, so 50 becomes 0.5, and "EyeWide" finds "eyewide" despite its
    // capitals. It also takes back the eyebig of 0.7 set just before: in the loop below eyewide
    // alone differs from 0.
    EXPECT_EQ(Apply("applyBlendShapePreset", int(Eye), R"({"EyeWide":50})", 0.0F, 0.0F, 0), yes);
    for (const auto& item : Description().BlendShapes) {
        EXPECT_EQ(item.value, item.name == "eyewide" ? 0.5F : 0) << item.name;
    }
    world.Expect("target not found");
    // Hair has no forms of the face to preset, which is an error. For the unknown number 200 the
    // methods differ: content and colour are answered with true, a preset with false.
    EXPECT_EQ(Apply("applyBlendShapePreset", int(Hair), "{}", 0.0F, 0.0F, 0), no);
    EXPECT_EQ(Apply("applyMetadata", 200, "x"), yes) << "nothing to change";
    EXPECT_EQ(Apply("applyMetadataColor", 200, "FF0000"), yes);
    EXPECT_EQ(Apply("applyBlendShapePreset", 200, "{}", 0.0F, 0.0F, 0), no);
    EXPECT_EQ(Apply("applyDeform", R"([{"name":"head","scaleX":1.1}])"), yes);
    EXPECT_EQ(Description().Deformations.size(), 1U);

    // An empty text is refused, while the text of the base model is taken and brings its own skin
    // colour back in place of the red.
    EXPECT_EQ(Apply("applyMetadataWithJson", "", false), no);
    std::string json = Call("cloneBaseModel").To<std::string>();
    EXPECT_EQ(Apply("applyMetadataWithJson", json, false), yes);
    EXPECT_EQ(Description().GetProperty(Skin).color, "F0A186");
}

// Three times a slow preset is begun and something else changes the face meanwhile. After the time
// of the preset has passed, the later change must still be there.
TEST_F(CharacterTest, TheLastChangeOfTheFaceStays) {
    auto value = [this](const std::string& name) {
        const auto& items = Description().BlendShapes;
        // The find is used without a test, so the name has to be one that the description lists.
        return std::ranges::find(items, name, &QuveloMetadata::BlendShapeItem::name)->value;
    };
    const int eye = int(QuveloPropertyFlag::Eye);
    const std::string plain = Call("cloneBaseModel").To<std::string>();
    Apply("applyMetadataWithJson", plain, false);
    const float before = value("eyewide");

    auto beginSlowly = [&] {
        // The 1.0F spreads the change over time, and the 1.2 seconds that the tests run afterwards
        // are enough for it to finish. Both shapes head for 80 percent, 0.8.
        Apply("applyBlendShapePreset", eye, R"({"eyewide":80,"eyebig":80})", 1.0F, 0.0F, 0);
    };
    beginSlowly();
    // Takes eyebig out of the running change; eyewide must go on to its 0.8.
    Apply("applyBlendShape", "eyebig", 0.2F);
    world.Run(1.2);
    EXPECT_FLOAT_EQ(value("eyebig"), 0.2F);
    EXPECT_FLOAT_EQ(value("eyewide"), 0.8F) << "nobody has changed this one";

    beginSlowly();
    // A second preset replaces the first: eyewide ends at 10 percent, 0.1, and isn't drawn on to
    // 0.8.
    Apply("applyBlendShapePreset", eye, R"({"eyewide":10})", 0.0F, 0.0F, 0);
    world.Run(1.2);
    EXPECT_FLOAT_EQ(value("eyewide"), 0.1F);

    beginSlowly();
    // A whole new description ends the running change too, so eyewide is back at the value noted
    // at the beginning.
    Apply("applyMetadataWithJson", plain, false);
    world.Run(1.2);
    EXPECT_FLOAT_EQ(value("eyewide"), before);
}

TEST_F(CharacterTest, TellsNamesAndNumbers) {
    // 260 is 256 + 4, and 4 is what getProperty gives for the face below: the added 256 doesn't
    // alter the property. filterProperties is given Hair in the same manner and returns it without
    // the 256.
    EXPECT_EQ(Call("getPropertyName", 260).To<std::string>(), "Face");
    // A number without a name comes back as its own digits, and in the other direction an unknown
    // name becomes 0. Capitals don't matter there, as "FACE" shows.
    EXPECT_EQ(Call("getPropertyName", 99).To<std::string>(), "99");
    EXPECT_EQ(Call("getProperty", "FACE").To<int32_t>(), 4);
    EXPECT_EQ(Call("getProperty", "nothing").To<int32_t>(), 0);
    EXPECT_EQ(Call("getPropertyGroup", "room").To<int32_t>(), 4);
    EXPECT_TRUE(Call("isExistBlendShapeKey", 5, "eyebig").To<bool>());
    // Capitals do matter here, unlike in the presets.
    EXPECT_FALSE(Call("isExistBlendShapeKey", 5, "EyeBig").To<bool>());
    EXPECT_FALSE(Call("isExistBlendShapeKey", 200, "eyebig").To<bool>());
    EXPECT_EQ(Call("getFilterPropertyCount", std::vector<int32_t>(), std::vector<int32_t>{4})
                  .To<int32_t>(),
              7);
    EXPECT_EQ(
        Call("filterProperties", std::vector<int32_t>{256 + int(QuveloPropertyFlag::Hair)}, nullptr)
            .To<std::vector<int32_t>>(),
        std::vector<int32_t>{int(QuveloPropertyFlag::Hair)});
    // These two have no harmless value to return for bad input, so the error reaches the shell.
    EXPECT_THROW(Call("getSafeMetadataJson", "hello"), engine::ShellError);
    EXPECT_THROW(Call("getDefaultProperty", 200), engine::ShellError);
}

TEST_F(CharacterTest, TheShellPutsItIntoPlace) {
    // The name is what follows "set" and "get" in the two methods of a row.
    struct Row {
        const char* name;
        std::vector<float> place;
    };
    // Both rotations have length 1, as 0.6 * 0.6 + 0.8 * 0.8 = 1, so they describe valid turns and
    // can be compared with what comes back.
    const Row rows[] = {{"LocalPosition", {1, 2, 3}},          {"LocalEulerAngles", {0, 90, 0}},
                        {"LocalRotation", {0.6F, 0, 0, 0.8F}}, {"Rotation", {0, 0, 0.8F, 0.6F}},
                        {"CameraPosition", {0, 1, 4}},         {"CameraLocalPosition", {0, 1, 5}}};
    for (const auto& [name, place] : rows) {
        // The setter takes the numbers as separate arguments, while the getter returns them as one
        // list. Reading back within the same turn matters, because later rows set the same
        // rotation or camera in another form.
        std::vector<engine::ShellValue> values(place.begin(), place.end());
        world.shell.CallModuleWith(handler + "set" + name, values);
        EXPECT_EQ(Call(std::string("get") + name).To<std::vector<float>>(), place) << name;
    }
    Call("setRoomFill", 0.25F);
    EXPECT_EQ(Call("getRoomFill").To<float>(), 0.25F);

    // Measured at rest, wherever it stands; a wrong name wakes nobody.
    PutToSleep();
    EXPECT_EQ(Call("getBonePositionY", "head").To<float>(), 0);
    EXPECT_FALSE(MainAvatar::MainContext()->Active());
    // The avatar was put at a height of 2 above, yet the head is expected near 0.9: where it
    // stands doesn't enter the measure. Asking for a proper bone has woken it, and its place is
    // unchanged afterwards.
    EXPECT_NEAR(Call("getBonePositionY", "Head").To<float>(), 0.9F, 0.15F);
    EXPECT_TRUE(MainAvatar::MainContext()->Active());
    EXPECT_EQ(Call("getLocalPosition").To<std::vector<float>>(), rows[0].place);
}

// Goes through controllers and clips in one sequence, where most steps rely on what the one before
// has left playing.
TEST_F(CharacterTest, PlaysWhatTheShellAsksFor) {
    engine::MotionPlayer& animator = *MainAvatar::MainContext()->Animator();
    EXPECT_TRUE(Call("loadAnimatorController", "FasionShopAnimatorController").To<bool>());
    Call("setAnimatorBool", "nailart", true);
    world.Run(0.5);
    EXPECT_EQ(animator.StateName(), "nailart");
    // An unknown controller or clip is refused and must not disturb what plays, so the state is
    // still "nailart" afterwards.
    EXPECT_FALSE(Call("loadAnimatorController", "nothing").To<bool>());
    EXPECT_EQ(Apply("setAnimationClip", "nothing"), "c.onSetAnimationClip(false)");
    EXPECT_EQ(animator.StateName(), "nailart");

    EXPECT_EQ(Apply("setAnimationClip", "figures/wave"), "c.onSetAnimationClip(true)");
    // The length of 2.6 seconds serves to recognise the wave here and after the next controller is
    // loaded.
    EXPECT_NEAR(animator.StateLength(), 2.6F, 0.01F);
    EXPECT_TRUE(Call("loadAnimatorController", "FaceShopAnimatorController").To<bool>());
    world.Step();
    EXPECT_NEAR(animator.StateLength(), 2.6F, 0.01F) << "it plays that already";
    // An empty name is accepted and leaves the animator without a state.
    EXPECT_TRUE(Call("loadAnimatorController", "").To<bool>());
    world.Step();
    EXPECT_EQ(animator.StateName(), "");

    // The clip comes when something else was asked for.
    Call("setAnimationClip", "figures/idle_rock", world.shell.Callback("late"));
    // Asked for while the clip may still be loading. Settle then lets the clip arrive, and the
    // controller must still follow its "nailart" switch instead of being pushed aside.
    EXPECT_TRUE(Call("loadAnimatorController", "FasionShopAnimatorController").To<bool>());
    world.Settle();
    Call("setAnimatorBool", "nailart", true);
    world.Run(0.5);
    EXPECT_EQ(animator.StateName(), "nailart");
}

TEST_F(CharacterTest, AClearedPlaceholderStaysAway) {
    auto* room = MainAvatar::MainRoomRenderer();
    Call("setRoomPlaceHolder", "figures/skin");
    // The first placeholder has to be fully there, so that the 0 at the end proves a removal.
    EXPECT_TRUE(world.RunUntil([room] { return room->PlaceHolderFill() == 1; }));
    Call("setRoomPlaceHolder", "figures/top");
    // Follows at once on the request for the second picture; Settle gives that one time to arrive,
    // and it must not fill the room again.
    Call("clearRoomPlaceHolder");
    world.Settle();
    EXPECT_EQ(room->PlaceHolderFill(), 0);
}

TEST_F(CharacterTest, TakesPictures) {
    PutToSleep();
    const std::string module = "characterextension.NativeProxyCharacterExtensionHandler.";
    auto take = [&](const char* method, int size) {
        // The method returns the path of a file, which is read and decoded here to get at its size
        // and pixels.
        auto path = world.shell.CallModule(module + method, "", size).To<std::string>();
        return *engine::DecodeImage(*engine::Files::Read(path));
    };
    engine::Image profile = take("captureProfile", 200);
    EXPECT_EQ(profile.width, 200);
    // The size of 5 has no influence on the background, which is 750 wide, nor on the whole
    // character, which is 455 high; the profile does follow its size.
    EXPECT_EQ(take("captureBackground", 5).width, 750);
    engine::Image whole = take("captureCharacter", 5);
    EXPECT_EQ(whole.height, 455);
    engine::ExpectPicture(profile, "module/app/bridge/pictures/Profile.png");
    engine::ExpectPicture(whole, "module/app/bridge/pictures/Character.png");
    // Nobody blinks in their picture, whenever it is taken.
    world.shell.CallModule("service.NativeProxyServiceHandler.mainContextDependency", 0);
    auto& avatar = *MainAvatar::MainContext();
    // The place of the left eyelid's blink among the weights of the mesh.
    size_t lid = size_t(avatar.BaseModel()->shapeIndexes[Quvelo::QuveloBlendShapes::EyeBlinkLeft]);
    // Waits for a moment when the lid is more than half shut. Without one the comparison of the
    // pixels would prove nothing, so the test stops here if it doesn't come.
    ASSERT_TRUE(world.RunUntil([&] { return avatar.Renderer()->shapeWeights[lid] > 0.5F; }));
    EXPECT_EQ(take("captureProfile", 200).pixels, profile.pixels);

    std::string json = Call("getCurrentMetadataJson").To<std::string>();
    world.shell.CallModule(module + "captureCharacterMetadata", json, "FaceShopAnimatorController",
                           "figures/wave", world.shell.Callback("picture"));
    EXPECT_TRUE(world.RunUntil(
        [this] { return world.shell.Entries().back().Line().contains("character-metadata.png"); }));
    size_t before = world.shell.Entries().size();
    // Two requests without a step in between: both have to get a picture, neither may take the
    // other's place.
    for (const char* id : {"first", "second"}) {
        world.shell.CallModule(module + "captureCharacterMetadata", json,
                               "FaceShopAnimatorController", "figures/wave",
                               world.shell.Callback(id));
    }
    EXPECT_TRUE(world.RunUntil([&] {
        int pictures = 0;
        for (const auto& entry : world.shell.Entries(before)) {
            // The comparison adds 1 for an entry that names the picture and 0 for another one.
            pictures += entry.Line().contains("character-metadata.png");
        }
        return pictures == 2;
    }));
    world.Expect("not found animation clip");
    world.Expect("not found contents");
    // The first pair has a look but a clip that doesn't exist, the second a clip but no look. Both
    // are answered with null during the call itself, so the last entry can be read without running
    // the world.
    for (const auto& [look, clip] : {std::pair(json.c_str(), "nothing"), {"", "figures/wave"}}) {
        world.shell.CallModule(module + "captureCharacterMetadata", look,
                               "FaceShopAnimatorController", clip, world.shell.Callback("picture"));
        EXPECT_EQ(world.shell.Entries().back().Line(), "picture.onCaptureCharacterMetadata(null)");
    }
}

}  // namespace
