/*
 * Draws the store's cards for currency packages, character places and the legal notice, and starts
 * their purchases. A package item decides in Reload which package it shows, and its button buys
 * that same one. Prices are read once the store is initialized, so the loading routines wait for
 * that. The card for places learns from the service which product comes next, and drops its row
 * when there is none to sell. The handle buying_ keeps a second tap from starting another purchase
 * while one runs.
 */
#include "module/app/home/store/IAPCard.h"

#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "engine/ui/UiRect.h"
#include "module/QUVELO.API/session/QuveloUserInfo.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/text/Localization.h"
#include "module/app/home/cards/CardsController.h"

ENGINE_COMPONENT(IAPCardItem, "IAPCardItem", valueText, priceText, priceRectangle, thumbnail,
                 coinIcon, vokkIcon, roundBadge, roundBadgeRing, badgeText, bonusDescriptionText,
                 badge)
ENGINE_CALLS(IAPCardItem, Purchase)
ENGINE_COMPONENT(IAPCard, "IAPCard", contentsPanel)
ENGINE_COMPONENT(IAPSlotCard, "IAPSlotCard")
ENGINE_COMPONENT(IAPLegalNoticeCard, "IAPLegalNoticeCard", contentPanel, foldButton)
ENGINE_CALLS(IAPLegalNoticeCard, Fold)

using engine::Routine;

namespace {

auto WaitForStore() { return engine::Until(InAppPurchaseInitializer::IsInitialized); }

bool IsSame(std::string_view a, std::string_view b) {
    return engine::Text::Equal(a, b, engine::LetterCase::Any);
}

// An empty address hides the graphic and starts no download.
void ShowPicture(engine::Graphic& graphic, const std::string& url) {
    graphic.Object().SetActive(!url.empty());
    if (!url.empty())
        TextureDownloaderExtensions::SetTextureFromUrl(graphic, url, engine::Color32());
}

}  // namespace

// --- A package -------------------------------------------------------------------------------------

void IAPCardItem::SetContent(std::shared_ptr<QuveloCurrencyPackageModel> content) {
    content_ = std::move(content);
    Reload();
}

void IAPCardItem::Reload() {
    // IAPCard reloads the children of its panel whether or not they were given a package, so an
    // item without one has to return here.
    if (!content_) return;
    bool isTaken = IsSame(content_->productType, "NonConsumable") &&
                   QuveloAccountUser::HasItem(content_->code);
    // A copy, since the choice may change with the next Reload. Price, badges and Purchase read
    // shown_, so what is seen is what is bought.
    shown_ = isTaken && content_->reference ? QuveloCurrencyPackageModel(*content_->reference)
                                            : *content_;
    bool isReady = InAppPurchaseInitializer::IsInitialized() && !shown_.code.empty();
    priceText->text = isReady ? InAppPurchaseInitializer::GetPrice(shown_.code) : "…";
    ShowAmount();
    ShowBadges();
}

void IAPCardItem::ShowAmount() {
    bool isVokk = shown_.vokk > 0;
    // With neither currency the amount, colours and icons stay as they were.
    if (!isVokk && shown_.coin <= 0) return;
    // The bonus is counted in: 1000 coins with a bonus of 200 show as 1,200. If both currencies
    // are set, vokk wins.
    int32_t amount = isVokk ? shown_.vokk + shown_.bonusVokk : shown_.coin + shown_.bonusCoin;
    valueText->text = engine::Format("{0:#,0}", amount);
    priceRectangle->color =
        isVokk ? engine::Color32(243, 35, 255, 255) : engine::Color32(255, 172, 32, 255);
    priceText->color =
        isVokk ? engine::Color32(255, 255, 255, 255) : engine::Color32(74, 42, 18, 255);
    // A package with its own picture shows neither currency icon.
    vokkIcon->SetActive(isVokk && shown_.thumbnail.empty());
    coinIcon->SetActive(!isVokk && shown_.thumbnail.empty());
}

void IAPCardItem::ShowBadges() {
    ShowPicture(*thumbnail, shown_.thumbnail);
    ShowPicture(*badge, shown_.badge);
    roundBadge->SetActive(!shown_.roundBadgeDescription.empty());
    badgeText->text = shown_.roundBadgeDescription;
    // A colour that can't be parsed leaves ring and text in the colour they had.
    if (auto color = engine::Color::Parse(shown_.roundBadgeColor))
        roundBadgeRing->color = badgeText->color = *color;
    bonusDescriptionText->text = shown_.bonusDescription;
    bonusDescriptionText->Object().SetActive(!shown_.bonusDescription.empty());
}

void IAPCardItem::Purchase() {
    if (!shown_.code.empty() && buying_.Done()) buying_ = engine::Dispatcher::Start(Buy(), *this);
}

Routine IAPCardItem::Buy() {
    auto outcome = co_await InAppPurchaser::Purchase(shown_.code);
    // Once a one-time package is owned, this swaps it for its reference.
    if (outcome && outcome->isSuccess) Reload();
}

// --- Packages --------------------------------------------------------------------------------------

float IAPCard::GetCardHeight(const Card& card, float width) const {
    constexpr size_t columns = 3;
    constexpr float row = 316;
    const auto* packages =
        dynamic_cast<const ReferenceableCard<QuveloCurrencyPackageModel>*>(&card);
    if (!packages) return CardBase::GetCardHeight(card, width);
    // Packages beyond the panel's children have no place to be shown, so they add no height.
    size_t count = std::min(packages->FilteredReferences().size(), contentsPanel->ChildCount());
    float head = card.title.empty() ? 36 : 106;
    // Rounds up: 7 packages give (7 + 2) / 3 = 3 rows, and with a title the height is 106 + 3 *
    // 316 = 1054.
    size_t rows = (count + columns - 1) / columns;
    return head + row * float(rows);
}

