/*
 * Copies the state of the hands and the playing gesture into shared variables whenever one of them
 * reports a change. While the shop popup is active, the item and the gesture aren't passed on, but
 * the held object still is.
 */
#include "module/app/world/avatar/QuveloSharedVariablesUpdater.h"

#include "engine/base/Record.h"
#include "module/app/room-common/AvatarMotions.h"
#include "module/app/world/avatar/AvatarHands.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/screen/WorldBasePopup.h"

ENGINE_COMPONENT(QuveloWorld::QuveloSharedVariablesUpdater,
                 "QuveloWorld.QuveloSharedVariablesUpdater", myAttachObjectKey, myAttachItemKey,
                 myAnimationKey)

namespace QuveloWorld {

namespace {

// Variables that aren't set are skipped, so a map may use just some of them.
void Set(const QuveloSharedVariablesUpdater::Variable& variable, const std::string& value) {
    if (variable) variable->SetValue(value);
}

bool IsInShop() {
    return WorldBasePopup::FindActive("WorldShopPopup", WorldBasePopup::LAYER::MENU);
}

}  // namespace

void QuveloSharedVariablesUpdater::OnCreate() {
    if (auto* hands = Object().Get<AvatarHands>()) {
        hands->changed.Add(*this, [this, hands] {
            Set(myAttachObjectKey, hands->AttachObject());
            if (!IsInShop()) Set(myAttachItemKey, hands->AttachItem());
        });
    }
    if (auto* motions = Object().Get<VezeZurozu::Net::AvatarMotions>()) {
        motions->OnGesture().Add(*this, [this, motions](bool begins) {
            auto* states = Object().Get<QuveloStateController>();
            // Only a beginning gesture can count as a trial. Its end is told outside the shop, so
            // the key follows what is playing then.
            bool isTrial = begins && states && states->isTrial();
            if (!IsInShop() && !isTrial) Set(myAnimationKey, motions->PlayingGesture());
        });
    }
}

}  // namespace QuveloWorld
