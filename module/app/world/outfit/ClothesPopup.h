#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/ui/Button.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "module/QUVELO.API/catalogue/QuveloContent.h"
#include "module/QUVELO.GUI/lists/CollectionViewCell.h"
#include "module/app/widgets/ContentBadge.h"
#include "module/app/widgets/WhyEmpty.h"
#include "module/app/world/outfit/Outfit.h"
#include "module/app/world/screen/WorldBasePopup.h"
#include "module/app/world/screen/WorldList.h"

namespace QuveloWorld {

/// A list of clothes: what is picked is tried on, and bought where the user doesn't own it yet.
class ClothesPopup : public WorldPopupOf<Outfit> {
public:
    engine::Ref<WorldList> list;
    engine::Ref<engine::Label> purchaseCountText, purchaseButtonText;
    engine::Ref<engine::Label> needVokkCountText, needCoinCountText;
    engine::Ref<engine::SceneObject> vokkGroup, coinGroup;
    engine::Ref<engine::Button> purchaseButton;

    /// What the user's avatar shows there from now on; "" for its own.
    std::function<void(QuveloPropertyFlag, const std::string&)> onUpdateDecoration;

    /// Null for what isn't in the list.
    const QuveloContent* Find(const std::string& id) const;
    bool IsPicked(const std::string& id) const;
    void UpdateSelected(const std::string& id) { SetSelected(id, !IsPicked(id)); }
    void SetSelected(const std::string& id, bool selected);
    void OnClickPurchase() { Start(Purchase()); }

    /// The user wishes for it, or not any more.
    void ToggleWish(const std::string& id);
    /// A picture that tells more about it; "" for none.
    virtual std::string DetailOf(const std::string& /*id*/) const { return {}; }

protected:
    void ShowContents(std::vector<QuveloContent> contents);
    void ShowWishes(const std::vector<std::string>& ids);
    const std::vector<QuveloContent>& Contents() const { return contents_; }
    std::vector<QuveloContent> Picked() const;
    /// What is picked and has to be paid.
    std::vector<QuveloContent> ToBuy() const;
    /// Whether it has to be paid.
    virtual bool IsForSale(const QuveloContent& content) const { return !content.hasItem(); }
    virtual bool AsksToWear() const { return false; }
    virtual void OnBought(bool wears);
    virtual void OnWished(const QuveloContent& /*content*/) {}
    /// For statistics: "buy_1", and ids.
    virtual void Tell(const std::string& /*step*/, const std::string& /*ids*/) const {}
    virtual void ShowFooter();
    /// What is picked, each place once.
    Outfit Made(bool hasPurchase) const;
    static std::string IdsOf(const std::vector<QuveloContent>& contents);

    /// The user wants it, and the popup closes.
    bool isKept_ = false;

private:
    void Keep(bool hasPurchase);
    /// The user has closed it before they were paid.
    static void TakeHome(const Outfit& outfit, bool wears);
    engine::Routine Purchase();
    engine::Routine SetWish(std::string id, bool isWish);

    std::vector<QuveloContent> contents_;
    /// Ids; the latest last.
    std::vector<std::string> picked_;
};

/// A piece of clothing in such a list.
class WorldMannequinCellView : public Quvelo::UI::CollectionViewCellOf<std::string> {
public:
    engine::Ref<engine::Picture> thumbnail;
    engine::Ref<ContentBadge> badge;
    /// For how long it is had for the price; "" for ever.
    engine::Ref<engine::Label> term;
    engine::Ref<engine::Label> title, cost;
    engine::Ref<engine::SceneObject> priceGroup, owned, fixedTermBadge, detailButton, selectedMark;
    engine::Ref<engine::SceneObject> iconCoin, iconVokk;
    engine::Ref<engine::SceneObject> wishButton;
    engine::Ref<engine::Picture> toggleWish;

    void RefreshCellView() override;
    void OnClick(const engine::PointerEvent& event) override;
    void OnToggleWish();
    void OnDetail();

private:
    ClothesPopup& Popup() const { return *Object().GetAbove<ClothesPopup>(); }
};

}  // namespace QuveloWorld
