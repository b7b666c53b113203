#pragma once

#include <vector>

#include "module/QUVELO/description/QuveloPropertyFlag.h"
#include "module/app/popup/Popup.h"

/// Where the avatar tries on what the catalogue has.
class ShopControllerBase : public PopupBase<bool> {
public:
    /// Hair, clothes and accessories, in a description's order.
    static std::vector<QuveloPropertyFlag> ClothProperties();
};
