/*
 * Plays pooled effects when objects appear or vanish, and fills objects with pooled content.
 * AutoParticle gives each effect a slot of its own, shared with the routine that clears it after
 * its run. ObjectAutoLoader keeps one slot and can switch its object off once the content has run.
 */
#include "module/app/world/area/motion/AutoEffects.h"

#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/app/room-common/Misc.h"
#include "module/app/world/room/WorldFeature.h"

ENGINE_COMPONENT(QuveloWorld::AutoParticle, "QuveloWorld.AutoParticle", fxOnEnable, fxOnDisable,
                 offsetEnable, offsetDisable)
ENGINE_COMPONENT(QuveloWorld::ObjectAutoLoader, "QuveloWorld.ObjectAutoLoader", objectKey, autoHide)

namespace QuveloWorld {

using engine::SceneObject;
using engine::Vector3;

void AutoParticle::Show(const std::string& key, Vector3 offset) {
    // Takes the earlier effect away even when there is no new one to show. Its routine holds its
    // own share of the slot and can still end in peace.
    if (shown_) shown_->Clear();
    auto* room = RoomController::Find<WorldFeature>();
    if (key.empty() || !room) return;
    shown_ = std::make_shared<PoolSlot>();
    engine::Dispatcher::Start(Play(shown_, key, room->Object(), Object().Position() + offset));
}

engine::Routine AutoParticle::Play(Effect effect, std::string key, engine::Ref<SceneObject> room,
                                   Vector3 at) {
    effect->Show(key, *room, [at](SceneObject& shown) { shown.SetPosition(at); });
    while (room && effect->IsComing()) co_await engine::NextFrame{};
    co_await engine::Seconds(Misc::GetParticleDuration(effect->Get()));
    effect->Clear();
}

void ObjectAutoLoader::OnStart() {
    // The content may come after OnEnable has run and found nothing loaded, so OnEnable is
    // repeated here to start the hiding.
    slot_.Show(objectKey, Object(), [this](SceneObject&) {
        if (Active()) OnEnable();
    });
}

void ObjectAutoLoader::OnEnable() {
    if (autoHide && loaded()) Start(AutoHide());
}

engine::Routine ObjectAutoLoader::AutoHide() {
    co_await engine::Seconds(Misc::GetParticleDuration(loaded()));
    Object().SetActive(false);
}

}  // namespace QuveloWorld
