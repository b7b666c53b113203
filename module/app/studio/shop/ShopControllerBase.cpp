/*
 * Thins out a copy of the editable flags in place, so the order they came in stays.
 */
#include "module/app/studio/shop/ShopControllerBase.h"

#include <algorithm>

std::vector<QuveloPropertyFlag> ShopControllerBase::ClothProperties() {
    std::vector<QuveloPropertyFlag> flags = QuveloPropertyFlags::Editable();
    std::erase_if(flags, [](QuveloPropertyFlag flag) {
        auto group = QuveloPropertyFlags::Attribute(flag)->group;
        // Hair passes by itself, whatever its group is.
        return flag != QuveloPropertyFlag::Hair && group != QuveloPropertyGroupFlag::Clothes &&
               group != QuveloPropertyGroupFlag::Accessory;
    });
    return flags;
}
