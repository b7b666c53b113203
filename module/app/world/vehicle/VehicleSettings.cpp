/*
 * Turns the settings of vehicles and of worn things into what an avatar can use. A vehicle kind
 * gives its driver's clips, paired with the names they replace, and its name in the user's
 * language. A worn thing is put into a pool slot under a bone or under the player, and gets its
 * place and layer once its model is there.
 */
#include "module/app/world/vehicle/VehicleSettings.h"

#include "engine/base/Record.h"
#include "module/QUVELO.Common/text/WorldLocalization.h"
#include "module/app/world/avatar/AvatarMode.h"

ENGINE_ENUM(QuveloWorld::CATEGORY, Ground, Fly, Water)
ENGINE_COMPONENT(QuveloWorld::WorldVehicleObjectSetting, "QuveloWorld.WorldVehicleObjectSetting",
                 icon, assetKey, hornAssetKey, category, attaches, isInputRotate, targetBone,
                 idle_left_quvelo, idle_right_quvelo, idle_quvelo, run_left_quvelo,
                 run_right_quvelo, run_quvelo, horn_quvelo, jump_quvelo, passenger_quvelo,
                 land_quvelo, fall_quvelo, action_quvelo, hit_quvelo, handle, localKey,
                 rotateAnglePerFrame, accSpeedPerFrame, decreaseSpeedPerFrame, magnification,
                 backMagnification, boostMagnification, boostDuration, isSlope, isHorn, isHeadlight,
                 isJump, isBoost, isAction)
ENGINE_COMPONENT(QuveloWorld::WorldVehicleAttachObjectSetting,
                 "QuveloWorld.WorldVehicleAttachObjectSetting", templateKey, useBoneTransform,
                 container, offset, rotation)

namespace QuveloWorld {

std::vector<engine::ClipOverride> WorldVehicleObjectSetting::Clips() const {
    // When neither the clip nor idle_quvelo is set, the pair carries null on to AvatarMode::Clips.
    // With only idle_quvelo set, all thirteen names get that one clip, even the horn and the hit.
    auto orIdle = [this](const engine::Shared<engine::Clip>& clip) {
        return clip ? clip : idle_quvelo;
    };
    return AvatarMode::Clips({{"Vehicle_Horn_Q", orIdle(horn_quvelo)},
                              {"Vehicle_Jump_Q", orIdle(jump_quvelo)},
                              {"Vehicle_Idle_Left_Q", orIdle(idle_left_quvelo)},
                              {"Vehicle_Idle_Right_Q", orIdle(idle_right_quvelo)},
                              {"Vehicle_Idle_Q", idle_quvelo},
                              {"Vehicle_Run_Q", orIdle(run_quvelo)},
                              {"Vehicle_Run_Left_Q", orIdle(run_left_quvelo)},
                              {"Vehicle_Run_Right_Q", orIdle(run_right_quvelo)},
                              {"Vehicle_Passenger_Q", orIdle(passenger_quvelo)},
                              {"Vehicle_Land_Q", orIdle(land_quvelo)},
                              {"Vehicle_Fall_Q", orIdle(fall_quvelo)},
                              {"Vehicle_Action_Q", orIdle(action_quvelo)},
                              {"q_die", orIdle(hit_quvelo)}});
}

void WorldVehicleAttachObjectSetting::Show(VezeZurozu::Net::PoolSlot& slot,
                                           VezeZurozu::Net::AvatarContainer& container) const {
    // The parameter `container` hides the member of that name, which is the bone, so the member
    // needs `this`.
    engine::SceneObject* place =
        useBoneTransform ? container.GetBoneTransform(this->container) : &container.Object();
    // Nothing is shown without the bone, or before the avatar has come: the callback below reads
    // its layer from quvelo().
    if (!place || !container.quvelo()) return;
    // Offset and rotation are copied into the callback, but the container is held by reference and
    // has to be there when the callback runs.
    slot.Show(templateKey, *place,
              [&container, at = offset, angles = rotation](engine::SceneObject& model) {
                  model.SetLocalPosition(at);
                  model.SetLocalAngles(angles);
                  model.SetLayers(container.quvelo()->Layer());
              });
}

// An empty key gives an empty name and no lookup.
std::string WorldVehicleObjectSetting::LocalName() const {
    return localKey.empty() ? "" : MasterData::WorldLocalization::Get(localKey);
}

}  // namespace QuveloWorld
