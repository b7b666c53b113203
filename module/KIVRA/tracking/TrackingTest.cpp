/*
 * Checks finding faces and floors, turning by gravity, moving an avatar's face and smoothing
 * values. Most tests run the real controller or face search over a fake library that is installed
 * by the fixture. The fake records what reaches it and takes its answers from `engine::Sight`, so
 * a test sets up `Sight` or a pixel, processes a picture, and then looks at both the result and
 * the record. Work that runs as a routine needs the test world to be run until it is done.
 */
#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "engine/device/Motion.h"
#include "engine/device/Sight.h"
#include "engine/graphics/RenderTarget.h"
#include "engine/testing/TestWorld.h"
#include "module/KIVRA/tracking/ARKitFaceTracker.h"
#include "module/KIVRA/tracking/Filters.h"
#include "module/KIVRA/tracking/FindFace.h"
#include "module/KIVRA/tracking/SenseTimeController.h"
#include "module/KIVRA/tracking/SightLibrary.h"

namespace KIVRA {
namespace {

using engine::Image;
using engine::Sight;
using engine::Vector3;
using SenseTime::SenseTimeLib;
using SenseTime::StResult;

/// Finds faces only in pictures with a white upper left corner, and tells of the phone what it is told.
class FakeLibrary : public SenseTime::SightLibrary {
public:
    bool ReadsPictures() const override { return true; }
    StResult UpdateHumanAction(const SenseTime::StImage& image,
                               SenseTime::RotateCommand rotation) override {
        sizes.emplace_back(image.width, image.height);
        turnedBy = int(rotation);
        // `Sight` is shared by the whole program, so faces of an earlier picture go first. The
        // base class copies the list, which is why it has to be ready before the call below.
        engine::Sight::Faces().clear();
        if (image.data[0] == 255) engine::Sight::Faces().resize(1);
        return SightLibrary::UpdateHumanAction(image, rotation);
    }
    StResult LoadHumanActionModel(std::span<const uint8_t> model) override {
        // Has to happen before `SetDetectionMask`, or `detectsFaces` stays false.
        hasModel = true;
        return SightLibrary::LoadHumanActionModel(model);
    }
    /// A detector without its model can't be switched on.
    StResult SetDetectionMask(SenseTime::DetectType type, bool isOn) override {
        // Other detectors pass through without changing the record.
        if (type == SenseTime::DetectType::kFace) detectsFaces = isOn && hasModel;
        return SightLibrary::SetDetectionMask(type, isOn);
    }
    StResult CreateAvatarFromBuffer(std::span<const uint8_t> model) override {
        hasAvatar = true;
        return SightLibrary::CreateAvatarFromBuffer(model);
    }
    StResult SetExpressionDetect(bool isOn) override {
        // As with faces: switched on before the avatar's model came, it stays off until it is
        // switched on again.
        detectsExpressions = isOn && hasAvatar;
        return SightLibrary::SetExpressionDetect(isOn);
    }
    StResult UpdateSLAMSession(const SenseTime::StImage& image, const SenseTime::StIMU& imu,
                               const SenseTime::StAttitude& turn) override {
        sizes.emplace_back(image.width, image.height);
        attitude = turn;
        // Positive when the sensors were read after the picture was taken.
        sensorsBehindPicture = imu.timeStamp - image.timeStamp;
        return SightLibrary::UpdateSLAMSession(image, imu, turn);
    }
    StResult GetPlaneData(int32_t index, SenseTime::PlaneData& plane) override {
        StResult result = SightLibrary::GetPlaneData(index, plane);
        // More than the base class filled in, which is 4 corners and 6 indices. The 999 falls into
        // the third triangle, at indices 6 to 8, and points past any corner that is kept.
        plane.vertLength = 3000;
        plane.indexLength = 9;
        plane.indexBuffer[7] = 999;
        return result;
    }

    std::vector<std::pair<int, int>> sizes;
    /// Of the last picture.
    int turnedBy = -1;
    SenseTime::StAttitude attitude;
    double sensorsBehindPicture = 0;
    bool hasModel = false;
    bool detectsFaces = false;
    bool hasAvatar = false;
    bool detectsExpressions = false;
};

class TrackingTest : public testing::Test {
protected:
    // The body runs once both members are built, so the library is complete when it is handed
    // over.
    TrackingTest() { SenseTime::ITrackingLibrary::Use(&library); }