void IAPCard::Show(engine::SceneObject& child,
                   const std::shared_ptr<QuveloCurrencyPackageModel>& package) {
    child.Get<IAPCardItem>()->SetContent(package);
}

Routine IAPCard::ReloadContents() {
    // Items filled while the store is ready have their prices already. Those filled earlier show
    // "…" and are reloaded after the wait.
    if (InAppPurchaseInitializer::IsInitialized()) co_return;
    co_await WaitForStore();
    for (size_t i = 0; i < contentsPanel->ChildCount(); ++i)
        contentsPanel->Child(i).Get<IAPCardItem>()->Reload();
}

// --- The next place --------------------------------------------------------------------------------

bool IAPSlotCard::IsValid(const Card& card) const {
    const auto* packages =
        dynamic_cast<const ReferenceableCard<QuveloCurrencyPackageModel>*>(&card);
    // With 5 packages the card is valid up to 5 places and disappears at 6.
    return packages && int64_t(packages->FilteredReferences().size()) >=
                           QuveloUserInfo::Instance().maxCharacterSlot;
}

void IAPSlotCard::UpdateDefaultContents() {
    CardBase::UpdateDefaultContents();
    // Until ReloadContents has a product again, a click finds next_ empty and does nothing.
    next_.clear();
    descriptionText->Object().SetActive(true);
    descriptionText->text =
        Localization::Get("CREDIT_SLOT_CURRENT", QuveloUserInfo::Instance().maxCharacterSlot);
    primaryButton->SetActive(false);
}

Routine IAPSlotCard::ReloadContents() {
    // Taken before the waits, so that the row removed at the end is the one this load began with.
    std::shared_ptr<Card> row = Data();
    co_await WaitForStore();
    auto answer = co_await Quvelo::Services::QuveloServiceManager::ItemFindNextSlotRequest();
    if (answer.isSuccess()) next_ = answer.Json()["nextSlotProduct"].Text();
    for (const auto& package : GetCard()->FilteredReferences()) {
        if (next_.empty() || !IsSame(package->code, next_)) continue;
        // The match ignores letter case, so the catalogue's own spelling replaces the service's
        // before it is used for price and purchase.
        next_ = package->code;
        if (!package->title.empty())
            titleText->text = engine::Text::Replace(package->title, "\\n", "\n");
        if (!package->thumbnail.empty()) ShowPicture(*thumbnailImage, package->thumbnail);
        primaryButton->SetActive(true);
        primaryButtonText->text = InAppPurchaseInitializer::GetPrice(next_);
        co_return;
    }
    // Reached when the service names no product or one that isn't among the packages.
    CardsController()->RemoveCard(row);
}

void IAPSlotCard::OnPrimaryButtonClick() {
    if (!next_.empty() && buying_.Done()) buying_ = engine::Dispatcher::Start(Buy(), *this);
}

Routine IAPSlotCard::Buy() {
    const int32_t before = QuveloUserInfo::Instance().maxCharacterSlot;
    auto outcome = co_await InAppPurchaser::Purchase(next_);
    if (!outcome || !outcome->isSuccess) co_return;
    // Whether or not the catalogue says what the package brings.
    int32_t& slots = QuveloUserInfo::Instance().maxCharacterSlot;
    // The purchase may have raised the number itself. From 4 places, an unchanged 4 becomes 5,
    // while a 6 already set stays 6.
    slots = std::max(slots, before + 1);
    RefreshCellView();
}

// --- What the law wants ----------------------------------------------------------------------------

void IAPLegalNoticeCard::UpdateDefaultContents() {
    CardBase::UpdateDefaultContents();
    if (!Data()) return;
    primaryButton->SetActive(true);
    tertiaryButton->SetActive(!Data()->tertiaryButtonLink.empty());
    if (Data()->tertiaryButton.empty())
        tertiaryButtonText->text = Localization::Get("IAP_NOTICE_SHOW");
    contentPanel->SetActive(false);
    foldButton->SetActive(false);
}

// Unfolding swaps the primary button for the text and the fold button, and folding reverses that
// and hands the list an empty height. Unfolded, a card of 200 with a text of 500 takes 200 + 500 +
// 36 = 736, plus the tertiary button's height if that is active.
void IAPLegalNoticeCard::UpdateLayout(bool isExpanded) {
    contentPanel->SetActive(isExpanded);
    foldButton->SetActive(isExpanded);
    primaryButton->SetActive(!isExpanded);
    constexpr float gap = 36;
    std::optional<float> height;
    if (isExpanded) {
        float width = engine::UiRect::Of(*contentPanel).Size().x;
        height = GetCardHeight(*Data(), width) + descriptionText->PreferredSize(width).y + gap;
        if (tertiaryButton->Active()) *height += engine::UiRect::Of(*tertiaryButton).Size().y;
    }
    auto& list = *CardsController();
    std::shared_ptr<Card> row = Data();
    list.SetCardHeight(row, height);
    // Comes after the new height is set, because the scroll goes to the end of the list as it then
    // is.
    list.SetScrollPosition(list.ScrollSize());
}
