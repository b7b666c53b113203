/*
 * Runs both kinds of avatar head in a test world: the mask in a whole session with a simulated
 * face, and the standing avatar by feeding turns straight into its presenter. The first is judged
 * by shape weights and a picture, the second by the angle between rotations.
 */
#include "module/app/camera/ar/FaceMasks.h"

#include "engine/device/Sight.h"
#include "engine/testing/Pictures.h"
#include "module/KIVRA/ACConfig.h"
#include "module/KIVRA/session/SessionTest.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"

namespace {

class FaceMasksTest : public KIVRA::SessionTest {
protected:
    FaceMasksTest() {
        engine::Screen::SetSize(270, 480);
        // One face with its mouth open and its left eye shut, so that an avatar that follows it
        // can be told from one at rest.
        engine::Sight::Faces() = {
            {.at = {0.5F, 0.6F}, .size = 0.4F, .shapes = {{"jawOpen", 1}, {"eyeBlink_L", 1}}}};
        KIVRA::ACConfig::Now().IsArMojiEnabled = true;
        QuveloUserInfo::Instance().character = Quvelo::QuveloMetadata::Parse(
            R"({"Properties":[{"name":"Hair","value":"@HAR_02","color":"5A3A2E"},
                {"name":"Skin","color":"F0C3A8"},{"name":"ClothesTop","value":"@TOP_00"}]})");
    }
    /// How far a shape of the face is shown.
    static float Shown(const Quvelo::QuveloContext& avatar, Quvelo::QuveloBlendShapes shape) {
        return avatar.Renderer()->ShapeWeight(size_t(avatar.BaseModel()->shapeIndexes[shape]));
    }
};

TEST_F(FaceMasksTest, TheUsersHeadIsTheAvatars) {
    KIVRA::ACApp& app = Open();
    auto* session = Load(app, {.useCamera = true, .useFaceTracking = true});
    ASSERT_TRUE(session);
    // A face that is missed while its avatar loads.
    world.Step();
    auto faces = std::exchange(engine::Sight::Faces(), {});
    world.Step();
    engine::Sight::Faces() = faces;
    Quvelo::QuveloContext* avatar = nullptr;
    EXPECT_TRUE(world.RunUntil(
        [&] {
            world.Settle();
            avatar = session->Object().GetBelow<Quvelo::QuveloContext>();
            return avatar && avatar->IsInitialized() &&
                   Shown(*avatar, Quvelo::QuveloBlendShapes::JawOpen) > 50;
        },
        60));
    EXPECT_TRUE(ARMaskPresenter::ExistArMask());
    world.Run(0.5);
    engine::ExpectPicture(world.Picture(), "module/app/camera/ar/pictures/Mask.png");
    engine::Sight::Faces().clear();
    world.Run(1);
    EXPECT_FALSE(ARMaskPresenter::ExistArMask());
}

TEST_F(FaceMasksTest, AHeadTurnsNoFurtherThanItCan) {
    auto& avatar = Quvelo::QuveloContext::Create(&world.Create("Avatar"));
    EXPECT_TRUE(world.RunUntil([&] {
        world.Settle();
        return avatar.IsInitialized();
    }));
    auto& mask = avatar.Object().Add<ActionMaskPresenter>();
    mask.Initialize(avatar);
    auto& head = *avatar.Bone("head");
    auto turnTo = [&](float degrees) {
        // The rotation is smoothed, so a single frame wouldn't reach the new turn.
        for (int i = 0; i < 60; ++i) {
            mask.FaceRotation({0, 180, degrees});
            mask.OnLateFrame();
        }
        return head.LocalRotation();
    };
    auto most = turnTo(45);
    // A quaternion and its negative are the same rotation, hence `abs`. The product is the cosine
    // of half the angle between two: 45 degrees give cos 22.5 = 0.924, below 0.95, while 0.9999
    // allows less than 2 degrees.
    EXPECT_GT(std::abs(glm::dot(turnTo(170), most)), 0.9999F);
    EXPECT_LT(std::abs(glm::dot(turnTo(0), most)), 0.95F);

    auto held = turnTo(45);
    auto missing = [&](double seconds) {
        world.Run(seconds);
        return std::abs(glm::dot(head.LocalRotation(), held));
    };
    // 0.05 seconds are within the 0.1 after which a face counts as lost; one second is beyond it,
    // and the head turns back to the front.
    EXPECT_GT(missing(0.05), 0.9999F) << "a face is missed now and then";
    EXPECT_LT(missing(1), 0.95F);
}

}  // namespace
