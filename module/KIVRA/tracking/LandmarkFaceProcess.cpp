#include "module/KIVRA/tracking/LandmarkFaceProcess.h"

#include <algorithm>
#include <cmath>

namespace KIVRA::AR {

using engine::AngleAxis;
using engine::Quaternion;
using engine::Vector2;
using engine::Vector3;

namespace {

constexpr Vector3 Right(1, 0, 0);
constexpr Vector3 Up(0, 1, 0);
constexpr Vector3 Forward(0, 0, 1);

/// How much farther faces stand than they appear.
constexpr float FaceScale = 1.09F;
/// Of the first measure in a metre.
constexpr float PerMetre = 247;

Quaternion TurnOf(const SenseTime::FaceData& face, float pitch) {
    return AngleAxis(face.roll, Forward) * AngleAxis(face.yaw, Up) * AngleAxis(pitch, Right);
}

/// Around the tip of the nose.
Vector2 NoseOf(const SenseTime::FaceData& face) {
    return (face.keyPointsArray[46] + face.keyPointsArray[49]) * 0.5F;
}

/// From corner to corner, as if the face looked at the camera.
float EyeDistance(const SenseTime::FaceData& face) {
    Vector3 normal = TurnOf(face, face.pitch) * Forward;
    auto onFace = [&](size_t point) {
        Vector3 place(face.keyPointsArray[point] - NoseOf(face), 0);
        if (std::abs(normal.z) > 1e-3F) place.z = -glm::dot(normal, place) / normal.z;
        return place;
    };
    return std::max(glm::distance(onFace(52), onFace(61)) * 0.6806848F, 1.0F);
}

float ScaleOf(const SenseTime::FaceData& face) { return EyeDistance(face) * 0.057F; }

}  // namespace

Vector2 LandmarkFaceProcess::FindCenter(const SenseTime::FaceData& face) {
    Vector3 inside = TurnOf(face, -face.pitch) * Vector3(0, 0, 0.6F * EyeDistance(face));
    return NoseOf(face) + Vector2(inside) + Vector2(0, 0.15F * ScaleOf(face));
}

ACData::FaceData LandmarkFaceProcess::Execute(const SenseTime::FaceData& face,
                                              const ACData::CameraFrame& frame) {
    Vector2 center = FindCenter(face);
    auto width = float(frame.picture->Width());
    auto height = float(frame.picture->Height());
    // In a picture of height 1, from its middle.
    Vector2 at(center.x / height - width / height / 2, 0.5F - center.y / height);
    float slope = std::tan(glm::radians(frame.fov) / 2);
    float focal = 0.5F / slope;

    float scale = ScaleOf(face);
    float depth = 140 / (480 / (0.75F * height)) / (scale / 5) * 0.41421357F / slope;
    ACData::FaceData found;
    found.ID = face.ID;
    found.legacyFaceLocation = Vector3(at / focal, FaceScale) * depth;
    found.faceLocation = found.legacyFaceLocation / PerMetre;

    float yaw = face.yaw * AdjustYawScaleFactor;
    float pitch = face.pitch * AdjustPitchScaleFactor;
    float roll = face.roll + AdjustRollGapFactor;
    // From the camera's side to where it sees the face.
    Vector2 aside = glm::degrees(Vector2(std::atan2(at.x, focal), std::atan2(at.y, focal)));
    found.faceRotation = AngleAxis(roll + 180, Forward) * AngleAxis(-yaw - aside.x, Up) *
                         AngleAxis(aside.y + pitch, Right) * AngleAxis(180, Right);
    return found;
}

}  // namespace KIVRA::AR
