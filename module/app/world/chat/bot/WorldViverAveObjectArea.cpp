/*
 * Gives a figure in the world lines to say at a steady interval while nobody talks to it, and
 * hands a click on it to the room's ViverAveController. The timer goes on during a talk; each tick
 * looks at Activated anew, so the lines pause while it is set and go on once it is cleared.
 */
#include "module/app/world/chat/bot/WorldViverAveObjectArea.h"

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/scene/Waits.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/master-data/WorldContents.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/chat/bot/ViverAveController.h"

ENGINE_COMPONENT(QuveloWorld::WorldViverAveObjectSetting, "QuveloWorld.WorldViverAveObjectSetting",
                 listLocalKeyofIdleMsg, listIdleAnimation, uri, uri_dovdov)
ENGINE_COMPONENT(QuveloWorld::WorldViverAveObjectArea, "QuveloWorld.WorldViverAveObjectArea",
                 setting, exitPoints, timeRate, goTovira, animatorTovira)
ENGINE_COMPONENT(QuveloWorld::ViverAveContentsHelper, "QuveloWorld.ViverAveContentsHelper")

namespace QuveloWorld {

namespace {
// The list must not be empty, since there would be nothing to refer to. Both uses in Tout rest on
// a check made before.
const std::string& OneOf(const std::vector<std::string>& texts) {
    return texts[size_t(engine::Random::Range(0, int(texts.size())))];
}
}  // namespace

void WorldViverAveObjectArea::OnClick() {
    if (auto* talks = RoomController::Find<ViverAveController>()) talks->OnClickViverAve(*this);
}

void WorldViverAveObjectArea::OnStart() {
    if (!setting || setting->listLocalKeyofIdleMsg.empty()) return;
    engine::Every(*this, timeRate, [this](double) { Tout(); }, 0);
}

void WorldViverAveObjectArea::Tout() {
    if (Activated || !goTovira) return;
    // Made for the first line and used again for later ones. It is tested once more below because
    // Add may give nothing.
    if (!bubble_)
        bubble_ = Hovering::Add<ChatBubble>("world/over/Bubble", *goTovira, HoverKind::Bubble,
                                            {0, 1.3F, 0});
    if (bubble_) bubble_->Say(Localization::Get(OneOf(setting->listLocalKeyofIdleMsg)));
    if (animatorTovira && !setting->listIdleAnimation.empty())
        animatorTovira->Play(OneOf(setting->listIdleAnimation));
}

void ViverAveContentsHelper::OnCreate() {
    Object().SetActive(VezeZurozu::Net::WorldContents::showTovira());
}

}  // namespace QuveloWorld
