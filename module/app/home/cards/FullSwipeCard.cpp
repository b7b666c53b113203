/*
 * Shows the references of a card as pages to swipe through, and remembers on the device which of
 * them were used. UpdateDefaultContents fills cards_ and gives the pager a count and a first page.
 * The pager gets its data back through GetCard, and RefreshView draws it. A click opens the card
 * and stores its id, which RecommendedIndex reads the next time to prefer another one.
 */
#include "module/app/home/cards/FullSwipeCard.h"

#include <algorithm>

#include "engine/base/Random.h"
#include "engine/base/Record.h"
#include "engine/base/Text.h"
#include "module/QUVELO.Assets/TextureDownloaderExtensions.h"
#include "module/QUVELO.Common/settings/Preference.h"
#include "module/app/home/cards/CardsController.h"

ENGINE_COMPONENT(FullSwipeCard, "FullSwipeCard", picker)
ENGINE_COMPONENT(FullSwipeCardPager, "FullSwipeCardPager", fullSwipeCard)
ENGINE_COMPONENT(FullSwipeCardPage, "FullSwipeCardPage", thumbnailImage, titleText, headerText,
                 descriptionText, button, buttonText)
ENGINE_CALLS(FullSwipeCardPage, OnButtonClick)

namespace {

const engine::HeldKey lastSeen("FullSwipeCardPage::_lastSeenCards");
Preference<std::string> LastSeen() { return Preference<std::string>(lastSeen); }

// A line break arrives as a backslash and an n, and becomes a real one here. An empty text hides
// its label.
void ShowText(const engine::Ref<engine::Label>& label, const std::string& text,
              engine::Color color) {
    if (!label) return;
    label->Object().SetActive(!text.empty());
    label->text = engine::Text::Replace(text, "\\n", "\n");
    label->color = color;
}

}  // namespace

void FullSwipeCard::UpdateDefaultContents() {
    CardBase::UpdateDefaultContents();
    // Cleared before the return, so that without a card GetCard gives null for every index. It
    // must be filled before SetItemCount, because the pager reads its data from here.
    cards_.clear();
    if (!ReferenceableCardBase::GetCard()) return;
    cards_ = ReferenceableCardBase::GetCard()->FilteredReferences();
    picker->SetItemCount(int(cards_.size()), RecommendedIndex());
}

std::shared_ptr<QuveloCardModel> FullSwipeCard::GetCard(int index) const {
    return index >= 0 && index < int(cards_.size()) ? cards_[size_t(index)] : nullptr;
}

// With four cards of which 0 and 2 are stored, unseen is {1, 3} and one of these is drawn. Once
// all are stored, the draw is among all of them.
int FullSwipeCard::RecommendedIndex() const {
    std::vector<std::string> seen = FullSwipeCardPage::LastSeenCards();
    std::vector<int> unseen;
    for (int i = 0; i < int(cards_.size()); ++i) {
        if (std::ranges::find(seen, cards_[size_t(i)]->id) == seen.end()) unseen.push_back(i);
    }
    if (unseen.empty()) return engine::Random::Range(0, int(cards_.size()));
    return unseen[size_t(engine::Random::Range(0, int(unseen.size())))];
}

void FullSwipeCardPager::SetItemCount(int count, int index) {
    // IsValidIndex judges by this count, so it is set before the page index.
    itemCount_ = count;
    SetCurrentPageIndex(index);
    UpdateContents(true);
    ReloadData();
    UpdateLayout();
}

std::shared_ptr<QuveloCardModel> FullSwipeCardPager::GetData(int index) {
    return fullSwipeCard ? fullSwipeCard->GetCard(index) : nullptr;
}

void FullSwipeCardPage::RefreshView() {
    const QuveloCardModel* card = Data() ? Data()->get() : nullptr;
    thumbnailImage->Object().Parent()->SetActive(card != nullptr);
    if (!card) return;
    engine::Color color = card->TextColor();
    ShowText(titleText, card->title, color);
    ShowText(descriptionText, card->description, color);
    // The colour is faded only after title and description have taken it, so the header alone is
    // half transparent.
    color.a = 0.5F;
    ShowText(headerText, card->header, color);
    thumbnailImage->Object().SetActive(!card->thumbnail.empty());
    if (!card->thumbnail.empty())
        TextureDownloaderExtensions::SetTextureFromUrl(*thumbnailImage, card->thumbnail);
    if (!button) return;
    button->SetActive(!card->primaryButton.empty());
    buttonText->text = card->primaryButton;
}

void FullSwipeCardPage::OnButtonClick() {
    if (!Data() || !*Data() || (*Data())->primaryButtonLink.empty()) return;
    auto* owner = Object().GetAbove<CardBase>();
    // The surrounding card's type goes before the page's own. Unless it is empty, OpenCard then
    // reports even a link that asks for no report.
    std::string type = owner && owner->Data() ? owner->Data()->type : (*Data())->type;
    OpenCard(**Data(), Object().GetAbove<CardsController>(), type);
    std::vector<std::string> seen = LastSeenCards();
    if (std::ranges::find(seen, (*Data())->id) == seen.end()) seen.push_back((*Data())->id);
    SetLastSeenCards(std::move(seen));
}

std::vector<std::string> FullSwipeCardPage::LastSeenCards() {
    std::vector<std::string> ids = engine::Text::Split(LastSeen().Get(), ',');
    // Empty pieces are no ids: "a,,b" gives two.
    std::erase(ids, "");
    return ids;
}

void FullSwipeCardPage::SetLastSeenCards(std::vector<std::string> ids) {
    constexpr size_t most = 30;
    if (ids.size() > most) ids.resize(most);
    // The comma separates the ids, so an id must not contain one.
    LastSeen().Set(engine::Text::Join(ids, ","));
}
