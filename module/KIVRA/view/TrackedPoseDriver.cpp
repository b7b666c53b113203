/*
 * Moves its object to the device's position and rotation in each frame, and leaves it at the last
 * pose while slam has no success.
 */
#include "module/KIVRA/view/TrackedPoseDriver.h"

#include "engine/base/Record.h"
#include "module/KIVRA/ACData.h"

ENGINE_COMPONENT(KIVRA::TrackedPoseDriver, "KIVRA.Contents.TrackedPoseDriver")

namespace KIVRA {

void TrackedPoseDriver::OnFrame() {
    const ACData& data = ACData::Now();
    if (data.slam != ACData::SlamState::Success) return;
    Object().SetLocalPosition(data.devicePosition);
    Object().SetLocalRotation(data.deviceRotation);
}

}  // namespace KIVRA
