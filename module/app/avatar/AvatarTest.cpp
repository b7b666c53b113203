/*
 * Tests the helpers around the avatar's looks, poses and gestures in a simulated world, whose
 * shell and web service give prepared answers. The deformation tests share a fixture with one
 * avatar that is stretched to double height; the others create a TestWorld of their own before
 * they touch any user data. Where a routine has to wait, the test steps the world until it is done
 * and only then looks at what the routine wrote into the test's locals.
 */
#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/base/Preferences.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.API/QuveloRuntimeSettings.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/avatar/GestureAnimBehaviour.h"
#include "module/app/avatar/LookSave.h"
#include "module/app/avatar/OwnLook.h"
#include "module/app/avatar/QuveloDeformHelper.h"
#include "module/app/avatar/QuveloMojiLoader.h"

namespace {

using Quvelo::QuveloContext;
using Quvelo::QuveloMetadata;
using VezeZurozu::Net::QuveloDeformHelper;
using Items = QuveloDeformHelper::Items;

class DeformTest : public testing::Test {
protected:
    // Runs after all members are built. The tests begin only when the avatar's content has loaded,
    // since heights measured earlier would depend on how far it had come.
    DeformTest() {
        avatar.Metadata.SetDeformations(tall);
        EXPECT_TRUE(world.RunUntil([this] { return !avatar.IsContentLoading(); }, 60));
    }
    // Returns when the routine is done, so a routine may hold references to the caller's locals.
    // One that never ends fails the expectation here.
    void Run(engine::Routine routine) {
        auto handle = engine::Dispatcher::Start(std::move(routine));
        EXPECT_TRUE(world.RunUntil([&] { return handle.Done(); }));
    }
    std::optional<float> Height() {
        std::optional<float> height;
        // Takes what it needs as parameters instead of captures: a coroutine's frame keeps its
        // parameters, but not the lambda object in which captures live.
        auto measure = [](const QuveloDeformHelper& helper,
                          std::optional<float>& result) -> engine::Routine {
            result = co_await helper.GetHeight();
        };
        Run(measure(helper, height));
        return height;
    }
    /// The shell knows one content, whose file holds this text; none without a text.
    void Offer(const std::optional<std::string>& text) {
        // The content's path and thumbnail both name this file. Without a text it isn't written,
        // so the shell then knows a content whose file is missing.
        auto file = world.Folder() / "shape.json";
        if (text) std::ignore = engine::Files::Write(file, *text);
        std::string json = R"({"id":"SHAPE","path":")" + file.string() + "\",\"thumbnail\":\"" +
                           file.string() + "\"}";
        world.shell.Answer("isNullContent", false);
        world.shell.Answer("findContentJson", engine::ShellValue(json));
    }

    // The order of the members matters: world must exist before the avatar is created, and both
    // tall and avatar are used to build the helper.
    const Items tall{{.name = "@", .scaleY = 2}};
    engine::TestWorld world;
    QuveloContext& avatar = QuveloContext::Create(nullptr);
    // The lambda stretches the avatar before the helper's constructor gets it, so the helper meets
    // an avatar that is already deformed.
    QuveloDeformHelper helper{[this]() -> QuveloContext& {
        avatar.Metadata.SetDeformations(tall);
        return avatar;
    }()};
};

TEST_F(DeformTest, MeasuresWithoutThemAndPutsThemBack) {
    std::optional<float> before = Height();
    // Hidden from here on: neither applying nor measuring may leave the avatar shown.
    avatar.Object().SetActive(false);
    Run(helper.ApplyDeform());
    EXPECT_FALSE(avatar.Object().Active());
    EXPECT_EQ(avatar.Metadata.Deformations, Items());
    std::optional<float> plain = Height();
    ASSERT_TRUE(before && plain);
    EXPECT_NEAR(*plain, 1.055F, 0.05F);
    // With scaleY 2 the first height must be well above the plain one: for a plain height of 1.055
    // it has to exceed about 1.58.
    EXPECT_GT(*before, *plain * 1.5F);
    EXPECT_FALSE(avatar.Object().Active());

    // Those from before are saved, whatever the avatar has now.
    helper.SaveMetadata();
    EXPECT_EQ(engine::Preferences::Text("VezeZurozu.Net.METADATA"),
              R"([{"name":"@","positionX":0,"positionY":0,"positionZ":0,"rotationX":0,)"
              R"("rotationY":0,"rotationZ":0,"scaleX":1,"scaleY":2,"scaleZ":1}])");
    // A second helper, built while the avatar has no deformations, can get the tall ones only from
    // the preference that was just saved.
    QuveloDeformHelper later(avatar);
    Run(later.RestoreDeform(true));
    EXPECT_EQ(avatar.Metadata.Deformations, tall);
    QuveloDeformHelper::Clear();
    Run(later.RestoreDeform(true));
    // The avatar still had the tall ones from the restore before, so without a saved text the call
    // has to remove them, not merely leave things alone.
    EXPECT_EQ(avatar.Metadata.Deformations, Items());
}

