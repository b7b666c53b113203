/*
 * Two components that adjust their own object in each frame: one sets its yaw from where the
 * camera is, the other eases its local height.
 */
#include "module/app/party/screen/BillboardSlot.h"

#include "engine/base/Record.h"
#include "engine/scene/SceneObject.h"

ENGINE_COMPONENT(QuveloParty::BillboardSlot, "QuveloParty.BillboardSlot", targetCamera)
ENGINE_COMPONENT(QuveloParty::RankSlot, "QuveloParty.RankSlot", toYPosition)

void QuveloParty::BillboardSlot::Turn() {
    if (!targetCamera) targetCamera = engine::Camera::Main();
    if (!targetCamera) return;
    engine::Vector3 way = targetCamera->Object().Position() - Object().Position();
    // Straight above or below there is no direction to face, so the last angle stays.
    if (way.x == 0 && way.z == 0) return;
    Object().SetAngles({0, glm::degrees(std::atan2(way.x, way.z)), 0});
}

void QuveloParty::RankSlot::OnFrame() {
    engine::Vector3 place = Object().LocalPosition();
    float rest = toYPosition - place.y;
    if (std::abs(rest) < 0.0001F) return;
    place.y += rest * 0.1F;
    Object().SetLocalPosition(place);
}
