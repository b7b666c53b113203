#pragma once

#include <memory>

#include "engine/base/Time.h"
#include "module/KIVRA/ACData.h"
#include "module/KIVRA/tracking/SenseTimeLib.h"

namespace KIVRA {

/// Shows the session's pictures to the recognition library, and writes into the session's data what it finds.
class SenseTimeController {
public:
    explicit SenseTimeController(const SenseTime::SenseTimeLib::Config& config);

    void ProcessFace(ACData& data);
    void ProcessSlam(ACData& data);

private:
    void ReadFaces(ACData& data);
    void ReadFloor(ACData& data);
    ACData::SlamState TrackingState();
    /// So many rows of it from below; without pixels when the library doesn't look at them.
    SenseTime::StImage ReadPicture(engine::Texture& picture, int height);

    std::unique_ptr<SenseTime::SenseTimeLib> senseTimeLib_;
    engine::Image colorBuffer_;
    SenseTime::PlaneData plane_;
    ACData::SlamState prevState_ = ACData::SlamState::Fail;
    /// With the session, whose pictures count from there, too.
    double begunAt_ = engine::Time::Real();
    engine::Scope scope_;
};

/// From how the phone is held.
SenseTime::RotateCommand CalcRotationCmd(engine::Vector3 gravity);

}  // namespace KIVRA
