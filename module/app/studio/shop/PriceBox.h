#pragma once

#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Picture.h"

/// A price with the icon of its currency. What isn't set stays hidden.
class PriceBox : public engine::Component {
public:
    enum class BoxSize : int32_t { Small, Medium, Large, Custom };

    BoxSize size = BoxSize::Small;
    engine::Shared<engine::Texture> coinIcon;
    engine::Shared<engine::Texture> vokkIcon;
    engine::Ref<engine::Picture> iconImage;
    engine::Ref<engine::Label> priceText;
    engine::Ref<engine::Label> discountPriceText;
    engine::Ref<engine::Label> discountRateText;
    engine::Ref<engine::SceneObject> discountGroup;
    engine::Ref<engine::LineLayout> layoutGroup;

    void SetPrice(float price, bool isVokk);
    /// A percentage and what is paid; 0 for none.
    void SetDiscount(float rate, float price);
    void OnEnable() override { UpdateLayout(); }

private:
    void UpdateLayout();
    void ShowDiscount();

    float price_ = 0;
    bool isVokk_ = false;
    float discountRate_ = 0;
    float discountPrice_ = 0;
};