    engine::TestWorld world;
    FakeLibrary library;
};

// The photo is taken by value, so it lives as long as the routine. `into` has to outlive it too,
// and stays empty until the search has ended.
engine::Routine Find(Image photo, std::optional<engine::Result<FaceInPhoto>>* into) {
    *into = co_await FindFace(std::move(photo));
}

TEST_F(TrackingTest, AFaceIsFoundInPhotosThatLieOnTheirSide) {
    world.Expect("LoadModel fail");
    struct Case {
        /// Of the white corner: from the left, from below.
        int x, y;
        // Of the picture that comes back, already upright. A width of 0 stands for no face.
        int width, height;
    };
    // Upright, and with the top to the left, to the right, and below.
    for (const Case& c : {Case{0, 7, 4, 8}, Case{0, 0, 8, 4}, Case{3, 7, 8, 4}, Case{3, 0, 0, 0}}) {
        Image photo(4, 8);
        // Rows are counted from below, 4 pixels of 4 bytes each: the upper left corner (0, 7) is
        // pixel 28, byte 112. Everything else stays 0, so a single corner decides which turn shows
        // a face.
        photo.pixels[size_t(c.y * 4 + c.x) * 4] = 255;
        std::optional<engine::Result<FaceInPhoto>> found;
        engine::Dispatcher::Start(Find(photo, &found));
        world.RunUntil([&] {
            world.Settle();
            return found.has_value();
        });
        // The run can also end without an answer; this stops before an empty optional is read.
        ASSERT_TRUE(found);
        ASSERT_EQ(bool(*found), c.width > 0) << c.x << " " << c.y;
        // A failed result has no picture to measure.
        if (!*found) continue;
        EXPECT_EQ((*found)->picture.width, c.width);
        EXPECT_EQ((*found)->picture.height, c.height);
    }
}

// The file is written before its path is returned, so whoever waits for the path can read it at
// once. Its content doesn't matter, as the fake only notes that a model came.
engine::RoutineOf<std::filesystem::path> MakeModel(std::string name) {
    auto file = engine::Files::In(engine::Folder::Persistent) / name;
    std::ignore = engine::Files::Write(file, "model");
    co_return file;
}

TEST_F(TrackingTest, FacesAndWhatTheyDoAreLookedForOnceTheirModelsAreThere) {
    SenseTime::StModelFiles::Installed() = MakeModel;
    SenseTimeController controller({.maxFaceCount = 1, .useFace = true, .facialExpression = true});
    EXPECT_TRUE(world.RunUntil([this] {
        world.Settle();
        // Both flags need their model before the switch. This therefore also checks the order in
        // which the controller loads and switches on.
        return library.detectsFaces && library.detectsExpressions;
    }));
}

TEST_F(TrackingTest, AFloorCountsOnceItWasSeenForAWhileAndTallPicturesAreCut) {
    SenseTimeController controller({.useSLAM = true});
    ACData data;
    // Taller than 9 to 16: at a width of 72, a height of 128 is what remains.
    data.frame.picture = engine::Make<engine::RenderTarget>(72, 160);
    auto process = [&](int times) {
        for (int i = 0; i < times; ++i) controller.ProcessSlam(data);
        return data.slam;
    };
    using enum ACData::SlamState;
    EXPECT_EQ(process(2), Initializing);
    Sight::Floor() = {.height = -1, .position = {1, 2, 3}, .angles = {20, 30, 0}};
    // Nine good pictures aren't enough, the tenth is. No planes are told before that either.
    EXPECT_EQ(process(9), Initializing);
    EXPECT_TRUE(data.planes.empty());
    EXPECT_EQ(process(1), Success);
    EXPECT_EQ(library.sizes.back(), std::pair(72, 128));
    // The library swaps y and z on its way out, so getting the same place back shows that the
    // controller swaps them again.
    EXPECT_LT(glm::distance(data.devicePosition, Vector3(1, 2, 3)), 1e-4);
    EXPECT_LT(engine::AngleBetween(data.deviceRotation, engine::FromAngles({20, 30, 0})), 0.1);
    // Whatever the library counts.
    ASSERT_EQ(data.planes.size(), 1U);
    // 3000 were claimed; no more than 256 are taken over.
    EXPECT_EQ(data.planes[0].corners.size(), 256U);
    // These are indices, three for each triangle: two triangles stay, and the one with 999 is
    // dropped.
    EXPECT_EQ(data.planes[0].triangles.size(), 6U);
    EXPECT_EQ(data.planes[0].corners[0].y, -1);

    Sight::Floor() = std::nullopt;
    // A lost floor is told for one picture. Then the search begins anew, and the place of the
    // phone returns to zero.
    EXPECT_EQ(process(1), Fail);
    EXPECT_EQ(process(1), Initializing);
    EXPECT_EQ(data.devicePosition, Vector3());
}

TEST_F(TrackingTest, HoweverThePhoneIsHeldItsAttitudeIsARotation) {
    SenseTimeController controller({.useSLAM = true});
    ACData data;
    data.frame.picture = engine::Make<engine::RenderTarget>(9, 16);
    // Upright, on either side, flat on its back and on its face, and without any gravity. In the
    // last ones there is no direction in the screen's plane to take a turn from.
    for (const Vector3& gravity : {Vector3(0, -1, 0), Vector3(1, 0, 0), Vector3(-1, 0, 0),
                                   Vector3(0, 0, 1), Vector3(0, 0, -1), Vector3()}) {
        engine::Motion::Set({.gravity = gravity});
        world.Step(0.5);
        controller.ProcessSlam(data);
        EXPECT_GT(library.sensorsBehindPicture, 0.4);
        const auto& turn = library.attitude;
        // The square of the length, which is 1 exactly when the length is. A division by zero
        // would show as well, since NaN is near nothing.
        double length = turn.quaternionX * turn.quaternionX + turn.quaternionY * turn.quaternionY +
                        turn.quaternionZ * turn.quaternionZ + turn.quaternionW * turn.quaternionW;
        EXPECT_NEAR(length, 1, 1e-4) << gravity.x << gravity.y << gravity.z;
    }
}

/// Its picture stands upright already.
TEST_F(TrackingTest, FacesAreLookedForUprightAlsoOnALyingScreen) {
    using enum engine::Orientation;
    // `turn` is what the library is told, in degrees. It is 0 whenever screen and hand agree, and
    // 90 where they are a quarter apart.
    struct Case {
        engine::Orientation screen, held;
        int turn;
    };
    for (const Case& c :
         {Case{Portrait, LandscapeRight, 90}, Case{LandscapeRight, LandscapeRight, 0},
          Case{LandscapeLeft, LandscapeLeft, 0}, Case{LandscapeLeft, Portrait, 90},
          Case{PortraitUpsideDown, PortraitUpsideDown, 0}}) {
        engine::Screen::SetOrientation(c.screen);
        engine::Motion::Hold(c.held);
        world.Step();
        SenseTimeController controller({.maxFaceCount = 1});
        ACData data;
        // Wider than high in every case, so that only the two orientations make a difference.
        data.frame.picture = engine::Make<engine::RenderTarget>(16, 9);
        controller.ProcessFace(data);
        EXPECT_EQ(library.turnedBy, c.turn) << int(c.screen) << " " << int(c.held);
    }
}

TEST(CalcRotationCmd, TurnsPicturesAsThePhoneIsHeld) {
    struct Case {
        float x, y;
        int turn;
    };
    // Gravity in the screen's plane; (0, -1) is upright. The last two lie halfway between
    // quarters: one between 0 and 90 goes to 0, one between 180 and 270 to 270.
    for (const Case& c : {Case{0, -1, 0}, Case{1, 0, 90}, Case{0, 1, 180}, Case{-1, 0, 270},
                          Case{0.7F, -0.7F, 0}, Case{-0.7F, 0.7F, 270}}) {
        EXPECT_EQ(int(CalcRotationCmd({c.x, c.y, 0})), c.turn) << c.x << " " << c.y;
    }
}

TEST(ARKitFaceTracker, AvatarsDoWhatAnAnchorTells) {
    engine::TestWorld world;
    auto& model = world.Create("Face").Add<engine::SkinnedModel>([](auto& face) {
        engine::Geometry point;
        point.positions = {{0, 0, 0}};
        face.mesh = engine::Make<engine::Mesh>(std::move(point));
        // The anchor calls this `eyeBlink_L`. The tracker has to change the ending and put its
        // prefix in front.
        face.mesh->AddShape({.name = "quvelo.eyeBlinkLeft"});
    });
    auto& tracker = model.Object().Add<ARKitFaceTracker>([&model](auto& own) {
        own.Target = model;
        own.blendShapePrefix = "quvelo.";
    });
    world.Step();
    EXPECT_FALSE(tracker.hasFace());
    // The second shape has no counterpart in the mesh and must not disturb the first.
    ARKitFaceAnchor::Added().Raise({.blendShapes = {{"eyeBlink_L", 0.5F}, {"earWiggle", 1}}});
    EXPECT_TRUE(tracker.hasFace());
    tracker.UpdateBlendShapes();
    // Anchors count from 0 to 1, shapes to 100.
    EXPECT_EQ(model.ShapeWeight(0), 50);

    // A neck turns by half a circle's half, not by half a circle.
    using engine::AngleAxis;
    using engine::AngleBetween;
    // The angle that is left after clamping, measured from no turn at all.
    auto clamped = [](float degrees) {
        engine::Quaternion turn = AngleAxis(degrees, {0, 1, 0});
        return AngleBetween(engine::Quaternion(), ARKitFaceTracker::ClampRotation(turn, 0.5F, 2));
    };
    EXPECT_NEAR(clamped(0), 0, 0.1);
    EXPECT_NEAR(clamped(90), 90, 0.1);
    EXPECT_NEAR(clamped(180), 0, 0.1);
}

TEST(KFilter, TrustsTheFirstValuesMost) {
    KFilter<float> filter;
    // From 0, the first value is taken by 100/101. The second leaves 1/201 of the way instead of
    // 1/101, so it closes only about half of what remained.
    EXPECT_NEAR(filter.Execute(1), 0.990099, 1e-5);
    EXPECT_NEAR(filter.Execute(1), 0.995025, 1e-5);
    filter.Reset();
    // Again 100/101, now of 2: nothing of the earlier values is left.
    EXPECT_NEAR(filter.Execute(2), 1.980198, 1e-5);
}

}  // namespace
}  // namespace KIVRA
