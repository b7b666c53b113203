/*
 * Moves its object to one of six fixed places before an avatar. SetPosition keeps the place and
 * UpdateCameraTransforms applies it, but not before OnStart has run; a place that was chosen
 * earlier is applied then. The close views replace the place's height with that of a bone of the
 * user's avatar, once that avatar is initialized.
 */
#include "module/app/studio/preview/QuveloCamera.h"

#include <array>

#include "engine/base/Enum.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "module/QUVELO/body/QuveloDeformationSnapshot.h"
#include "module/app/application/MainAvatar.h"

using enum QuveloCamera::PositionType;

ENGINE_ENUM(QuveloCamera::PositionType, Full, Face, FaceDetail, Gesture, Nail, Home, Unknown)
ENGINE_COMPONENT(QuveloCamera, "QuveloCamera", contextTransform)

namespace {

/// From the avatar, by place.
constexpr std::array<engine::Vector3, 6> positions = {{{0, 0.6F, 3.2F},
                                                       {0, 0.958F, 1.128F},
                                                       {0, 0.966F, 1.086F},
                                                       {0, 0.589F, 3.278F},
                                                       {0, 0.95F, 1.5F},
                                                       {0, 0.62F, 3.3F}}};

}  // namespace

void QuveloCamera::OnStart() {
    hasStarted_ = true;
    UpdateCameraTransforms();
}

void QuveloCamera::SetPosition(PositionType position) {
    engine::Log::Info("CAMERA POSITION : " + engine::EnumName(position));
    position_ = position;
    UpdateCameraTransforms();
}

engine::Vector3 QuveloCamera::GetCameraPosition(PositionType position) const {
    // The table follows the order of the enum. Unknown is 1000 and so lies beyond its six entries,
    // as a negative value would after the cast.
    auto place = size_t(position);
    if (place >= positions.size()) return {};
    // With the avatar at {100, 0, 0}, Full gives {100, 0.6, 3.2}.
    return positions[place] +
           (contextTransform ? contextTransform->LocalPosition() : engine::Vector3());
}

void QuveloCamera::UpdateCameraTransforms() {
    if (!hasStarted_) return;
    engine::Vector3 at = GetCameraPosition(position_);
    bool isFace = position_ == Face || position_ == FaceDetail;
    Quvelo::QuveloContext* avatar = MainAvatar::MainContext();
    if ((isFace || position_ == Nail) && avatar && avatar->IsInitialized()) {
        constexpr float above = 0.1F;
        Quvelo::QuveloDeformationSnapshot snapshot(*avatar);
        auto bone = isFace ? engine::HumanBone::Head : engine::HumanBone::Chest;
        // Only the height is replaced: a head at 0.9 puts the camera at 1.0. Without the bone the
        // height from the table stays.
        if (engine::SceneObject* seen = snapshot.GetTransform(bone))
            at.y = seen->Position().y + above;
    }
    Object().SetLocalPosition(at);
}
