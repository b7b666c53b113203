#pragma once

#include "engine/ui/Label.h"
#include "module/QUVELO.GUI/widgets/SwipeablePage.h"
#include "module/app/home/cards/Card.h"

namespace QuveloWorld {

/// Offers of the service below the user's things, to be leafed through. Not there while there are none.
class WorldInventoryBanner : public SwipeablePage<std::shared_ptr<Card>> {
public:
    /// Upright there is no room for it.
    void Show(bool isUpright);

protected:
    std::shared_ptr<Card> GetData(int index) override;
    bool IsValidIndex(int index) override { return index >= 0 && index < int(cards_.size()); }

private:
    Card::List cards_;
};

/// One of them. A tap leads to the shop.
class WorldInventoryBannerView : public SwipeablePageView<std::shared_ptr<Card>> {
public:
    engine::Ref<engine::Graphic> thumbnailImage;
    engine::Ref<engine::Label> titleText;

    void RefreshView() override;
    void OnClick();
};

}  // namespace QuveloWorld
