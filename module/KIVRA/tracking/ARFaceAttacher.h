#pragma once

#include "engine/base/Event.h"
#include "engine/scene/SceneObject.h"
#include "module/KIVRA/ACData.h"
#include "module/KIVRA/tracking/Filters.h"

namespace KIVRA {

/// What masks listen to.
struct ARFaceAttacherInterface {
    /// `ACData::expression`, in each frame for each face.
    static engine::Event<const std::array<float, 54>&>& FaceUpdated();
    /// Degrees. While somebody listens, the anchor itself doesn't turn.
    static engine::Event<engine::Vector3>& FaceTurned();
};

/// The anchor of one face: what hangs below it goes with that face.
class ARFaceAttacher : public engine::Component {
public:
    /// Stands at the location that masks are made for; else at the one in metres.
    bool isLegacy = true;

    void OnDrawFrame(const ACData::FaceData& face);

private:
    KFilter<engine::Vector3> place_{0.003F, 0.01F};
};

}  // namespace KIVRA
