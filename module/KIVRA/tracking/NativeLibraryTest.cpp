/*
 * Loads a library that lies beside the test program and sends known numbers through its C
 * functions, so that a field which lies elsewhere in memory than the other side expects comes back
 * with a wrong value. The order of calls counts: the config 64 returns as the face's score and the
 * pixel 42 as its ID, so both go in before the face is read.
 */
#include "module/KIVRA/tracking/NativeLibrary.h"

#include <gtest/gtest.h>

#include "engine/testing/TestWorld.h"

namespace SenseTime {
namespace {

using engine::Vector2;
using engine::Vector3;

TEST(NativeLibrary, RecordsLieInMemoryAsTheLibraryExpects) {
    engine::TestWorld world;
    EXPECT_FALSE(OpenNativeLibrary("libThatNobodyHas.so"));
    auto program = std::filesystem::read_symlink("/proc/self/exe");
    auto library = OpenNativeLibrary(program.parent_path() / "libSmallLibrary.so");
    ASSERT_TRUE(library);

    EXPECT_EQ(library->InitHumanActionWithConfig(64), StResult::kOK);
    const uint8_t pixel = 42;
    StImage image{.data = &pixel, .width = 1, .height = 2, .stride = 4, .timeStamp = 0.25};
    library->UpdateHumanAction(image, RotateCommand::kClockwiseRotate90);
    FaceData face;
    EXPECT_EQ(library->GetFaceData(0, face), StResult::kOK);
    EXPECT_EQ(face.ID, 42);
    EXPECT_EQ(face.score, 64);
    EXPECT_EQ(face.rect.bottom, 4 + 1 + 2 + 4 + 90);
    // A late element tells more than the first: a wrong size of anything before it would shift it.
    EXPECT_EQ(face.keyPointsArray[105], Vector2(4, 5));
    EXPECT_EQ(face.keyPointsVisibilityArray[105], 6);
    EXPECT_EQ(Vector3(face.yaw, face.pitch, face.roll), Vector3(7, 8, 9));

    library->UpdateSLAMSession(image, {.timeStamp = 1}, {.timeStamp = 2});
    engine::Quaternion turn;
    Vector3 center;
    library->GetCameraPose(turn, center);
    // Quaternion takes w first, so this means x 0, y 1, z 2 and w 3.
    EXPECT_EQ(turn, engine::Quaternion(3, 0, 1, 2));
    EXPECT_EQ(center, Vector3(1, 2, 3.25F));
    PlaneData plane;
    library->GetPlaneData(0, plane);
    EXPECT_EQ(plane.ID, 1);
    EXPECT_EQ(plane.vertBuffer.back(), Vector3(4, 5, 6));
    EXPECT_EQ(plane.indexBuffer.back(), 7);

    world.Expect("TarnelSenseTime_ResetSLAM");
    EXPECT_EQ(library->ResetSLAM(), StResult::kFail);
}

}  // namespace
}  // namespace SenseTime
