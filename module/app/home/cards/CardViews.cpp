/*
 * Measures and fills the header and the large picture, on top of what CardBase does. A header runs
 * a countdown for rows that end, and its refresh button asks the card beneath it for other things.
 * A large picture takes its height from the list's width and its text colour from the row.
 */
#include "module/app/home/cards/CardViews.h"

#include <algorithm>

#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "engine/scene/Waits.h"
#include "engine/ui/Button.h"
#include "module/QUVELO.API/QuveloAnalytics.h"
#include "module/QUVELO.GUI/lists/CollectionView.h"
#include "module/app/home/cards/TimeLeft.h"

ENGINE_COMPONENT(HeaderCard, "HeaderCard", contentLayoutGroup)
ENGINE_CALLS(HeaderCard, Refresh)
ENGINE_COMPONENT(FullCard, "FullCard")
ENGINE_COMPONENT(AdvertisementCard, "AdvertisementCard")

// --- Above others ----------------------------------------------------------------------------------

float HeaderCard::GetCardHeight(const Card& card, float width) const {
    // The order counts: a header text without a picture gives 160, even if title and description
    // would give 132.
    if (!card.header.empty() && card.thumbnail.empty()) return 160;
    bool hasTexts = !card.title.empty() && !card.description.empty();
    if (!card.thumbnail.empty() || hasTexts) return 132;
    return CardBase::GetCardHeight(card, width);
}

void HeaderCard::UpdateDefaultContents() {
    // Ended before anything else, because the returns below would leave the former row's countdown
    // running.
    countdown_.End();
    CardBase::UpdateDefaultContents();
    if (!Data()) return;
    bool hasPicture = !Data()->thumbnail.empty();
    contentLayoutGroup->padding =
        hasPicture ? engine::Vector4(132, 3, 0, 3) : engine::Vector4(36, 0, 0, 0);
    // The link decides here, not the text as in CardBase: "Refresh" shows the button even if it
    // has no text.
    secondaryButton->SetActive(engine::Text::Lower(Data()->secondaryButtonLink) == "refresh");
    constexpr double always = 3650;
    // An end ten years away or more counts as none: no countdown, and the button keeps the row's
    // text.
    if ((Data()->EndDate() - engine::Date::Now()).TotalDays() >= always) return;
    countdown_ = engine::Every(*this, 1, [this](float) { ShowTimeLeft(); });
    // The first tick comes after a second, so the text is written now, too.
    ShowTimeLeft();
    primaryButton->SetActive(true);
}

void HeaderCard::ShowTimeLeft() {
    auto left = std::max(Data()->EndDate() - engine::Date::Now(), engine::TimeSpan());
    primaryButtonText->text = TimeLeftText(Data()->primaryButton, left);
}

void HeaderCard::Refresh() {
    // Looks among the active cells for the row right below this one; if it has none, nothing
    // happens.
    for (Quvelo::UI::CollectionViewCell* cell : View()->ActiveCells()) {
        auto* card = dynamic_cast<CardBase*>(cell);
        if (card && card->dataIndex == dataIndex + 1) return card->RefreshCellView(true);
    }
}

void HeaderCard::OnPrimaryButtonClick() {
    CardBase::OnPrimaryButtonClick();
    if (!Data() || Data()->primaryButtonLink.empty()) return;
    const std::string& link = Data()->primaryButtonLink;
    QuveloAnalytics::CustomEvent(
        "booth.click.more",
        engine::Json::Object().Set("contentfulID", link.substr(link.rfind('/') + 1)));
}

// --- A large picture -------------------------------------------------------------------------------

float FullCard::GetCardHeight(const Card& card, float width) const {
    constexpr float sides = 72;
    constexpr float gap = 40;
    // Also keeps the division below from a width of zero. A 16 by 9 picture in a list 750 wide
    // gets 678 * 9 / 16 + 40 = 421.375.
    if (card.thumbnailSize.width <= 0) return CardBase::GetCardHeight(card, width);
    return (width - sides) * card.thumbnailSize.height / card.thumbnailSize.width + gap;
}

void FullCard::UpdateDefaultContents() {
    CardBase::UpdateDefaultContents();
    if (!Data()) return;
    engine::Color color = Data()->TextColor();
    if (titleText) titleText->color = color;
    color.a = 0.5F;
    if (headerText) headerText->color = color;
    // Without a button the picture itself is one.
    if (auto* button = thumbnailImage ? thumbnailImage->Object().Get<engine::Button>() : nullptr)
        button->interactable = Data()->primaryButton.empty();
}