TEST_F(DeformTest, AThrowingHandlerLeavesNoTrace) {
    // Hidden first, so that a helper which shows the avatar for its handler and forgets to hide it
    // after a throw is noticed.
    avatar.Object().SetActive(false);
    world.Expect("not now");
    Run(helper.GetSomething([](auto*) { throw std::runtime_error("not now"); }));
    EXPECT_FALSE(avatar.Object().Active());
}

TEST_F(DeformTest, TakesThoseOfAContent) {
    Offer(std::nullopt);
    Run(helper.ApplyDeform("SHAPE"));
    // The content is known but its file is missing: what the avatar wears stays.
    EXPECT_EQ(avatar.Metadata.Deformations, tall);
    // The 7 is no item and is skipped without spoiling the list; fields that the first item
    // doesn't name keep their defaults.
    Offer(R"([{"name":"head","scaleX":3},7])");
    Run(helper.ApplyDeform("SHAPE"));
    EXPECT_EQ(avatar.Metadata.Deformations, (Items{{.name = "head", .scaleX = 3}}));
    world.shell.Answer("findContentJson", engine::ShellValue());
    Run(helper.ApplyDeform("UNKNOWN"));
    // Unlike a missing file, a content that the shell doesn't know takes the deformations away.
    EXPECT_EQ(avatar.Metadata.Deformations, Items());
}

TEST_F(DeformTest, ReadsPoses) {
    std::optional<engine::HumanPose> pose;
    auto read = [](std::optional<engine::HumanPose>& result) -> engine::Routine {
        result = co_await VezeZurozu::Net::GetHumanPose("SHAPE");
    };
    Offer(R"({"bodyPosition":{"x":0,"y":2,"z":0},"muscles":[0.5]})");
    Run(read(pose));
    ASSERT_TRUE(pose);
    EXPECT_EQ(pose->bodyPosition.y, 2);
    EXPECT_EQ(pose->muscles, std::vector<float>{0.5F});
    Offer("no pose");
    Run(read(pose));
    // The variable still held the pose of the first reading, so this also shows that an unreadable
    // file overwrites it with none.
    EXPECT_FALSE(pose);
}

TEST(QuveloMojiLoader, FindsTheLastCharacterWhateverUsersWrite) {
    engine::TestWorld world;
    // In order: braces and an escaped quote inside strings don't count as structure; of two
    // characters the last one wins; an object without a character gives nothing; and neither does
    // a text that is cut off before its braces close.
    struct {
        const char* text;
        const char* expected;
    } const cases[] = {
        {R"({"character":{"Name":"a","title":"}\"}{"},"name":"{"})", "a"},
        {R"({"character":{"Name":"a"},"other":{"Name":"b"}})", "b"},
        {R"({"id":"a"})", ""},
        {R"({"character":{"characterId":"a")", ""},
    };
    for (const auto& test : cases) {
        auto found = Quvelo::QuveloMojiLoader::FindCharacter(test.text);
        EXPECT_EQ(found ? found->Name : "", test.expected) << test.text;
    }
}

