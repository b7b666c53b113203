#pragma once

#include <string>
#include <vector>

#include "module/app/orders/Orders.h"
#include "module/app/world/room/WorldFeature.h"
#include "module/app/world/shop/IWorldShop.h"

namespace QuveloWorld {

class BuyConfirmPopup;

/// Sells what there is in worlds: asks, looks whether there is enough money, pays, and keeps balances and the user's
/// things right.
class WorldShopController : public WorldFeature, public IWorldShop {
public:
    void StartPurchase(const QuveloContent& content, int count, Question question,
                       Bought bought) override;
    void PurchaseAttachObject(const std::vector<std::string>& icons, const QuveloContent& content,
                              std::function<engine::RoutineOf<bool>()> mayPay,
                              Bought bought) override;
    void PurchaseVehicle(const QuveloContent& content, Bought bought) override;
    void StartPurchaseList(const std::vector<QuveloContent>& contents, Bought bought) override;
    void StartPurchasePackage(const std::string& packageKey, Bought bought) override;
    void EnterShopPopup(const std::string& contentId = {}) override;
    void OpenInAppPurchasePopup(bool vokk) override;

    void Init() override;
    void OnRoomReentered() override {
        if (isBusy_) TellRoom();
    }
    /// The shop's popup is gone, for whatever reason: the others see that the user is back.
    void OnShopClosed();

private:
    /// The others see where the user is. He doesn't wait for it.
    void TellRoom();

    struct Price {
        float coins = 0;
        float vokks = 0;
        void Add(const QuveloContent& content, float amount);
        bool LacksVokks() const;
        bool LacksCoins() const;
    };
    /// False, with an offer to get more, when there is too little of it.
    bool CanPay(const Price& price);
    /// The same, but nobody is refused before the account was asked: something may have come from elsewhere.
    engine::RoutineOf<bool> MayPay(std::function<Price()> price);
    engine::Routine OfferMore(bool vokk);

    engine::Routine AskAndBuy(BuyConfirmPopup* question, QuveloContent content, int count,
                              Bought bought, Orders::Kind kind = Orders::Kind::Purchase,
                              std::function<engine::RoutineOf<bool>()> mayPay = {});
    engine::Routine PayList(std::vector<QuveloContent> contents, Bought bought);
    /// `isList`: for a while only, where it is sold so.
    engine::Routine Pay(std::vector<QuveloContent> contents, int count, Orders::Kind kind,
                        bool isList, Price price, Bought bought);
    engine::Routine PayPackage(std::string packageKey, Bought bought);
    static engine::RoutineOf<Orders::Word> BuyPackage(std::string packageKey,
                                                      QuveloContent content);
    /// With the service's reason.
    static void Refuse(const Bought& bought, const std::string& error);

    /// The server is being told that the user shops, or has been.
    bool isBusy_ = false;
};

}  // namespace QuveloWorld
