#pragma once

#include "module/app/room-common/PoolSlot.h"
#include "module/app/world/room/WorldFeature.h"

namespace QuveloWorld {

/// Leads to the shop of the jump maps. Its button is pointed at until it was tapped once, and again when the user can
/// afford something for the first time.
class JumpShop : public WorldFeature {
public:
    /// The cheapest thing is pointed at in the shop.
    bool NeedPurchaseGuide() const { return needPurchaseGuide_; }
    /// Once and for all.
    void EndPurchaseGuide();
    /// The user has earned something.
    void CheckPurchaseGuide();

    void Init() override;
    void OnMapLoaded() override;

private:
    void PointAtButton();
    void Open();

    bool needPurchaseGuide_ = false;
    PoolSlot guide_;
};

}  // namespace QuveloWorld