TEST(QuveloMojiLoader, ShowsTheUsersHeadOnly) {
    engine::TestWorld world;
    QuveloUserInfo::Instance().character = QuveloMetadata::Parse(
        R"({"Properties":[{"name":"Hair","value":"@HAR_00"},{"name":"ClothesTop","value":"@TOP_00"}]})");
    auto& loader = world.Create("Moji").Add<Quvelo::QuveloMojiLoader>();
    ASSERT_TRUE(world.RunUntil([&] { return loader.IsInitialized(); }, 60));
    const QuveloMetadata& shown = loader.Context->Metadata;
    EXPECT_EQ(shown.Get(QuveloPropertyFlag::Hair), "@HAR_00");
    // The user's top is left out and a transparent dress is worn in its place, while the hair
    // above comes through unchanged.
    EXPECT_EQ(shown.Get(QuveloPropertyFlag::ClothesTop), "");
    EXPECT_EQ(shown.Get(QuveloPropertyFlag::ClothesDress), "@TRANSPARENT_1");
    EXPECT_EQ(loader.Object().LocalPosition().y, 100);
}

TEST(OwnLook, MembersKeepTheirPlacesWhoeverTheServiceLeavesOut) {
    engine::TestWorld world;
    QuveloRuntimeSettings::SetAuthToken("token");
    QuveloRuntimeSettings::Active().APIHost = "https://api";
    // The answer has only b and c, although a, b and c are asked for.
    world.http.Answer(
        "https://api/FindCharacters",
        R"({"isSuccess":true,"characters":[{"characterId":"b"},{"characterId":"c"}]})");
    std::vector<QuveloPhotoBoothCharacter> members;
    for (const char* id : {"a", "b", "c"}) members.push_back({.userId = id, .characterId = id});
    std::vector<std::string> shown;
    auto look = [](auto who, std::vector<std::string>& found) -> engine::Routine {
        auto looks = co_await LooksOf(std::move(who));
        for (const QuveloMetadata& each : *looks) found.push_back(each.characterId);
    };
    auto routine = engine::Dispatcher::Start(look(members, shown));
    ASSERT_TRUE(world.RunUntil([&] { return routine.Done(); }));
    // Three looks for three members. If the service's list were simply passed on, b would stand at
    // 0 and c at 1; the place of a is filled, but what stands there isn't checked.
    ASSERT_EQ(shown.size(), 3);
    EXPECT_EQ(shown[1], "b");
    EXPECT_EQ(shown[2], "c");
}

TEST(LookSave, OneThatWaitsIsSentAlthoughTheAccountComesAnew) {
    engine::TestWorld world;
    auto& known = QuveloUserInfo::Instance().character;
    QuveloMetadata look = QuveloMetadata::CreateDefault();
    // Gives the user a known look first, so that later changes are compared with it.
    EXPECT_TRUE(LookSave().Keep(look.Clone()));
    auto isLeft = [](LookSave save, std::optional<bool>& left) -> engine::Routine {
        left = co_await save.Turn();
    };
    // Round one changes only the id and the time, which don't count as another look, so the
    // waiting save is still to be sent. Round two also changes the top: the user's look is then
    // newer than the save, and Turn gives false.
    for (bool isNew : {false, true}) {
        std::optional<bool> left;
        LookSave waiting;
        // As the service writes it.
        known->characterId = "c-1";
        known->timestamp += 5;
        if (isNew) known->Set(QuveloPropertyFlag::ClothesTop, "@TOP_03");
        // No step of the world is needed before the check: nobody else is sending, so Turn has
        // nothing to wait for. The routine holds its own copy of the save, and the turn ends with
        // it.
        engine::Dispatcher::Start(isLeft(waiting, left));
        EXPECT_EQ(left, !isNew);
    }
}

TEST(GestureAnimBehaviour, OneGestureAfterTheOtherIsOne) {
    engine::TestWorld world;
    auto& gestures = world.Create("Avatar").Add<VezeZurozu::Net::GestureAnimBehaviour>();
    std::string told;
    gestures.onStartGesture = [&] { told += "+"; };
    gestures.onEndGesture = [&] { told += "-"; };
    // ACTION1 begins the gesture, its repeat and ACTION2 continue it, and Idle ends it. Run
    // changes nothing, and the last ACTION2 begins another that is still going on: "+-+".
    for (const char* state : {"Idle", "ACTION1", "ACTION1", "ACTION2", "Idle", "Run", "ACTION2"}) {
        gestures.OnStateFrame(state, 0);
    }
    EXPECT_EQ(told, "+-+");
}

}  // namespace
