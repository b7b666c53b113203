#include "module/app/world/item/WorldActionPreviewPopup.h"

#include "engine/base/Record.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/world/hub/WorldPlayerRegistry.h"
#include "module/app/world/movement/CharacterMovementController.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/shop/IWorldShop.h"

ENGINE_COMPONENT(QuveloWorld::WorldActionPreviewPopup, "QuveloWorld.WorldActionPreviewPopup")
ENGINE_CALLS(QuveloWorld::WorldActionPreviewPopup, OnClickPurchase)

namespace QuveloWorld {

void WorldActionPreviewPopup::Show(const QuveloContent& content) {
    auto* popup = Create<WorldActionPreviewPopup>(LAYER::MENU);
    if (!popup) return;
    popup->content_ = content;
    popup->Open();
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
    if (auto* user = WorldPlayerRegistry::Local<CharacterMovementController>())
        user->SetIdleState();
}

}  // namespace QuveloWorld
