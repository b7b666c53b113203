#include "module/KIVRA/tracking/SightLibrary.h"

#include <algorithm>
#include <cmath>

#include "module/KIVRA/ACData.h"
#include "module/KIVRA/tracking/LandmarkFaceProcess.h"

namespace SenseTime {

using engine::AngleAxis;
using engine::Quaternion;
using engine::Vector2;
using engine::Vector3;
using KIVRA::AR::LandmarkFaceProcess;

namespace {

/// Points on a part of an ellipse, in widths of a head from the tip of the nose, right and down. Angles go from the right
/// downwards.
struct Arc {
    int count;
    Vector2 center;
    Vector2 radii;
    float from, to;
};
constexpr Arc arcs[] = {
    // The face's edge from temple to temple; brows from above.
    {33, {0, -0.12F}, {0.5F, 0.62F}, 180, 0},
    {5, {-0.21F, -0.3F}, {0.15F, 0.07F}, 180, 360},
    {5, {0.21F, -0.3F}, {0.15F, 0.07F}, 180, 360},
    // Down the nose to its tip, and around it.
    {4, {0, -0.1F}, {0, 0.1F}, -90, 90},
    {5, {0, 0}, {0.09F, 0}, 180, 0},
    // Eyes from the left corner around; their outer ones are 52 and 61.
    {6, {-0.21F, -0.17F}, {0.108F, 0.05F}, 180, 480},
    {6, {0.21F, -0.17F}, {0.108F, 0.05F}, 180, 480},
    // Brows from below.
    {4, {-0.21F, -0.27F}, {0.14F, 0.05F}, 200, 340},
    {4, {0.21F, -0.27F}, {0.14F, 0.05F}, 200, 340},
    // Lids and pupils.
    {3, {-0.21F, -0.17F}, {0, 0.05F}, -90, 90},
    {3, {0.21F, -0.17F}, {0, 0.05F}, -90, 90},
    // The nose's sides, the lips without and within, the pupils again.
    {6, {0, -0.05F}, {0.1F, 0.08F}, 180, 0},
    {12, {0, 0.21F}, {0.17F, 0.075F}, 180, 510},
    {8, {0, 0.21F}, {0.13F, 0.03F}, 180, 495},
    {2, {0, -0.17F}, {0.21F, 0}, 180, 0},
};

/// The picture of the front camera is a mirror's.
float SideOf(bool isVideo) {
    return isVideo && KIVRA::ACData::Now().frame.isFrontCamera ? -1.0F : 1.0F;
}

/// Who winks with the left eye winks with the right one in a mirror.
std::string OtherSide(std::string name) {
    constexpr std::pair<std::string_view, std::string_view> sides[] = {
        {"_L", "_R"}, {"_R", "_L"}, {"Left", "Right"}, {"Right", "Left"}};
    for (auto [side, other] : sides) {
        if (name.ends_with(side)) return name.substr(0, name.size() - side.size()).append(other);
    }
    return name;
}

/// As the tilted, turned and nodding head is seen.
void PlacePoints(FaceData& face, const Quaternion& turn, float width) {
    auto* point = face.keyPointsArray.begin();
    for (const Arc& arc : arcs) {
        for (int i = 0; i < arc.count; ++i) {
            float angle = arc.from + (arc.to - arc.from) * float(i) / float(arc.count - 1);
            Vector2 way(std::cos(glm::radians(angle)), std::sin(glm::radians(angle)));
            *point++ = Vector2(turn * Vector3(arc.center + way * arc.radii, 0)) * width;
        }
    }
}

StRect Around(const FaceData& face) {
    Vector2 least = face.keyPointsArray[0];
    Vector2 most = least;
    for (const Vector2& point : face.keyPointsArray) {
        least = glm::min(least, point);
        most = glm::max(most, point);
    }
    return {int32_t(least.x), int32_t(least.y), int32_t(most.x), int32_t(most.y)};
}

// --- The library's axes ------------------------------------------------------------------------------

Vector3 ToLibrary(Vector3 place) { return {place.x, place.z, place.y}; }

/// What `SenseTimeController` turns back.
Quaternion ToLibrary(const Quaternion& turn) {
    Quaternion own = engine::Inverse(Quaternion(0.5F, -0.5F, 0.5F, 0.5F)) * turn;
    return {own.w, own.y, own.x, -own.z};
}

}  // namespace

// --- Faces -------------------------------------------------------------------------------------------

StResult SightLibrary::InitHumanActionWithConfig(uint32_t config) {
    constexpr uint32_t video = 0x20000;
    isVideo_ = (config & video) != 0;
    return kOK;
}

StResult SightLibrary::DestroyHumanAction() {
    faces_.clear();
    return kOK;
}

StResult SightLibrary::SetFaceLimit(float count) {
    limit_ = size_t(count);
    return kOK;
}

StResult SightLibrary::UpdateHumanAction(const StImage& image, RotateCommand /*rotation*/) {
    faces_ = engine::Sight::Faces();
    faces_.resize(std::min(faces_.size(), limit_));
    size_ = {image.width, image.height};
    return kOK;
}

StResult SightLibrary::GetFaceData(int32_t index, FaceData& face) {
    if (index < 0 || size_t(index) >= faces_.size()) return StResult::kInvalidArg;
    const engine::Sight::Face& seen = faces_[size_t(index)];
    float side = SideOf(isVideo_);
    Vector3 angles(seen.angles.x, -seen.angles.y * side, -seen.angles.z * side);
    face.ID = seen.id;
    face.score = 1;
    face.keyPointsVisibilityArray.fill(1);
    face.pitch = angles.x / LandmarkFaceProcess::AdjustPitchScaleFactor;
    face.yaw = angles.y / LandmarkFaceProcess::AdjustYawScaleFactor;
    face.roll = angles.z - LandmarkFaceProcess::AdjustRollGapFactor;

    Quaternion turn = AngleAxis(-angles.z, {0, 0, 1}) * AngleAxis(angles.y, {0, 1, 0}) *
                      AngleAxis(angles.x, {1, 0, 0});
    PlacePoints(face, turn, std::max(seen.size, 0.01F) * std::min(size_.x, size_.y));
    Vector2 middle(0.5F + (seen.at.x - 0.5F) * side, 1 - seen.at.y);
    Vector2 way = middle * size_ - LandmarkFaceProcess::FindCenter(face);
    for (Vector2& point : face.keyPointsArray) point += way;
    face.rect = Around(face);
    return kOK;
}

StResult SightLibrary::GetAvatar(AvatarExpression& expression) {
    if (faces_.empty()) return StResult::kFail;
    const auto& shapes = faces_.front().shapes;
    bool isMirrored = SideOf(isVideo_) < 0;
    for (size_t i = 0; i < expression.size(); ++i) {
        std::string name(ExpressionNames[i]);
        auto shape = shapes.find(isMirrored ? OtherSide(name) : name);
        expression[i] = shape == shapes.end() ? 0 : shape->second;
    }
    return kOK;
}

// --- The floor ---------------------------------------------------------------------------------------

StResult SightLibrary::CreateSLAMSession(int32_t /*width*/, int32_t /*height*/, float /*fovx*/,
                                         RotateCommand /*rotation*/, bool /*useImu*/) {
    return ResetSLAM();
}

StResult SightLibrary::ResetSLAM() {
    wasFloorSeen_ = false;
    return kOK;
}

StResult SightLibrary::UpdateSLAMSession(const StImage& /*image*/, const StIMU& /*imu*/,
                                         const StAttitude& /*attitude*/) {
    floor_ = engine::Sight::Floor();
    wasFloorSeen_ = wasFloorSeen_ || floor_;
    return kOK;
}

StResult SightLibrary::GetTrackingState(SLAMTrackingState& state) {
    using enum SLAMTrackingState;
    state = floor_ ? kTrackingSuccess : wasFloorSeen_ ? kTrackingFail : kInitializing;
    return kOK;
}

StResult SightLibrary::GetCameraPose(Quaternion& rotation, Vector3& center) {
    if (!floor_) return StResult::kFail;
    rotation = ToLibrary(engine::FromAngles(floor_->angles));
    center = ToLibrary(floor_->position);
    return kOK;
}

StResult SightLibrary::GetPlaneData(int32_t index, PlaneData& plane) {
    if (!floor_ || index != 0) return StResult::kInvalidArg;
    // It begins at the feet of whoever holds the phone.
    float side = floor_->size / 2;
    Vector3 center(0, floor_->height, side);
    plane.center = ToLibrary(center);
    plane.normal = ToLibrary(Vector3(0, 1, 0));
    plane.vertLength = 4;
    plane.vertBuffer[0] = ToLibrary(center + Vector3(-side, 0, -side));
    plane.vertBuffer[1] = ToLibrary(center + Vector3(-side, 0, side));
    plane.vertBuffer[2] = ToLibrary(center + Vector3(side, 0, side));
    plane.vertBuffer[3] = ToLibrary(center + Vector3(side, 0, -side));
    constexpr std::array<int32_t, 6> triangles{0, 1, 2, 0, 2, 3};
    plane.indexLength = triangles.size();
    std::ranges::copy(triangles, plane.indexBuffer.begin());
    return kOK;
}

}  // namespace SenseTime
