/*
 * Offers the content that the user is trying out for sale. A purchase that succeeds closes the
 * popup, while a failed one leaves it open for another try. When the popup is destroyed, the trial
 * gesture is ended if it is still going on.
 */
#include "module/app/world/item/WorldActionPreviewPopup.h"

#include "engine/base/Record.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/movement/QuveloStateController.h"
#include "module/app/world/room/WorldPlayerRegistry.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/shop/IWorldShop.h"

ENGINE_COMPONENT(QuveloWorld::WorldActionPreviewPopup, "QuveloWorld.WorldActionPreviewPopup")
ENGINE_CALLS(QuveloWorld::WorldActionPreviewPopup, OnClickPurchase)

namespace QuveloWorld {

WorldActionPreviewPopup* WorldActionPreviewPopup::Show(const QuveloContent& content) {
    auto* popup = Create<WorldActionPreviewPopup>(LAYER::MENU);
    if (!popup) return nullptr;
    // Set before opening, since both the purchase and the end of the trial go by this content.
    popup->content_ = content;
    popup->Open();
    return popup;
}

void WorldActionPreviewPopup::OnClickPurchase() {
    auto* shop = VezeZurozu::Net::RoomController::Find<IWorldShop>();
    if (!shop) return;
    shop->StartPurchase(content_, 1, IWorldShop::Question::ActionObject,
                        [popup = engine::Ref(*this)](const std::string& error) {
                            if (!error.empty()) return;
                            WorldToast::Show(TOAST_PRESET::NORMAL, "SHOP_MSG_COMPLETE");
                            if (popup) popup->Close();
                        });
}

void WorldActionPreviewPopup::OnDestroy() {
    auto* user = WorldPlayerRegistry::Local<CharacterMovementController>();
    auto* avatar = WorldPlayerRegistry::Local<QuveloStateController>();
    // Who has walked away does so already, and another gesture goes on.
    bool isTrying = avatar && avatar->currState() == QUVELO_STATE::ACTION &&
                    avatar->currAction() == content_.id;
    if (user && isTrying) user->SetIdleState();
}

}  // namespace QuveloWorld
