#pragma once

#include "module/KIVRA/ACData.h"
#include "module/KIVRA/tracking/ITrackingLibrary.h"

namespace KIVRA::AR {

/// Turns the points that the library found in a picture into a place before the camera.
class LandmarkFaceProcess {
public:
    /// The library sees heads turn less than they do; its roll is a degree off.
    static constexpr float AdjustYawScaleFactor = 1.35F;
    static constexpr float AdjustPitchScaleFactor = 1.4F;
    static constexpr float AdjustRollGapFactor = 1;

    static ACData::FaceData Execute(const SenseTime::FaceData& face,
                                    const ACData::CameraFrame& frame);
    /// The middle of the head, in pixels from the top left.
    static engine::Vector2 FindCenter(const SenseTime::FaceData& face);
};

}  // namespace KIVRA::AR
