#include "module/app/world/activity/fishing/tackle/WorldEquippedFishingItemView.h"

#include "engine/base/Record.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/app/room-common/Extensions.h"
#include "module/app/world/activity/fishing/tackle/WorldFishingItemController.h"

ENGINE_COMPONENT(QuveloWorld::WorldEquippedFishingItemView,
                 "QuveloWorld.WorldEquippedFishingItemView", isRod, thumbnail, count,
                 enabledTextColor, enabledIconColor, disabledTextColor, disabledIconColor)
ENGINE_CALLS(QuveloWorld::WorldEquippedFishingItemView, OnClick)

namespace QuveloWorld {

void WorldEquippedFishingItemView::OnFrame() {
    std::string key = isRod ? FishingTackle::Rod() : FishingTackle::Bait();
    int owned = count ? QuveloAccountUser::GetItemQuantity(key) : 1;
    bool isOther = key != equippedKey_;
    if (!isOther && owned == shownCount_) return;
    equippedKey_ = key;
    shownCount_ = owned;
    engine::Color tone = owned > 0 ? enabledIconColor : disabledIconColor;
    if (count) {
        count->text = std::to_string(owned);
        count->color = owned > 0 ? enabledTextColor : disabledTextColor;
    }
    auto row = MasterData::FishingItem::Get(key);
    if (!isOther || !row) {
        thumbnail->color = tone;
        return;
    }
    VezeZurozu::Net::Extensions::LoadTexture(*thumbnail, "Fishing/" + row->thumb)
        .Then(*this, [this, tone](const auto& loaded) {
            if (loaded) thumbnail->color = tone;
        });
}

void WorldEquippedFishingItemView::OnClick() { WorldFishingItemController::Show(isRod); }

}  // namespace QuveloWorld
