/*
 * Puts the anchor of a face where that face was found, smoothed, and tells everybody who listens
 * of its expression and its turn.
 */
#include "module/KIVRA/tracking/ARFaceAttacher.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(KIVRA::ARFaceAttacher, "KIVRA.Contents.ARFaceAttacher", isLegacy)

namespace KIVRA {

namespace {
engine::Global<engine::Event<const std::array<float, 54>&>> faceUpdated;
engine::Global<engine::Event<engine::Vector3>> faceTurned;
}  // namespace

engine::Event<const std::array<float, 54>&>& ARFaceAttacherInterface::FaceUpdated() {
    return *faceUpdated;
}

engine::Event<engine::Vector3>& ARFaceAttacherInterface::FaceTurned() { return *faceTurned; }

void ARFaceAttacher::OnDrawFrame(const ACData::FaceData& face) {
    const engine::Vector3& location = isLegacy ? face.legacyFaceLocation : face.faceLocation;
    // The filter's first gain is 1.003 / 1.013, about 0.99, so a new anchor lands on its face
    // almost at once; later gains settle near 0.42.
    Object().SetLocalPosition(place_.Execute(location * 10.0F));
    Object().SetLocalScale(engine::Vector3(12));
    faceUpdated->Raise(ACData::Now().expression);
    if (faceTurned->Empty()) {
        Object().SetLocalRotation(face.faceRotation);
    } else {
        faceTurned->Raise(engine::ToAngles(face.faceRotation));
    }
}

}  // namespace KIVRA
