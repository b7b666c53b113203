#include "module/KIVRA/tracking/Recognition.h"

#include <algorithm>
#include <cmath>

#include "engine/device/Sight.h"

namespace KIVRA {

using engine::Vector3;

namespace {

/// How wide the head of masks is, in their measure; and how many of these are a metre.
constexpr float headWidth = 40;
constexpr float perMetre = 247;

/// Where something of that width stands that appears so large.
Vector3 Locate(const ACData::CameraFrame& frame, engine::Vector2 at, float share) {
    const engine::Texture& picture = *frame.picture;
    float aspect = float(picture.Width()) / float(picture.Height());
    float height = 2 * std::tan(glm::radians(frame.fov) / 2);
    float depth = headWidth / (share * aspect * height);
    return Vector3((at.x - 0.5F) * aspect * height, (at.y - 0.5F) * height, 1) * depth;
}

}  // namespace

void FindFaces(ACData& data) {
    data.faces.clear();
    if (!data.frame.picture) return;
    for (const engine::Sight::Face& seen : engine::Sight::Faces()) {
        if (data.faces.size() == ACData::MaxFaceCount) break;
        // The picture of the front camera is a mirror's.
        float side = data.frame.isFrontCamera ? -1.0F : 1.0F;
        engine::Vector2 at(0.5F + (seen.at.x - 0.5F) * side, seen.at.y);
        Vector3 place = Locate(data.frame, at, std::max(seen.size, 0.01F));
        engine::Quaternion turn =
            engine::AngleAxis(180, {0, 1, 0}) *
            engine::FromAngles({seen.angles.x, -seen.angles.y * side, seen.angles.z * side});
        data.faces.push_back({seen.id, place, place / perMetre, turn});
    }
}

void FindFloor(ACData& data) {
    const auto& floor = engine::Sight::Floor();
    if (!floor) {
        bool wasSeen = data.slam != ACData::SlamState::Initializing;
        data.slam = wasSeen ? ACData::SlamState::Fail : ACData::SlamState::Initializing;
        data.devicePosition = {};
        data.deviceRotation = {1, 0, 0, 0};
        data.planes.clear();
        return;
    }
    data.slam = ACData::SlamState::Success;
    data.devicePosition = floor->position;
    data.deviceRotation = engine::FromAngles(floor->angles);

    // It begins at the feet of whoever holds the phone.
    float side = floor->size / 2;
    Vector3 center(0, floor->height, side);
    data.planes.resize(1);
    ACData::PlaneData& plane = data.planes.front();
    plane.center = center;
    plane.corners = {center + Vector3(-side, 0, -side), center + Vector3(-side, 0, side),
                     center + Vector3(side, 0, side), center + Vector3(side, 0, -side)};
    plane.triangles = {0, 1, 2, 0, 2, 3};
}

}  // namespace KIVRA
