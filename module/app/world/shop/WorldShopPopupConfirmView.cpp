/*
 * Asks for a last confirmation of one kind of goods, with a choice of bundle sizes where there are
 * some, and passes the purchase to the room's shop. Ask creates and fills the popup; the chosen
 * bundle decides Count, from which both the shown price and the purchased number come. The answer
 * may arrive after the popup has gone, so what it needs is copied beforehand.
 */
#include "module/app/world/shop/WorldShopPopupConfirmView.h"

#include "engine/base/Format.h"
#include "engine/base/Record.h"
#include "module/app/avatar/AvatarThumbnail.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/room-common/RoomController.h"
#include "module/app/state/WorldFlags.h"
#include "module/app/world/screen/WorldToast.h"
#include "module/app/world/shop/IWorldShop.h"

ENGINE_COMPONENT(QuveloWorld::WorldShopPopupConfirmView, "QuveloWorld.WorldShopPopupConfirmView",
                 thumbnail, txtName, txtPrice, coin, vokk, bundles, elsewhere)

namespace QuveloWorld {

void WorldShopPopupConfirmView::Ask(const WorldShopData& goods, std::function<void()> bought) {
    // If the popup can't be created, nothing is asked and bought is never called.
    auto* popup = Create<WorldShopPopupConfirmView>();
    if (!popup) return;
    popup->bought_ = std::move(bought);
    popup->Open();
    popup->Show(goods);
}

void WorldShopPopupConfirmView::Show(const WorldShopData& goods) {
    data_ = goods;
    txtName->text = goods.Name();
    coin->SetActive(!goods.content.isVokk);
    vokk->SetActive(goods.content.isVokk);
    if (goods.info) {
        VezeZurozu::Net::Extensions::LoadItem(*thumbnail, goods.info->thumb);
    } else {
        AvatarThumbnail picture{.asset = goods.content.thumbnail, .look = AvatarThumbnail::CloseUp};
        picture_.Ask(picture.Take(),
                     [this](const auto& picture) { thumbnail->texture = picture.ValueOr({}); });
    }
    // The bag counts only while its flag is set and the world has no course. Without it the hint
    // is shown, except for gestures.
    const bool hasBag = WorldFlags::Is(isInventoryEnabled) && !WorldFlags::HasCourse();
    elsewhere->SetActive(!goods.isGesture() && !hasBag);
    constexpr size_t most = 3;
    const auto counts = goods.shop ? goods.shop->Bundling : std::vector<int32_t>();
    // Sizes are offered only for stackable goods with one to three of them; otherwise the choice
    // is hidden and one is sold. Count relies on this being set before it is called.
    bool hasBundles =
        goods.shop && goods.shop->stackable && !counts.empty() && counts.size() <= most;
    bundles->Object().SetActive(hasBundles);
    if (hasBundles) {
        std::vector<std::string> texts;
        for (int32_t count : counts) texts.push_back(std::to_string(count));
        bundles->Show(std::move(texts));
        bundles->chosen.Add(*this, [this](int) { SetCount(Count()); });
        bundles->Choose(0);
    }
    SetCount(Count());
}

// With a Bundling of {1, 5, 10} and the second one chosen, Chosen() is 1 and this gives 5. Visible
// bundles imply that data_.shop is there, so it isn't checked again.
int WorldShopPopupConfirmView::Count() const {
    if (!bundles->Object().Active() || bundles->Chosen() < 0) return 1;
    return data_.shop->Bundling[size_t(bundles->Chosen())];
}

void WorldShopPopupConfirmView::SetCount(int count) {
    // Only the text: at a price of 30, a bundle of 5 shows 150. The shop gets the content and the
    // count, not this sum.
    txtPrice->text = engine::Format("{0:#,0}", data_.content.price * float(count));
}

void WorldShopPopupConfirmView::OnConfirm() {
    auto* shop = VezeZurozu::Net::RoomController::Find<IWorldShop>();
    if (!shop) return;
    // The count is taken now, so the toast names what was ordered even if another bundle is chosen
    // while the answer is awaited.
    auto hear = [popup = engine::Ref(*this), bought = bought_, goods = data_,
                 count = Count()](const std::string& error) {
        // It may have turned out that the user has it already.
        if (!error.empty() && goods.CanBuy()) return;
        // Also to whoever has left the shop meanwhile.
        if (error.empty())
            WorldToast::Show(TOAST_PRESET::NORMAL, "QW_Toast_PurchaseComplete", goods.Name(),
                             count);
        // Reached after a purchase and also after an error if the goods can't be bought any more;
        // in both cases the caller has to redraw.
        if (bought) bought();
        if (popup) popup->Close();
    };
    // No further question, as this popup has been the question.
    shop->StartPurchase(data_.content, Count(), IWorldShop::Question::None, hear);
}

}  // namespace QuveloWorld
