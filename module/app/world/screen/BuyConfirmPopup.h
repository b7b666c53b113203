#pragma once

#include "engine/ui/Picture.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/app/world/screen/WorldSystemPopup.h"

namespace QuveloWorld {

/// Asks whether to buy something, with what it costs.
class BuyConfirmPopup : public WorldSystemPopup {
public:
    engine::Ref<engine::Label> price;
    engine::Ref<engine::SceneObject> coin;
    engine::Ref<engine::SceneObject> vokk;

    void SetPrice(float amount, bool isVokk);
};

/// For the use of an object of the world.
class BuyActionConfirmPopup : public BuyConfirmPopup {
public:
    static BuyActionConfirmPopup* Create(const Content& content, const QuveloContent& bought,
                                         LAYER layer = LAYER::POPUP);
};

/// For a gesture, which costs coins.
class BuyGestureConfirmPopup : public BuyConfirmPopup {
public:
    static BuyGestureConfirmPopup* Create(const Content& content, float coins,
                                          LAYER layer = LAYER::POPUP);
};

}  // namespace QuveloWorld
