/*
 * Fills a popup with a reward's picture and message and opens it for the given seconds.
 */
#include "module/app/world/item/WorldGetItemPopup.h"

#include "engine/base/Record.h"

ENGINE_COMPONENT(QuveloWorld::WorldGetItemPopup, "QuveloWorld.WorldGetItemPopup", picture,
                 messageText)

namespace QuveloWorld {

void WorldGetItemPopup::Show(const Reward::View& reward, float seconds) {
    auto* popup = Create<WorldGetItemPopup>(LAYER::CONTENTS);
    // When none can be created, the caller isn't told.
    if (!popup) return;
    popup->picture->Show(reward);
    popup->messageText->text = reward.message;
    popup->Open(seconds);
}

}  // namespace QuveloWorld
