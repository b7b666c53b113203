/*
 * Carries each picture from the session to SenseTimeLib and the findings back into ACData.
 * ProcessFace and ProcessSlam both read the pixels into one shared buffer, hand them over with the
 * turn that gravity tells, and then fetch the results, converting places and rotations to the
 * engine's axes. Without a library, no faces are found and the floor's state is Fail.
 */
#include "module/KIVRA/tracking/SenseTimeController.h"

#include <algorithm>
#include <utility>

#include "engine/base/Log.h"
#include "engine/graphics/RenderTarget.h"
#include "module/KIVRA/tracking/DeviceSensor.h"
#include "module/KIVRA/tracking/LandmarkFaceProcess.h"

namespace KIVRA {

using engine::Quaternion;
using engine::Vector3;
using SenseTime::RotateCommand;
using SenseTime::SenseTimeLib;
using SenseTime::StImage;

namespace {

// The library counts height in z.
Vector3 FromLibrary(Vector3 place) { return {place.x, place.z, place.y}; }

// Turning v by the result equals FromLibrary(turn * (-v.y, -v.x, v.z)): the world swaps y and z as
// places do, and the camera's own axes differ too. With no turn in the library, forward (0, 0, 1)
// becomes (0, 1, 0), so the camera looks up.
Quaternion FromLibrary(const Quaternion& turn) {
    return Quaternion(0.5F, -0.5F, 0.5F, 0.5F) * Quaternion(turn.w, turn.y, turn.x, -turn.z);
}

// The lengths come from the library, so they are held within the buffers before anything is read
// by them.
void Write(const SenseTime::PlaneData& found, ACData::PlaneData& plane) {
    auto corners = size_t(std::clamp<int>(found.vertLength, 0, int(found.vertBuffer.size())));
    auto indices = size_t(std::clamp<int>(found.indexLength, 0, int(found.indexBuffer.size())));
    plane.ID = found.ID;
    plane.center = FromLibrary(found.center);
    plane.normal = FromLibrary(found.normal);
    plane.corners.clear();
    for (size_t i = 0; i < corners; ++i) plane.corners.push_back(FromLibrary(found.vertBuffer[i]));
    plane.triangles.clear();
    // An incomplete triangle at the end is left out: 7 indices give two triangles. One with a
    // corner out of range is dropped here, because Intersect would stop at it and miss those
    // behind it.
    for (size_t i = 0; i + 2 < indices; i += 3) {
        const int32_t* triangle = &found.indexBuffer[i];
        bool isWhole = std::all_of(triangle, triangle + 3, [corners](int32_t corner) {
            return corner >= 0 && size_t(corner) < corners;
        });
        if (isWhole) plane.triangles.insert(plane.triangles.end(), triangle, triangle + 3);
    }
}

}  // namespace

// The diagonals x = y and x = -y cut the screen into four quarters, and the one that gravity
// points into decides. (0, -1) gives 0, (1, 0) gives 90, (0, 1) gives 180 and (-1, 0) gives 270.
// No gravity at all gives 270, too; z isn't looked at.
RotateCommand CalcRotationCmd(Vector3 gravity) {
    using enum RotateCommand;
    bool isRightDown = gravity.x - gravity.y > 0;
    if (gravity.x + gravity.y > 0) return isRightDown ? kClockwiseRotate90 : kClockwiseRotate180;
    return isRightDown ? kClockwiseRotate0 : kClockwiseRotate270;
}

SenseTimeController::SenseTimeController(const SenseTimeLib::Config& config)
    : senseTimeLib_(SenseTimeLib::GetInstance(SenseTimeLib::Live)) {
    if (!senseTimeLib_) return;
    senseTimeLib_->UpdateConfig(config);
    // The routine works on the library while it loads. scope_ is declared after senseTimeLib_ and
    // so is destroyed before it.
    engine::Dispatcher::Start(senseTimeLib_->LoadModels(), scope_);
}

// The returned image points into colorBuffer_, so its pixels hold just until the next call.
StImage SenseTimeController::ReadPicture(engine::Texture& picture, int height) {
    StImage image{.width = picture.Width(), .height = height, .stride = picture.Width() * 4};
    auto* target = dynamic_cast<engine::RenderTarget*>(&picture);
    if (!target || !senseTimeLib_->ReadsPictures()) return image;
    target->Read(colorBuffer_);
    // The library begins above.
    auto row = [&](int y) { return colorBuffer_.pixels.begin() + ptrdiff_t(y) * image.stride; };
    // Swaps the first row with the last and so on inward; of 5 rows the middle one stays. Rows
    // from height upward aren't touched, so a cut picture loses its top.
    for (int y = 0; y < height / 2; ++y) std::swap_ranges(row(y), row(y + 1), row(height - 1 - y));
    image.data = colorBuffer_.pixels.data();
    return image;
}

// --- Faces -----------------------------------------------------------------------------------------

void SenseTimeController::ProcessFace(ACData& data) {
    // Cleared before the early return, so that no faces of an older picture remain.
    data.faces.clear();
    if (!senseTimeLib_ || !data.frame.picture) return;
    engine::Texture& picture = *data.frame.picture;
    senseTimeLib_->AnalyzeHuman(ReadPicture(picture, picture.Height()),
                                CalcRotationCmd(AR::DeviceSensor::GetGravityVector()));
    ReadFaces(data);
}

void SenseTimeController::ReadFaces(ACData& data) {
    int count = std::min(senseTimeLib_->FaceCount(), int(ACData::MaxFaceCount));
    SenseTime::FaceData face;
    for (int i = 0; i < count; ++i) {
        if (!senseTimeLib_->GetFace(i, face)) continue;
        data.faces.push_back(AR::LandmarkFaceProcess::Execute(face, data.frame));
    }
    // With no face in sight, the expression in data stays as it was.
    if (!data.faces.empty()) senseTimeLib_->GetAvatarExpression(data.expression);
}

// --- The floor -------------------------------------------------------------------------------------

void SenseTimeController::ProcessSlam(ACData& data) {
    if (senseTimeLib_ && data.frame.picture) {
        engine::Texture& picture = *data.frame.picture;
        // Pictures taller than 16 to 9 are cut.
        int height = std::min(picture.Height(), picture.Width() * 16 / 9);
        // The angle shrinks with the height: 1080 by 2400 is cut to 1920 rows, and 60 becomes 48.
        float fov = data.frame.fov * float(height) / float(picture.Height());
        StImage image = ReadPicture(picture, height);
        image.timeStamp = data.frame.time;
        // What the sensors feel is felt now, however old the picture is.
        senseTimeLib_->AnalyzeSLAM(image, fov,
                                   CalcRotationCmd(AR::DeviceSensor::GetGravityVector()),
                                   engine::Time::Real() - begunAt_);
    }
    // Asked even when there was no picture. Anything but Success wipes the planes and the pose, so
    // nothing outdated remains in data.
    data.slam = TrackingState();
    if (data.slam == ACData::SlamState::Success) return ReadFloor(data);
    data.planes.clear();
    data.devicePosition = {};
    data.deviceRotation = {1, 0, 0, 0};
}

// Resets the library's tracking once on entering Fail, not on each picture that stays there.
// prevState_ begins as Fail, so a failure right at the start resets nothing.
ACData::SlamState SenseTimeController::TrackingState() {
    using enum ACData::SlamState;
    if (!senseTimeLib_) return Fail;
    // Stays so when no session has begun, since the call below then leaves it alone.
    auto found = SenseTime::SLAMTrackingState::kInitializing;
    senseTimeLib_->GetSLAMTrackingState(found);
    // Converted by number, so both enums must count their states alike.
    auto state = ACData::SlamState(found);
    if (state == Fail && prevState_ != Fail) {
        engine::Log::Info("[Sensetime Controller] ResetSLAMAnalyzer() && Should Reset Contents");
        senseTimeLib_->ResetSLAMAnalyzer();
    }
    return prevState_ = state;
}

void SenseTimeController::ReadFloor(ACData& data) {
    Quaternion rotation;
    Vector3 position;
    // If the pose can't be read, the previous one stays; likewise a plane below that can't be read
    // keeps its old content.
    if (senseTimeLib_->GetCameraPose(rotation, position)) {
        data.deviceRotation = FromLibrary(rotation);
        data.devicePosition = FromLibrary(position);
    }
    size_t count = std::min(size_t(senseTimeLib_->PlaneCount()), ACData::MaxPlaneCount);
    data.planes.resize(count);
    for (size_t i = 0; i < count; ++i) {
        if (senseTimeLib_->GetPlane(int32_t(i), plane_)) Write(plane_, data.planes[i]);
    }
}

}  // namespace KIVRA
