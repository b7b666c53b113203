/*
 * Fills a purchase question with the price of one content and a row of pictures of what may come
 * of it. Create does it all before the caller gets the popup, and each cell then loads the picture
 * that its string names.
 */
#include "module/app/world/shop/BuyAttachObjectPopup.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/ui/Layout.h"
#include "module/app/room-common/Extensions.h"

ENGINE_COMPONENT(QuveloWorld::BuyAttachObjectPopup, "QuveloWorld.BuyAttachObjectPopup", list)
ENGINE_COMPONENT(QuveloWorld::WorldAttachPaidItemCellView,
                 "QuveloWorld.WorldAttachPaidItemCellView", thumbnail)

namespace QuveloWorld {

BuyAttachObjectPopup* BuyAttachObjectPopup::Create(const std::vector<std::string>& icons,
                                                   const QuveloContent& content) {
    auto* popup = WorldBasePopup::Create<BuyAttachObjectPopup>();
    if (!popup) return nullptr;
    popup->SetContent({.title = "QW_Gesture_Buy_Confirm",
                       .text = "",
                       .confirm = "QW_Gesture_Buy",
                       .cancel = "QW_COMMON_CONFIRM_CANCLE"});
    popup->SetPrice(content.price, content.isVokk);
    constexpr float cell = 150, widest = 500;
    // The row is as wide as its cells up to a limit: two icons take 300, four would take 600 and
    // get 500.
    popup->list->Object().Get<engine::LayoutElement>()->preferred.x =
        std::min(cell * float(icons.size()), widest);
    popup->list->Show(icons);
    return popup;
}

void WorldAttachPaidItemCellView::RefreshCellView() {
    VezeZurozu::Net::Extensions::LoadItem(*thumbnail, Data());
}

}  // namespace QuveloWorld
