/*
 * Shows an amount with one of two currency icons and, if there is one, a discount. Both setters
 * store their values and run the same layout pass, which ends in the discount part, so they can be
 * called in either order.
 */
#include "module/app/studio/shop/PriceBox.h"

#include "engine/base/Enum.h"
#include "engine/base/Format.h"
#include "engine/base/Record.h"

ENGINE_ENUM(PriceBox::BoxSize, Small, Medium, Large, Custom)
ENGINE_COMPONENT(PriceBox, "PriceBox", size, coinIcon, vokkIcon, iconImage, priceText,
                 discountPriceText, discountRateText, discountGroup, layoutGroup)

void PriceBox::SetPrice(float price, bool isVokk) {
    price_ = price;
    isVokk_ = isVokk;
    UpdateLayout();
}

void PriceBox::SetDiscount(float rate, float price) {
    discountRate_ = rate;
    discountPrice_ = price;
    UpdateLayout();
}

void PriceBox::UpdateLayout() {
    // The values are already stored, so OnEnable can still show them once both references are set.
    if (!iconImage || !priceText) return;
    iconImage->texture = isVokk_ ? vokkIcon : coinIcon;
    priceText->text = engine::Format("{0:#,0}", price_);
    struct Look {
        float spacing;
        float text;
        float icon;
    };
    // Indexed by BoxSize, so the rows must keep the order of the enum: Medium is row 1, with
    // spacing 8, text 26 and icon 24. Of the Custom row just the icon's 28 is used.
    constexpr Look looks[] = {{4, 24, 20}, {8, 26, 24}, {8, 28, 24}, {0, 0, 28}};
    const Look& look = looks[size_t(size)];
    if (size != BoxSize::Custom) {
        priceText->size = look.text;
        if (layoutGroup) layoutGroup->spacing = look.spacing;
    }
    iconImage->Rect().SetSize({look.icon, look.icon});
    priceText->Rect().SetHeight(look.icon);
    ShowDiscount();
}

void PriceBox::ShowDiscount() {
    // Either value is enough to open the group; each text then decides for itself.
    if (discountGroup) discountGroup->SetActive(discountRate_ > 0 || discountPrice_ > 0);
    if (discountRateText) {
        discountRateText->Object().SetActive(discountRate_ > 0);
        discountRateText->text = engine::Format("{0}%", discountRate_);
    }
    if (discountPriceText) {
        discountPriceText->Object().SetActive(discountPrice_ > 0);
        discountPriceText->text = engine::Format("{0:#,0}", discountPrice_);
    }
}
