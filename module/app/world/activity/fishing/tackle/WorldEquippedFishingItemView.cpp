/*
 * Keeps the button in step with the stored choice and the user's quantity by asking for both on
 * every frame. It draws when one of them differs from what was last shown, so it needs no event.
 */
#include "module/app/world/activity/fishing/tackle/WorldEquippedFishingItemView.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/world/activity/fishing/ShowPicture.h"
#include "module/app/world/activity/fishing/tackle/WorldFishingItemController.h"

ENGINE_COMPONENT(QuveloWorld::WorldEquippedFishingItemView,
                 "QuveloWorld.WorldEquippedFishingItemView", isRod, thumbnail, count,
                 enabledTextColor, enabledIconColor, disabledTextColor, disabledIconColor)
ENGINE_CALLS(QuveloWorld::WorldEquippedFishingItemView, OnClick)

namespace QuveloWorld {

void WorldEquippedFishingItemView::OnFrame() {
    std::string key = isRod ? FishingTackle::Rod() : FishingTackle::Bait();
    // Without a count label the number is taken as 1, so the icon doesn't turn pale.
    int owned = count ? QuveloAccountUser::GetItemQuantity(key) : 1;
    bool isOther = key != equippedKey_;
    if (!isOther && owned == shownCount_) return;
    equippedKey_ = key;
    shownCount_ = owned;
    if (count) {
        count->text = std::to_string(owned);
        count->color = owned > 0 ? enabledTextColor : disabledTextColor;
    }
    auto row = MasterData::FishingItem::Get(key);
    // When just the number changed, the picture isn't loaded again. A key without a row leaves the
    // old picture, too.
    if (!isOther || !row) {
        ShowTone();
        return;
    }
    // ShowTone reads shownCount_ when it runs, so a number that changed meanwhile is respected.
    ShowPicture(*this, *thumbnail, "Fishing/" + row->thumb, [this] { ShowTone(); });
}

void WorldEquippedFishingItemView::ShowTone() const {
    thumbnail->color = shownCount_ > 0 ? enabledIconColor : disabledIconColor;
}

void WorldEquippedFishingItemView::OnClick() { WorldFishingItemController::Show(isRod); }

}  // namespace QuveloWorld
