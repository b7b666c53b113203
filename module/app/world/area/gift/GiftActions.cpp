/*
 * Lets scripts of the map give, sell and take away what the user holds in the hand. The actions
 * keep nothing but their settings and leave the work to the room's HeldObjects, which they look up
 * when they run. Settings are offered at initialization, so that a thing can be shown once the
 * room names it. Selling has to ask the catalogue first and so runs as a routine.
 */
#include "module/app/world/area/gift/GiftActions.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/catalogue/QuveloContents.h"
#include "module/app/room-common/RoomController.h"

ENGINE_COMPONENT(QuveloWorld::ActionAttachObject, "QuveloWorld.ActionAttachObject", settings)
ENGINE_COMPONENT(QuveloWorld::ActionPaidAttachObject, "QuveloWorld.ActionPaidAttachObject",
                 contentId)
ENGINE_COMPONENT(QuveloWorld::ActionDetachCurrentObject, "QuveloWorld.ActionDetachCurrentObject")

namespace QuveloWorld {

using VezeZurozu::Net::RoomController;

void ActionAttachObject::Initialize(const ActionRun& /*run*/) {
    for (const auto& setting : settings) HeldObjects::Offer(setting);
}
void ActionAttachObject::Do(const ActionRun& /*run*/) {
    if (auto* held = RoomController::Find<HeldObjects>()) held->TakeOne(settings);
}

void ActionPaidAttachObject::Do(const ActionRun& run) {
    // Without a setting or a content id there is nothing to sell, and the catalogue is not asked.
    if (!settings.empty() && !contentId.Get().empty()) Start(run, Buy());
}
engine::Routine ActionPaidAttachObject::Buy() {
    std::string id = contentId.Get();
    auto contents = co_await QuveloContentsExtention::FindContentCoroutine({id});
    // Looked up after the wait, as the room may have changed meanwhile.
    auto* held = RoomController::Find<HeldObjects>();
    if (contents.empty()) {
        ActionSystemCommon::LogWarning("PaidAttachObject({0}): NO CONTENT FOUND ({1})", name, id);
    } else if (held) {
        held->Sell(contents.front(), settings);
    }
}

void ActionDetachCurrentObject::Do(const ActionRun& /*run*/) {
    auto* held = RoomController::Find<HeldObjects>();
    if (!held) {
        return ActionSystemCommon::LogWarning("DetachCurrentObject({0}): worldController is NULL!!",
                                              name);
    }
    held->PutAway();
    ActionSystemCommon::Log("DetachCurrentObject({0}): OK", name);
}

}  // namespace QuveloWorld
