#pragma once

#include <array>

#include "engine/graphics/Image.h"
#include "engine/scene/Routine.h"
#include "module/KIVRA/tracking/ITrackingLibrary.h"

namespace KIVRA {

/// What is known of the face in a photo.
struct FaceInPhoto {
    /// The photo, turned so that the eyes are level.
    engine::Image picture;
    int32_t id = 0;
    float score = 0;
    /// In its pixels from the top left, as the points.
    SenseTime::StRect rect;
    std::array<engine::Vector2, SenseTime::FaceData::KeyPointCount> points;
    std::array<float, SenseTime::FaceData::KeyPointCount> visibilities{};
    /// Degrees.
    float yaw = 0;
    float pitch = 0;
    float roll = 0;
};

/// Looks for a face in a photo that stands upright or lies on either side. Not while a camera looks for faces.
engine::RoutineOf<engine::Result<FaceInPhoto>> FindFace(engine::Image photo);

}  // namespace KIVRA
