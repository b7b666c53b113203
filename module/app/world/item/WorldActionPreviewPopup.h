#pragma once

#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/app/world/screen/WorldBasePopup.h"

namespace QuveloWorld {

/// The user tries out what one does at a place of the map; the others see it once it is bought. In the end the user
/// stands again.
class WorldActionPreviewPopup : public WorldBasePopup {
public:
    static WorldActionPreviewPopup* Show(const QuveloContent& content);
    void OnClickPurchase();
    void OnDestroy() override;

private:
    QuveloContent content_;
};

}  // namespace QuveloWorld
