/*
 * Puts on an avatar the thing that belongs to the gesture it plays. Each frame PoseProp compares
 * what AvatarMotions reports with the gesture it handled last; on a change it empties its slot and
 * asks the registry for a setting. The callback given to Load makes the props forget their
 * gesture, so that one already playing is looked up again.
 */
#include "module/app/world/gesture/PoseProps.h"

#include "engine/base/Record.h"
#include "engine/scene/Scenes.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/room-common/RoomController.h"

ENGINE_COMPONENT(QuveloWorld::WorldPoseAttachObjectSetting,
                 "QuveloWorld.WorldPoseAttachObjectSetting", poseKey)
ENGINE_COMPONENT(QuveloWorld::PoseAttachObjectRegistry, "QuveloWorld.PoseAttachObjectRegistry")
ENGINE_COMPONENT(QuveloWorld::PoseProp, "QuveloWorld.PoseProp")

namespace QuveloWorld {

using VezeZurozu::Net::AvatarContainer;
using VezeZurozu::Net::AvatarMotions;

void PoseAttachObjectRegistry::Init() {
    auto showAll = [] {
        for (PoseProp* prop : engine::Scenes::All<PoseProp>()) prop->ShowAnew();
    };
    settings_.Load(*this, "world/gestures", "World, PoseAttachData", showAll);
}

engine::Shared<WorldPoseAttachObjectSetting> PoseAttachObjectRegistry::Get(
    std::string_view poseKey) {
    auto* registry = VezeZurozu::Net::RoomController::Find<PoseAttachObjectRegistry>();
    if (!registry || poseKey.empty()) return nullptr;
    // The key is lowered once and each setting's key as it is compared, so letter case doesn't
    // matter.
    return registry->settings_.Find(
        [key = engine::Text::Lower(poseKey)](const WorldPoseAttachObjectSetting& setting) {
            return engine::Text::Lower(setting.poseKey) == key;
        });
}

void PoseProp::OnAvatarBound(AvatarContainer& /*container*/) { gesture_.clear(); }
void PoseProp::OnAvatarUnbound(AvatarContainer& /*container*/) { thing_.Clear(); }

void PoseProp::OnFrame() {
    auto* motions = Object().Get<AvatarMotions>();
    if (!motions || motions->PlayingGesture() == gesture_) return;
    // Remembered before the lookup, so a gesture without a setting is searched for once and not in
    // every frame.
    gesture_ = motions->PlayingGesture();
    thing_.Clear();
    auto* container = Object().Get<AvatarContainer>();
    auto setting = PoseAttachObjectRegistry::Get(gesture_);
    if (setting && container) setting->Show(thing_, *container);
}

}  // namespace QuveloWorld
