#include "module/app/world/gesture/PosePictures.h"

#include <gtest/gtest.h>

#include "engine/assets/Resources.h"
#include "engine/graphics/Model.h"
#include "engine/testing/Pictures.h"
#include "engine/testing/TestWorld.h"
#include "module/QUVELO.Common/content/ObjectPool.h"
#include "module/QUVELO/context/QuveloContext.h"
#include "module/app/application/QuveloApplication.h"
#include "module/app/shell/Module.h"

namespace QuveloWorld {
namespace {

using Picture = engine::Shared<engine::Texture>;

TEST(PosePictures, ShowTheAvatarAloneOneAFrame) {
    engine::TestWorld world{ModuleOptions()};
    // The reply comes through the listener, the first value of the call, before the call itself
    // returns.
    world.shell.Answer("getDUID",
                       [](std::span<const engine::ShellValue> values) -> engine::ShellValue {
                           auto listener = values[0].To<std::shared_ptr<engine::ShellHandler>>();
                           listener->FromShell("onGetDUID", {"device"});
                           return {};
                       });
    ASSERT_TRUE(world.RunUntil([] {
        auto* application = QuveloApplication::Instance();
        return application && application->IsInitialized();
    }));
    MainAvatar::MainContextHold awake;
    Quvelo::QuveloContext& avatar = *MainAvatar::MainContext();
    // Something in its hand.
    auto& held = engine::SceneObject::Create("Held", *avatar.Bone("hand_L"));
    held.Add<ObjectData>();
    held.Add<engine::Model>().mesh = engine::Resources::Load<engine::Mesh>("figures/figure");

    std::vector<std::pair<std::string, uint64_t>> came;
    // Notes each answer with its frame; a failed one gets "no " before its pose.
    auto take = [&](const std::string& pose) {
        auto answer = PosePictures::Take({.pose = pose});
        answer.Then(held, [&came, pose](const engine::Result<Picture>& picture) {
            came.emplace_back(picture ? pose : "no " + pose, engine::Time::Frame());
        });
        return answer;
    };
    auto victory = take("#poses/pose_victory.json");
    take("#poses/wave.json");
    take("#poses/nothing.json");
    ASSERT_TRUE(world.RunUntil([&] { return came.size() == 3; }));
    // All three wishes carry the same frame number, so they are served in the order they were
    // made.
    EXPECT_EQ(came[1].first, "#poses/wave.json");
    EXPECT_EQ(came[2].first, "no #poses/nothing.json");
    // Each photograph waits for the end of a frame of its own, so the second must come later than
    // the first. The third isn't compared, as it fails before that wait.
    EXPECT_GT(came[1].second, came[0].second);
    engine::ExpectPicture((*victory.Get())->Content(),
                          "module/app/world/gesture/pictures/Pose.png");

    // Until it looks different.
    EXPECT_TRUE(PosePictures::Take({.pose = "#poses/wave.json"}).Ready());
    avatar.Metadata.Set(QuveloPropertyFlag::Hair, "@HAR_02");
    // The new hair changes the metadata, so the same shot is no longer found and becomes a new
    // wish, which can't be answered within this call.
    EXPECT_FALSE(PosePictures::Take({.pose = "#poses/wave.json"}).Ready());
}

}  // namespace
}  // namespace QuveloWorld
